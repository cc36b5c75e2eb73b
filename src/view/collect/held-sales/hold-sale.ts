/** The cart is put aside until its customer comes back, and the next one is served. */

import { toJson } from '@/backend/contract';
import { GOODS } from '@/backend/contract/classes';
import type { HeldSaleHeader } from '@/backend/contract/held-sale';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { localStorageH2 } from '@/core/calls/large-value-store';
import { showBox, warn } from '@/core/screen/message-boxes';
import { lateCodes } from '@/core/screen/scans';
import { thirdPartyAuthorizationMap } from '@/global/grant-records';
import type { Cashier } from '../cashier';
import { couponRelations } from '../coupons/coupon-lines';
import { endAwaitedDiscount } from '../discounts/awaited-discount';
import { serveNextCustomer } from '../sale-endings';
import { isPreSale, promotionRelations, type Sale, sellsGoods } from '../sale-state';
import { heldSaleHeader, heldSaleKind, linesToHold, paymentBegun, returnUnderWay } from './held-sale';

/** Why this cart can't be held. Null: it can. */
export function holdRefusal(sale: Sale): string | null {
  if (!sellsGoods(sale)) return '服务和礼金卡不能挂单';
  if (sale.returned) return returnUnderWay(sale.returned);
  if (sale.salesGoodsList.length === 0) return '没有商品需要挂单';
  // A held sale knows nothing of the order: its customer would pay the advance again.
  if (sale.preSalesOrder) return '预售出单的商品不能挂单，请完成收款，或取消出单';
  return sale.stage ? paymentBegun : null;
}

/** False when the cart stays. */
export function holdSale({ sale, screen }: Cashier): boolean {
  if (sale.mode === 'return' || !app.canSales) return false;
  const refused = holdRefusal(sale);
  if (refused) {
    showBox({ text: refused, kind: 'warning' });
    return false;
  }
  endAwaitedDiscount(sale);
  if (sale.handOver.depositList.length > 0) showBox({ text: '挂单时原寄存数据将会清空' });
  if (!findUnansweredHold(sale)) return notHeld(noAnswer);
  const header = heldSaleHeader(sale, app);
  const sent = { header, known: sale.unansweredHold?.known ?? screen.heldIds };
  const answer = save(sale, header);
  if (answer.end === 'refused') return notHeld(refusalIn(answer));
  // Without its number the sale isn't known to be held, until it is seen among the held sales.
  const id = answer.end === 'done' && (answer.data || sale.tmpSalesId || heldAs(sale, sent));
  if (!id) {
    sale.unansweredHold = sent;
    return notHeld(noAnswer);
  }
  const { promotionshowList } = sale.promotions;
  if (promotionshowList) localStorageH2.setItem(id, JSON.stringify(promotionshowList));
  thirdPartyAuthorizationMap.set(id, sale.grants);
  serveNextCustomer(sale, 'hold');
  return true;
}

/** What was scanned before the cashier read this is the next customer's, and must not join the cart that stays. */
function notHeld(text: string): false {
  showBox({ text, kind: 'error' }).answer.then(() => {
    const missed = lateCodes.splice(0);
    if (missed.length > 0) warn(`没有录入 ${missed.join('、')}，请在挂单后重新扫描`);
  });
  return false;
}

const noAnswer = '没有收到挂单结果，可能已经挂单。请再次挂单：将先核对，不会重复挂单。';

const save = (sale: Sale, header: HeldSaleHeader) =>
  answerTo([
    GOODS,
    'salesPauseSave',
    toJson(header),
    toJson(linesToHold(sale.salesGoodsList)),
    toJson(promotionRelations(sale)),
    toJson(couponRelations(sale)),
    isPreSale(sale) ? toJson(sale.preSalesActivity ?? {}) : null,
  ]);

/**
 * A hold without an answer may stand among the held sales: then the cart takes its place. False: the store doesn't say.
 */
export function findUnansweredHold(sale: Sale): boolean {
  if (!sale.unansweredHold || sale.tmpSalesId) return true;
  const id = heldAs(sale, sale.unansweredHold);
  sale.tmpSalesId = id ?? '';
  return id !== null;
}

/**
 * The held sale that an unanswered hold has become, as one that is new; empty for none. Null: the store doesn't say.
 */
function heldAs(sale: Sale, { header, known }: NonNullable<Sale['unansweredHold']>): string | null {
  const answer = answerTo([GOODS, 'queryTempGoodsSales', heldSaleKind(sale), toJson({}), 0, 100]);
  const rows = answer.end === 'done' ? (answer.data?.goodssales ?? []) : [];
  const held = rows.find(
    ({ id, cashierId, memberId, realPay }) =>
      !known.includes(id) &&
      cashierId === app.currentUser?.id &&
      (memberId || '') === header.memberId &&
      realPay === header.realPay,
  );
  return answer.end === 'unknown' ? null : (held?.id ?? '');
}
