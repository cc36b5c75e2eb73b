import type { DepositDetail, SalesGoodsLine } from '@/backend/contract/goods-record';
import { fromJson } from '@/backend/contract/json-text';
import type { GoodsSettlement, JsonOrEmpty, SoldLine } from '@/backend/contract/settlement';
import { Refusal } from '../../answer';
import { type Db, first } from '../../database';
import { isGoods } from '../payments/paid-lines';
import { differ } from '../payments/pay-lines';
import type { DocumentInfo, DocumentToSave } from '../sales/settlement';

/** All goods on the lines leave the shelf; a line that takes money off isn't goods. */
export const allUnits = (lines: SoldLine[]): DocumentToSave['goodsOut'] =>
  lines
    .filter(({ dealPrice }) => dealPrice >= 0)
    .map(({ goodsId, salesNumber }) => ({ goodsId, units: salesNumber }));

/** Paid goods that stay in the shop until they are fetched. */
export const unitsLeftHere = (deposits: JsonOrEmpty<DepositDetail[]>): DocumentToSave['goodsOut'] =>
  deposits
    ? fromJson(deposits).map(({ goodsId, depositNumber }) => ({ goodsId, units: -depositNumber }))
    : [];

/** What the kinds of goods sale have in common; each says itself which goods leave the shelf. */
export function goodsDocument(
  kind: string,
  sale: [...GoodsSettlement, ...more: unknown[]],
): DocumentToSave & { lines: SoldLine[] } {
  const [requestId, info, lines, promotions, coupons, payWay, combinationPay, heldSaleId, , ...more] = sale;
  return {
    kind,
    requestId,
    payWay,
    combinationPay,
    heldSaleId,
    info: fromJson(info),
    lines: fromJson(lines),
    goodsOut: [],
    relations: { promotions, coupons, more },
  };
}

/** A sale is refused whose amount isn't what its lines and the cash rounding come to. */
export function checkTotal({ info, lines }: { info: DocumentInfo; lines: SoldLine[] }): void {
  const total = lines.reduce((sum, { dealPrice, salesNumber }) => sum + dealPrice * salesNumber, 0);
  if (differ(total + (info.gainsLoss ?? 0), info.realPay)) throw new Refusal('单据金额与商品明细不符');
}

/** Goods that the shop no longer has can't be sold. */
export function checkGoods(db: Db, lines: SalesGoodsLine[]): void {
  const gone = lines.find(
    (line) => isGoods(line) && !first(db, 'select id from goods where id = ?', line.goodsId),
  );
  if (gone) throw new Refusal(`商品已下架：${gone.goodsName}`);
}
