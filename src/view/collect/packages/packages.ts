/** Packages: goods that are sold together or not at all. */

import { GOODS } from '@/backend/contract/classes';
import type { GoodsPackageLine } from '@/backend/contract/goods-base-utils';
import { answerTo, silentStore } from '@/core/calls/backend';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { releaseChosen } from '../cart/releases';
import type { Cashier } from '../cashier';
import { withWhatFollows } from '../goods/add-goods';
import type { WantedGoods } from '../goods/find-goods';
import { addInTurn, findSeveral, type Outcome } from '../goods/several-goods';
import { copySale } from '../sale-copy';
import type { Sale } from '../sale-state';
import { goodsPackageSendTicketListFun } from './package-gifts';

/** A scanned package. All its goods join the cart, or the sale stays as it was before the scan. */
export async function addGoodsPackage(cashier: Cashier, code: string): Promise<void> {
  const { sale, screen } = cashier;
  const refuse = (box: BoxOptions) => {
    screen.notice = `未加入购物车：${code}`;
    showBox({ kind: 'warning', ...box });
  };
  const goods = goodsOf(code);
  if (typeof goods === 'string') return refuse({ title: '操作提示', text: goods });
  const { found, ...looked } = await findSeveral(cashier, goods.map(wanted));
  if (found.length < goods.length) return refuse(whatIsMissing(code, looked));

  const putBack = copySale(sale);
  if (!(await releaseChosen(sale, { reason: '输入包商品' }))) return;
  const outcome = await withWhatFollows(cashier, async () => {
    const joined = await addInTurn(cashier, found);
    if (joined.added < goods.length) putBack();
    return joined;
  });
  if (outcome.added < goods.length) refuse(whatIsMissing(code, outcome));
  else addGifts(sale);
}

/** What the package holds, or why it can't be sold. */
function goodsOf(code: string): GoodsPackageLine[] | string {
  const answer = answerTo([GOODS, 'queryGoodPackageInfo', code]);
  if (answer.end === 'unknown') return `${silentStore}：${code}`;
  const goods = answer.end === 'done' ? (answer.data ?? []).filter(({ barCode }) => barCode) : [];
  if (goods.length > 0) return goods;
  return (answer.end === 'refused' && answer.info) || '您查找的包商品不存在或当前状态不可销售';
}

const wanted = (goods: GoodsPackageLine): WantedGoods => ({
  condition: goods.barCode ?? '',
  count: goods.goodsCount,
  source: { package: goods },
});

const whatIsMissing = (
  code: string,
  { refusals, isSilent }: Pick<Outcome, 'refusals' | 'isSilent'>,
): BoxOptions =>
  isSilent
    ? { text: `${silentStore}：${code}`, kind: 'error' }
    : { title: '包商品未加入购物车', text: refusals.join('\n') };

/** What was earned before the package came isn't lost when nobody says what it earns. */
function addGifts(sale: Sale): void {
  const earned = sale.packageGifts;
  if (!goodsPackageSendTicketListFun(sale)) sale.packageGifts = earned;
}
