/** Into a return and out of it again. */
import type { ReturnableLine, ReturnChoice, ReturnLine, SaleToReturn } from '@/backend/contract/returns';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { agreesTo, type BoxOptions, showBox, warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { addSalesGrantPermissionsRecord, delSalesGrantPermissionsRecord } from '@/global/grant-records';
import { queryMsMemberById, setMsMember } from '@/services/people/current-member';
import { findUser } from '@/services/people/operator-names';
import { isLocked } from '@/view/pay/sent-document';
import { leaveReturnOpen } from '@/view/refund/left-return';
import { loadPastSale, mayComeBack } from '@/view/returns/load-past-sale';
import { returnable } from '@/view/returns/return-lines';
import { findUnbookedPayments } from '@/view/unbooked/unbooked-payments';
import { fileGrants } from '../checkout/left-sale';
import { mayReplaceCart } from '../held-sales/replace-cart';
import { serveNextCustomer } from '../sale-endings';
import {
  type Exchange,
  newGuide,
  newReturn,
  replaceSale,
  type Sale,
  type SaleGuide,
  saleGuide,
} from '../sale-state';
import { leftExchange } from './sent-exchange';

/** Goods come back: of an earlier sale by its number, or whatever lies on the counter. False: nothing has changed. */
export async function beginReturn(sale: Sale, choice: ReturnChoice, typedNo: string): Promise<boolean> {
  const salesNo = typedNo.trim().toUpperCase();
  if (!salesNo && choice !== 'none') {
    showBox({ text: '请输入退货单号' });
    return false;
  }
  // Also for a return without a sale, a number that was typed is checked.
  if (choice === 'none' && salesNo && !(await mayComeBack(salesNo, choice))) return false;
  const found = choice === 'none' ? null : await loadPastSale(salesNo, choice);
  if (choice !== 'none' && !found) return false;
  if (!(await mayReplaceCart(sale, '购物车中现有的商品将被清除，需要保留时请先挂单。'))) return false;
  if (found) takeSale(sale, found, choice);
  else takeCounter(sale);
  return true;
}

function takeCounter(sale: Sale): void {
  replaceSale(sale, { mode: 'return', returned: newReturn() });
  setMsMember(null);
}

export function takeSale(
  sale: Sale,
  found: SaleToReturn,
  choice: ReturnChoice,
  exchange: Exchange | null = null,
): void {
  const { goodssales, isDepoistOrderReturnFlag, giftCouponsMap } = found;
  const member = goodssales.memberId ? queryMsMemberById(goodssales.memberId) : null;
  // The new goods are for the same member. While he can't be read, somebody else could take his place.
  if (exchange && member === undefined) {
    showBox({ text: '没有取到原销售单的会员资料，请稍后重新换货。', kind: 'warning' });
    return;
  }
  const isWhole = choice === 'all';
  const header = isGuideChosenAnew() ? { ...goodssales, guideId: null, guideName: null } : goodssales;
  replaceSale(sale, {
    mode: 'return',
    salesGoodsList: linesOf(found, isWhole),
    guide: guideOf(header),
    returned: newReturn({
      sale: { ...header, memberNo: member?.no, hasDepoist: Boolean(isDepoistOrderReturnFlag) },
      scale: isWhole ? 'FULL' : 'PART',
      giftCards: giftCouponsMap ?? {},
      exchange,
    }),
  });
  setMsMember(member ?? null, { keepsPrices: true });
}

/** A whole return takes all that is left; of a part the goods are counted up. */
function linesOf({ goodssales, goodssalesDetail }: SaleToReturn, isWhole: boolean): ReturnLine[] {
  return goodssalesDetail.map((line) => {
    const salesReturnNo = isWhole ? returnable(line) : 0;
    const keepsGuide = keepsLineGuide(line, Boolean(goodssales.guideId));
    return {
      ...line,
      ...(keepsGuide ? {} : { guideId: '', guideNo: '', guideName: '' }),
      salesReturnNo,
      totalPrice: salesReturnNo * line.dealPrice,
      zOriDealPrice: line.dealPrice,
      oriSalesPrice: line.oriSalesPrice ?? line.salesPrice,
      checked: false,
      showinput: false,
    };
  });
}

/** In some shops the guide of a return is chosen anew. */
const isGuideChosenAnew = () => Boolean(app.funConfig.isAllowRefundGoodsSelectGuide);

function keepsLineGuide({ guideOfficeId }: ReturnableLine, saleHasGuide: boolean): boolean {
  if (!isGuideChosenAnew()) return true;
  return !saleHasGuide && (setting('posGuideAllshop') || guideOfficeId === app.currentUser?.officeId);
}

function guideOf({ guideId }: Pick<GoodsSales, 'guideId'>): SaleGuide {
  const guide = findUser(guideId);
  return guide ? saleGuide(guide) : newGuide();
}

/** The refund was sent, and isn't finished: nothing of it can be changed any more. */
export const isRefundOpen = ({ returned }: Sale): boolean => returned !== null && isLocked(returned);

function openRefundText({ returned }: Sale): string {
  const { saved } = returned!.sent!;
  return saved
    ? `退货单${saved.salesNo}的退款尚未完成，已留在销售记录中，请在那里继续处理。`
    : '退货单可能已经保存。退出后收银界面会一直提示，核对之前请勿付款给顾客。';
}

/** What was sent and isn't finished, and what the cashier can do about it; null when nothing was. */
function unfinished(sale: Sale): Pick<BoxOptions, 'text' | 'confirm' | 'cancel'> | null {
  if (isRefundOpen(sale)) return { text: openRefundText(sale), confirm: '继续退款', cancel: '退出退货' };
  const left = leftExchange(sale);
  return left && { text: left.text, confirm: '继续结算', cancel: '退出换货' };
}

/** Before another screen opens in the middle of a return, the cashier is asked, also in a whole one. */
export async function mayOpenOtherScreen(sale: Sale): Promise<boolean> {
  if (!sale.returned || sale.returned.hasLedOn || !app.currentUser) return true;
  return hasGoods(sale) && !isRefundOpen(sale) && !sale.stage ? mayDropGoods(sale) : mayLeave(sale);
}

/** The return ends with the screen. Whoever logs out wasn't asked, and is told. */
export function abandonReturn(sale: Sale): void {
  if (!sale.returned) return;
  endGrants(sale);
  const { text } = (!app.currentUser && unfinished(sale)) || {};
  leaveReturnOpen(sale.returned.sent);
  if (text) warn(text);
}

/** The cashier wants to sell again: out of a return, or of an exchange from either page. False: he stays. */
export async function leaveReturn(sale: Sale): Promise<boolean> {
  const leaves = await mayLeave(sale);
  if (leaves) endReturn(sale);
  return leaves;
}

/** With a refund that isn't finished the cashier had better stay. */
async function mayLeave(sale: Sale): Promise<boolean> {
  const open = unfinished(sale);
  if (open) {
    const question = showBox({ title: '操作提示', kind: 'warning', ...open, noEscape: true });
    return (await question.answer) === 'cancel';
  }
  // A whole return is soon entered again, so nobody is asked. In an exchange the customer is still waiting.
  const isSoonThere = sale.returned?.scale === 'FULL' && !sale.returned.exchange;
  return isSoonThere || !hasGoods(sale) || mayDropGoods(sale);
}

/** Whether goods that come back were entered. In an exchange that has come to the new goods there always are some. */
const hasGoods = ({ totals, returned }: Sale): boolean =>
  totals.totalCount > 0 || returned?.exchange?.page === 'sales';

async function mayDropGoods({ returned }: Sale): Promise<boolean> {
  const isSelling = returned?.exchange?.page === 'sales';
  return agreesTo({
    title: '操作提示',
    text: isSelling ? '换货尚未完成，退回的商品和新选的商品都将被清除。' : '已录入的退货商品将被清除。',
    kind: 'warning',
    confirm: returned?.exchange ? '退出换货' : '退出退货',
    cancel: '取消',
    cancelFirst: true,
  });
}

/** What was saved and isn't finished keeps the rights that were lent for it. An exchange has some of both kinds. */
function endGrants({ stage, returned }: Sale): void {
  if (stage) fileGrants(stage);
  const refund = returned?.sent?.saved;
  if (refund) addSalesGrantPermissionsRecord('refund', refund.salesNo);
  for (const business of ['refund', 'exchange']) delSalesGrantPermissionsRecord(business);
}

/** The next customer comes. Rights that were lent for this return end with it. */
export function endReturn(sale: Sale, lastOrder: Sale['lastOrder'] = null): void {
  const mayBePaid = sale.stage !== null;
  leaveReturnOpen(sale.returned?.sent ?? null);
  endGrants(sale);
  serveNextCustomer(sale, 'return', lastOrder);
  if (mayBePaid) findUnbookedPayments();
}
