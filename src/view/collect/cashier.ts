/**
 * What the cashier screen shares with its parts. A part (the pay dialog, held sales, …) is one component that
 * the screen mounts for its whole life: it draws its own dialogs, works on the sale, and offers its operations
 * by name (`offerOperations`), so that keys, buttons and other parts reach them with `runOperation`.
 */
import { type InjectionKey, inject, provide, reactive } from 'vue';
import type { ShopPayWay } from '@/core/application';
import type { Authoriser } from '@/global/authorisation';
import type { CodePlace } from '@/view/codes/code-faults';
import type { FoundGoods } from './goods/find-goods';
import type { GoodsCondition } from './goods/scanned-code';
import type { ActivityChoice } from './modes/pre-sale-mode';
import type { ServiceChoice } from './modes/service-sale';
import type { PromotionDraft } from './promotions/promotion-draft';
import { newSale, type Sale, type SalesGoodsLine } from './sale-state';

declare module '@/core/screen/operations' {
  interface Operations {
    focusCode(): void;
    findGoods(): void;
    showinput(): void;
    delTr(): void;
    clearTr(): void;
    focusStaff(): void;
    selectStaff(): void;
    /** A press comes without the argument, or with who lent its right; a run that goes on after a question brings it. */
    settlementModal(skipSelectPromotion?: boolean | Authoriser): void;
    /** In the pay dialog: a sum is agreed on; a brand's coupon is chosen. */
    zeroDisc(): void;
    queryBrandTicket(way: ShopPayWay): void;
    /** The slip of what is sent home, or taken along from a pre-sale, is printed or not. */
    switchSlip(): void;
    /** Under which business the rights lent for the sale at hand are filed. */
    checkSalesGrantPermissionsRecord(): string;
    hideOrder(): void;
    selectHideOrder(): void;
    selectHideOrderNum(): void;
    openCashDrwa(): void;
    /** The member's cards that pay for certain goods. */
    showGoodsCards(): void;
    /** Units of the chosen goods stay in the shop; all that stays is shown. */
    showSingleDeposit(): void;
    showDepositDetail(): void;
    printLastReceipt(): void;
    saveCurrentData(paid?: boolean): void;
    openIframePage(path: string): void;
    /** Into a return, and out of it. */
    openReturnGoods(): void;
    /** In an exchange: over to the new goods, back to the old ones, and out of it. */
    refundExchangeSettlementSalesModal(): void;
    callBackRefundExchange(): void;
    outRefundExchangeSalesPay(): void;
    /** The stored value that goes back with the old goods. */
    loadOriPromotionAcctBookLabel(): void;
    /** Into another way of selling; "out" leads back to goods, as `leaveMode` does from each. */
    salesService(type?: string): void;
    buy_card(type?: string): void;
    leaveMode(): void;
    salesPreActivity(type?: string): void;
    salesPreGoods(type?: string): void;
    changePreSalesActivity(): void;
    /** Of the order whose goods are fetched: what was noted, what was fetched before, and that it isn't fetched now. */
    showPreSalesOrderRemarks(): void;
    outPreGoodsSales(): void;
    /** What is in the chosen box of services. */
    viewChooseServiceBox(): void;
    /** How many units of a line come back. */
    editSingleReturn(line: SalesGoodsLine): void;
    /** The member key: whoever is served is taken off, and the next one can be typed. */
    resetAccount(): void;
    /** Asks who buys, before his first goods. */
    inputMemberInfo(): Promise<void>;
    newMsMemberAdd(): void;
    viewUserInfo(): void;
    getMemberTotalBalance(): void;
    syncMsMember(): void;
    updateMsMobile(): void;
    /** The promotions that fit the cart, to choose from; the payment has some to show by itself. */
    queryPromotion(): Promise<void>;
    queryServicePromotion(): Promise<void>;
    showPromotions(found: PromotionDraft, mustChoose: boolean): void;
    /** All promotions of the shop. */
    shopPromotion(): void;
    /** From the eleventh click on: how promotions and coupons are spread over the cart. */
    showTestMD(): void;
    /** For a shop's own key: tells the store of the cart. */
    getPromotion(): unknown;
    /** The member's coupons; "goodsTicket" asks for his proof first, where the shop wants one. */
    memberPromition(use?: string): Promise<void>;
    /** Slips of the coupons that the cart would earn. */
    testPrintTicket(): void;
    showThirdGroupVerify(): void;
    getBuyCardBalance(): void;
    /** Codes that aren't goods, and the orders that customers scanned themselves: each waits for its part. */
    selectMsMemberTicket(code: string): unknown;
    addSmgGoods(code: string): unknown;
    addGoodsPackage(code: string): unknown;
    /** Works out anew what the packages in the cart earn. */
    goodsPackageSendTicketListFun(sale: Sale): void;
    /** An online order that its customer fetches. */
    openOnlineOrder(): void;
    smgOrder(): void;
    /** The codes of the chosen line's goods, or of those named. */
    viewSecurityCode(goodsId?: string, at?: CodePlace): void;
  }
}

/** A code that several goods bear: the cashier picks one, or none. */
export interface GoodsChoice extends FoundGoods {
  end(added: boolean): void;
}

/** Goods whose pieces need codes. */
interface WantedCodes {
  goodsId: string;
  /** What is to be mended. */
  at?: CodePlace;
}

/** The last search for a member. */
interface SearchedMember {
  /** For whom the store is being asked; empty once it has answered. */
  text: string;
  /** When it began, by `performance.now()`. */
  at: number;
}

/** An impatient Enter means the search that has just begun. */
export const isSecondPress = ({ at }: SearchedMember): boolean => performance.now() - at < 1000;

/** What stands on the screen beside the sale. A dialog is open while its record is there. */
interface CashierView {
  /** The scan field. */
  barCode: string;
  /** Why the last scan or key did nothing; read near the scan field. */
  notice: string;
  memberSearch: SearchedMember;
  /** How many sales are held. */
  hideSalesNum: number;
  /** The newest of them, by their ids. */
  heldIds: string[];
  goodsChoice: GoodsChoice | null;
  /** The first is being asked for, the others follow. */
  wantedCodes: WantedCodes[];
  serviceChoice: ServiceChoice | null;
  activityChoice: ActivityChoice | null;
  /** The goods search, with the text that it begins with and the units wanted. */
  goodsSearch: GoodsCondition | null;
}

export interface Cashier {
  readonly sale: Sale;
  readonly screen: CashierView;
  /** Puts the cursor into the scan field. */
  focusCode(): void;
}

export const newView = (): CashierView => ({
  barCode: '',
  notice: '',
  memberSearch: { text: '', at: Number.NEGATIVE_INFINITY },
  hideSalesNum: 0,
  heldIds: [],
  goodsChoice: null,
  serviceChoice: null,
  activityChoice: null,
  wantedCodes: [],
  goodsSearch: null,
});

const key: InjectionKey<Cashier> = Symbol('cashier');

/** Called by the screen itself, which lives from entry to leaving. */
export function openCashier(focusCode: () => void): Cashier {
  const cashier: Cashier = { sale: reactive(newSale()), screen: reactive(newView()), focusCode };
  provide(key, cashier);
  return cashier;
}

/** Called by a part in its setup. */
export function useCashier(): Cashier {
  const cashier = inject(key);
  if (!cashier) throw new Error('only a part of the cashier screen can ask for it');
  return cashier;
}
