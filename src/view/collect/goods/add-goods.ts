/** Goods that were found join the cart, at the price of whoever buys them. */
import { app } from '@/core/application';
import { showBox, type Tell } from '@/core/screen/message-boxes';
import { runIfOffered } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { guidesFor } from '@/services/people/guides';
import { combineGoods } from '../cart/add-to-cart';
import { isSameGoods } from '../cart/cart-lines';
import { autoManage } from '../cart/line-pricing';
import type { Cashier } from '../cashier';
import { askForCodes, lackingUnits, shownRows } from '../codes/sale-codes';
import { endAwaitedDiscount } from '../discounts/awaited-discount';
import { isGuidePerLine } from '../guides/guide-rules';
import type { GoodsBaseRecord, Sale, SalesGoodsLine } from '../sale-state';
import type { FoundGoods } from './find-goods';
import { isBoxCode, isInvoicedElsewhere, unitsMeant, withSource } from './goods-hits';

/** Dialogs that open by themselves wait until the last of the goods is added, and then come one after the other. */
export async function withWhatFollows<T>(cashier: Cashier, add: () => Promise<T>): Promise<T> {
  const { sale } = cashier;
  const lacked = lackingUnits(sale);
  const lines = sale.salesGoodsList.length;
  try {
    return await add();
  } finally {
    for (const [goodsId, units] of lackingUnits(sale))
      if (units > (lacked.get(goodsId) ?? 0)) askForCodes(cashier, goodsId);
    if (sale.salesGoodsList.length > lines) runIfOffered('checkGoodsMemberJoint');
  }
}

/** Of several hits the cashier picks one. False when he picks none. */
export const offerChoice = ({ screen }: Cashier, found: FoundGoods): Promise<boolean> =>
  new Promise((end) => {
    screen.goodsChoice = { ...found, end };
  });

/** Adds goods whose code had one hit. False when they stay out, which `tell` has been told. */
export async function addHit(
  cashier: Cashier,
  hit: SalesGoodsLine,
  { count, source = {}, price }: Omit<FoundGoods, 'hits'>,
  tell?: Tell,
): Promise<boolean> {
  const { sale } = cashier;
  const goods = withSource(hit, source);
  if (app.funConfig.isAllowTaxSales && !setting('isMustTaxSales')) warnOfInvoicing(goods);
  if (sale.handOver.isDeposit) Object.assign(goods, { securityCode: '', selfLogisticsCode: '' });
  if (isCodeInCart(sale, goods)) {
    const title = `商品：${goods.goodsName}，重复的物流码：${goods.securityCode}`;
    (tell ?? showBox)({ title, kind: 'error' });
    return false;
  }
  return addPriced(cashier, goods, { count, source, price }, tell);
}

/** The goods' special code may stand on any number of pieces. */
const isCodeInCart = (sale: Sale, { goodsId, securityCode, specialBottomCode }: SalesGoodsLine): boolean =>
  !sale.handOver.isDeposit &&
  Boolean(securityCode) &&
  securityCode !== specialBottomCode &&
  shownRows(sale, goodsId).some((row) => row.securityCode === securityCode);

export function warnOfInvoicing(goods: GoodsBaseRecord): void {
  if (isInvoicedElsewhere(goods)) showBox({ title: '请注意,收银机与商品开票属性不一致!', kind: 'warning' });
}

export async function addPriced(
  { sale, screen }: Cashier,
  goods: SalesGoodsLine,
  { count, source, price }: Omit<FoundGoods, 'hits'>,
  tell?: Tell,
): Promise<boolean> {
  endAwaitedDiscount(sale);
  inheritGuide(sale, goods);
  const priced = autoManage(sale, goods, tell, price);
  goods.chooseFlag = true;
  if (isBoxCode(goods)) goods.currentNumber = goods.salesNumber;
  const added = priced && (await combineGoods(sale, goods, unitsMeant(goods, count), source?.order, tell));
  if (added) screen.barCode = '';
  screen.notice = added ? '' : `未加入购物车：${goods.goodsName}`;
  return added;
}

/** New goods get the guide of the last line, when that guide may sell them. */
function inheritGuide(sale: Sale, goods: SalesGoodsLine): void {
  const last = sale.salesGoodsList.at(-1);
  if (!last?.guideId) return;
  if (!guidesFor(goods).some((guide) => guide.id === last.guideId)) return;
  goods.exField2 = last.exField2;
  const keepsOwn = isGuidePerLine() && sale.salesGoodsList.some((line) => isSameGoods(line, goods));
  if (keepsOwn) return;
  const { guideId, guideNo, guideName } = last;
  Object.assign(goods, { guideId, guideNo, guideName });
}
