/** Asks the shop's stock before a line may hold more units, and offers to leave in the shop what is short. */

import { toJson } from '@/backend/contract';
import { DEPOSITS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { has } from '@/core/rights';
import { agreesTo, showBox, type Tell } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { depositOf, offersDeposit, pickedUnits, unitsInCart, withDeposit } from '../deposits/deposits';
import { isPreSale, type Sale, type SalesGoodsLine } from '../sale-state';
import {
  depositOffer,
  describeGoods,
  isKindListed,
  isShort,
  quantityInStock,
  stockRefusal,
  unitsShort,
} from './stock-rules';

interface QuantityCheck {
  /** Units that are about to join the cart; 0 when a line of the cart has changed. */
  adding?: number;
  /** What is short may be left in the shop, if the customer agrees. */
  offerDeposit?: boolean;
  /** Whoever adds several goods names all that are refused in one message. */
  tell?: Tell;
}

/** Goods of some kinds have to be taken along. */
export function mayStay(line: SalesGoodsLine, tell: Tell = showBox): boolean {
  if (!isKindListed(line, setting('posDepositLimitByKind'))) return true;
  tell({ title: describeGoods(line), text: '不支持寄存!', kind: 'warning' });
  return false;
}

/**
 * Whether the line may hold its units. A refusal is shown, and cuts the line back to what the shop has.
 * Answered at once, unless the cashier has to be asked.
 */
export async function checkSalesNumber(
  sale: Sale,
  line: SalesGoodsLine,
  { adding = 0, offerDeposit = false, tell }: QuantityCheck = {},
): Promise<boolean> {
  // A coupon lies on no shelf.
  if (isPreSale(sale) || line.ticketFlag) return true;
  const { isDeposit } = sale.handOver;
  if (isDeposit && !mayStay(line, tell)) return false;
  const picked = pickedUnits(sale, line.goodsId);
  if (isDeposit || sale.mode === 'return' || !isShort(line, line.salesNumber - picked)) return true;

  if (offerDeposit && mayLeaveInShop(line)) {
    if (await acceptDeposit(sale, line, adding, picked)) return true;
    refuse(line, 700, tell);
  } else refuse(line, 0, tell);
  return false;
}

function mayLeaveInShop(line: SalesGoodsLine): boolean {
  const offered =
    has('singleDeposit') &&
    Boolean(app.funConfig.isDepositFunc) &&
    offersDeposit() &&
    line.salesNumber > line.quantity;
  if (!offered) return false;
  const answer = ask([DEPOSITS, 'checkSingleDeposit', toJson(line), 'false'], {
    alert: true,
  });
  return Boolean(answer);
}

async function acceptDeposit(
  sale: Sale,
  line: SalesGoodsLine,
  adding: number,
  picked: number,
): Promise<boolean> {
  const sold = unitsInCart(sale.salesGoodsList, line.goodsId) + adding;
  const toDeposit = unitsShort(sold - picked, line.quantity);
  const deposits = await agreesTo({
    title: '操作提示',
    text: depositOffer(line.quantity, sold, picked, toDeposit),
    kind: 'warning',
    cancel: '取消',
    noEscape: true,
  });
  if (!deposits) return false;
  const deposit = { ...depositOf(sale, line), salesNumber: sold, depositNumber: toDeposit };
  sale.handOver.depositList = withDeposit(sale.handOver.depositList, deposit);
  return true;
}

function refuse(line: SalesGoodsLine, delay: number, tell: Tell | undefined): void {
  const showStock = String(app.currentUser?.shopStockSwitch ?? '') !== '0';
  const box = {
    title: describeGoods(line),
    text: stockRefusal(line.quantity, showStock),
    kind: 'warning',
  } as const;
  if (tell) tell(box);
  else if (delay) setTimeout(() => showBox(box), delay);
  else showBox(box);
  line.salesNumber = quantityInStock(line);
}
