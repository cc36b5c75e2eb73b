/**
 * What may still change on a sale that was sent. The store keeps it as it was first told: when it is sent once more,
 * only its payment may differ. Whatever else changed here would stand on the slip and on the screen, and nowhere in the
 * shop's books.
 */
import { copyOf } from '@/core/calls/kept-records';
import { pick } from '@/core/pick';
import { showBox } from '@/core/screen/message-boxes';
import { mayBeStored } from '@/view/pay/sent-document';
import { paymentBegun } from '../held-sales/held-sale';
import { type CardLine, getBaseList, type Sale, type SalesGoodsLine, type ServiceLine } from '../sale-state';
import type { SaleStage } from './sale-stage';

/** Why the sale can't be changed; null where it can: goods that joined or left since make another sale of it. */
export const sentRefusal = (sale: Sale): string | null => (isAsSent(sale) ? paymentBegun : null);

/** False: the cashier has read why not. */
export const mayStillChange = (sale: Sale): boolean => mayGoOn(sentRefusal(sale));

/**
 * Goods that came back, or what was paid ahead for an order, pay for one sale only. Once that sale was sent, it is
 * finished as it was sent, whatever changed since. Gives what has to be finished, or null.
 */
export function finishedAsSent({ returned, stage }: Sale): '换货' | '出单' | null {
  if (returned) return '换货';
  return stage?.sale.preSalesOrder && mayBeStored(stage.document) ? '出单' : null;
}

/**
 * Whether customer and way of selling may change. After a sale was sent they can't, also when its goods have changed,
 * until the cashier has begun another sale at the payment.
 */
export const mayBecomeAnother = (sale: Sale): boolean =>
  mayGoOn(sale.stage && (sentRefusal(sale) ?? changedText(finishedAsSent(sale))));

const changedText = (finished: string | null): string =>
  finished
    ? `商品已改动。请再次收款并选择“完成${finished}”，或清空商品`
    : '商品已改动。请再次收款并选择“继续收款”，返回后即可修改';

function mayGoOn(refusal: string | null): boolean {
  if (refusal !== null) showBox({ text: refusal, kind: 'warning' });
  return refusal === null;
}

/** What is sold, piece by piece where pieces have codes, in whatever order. */
function cartText(sale: Sale): string {
  const lines = getBaseList(sale).map((line) => {
    const { goodsId, cardNo, id, salesNumber, cardNumber, dealPrice, transactionPrice, amount } =
      line as Partial<SalesGoodsLine & ServiceLine & CardLine>;
    const units = salesNumber ?? cardNumber;
    return JSON.stringify([goodsId ?? cardNo ?? id, units, dealPrice ?? transactionPrice ?? amount]);
  });
  const pieces = Object.values(sale.codes.salesGoodsDetailExtendListData)
    .flat()
    .map(({ goodsId, seriesNumber, securityCode }) =>
      [goodsId, seriesNumber || '', securityCode || ''].join(),
    );
  return [...lines, ...pieces].sort().join();
}

/** The cart is still, or again, the one that was sent. Goods that joined or left it since make another sale of it. */
export const isAsSent = (sale: Sale): boolean =>
  sale.stage !== null && cartText(sale.stage.sale) === cartText(sale);

/** What `takeAsSent` puts back. Member and way of selling can't change while the sent sale is open. */
const changeable = [
  'salesGoodsList',
  'salesServiceList',
  'cardGoodsList',
  'totals',
  'codes',
  'guide',
  'handOver',
  'exchangeGoodsTag',
  'promotions',
  'awaitsDiscount',
  'packageGifts',
  'coupons',
  'storedValue',
  'superMemberChecked',
] as const satisfies (keyof Sale)[];

/** The sale at hand is again what was sent, whatever was done to it meanwhile. */
export function takeAsSent(sale: Sale, { sale: sent }: SaleStage): void {
  Object.assign(sale, copyOf(pick(sent, changeable)));
}
