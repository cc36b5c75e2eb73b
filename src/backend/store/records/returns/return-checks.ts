/** Whether goods may come back as the till wants it: their units, and what they are worth. */
import type { ReturnLine } from '@/backend/contract/returns';
import { Refusal } from '../../answer';
import { type Db, first } from '../../database';
import { YUAN } from '../../money';
import { differ } from '../payments/pay-lines';
import { type ReturnRequest, waysBack } from './money-back';
import { giftCardsKept, worthOf } from './return-payments';
import { left, type SoldRow } from './returned-sales';

/** The most that cash rounding may change, and the most by which the money paid out may miss what is due. */
export const LARGEST_ROUNDING = YUAN;
const SAME_AMOUNT = YUAN / 10;

export function checkUnits(lines: ReturnLine[], sold: ReturnLine[] | null): void {
  if (!lines.some(({ salesReturnNo }) => salesReturnNo > 0)) throw new Refusal('没有可退的商品');
  for (const { id, goodsName, salesReturnNo } of lines) {
    if (!(Number.isInteger(salesReturnNo) && salesReturnNo > 0))
      throw new Refusal(`退货数量不正确：${goodsName}`);
    const line = sold?.find((each) => each.id === id);
    if (sold && !line) throw new Refusal(`不是该销售单的商品：${goodsName}`);
    if (line && salesReturnNo > left(line)) throw new Refusal(`退货数量超过可退数量：${goodsName}`);
  }
  if (new Set(lines.map(({ id }) => id)).size < lines.length && sold) throw new Refusal('退货商品重复');
}

export function checkMoney(db: Db, request: ReturnRequest, sale: SoldRow | null, sold: ReturnLine[]): void {
  const { header, lines } = request;
  const { realPay, receivedMoney, gainsLoss } = header;
  const worth = sale
    ? worthWithoutGifts(db, sale, sold, lines)
    : lines.reduce((sum, { dealPrice, salesReturnNo }) => sum + dealPrice * salesReturnNo, 0);
  if (-gainsLoss >= LARGEST_ROUNDING) throw new Refusal(TOO_MUCH);
  // The last return makes up for all that rounding has added to those before.
  const due = sale ? Math.min(worth, moneyLeft(db, sale).paid) : worth;
  if (due + realPay >= LARGEST_ROUNDING) throw new Refusal('退款金额小于应退金额');
  checkWorth(db, gainsLoss - realPay, worth, sale);
  const out = waysBack(request).reduce((total, { payMoney }) => total - payMoney, 0);
  if (differ(out, -receivedMoney) || Math.abs(out + realPay) > SAME_AMOUNT)
    throw new Refusal('各退款方式金额合计与应退金额不符');
}

/** What the goods are worth, without the used gift cards that they had earned. */
export const worthWithoutGifts = (db: Db, sale: SoldRow, sold: ReturnLine[], lines: ReturnLine[]): number =>
  worthOf(sold, lines) - giftCardsKept(db, sale, sold, lines);

const TOO_MUCH = '退款金额大于退货商品金额';

/** All returns of a sale together give back no more than was paid for it, but for what cash rounding adds. */
export function checkWorth(db: Db, due: number, worth: number, sale: SoldRow | null): void {
  if (due >= worth + 100) throw new Refusal(TOO_MUCH);
  if (sale && due >= moneyLeft(db, sale).unrounded + 100) throw new Refusal('退款金额超过销售单的可退金额');
}

/** What was paid for the sale, without what came back already; and the same as if nothing had been rounded. */
function moneyLeft(db: Db, { salesNo, infoJson }: SoldRow): { paid: number; unrounded: number } {
  const { realPay, gainsLoss = 0 } = JSON.parse(infoJson);
  const back = first<{ money: number; rounding: number }>(
    db,
    `select coalesce(-sum(json_extract(infoJson, '$.realPay')), 0) as money,
       coalesce(sum(json_extract(infoJson, '$.gainsLoss')), 0) as rounding
     from sale where returnOf = ? and cancelled = 0`,
    salesNo,
  )!;
  return { paid: realPay - back.money, unrounded: realPay - gainsLoss - back.money - back.rounding };
}
