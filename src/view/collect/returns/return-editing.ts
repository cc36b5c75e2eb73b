/** How the cashier changes what comes back: by scans, keys and touch. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { app } from '@/core/application';
import { showBox, warn } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';
import { functionOf } from '@/core/screen/shortcuts';
import type { GoodsCondition } from '@/services/goods/codes';
import { countUp, setUnits } from '@/view/returns/return-lines';
import { choose } from '../cart/add-to-cart';
import { exchangedWhole } from '../cart/cart-totals';
import type { Cashier } from '../cashier';
import { takeScannedCode } from '../codes/sale-codes';
import { offerChoice, withWhatFollows } from '../goods/add-goods';
import { findGoods } from '../goods/find-goods';
import { unitsMeant } from '../goods/goods-hits';
import { checkedLine, type GoodsBaseRecord, type Sale } from '../sale-state';
import { isRefundOpen } from './return-mode';

/** A refund that was sent stays as it is. False: the cashier has been told. */
export function mayChangeReturn(sale: Sale): boolean {
  if (isRefundOpen(sale)) showBox({ text: '退款已经开始，不能修改退货商品。', kind: 'warning' });
  return !isRefundOpen(sale);
}

/** Other prices would change the lines of a sale that is exchanged whole, and not what it is worth. */
export function mayDiscountReturn(sale: Sale): boolean {
  if (!exchangedWhole(sale)) return mayChangeReturn(sale);
  warn('整单退换按原单实付金额抵扣，退回的商品不能打折');
  return false;
}

/** Goods of the sale have been scanned: one more unit of them, or as many as were asked for, comes back. */
export async function takeBack(cashier: Cashier, { condition, count }: GoodsCondition): Promise<void> {
  const { sale, screen } = cashier;
  if (!mayChangeReturn(sale)) return;
  const own = sale.salesGoodsList.filter((line) => [line.barCode, line.no].includes(condition));
  if (own.length > 0) return takeUnits(cashier, own, count ?? 1);
  // The code of a box or of a single piece.
  const found = findGoods(sale, { condition, count });
  if ('box' in found) {
    screen.notice = found.box.text ?? '';
    showBox(found.box);
    return;
  }
  const hits = found.hits.filter(({ goodsId }) =>
    sale.salesGoodsList.some((line) => line.goodsId === goodsId),
  );
  const [hit] = hits;
  if (!hit) return tellStranger(cashier, '退货模式下，不能添加新商品');
  // Part of a code or name fits several goods, of which the cashier picks one.
  if (hits.some(({ goodsId }) => goodsId !== hit.goodsId)) {
    withWhatFollows(cashier, () => offerChoice(cashier, { ...found, hits }));
    return;
  }
  const lines = sale.salesGoodsList.filter(({ goodsId }) => goodsId === hit.goodsId);
  await takeUnits(cashier, lines, unitsMeant(hit, count) ?? 1, hit);
}

/** Goods that weren't in the sale. In an exchange they may be the new ones, scanned a step too early. */
export function tellStranger({ sale, screen }: Cashier, title: string): void {
  screen.notice = title;
  const { keyCap } = functionOf('settlementModal');
  const text = sale.returned?.exchange ? `换购的新商品，请按 ${keyCap} 后再扫描。` : '';
  showBox({ title, text, kind: 'warning' });
}

const isStillInShop = ({ depositPojo }: SalesGoodsLine) =>
  Number(depositPojo?.depositNumber ?? 0) > Number(depositPojo?.depositReturnNo ?? 0);

const takeUnits = (cashier: Cashier, lines: SalesGoodsLine[], units: number, scanned?: SalesGoodsLine) =>
  withWhatFollows(cashier, async () => {
    const { sale, screen } = cashier;
    const isWhole = sale.returned?.scale === 'FULL';
    if (!isWhole && !countUp(lines, units)) {
      // Whether goods that were left in the shop have been fetched since, no scan tells.
      const left = lines.find(isStillInShop);
      if (left) {
        screen.barCode = '';
        runOperation('editSingleReturn', left);
        return;
      }
      choose(sale, lines[0]);
      screen.notice = '不能超出可退数量';
      showBox({ text: screen.notice, kind: 'warning' });
      return;
    }
    if (scanned?.securityCode) takeScannedCode(sale, scanned);
    choose(sale, lines.findLast(({ salesReturnNo = 0 }) => salesReturnNo > 0) ?? lines[0]);
    screen.barCode = '';
    screen.notice = isWhole ? '整单退货，已包含该商品' : '';
  });

/** Goods that were picked from a list. False when the sale hasn't got them. */
export async function takeBackPicked(
  cashier: Cashier,
  picked: GoodsBaseRecord,
  count?: number,
): Promise<boolean> {
  const lines = cashier.sale.salesGoodsList.filter(({ goodsId }) => goodsId === picked.goodsId);
  if (lines.length === 0) tellStranger(cashier, '订单退货模式下，不能添加新商品');
  else if (mayChangeReturn(cashier.sale)) await takeUnits(cashier, lines, unitsMeant(picked, count) ?? 1);
  return lines.length > 0;
}

/** In a return of a part the chosen line no longer comes back; a whole return stays whole. */
export function clearReturned(sale: Sale): void {
  const line = checkedLine(sale);
  if (!app.canSales || !line || sale.returned?.scale === 'FULL' || !mayChangeReturn(sale)) return;
  setUnits(line, { picked: '0', inShop: line.depositPojo ? '0' : null });
}
