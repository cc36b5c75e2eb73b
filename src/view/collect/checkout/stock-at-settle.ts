/** Whether the shop has what is sold, or the customer leaves what is short in the shop. */

import { toJson } from '@/backend/contract';
import { DEPOSITS } from '@/backend/contract/classes';
import { type BackendReply, formatErrorInfo, nodeAjax } from '@/core/calls/backend';
import { isShort, isStockFree, unitsShort } from '../cart/stock-rules';
import { offersDeposit, pickedUnits, unitsInCart } from '../deposits/deposits';
import { type DepositDetail, isPartDeposit, type Sale, type SalesGoodsLine } from '../sale-state';

const lineEnd = '\r\n';

type Goods = Pick<DepositDetail, 'barCode' | 'goodsName'>;

const describe = ({ barCode, goodsName }: Goods, colon = '：') =>
  `商品条码${colon}${barCode}${lineEnd}商品名称：${goodsName}${lineEnd}`;

/** Where goods may stay in the shop, the cashier is told how many have to. */
const shortageText = (goods: Goods, units: number, colon = ':'): string =>
  offersDeposit()
    ? `${describe(goods, colon)}库存不足  应寄存数量为：${units}${lineEnd}`
    : `${describe(goods)}库存不足${lineEnd}`;

/** The deposits brought in step with the cart; what is neither sold nor left any more drops out. */
export function refreshDeposits(sale: Sale): void {
  sale.handOver.depositList = sale.handOver.depositList
    .map((deposit) => {
      const lines = sale.salesGoodsList.filter(({ goodsId }) => goodsId === deposit.goodsId);
      return {
        ...deposit,
        salesNumber: unitsInCart(lines, deposit.goodsId),
        quantity: lines.at(-1)?.quantity ?? deposit.quantity,
        manageMode: lines.findLast(({ manageMode }) => manageMode)?.manageMode ?? deposit.manageMode ?? 1,
      };
    })
    .filter(({ depositNumber, salesNumber }) => depositNumber !== 0 && salesNumber !== 0);
}

/** Coupons and discounts lie on no shelf. */
const liesOnShelf = (line: SalesGoodsLine): boolean =>
  !isStockFree(line) && !line.ticketId && line.dealPrice >= 0;

/** What is wrong with the single deposits, or with the stock of the goods beside them. */
export function depositFault(sale: Sale): string | null {
  let shortage: string | null = null;
  for (const deposit of sale.handOver.depositList) {
    const toHandOver = deposit.salesNumber - pickedUnits(sale, deposit.goodsId);
    const { depositNumber, quantity = 0 } = deposit;
    if (depositNumber < 0) return `${describe(deposit)}寄存数量为负数，请重新配置寄存数量`;
    if (toHandOver < depositNumber)
      return `${describe(deposit)}寄存数量不合理，当前寄存数量：${depositNumber}，最多寄存：${toHandOver}`;
    const short = unitsShort(toHandOver, quantity);
    if (short > depositNumber && isShort({ ...deposit, quantity }, toHandOver))
      shortage = shortageText(deposit, short, quantity > 0 ? ':' : '：');
  }
  const deposited = new Set(sale.handOver.depositList.map(({ goodsId }) => goodsId));
  const others = sale.salesGoodsList.filter((line) => liesOnShelf(line) && !deposited.has(line.goodsId));
  return shortage ?? others.flatMap((line) => shortageOf(sale, line)).at(-1) ?? null;
}

function shortageOf(sale: Sale, goods: SalesGoodsLine): string[] {
  const toHandOver = goods.salesNumber - pickedUnits(sale, goods.goodsId);
  return isShort(goods, toHandOver) ? [shortageText(goods, unitsShort(toHandOver, goods.quantity))] : [];
}

/** All goods of which the cart holds more than the shop has. */
export function stockFault(sale: Sale): string | null {
  const byGoods = new Map<string, SalesGoodsLine>();
  for (const line of sale.salesGoodsList.filter(liesOnShelf)) {
    const first = byGoods.get(line.goodsId);
    const salesNumber = (first?.salesNumber ?? 0) + line.salesNumber;
    byGoods.set(line.goodsId, { ...(first ?? line), salesNumber });
  }
  return [...byGoods.values()].flatMap((goods) => shortageOf(sale, goods)).join('') || null;
}

/** An answer without data refuses, and says why. A question that failed stops nobody. */
export function depositLimitFault({ handOver, salesGoodsList }: Sale): string | null {
  let fault: string | null = null;
  const judge = ({ data, info }: BackendReply<unknown>) => {
    if (!data) fault = formatErrorInfo(info);
  };
  nodeAjax([DEPOSITS, 'checkSingleDepositLimit', toJson(handOver.depositList), toJson(salesGoodsList)], {
    alert: true,
    success: judge,
    callback: judge,
  });
  return fault;
}

/** Goods of some kinds stay in the shop by whole packs only. Here the store refuses by answering with a text. */
export function packFault(sale: Sale): string | null {
  const { handOver, salesGoodsList } = sale;
  let fault: string | null = null;
  const judge = {
    alert: true,
    success: ({ data }: BackendReply<string | null>) => {
      fault = data || null;
    },
  };
  if (isPartDeposit(sale)) nodeAjax([DEPOSITS, 'mediumUnitLimit', toJson(handOver.depositList), '2'], judge);
  else if (handOver.isDeposit) nodeAjax([DEPOSITS, 'mediumUnitLimit', toJson(salesGoodsList), '1'], judge);
  return fault;
}

/** The stock as it is now, on the lines of the cart. */
export function refreshStock(sale: Sale): void {
  nodeAjax([DEPOSITS, 'refreshStock', toJson(sale.salesGoodsList)], {
    alert: true,
    success: ({ data }) => {
      if (!data) return;
      const stock = new Map(data.map(({ goodsId, quantity }) => [goodsId, quantity]));
      for (const line of sale.salesGoodsList) line.quantity = stock.get(line.goodsId) ?? 0;
    },
  });
}
