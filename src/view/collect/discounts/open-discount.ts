/** From the key to the open dialog: whatever stands in the way of a discount is told, or goes first. */
import { app } from '@/core/application';
import { showBox, warn } from '@/core/screen/message-boxes';
import { type Authoriser, runWithRight } from '@/global/authorisation';
import type { Money } from '@/services/money';
import {
  beforeDiscount,
  chosenForServices,
  combinedRelease,
  couponRelease,
  promotionRelease,
  type ReleaseRules,
  release,
  releaseServices,
} from '../cart/releases';
import { cardsPay } from '../goods-cards/goods-cards';
import { mayDiscountReturn } from '../returns/return-editing';
import {
  checkedLine,
  chosenLine,
  getBaseList,
  type Sale,
  type SalesGoodsLine,
  type ServiceLine,
} from '../sale-state';
import { mayStillChange } from '../saving/as-sent';
import { type DiscountEntry, type DiscountOperation, discountEntry } from './discount-entries';
import type { DiscountBase } from './discount-figures';
import { type OfferedMode, offeredModes } from './discount-modes';
import { type DiscountedLine, discountedLines, wholeBase } from './discounted-lines';

declare module '@/core/screen/operations' {
  interface Operations extends Record<DiscountOperation, () => void> {
    giveAwayGoods(): void;
  }
}

/** A discount that is being typed. */
export interface Discount {
  entry: DiscountEntry;
  /** Who has lent the right; he answers for it until it is confirmed. */
  by: Authoriser | null;
  modes: OfferedMode[];
  lines: DiscountedLine[];
  base: DiscountBase;
  /** What the line's unit, or the bill, costs as it stands. */
  now: Money;
}

export function openDiscount(sale: Sale, operation: DiscountOperation, open: (discount: Discount) => void) {
  const entry = discountEntry(operation, sale.mode);
  if (!entry || !app.canSales || !mayDiscountReturn(sale)) return;
  if (!mayStillChange(sale)) return;
  if (entry.whereInUse && !app.usableTokenList.includes(entry.right)) return;
  if (entry.notWithCards && cardsPay(sale)) {
    showBox({ text: `使用储值卡支付，不能再使用${entry.notWithCards}功能` });
    return;
  }
  runWithRight(entry.right, (by) => {
    const begin = () => {
      const modes = offeredModes(entry.of);
      if (modes.length === 0) {
        showBox({ text: entry.of === 'line' ? '没有配置单品折打折方式！' : '没有配置整单折打折方式！' });
        return;
      }
      const lines = discountedLines(sale, entry.of);
      const now = entry.of === 'line' ? lines[0]!.now : sale.totals.totalPrice;
      open({ entry, by, modes, lines, base: wholeBase(lines, entry.of), now });
    };
    if (refused(sale, entry)) return;
    if (sale.mode === 'service') withFreeServices(sale, entry, begin);
    else if (!asksForRelease(sale, entry)) begin();
  });
}

function refused(sale: Sale, { of, checks }: DiscountEntry): boolean {
  const goods = getBaseList(sale);
  const chosen = chosenLine(sale);
  if (goods.length === 0 || (of === 'line' && !chosen)) {
    warn(sale.mode === 'service' ? '请先选择一个服务' : '请先选择一个商品');
    return true;
  }
  for (const check of checks) {
    const refusal = check(sale, (chosen ?? {}) as Partial<SalesGoodsLine>);
    if (refusal) {
      showBox(refusal);
      return true;
    }
  }
  return false;
}

/**
 * Goods in a promotion or with a coupon get no discount beside it. True: the cashier is asked. He starts anew then, on
 * the prices that he sees.
 */
function asksForRelease(sale: Sale, { of, reasons }: DiscountEntry): boolean {
  if (!reasons) return false;
  const lines = of === 'line' ? [checkedLine(sale)!] : sale.salesGoodsList;
  const promotions = lines.some((line) => line.autoDiscount || line.inPromotion);
  const coupons = lines.some((line) => line.inTicketFlag);
  if (promotions) {
    const rules = of === 'bill' && coupons ? combinedRelease : promotionRelease;
    releaseForDiscount(sale, beforeDiscount(rules), reasons.promotions);
  } else if (coupons) release(sale, couponRelease, { reason: reasons.coupons });
  return promotions || coupons;
}

async function releaseForDiscount(sale: Sale, rules: ReleaseRules, reason: string): Promise<void> {
  if (await release(sale, rules, { reason })) sale.awaitsDiscount = true;
}

/** The discount begins once the promotions are gone. After coupons, which can be kept, the cashier starts anew. */
async function withFreeServices(
  sale: Sale,
  { of, reasons }: DiscountEntry,
  begin: () => void,
): Promise<void> {
  const goes = chosenForServices(sale);
  const isMeant = of === 'bill' || goes === 'promotions' || (chosenLine(sale) as ServiceLine).inTicketFlag;
  if (!goes || !isMeant) begin();
  else if ((await releaseServices(sale, goes, reasons![goes])) && goes === 'promotions') begin();
}
