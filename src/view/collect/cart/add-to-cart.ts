/** The one step through which priced goods join the cart. */
import { app } from '@/core/application';
import { showBox, type Tell } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { keyCapOf } from '@/core/screen/shortcuts';
import { setting } from '@/core/settings';
import { doGwdPrice } from '@/services/goods/codes';
import { fieldsOf, noCode } from '@/view/codes/code-rows';
import { takeScannedCode } from '../codes/sale-codes';
import { isGuidePerLine, standsInField } from '../guides/guide-rules';
import { tellEndedPreSale } from '../modes/ended-pre-sale';
import { type AnyLine, getBaseList, isOfSale, type Sale, type SalesGoodsLine } from '../sale-state';
import { withOrder } from '../scan-to-buy/orders-in-cart';
import { findEqualLine, inheritedGuide, isSameGoods } from './cart-lines';
import { priceForBuyer } from './goods-prices';
import { currentBuyer } from './line-pricing';
import { couponRelease, promotionRelease, type ReleaseRules, release } from './releases';
import { checkSalesNumber } from './stock-check';

/** The line of a scan-to-buy order from which the goods come. */
export interface OrderLine {
  salesId?: string;
  salesNumber?: number;
  /** The customer was promised `dealPrice` for one unit. */
  disPrice?: boolean;
  dealPrice?: number;
  guideId?: string;
  guideNo?: string;
  guideName?: string;
}

/** False when the goods stay out: the cashier keeps his promotions, or stock refuses. */
export async function combineGoods(
  sale: Sale,
  goods: SalesGoodsLine,
  goodsNumber?: number,
  order?: OrderLine,
  tell?: Tell,
): Promise<boolean> {
  if (isOfSale(sale)) {
    (tell ?? showBox)({ text: '退货模式下，不能添加新商品', kind: 'warning' });
    return false;
  }
  if (!(await mayJoin(sale, goods))) return false;
  const count = goodsNumber || 1;
  takeOrder(goods, order);
  takeOwnGuide(sale, goods, order);
  if (!goods.goodsPackageId && !order && !goods.autoDiscount)
    goods.dealPrice = priceForBuyer(goods, currentBuyer());

  const inCart = sale.salesGoodsList[findEqualLine(sale.salesGoodsList, goods)];
  const wanted = { ...goods, salesNumber: count + (inCart?.salesNumber ?? 0) };
  if (!(await checkSalesNumber(sale, wanted, { adding: count, offerDeposit: true, tell }))) return false;

  if (!order) doGwdPrice(setting('posGwdBarcode'), goods);
  return join(sale, { ...goods, salesNumber: count }, order);
}

/** Chosen promotions and coupons that the new goods would make wrong have to go first. */
async function mayJoin(sale: Sale, goods: SalesGoodsLine): Promise<boolean> {
  // A package has asked before the first of its goods.
  if (goods.goodsPackageId) return true;
  const same = sale.salesGoodsList.filter((line) => isSameGoods(line, goods));
  const ask = async (rules: ReleaseRules, reason: string) =>
    (await release(sale, rules, { reason })) !== null;
  if (!same.some((line) => line.goodsPackageId)) {
    if (same.some((line) => line.inPromotion)) return ask(promotionRelease, '修改促销商品数量');
    if (same.some((line) => line.inTicketFlag)) return ask(couponRelease, '修改参与用券商品数量');
  }
  if (goods.chooseFlag && sale.salesGoodsList.some((line) => line.inTicketFlag))
    return ask(couponRelease, '修改购物车商品数量');
  return true;
}

function takeOrder(goods: SalesGoodsLine, order: OrderLine | undefined): void {
  if (!order?.disPrice || order.dealPrice === undefined) return;
  const price = Math.round(order.dealPrice);
  Object.assign(goods, {
    dealPrice: price,
    oriDealPrice: price,
    disValue: Math.round(goods.salesPrice - price),
    manualDiscount: 'DZ',
    remarks: '扫码购折扣价',
    smgGoodsPrice: true,
  });
}

/** Where lines keep their own guides, new goods get the order's guide, else the one who stands in the guide field. */
function takeOwnGuide(sale: Sale, goods: SalesGoodsLine, order: OrderLine | undefined): void {
  if (!isGuidePerLine()) return;
  const { staffNo, staffName, salesmanId } = sale.guide;
  if (order?.guideId) {
    const { guideId, guideNo, guideName } = order;
    Object.assign(goods, { guideId, guideNo, guideName });
  } else if (staffNo && standsInField(sale.guide, staffNo, staffName))
    Object.assign(goods, { guideId: salesmanId, guideNo: staffNo, guideName: staffName });
}

/** He was there before these goods, which may be the next customer's. */
function nameMember({ isMemberKnown, returned }: Sale): void {
  const { msMember } = app;
  if (!msMember || isMemberKnown || returned) return;
  const { name, mobile } = msMember;
  tellInPassing(
    `会员仍是 ${[name, mobile].filter(Boolean).join(' ')}，其他顾客请按 ${keyCapOf('resetAccount')}`,
  );
}

function join(sale: Sale, scanned: SalesGoodsLine, order: OrderLine | undefined): boolean {
  const goods = { ...scanned, ...(fieldsOf(scanned).length > 0 && { ...noCode, seriesNumber: '' }) };
  const returnMode = sale.mode === 'return';
  const lines = sale.salesGoodsList;
  if (lines.length === 0) nameMember(sale);
  sale.lastOrder = null;
  tellEndedPreSale(sale);
  const equal = lines[findEqualLine(lines, goods)];

  if (equal && returnMode) equal.salesReturnNo = (equal.salesReturnNo ?? 0) + goods.salesNumber;
  else if (equal) {
    equal.salesNumber += goods.salesNumber;
    Object.assign(equal, withOrder(equal, order));
  } else {
    if (returnMode) goods.salesReturnNo = goods.salesNumber;
    goods.oriSalesPrice = goods.salesPrice;
    goods.oriSMmberPrice = goods.memberPrice;
    Object.assign(goods, inheritedGuide(lines, goods, sale.guide.salesmanId));
    lines.push(goods);
    for (const [place, line] of lines.entries()) line.goodsIndex = place;
  }
  takeScannedCode(sale, scanned);
  choose(sale, equal ?? (lines.at(-1) as SalesGoodsLine));
  return true;
}

/** The cashier stands on this line and on no other; a quantity that was being typed is closed. */
export function choose(sale: Sale, chosen: AnyLine | undefined): void {
  for (const line of getBaseList(sale)) {
    if (line.checked && line !== chosen) line.checked = false;
    closeQuantity(line);
  }
  if (chosen) chosen.checked = true;
}

export function closeQuantity(line: AnyLine): void {
  if ('showinput' in line && line.showinput) line.showinput = false;
}
