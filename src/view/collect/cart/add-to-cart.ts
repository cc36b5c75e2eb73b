/** The one step through which priced goods join the cart. */
import { showBox } from '@/core/screen/message-boxes';
import { runIfOffered } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { doGwdPrice } from '@/services/codes';
import type { Sale, SalesGoodsLine } from '../sale-state';
import { findEqualLine, inheritedGuide, isGuidePerLine, returnable, withOrder } from './cart-lines';
import { priceForBuyer } from './goods-prices';
import { currentBuyer } from './line-pricing';
import { guideRules, resetDiscountFn, resetTicketsFn } from './releases';
import { checkSalesNumber } from './stock-check';

/** The line of a scan-to-buy order from which the goods come. */
export interface OrderLine {
  salesId?: string;
  salesNumber?: number;
  /** Set when the order discounted the goods; `dealPrice` is then its price for one unit. */
  disPrice?: number;
  dealPrice?: number | '';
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
): Promise<boolean> {
  if (!(await releaseForGoods(sale, goods))) return false;
  const count = goodsNumber || 1;
  takeOrder(goods, order);
  takeOwnGuide(sale, goods, order);
  if (!goods.goodsPackageId && !order && !goods.autoDiscount)
    goods.dealPrice = priceForBuyer(goods, currentBuyer());

  const inCart = sale.salesGoodsList[findEqualLine(sale.salesGoodsList, goods, guideRules())];
  const wanted = { ...goods, salesNumber: count + (inCart?.salesNumber ?? 0) };
  if (!(await checkSalesNumber(sale, wanted, { adding: count, offerDeposit: true }))) return false;

  if (!order) doGwdPrice(setting('posGwdBarcode'), goods);
  return join(sale, { ...goods, salesNumber: count }, order);
}

/** Chosen promotions and coupons that the new goods would make wrong have to go first. */
async function releaseForGoods(sale: Sale, goods: SalesGoodsLine): Promise<boolean> {
  const same = sale.salesGoodsList.filter((line) => line.barCode === goods.barCode);
  if (!same.some((line) => line.goodsPackageId)) {
    if (same.some((line) => line.inPromotion)) return resetDiscountFn(sale, '修改促销商品数量');
    if (same.some((line) => line.inTicketFlag)) return resetTicketsFn(sale, '修改参与用券商品数量');
  }
  if (goods.chooseFlag && sale.salesGoodsList.some((line) => line.inTicketFlag))
    return resetTicketsFn(sale, '修改购物车商品数量');
  return true;
}

function takeOrder(goods: SalesGoodsLine, order: OrderLine | undefined): void {
  if (!order?.disPrice || order.dealPrice === undefined || order.dealPrice === '') return;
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
  if (!isGuidePerLine(guideRules())) return;
  const { staffNo, staffName, salesmanId, inputStaff } = sale.guide;
  const chosen = `[${staffNo}]${staffName}`;
  if (order?.guideId) {
    const { guideId, guideNo, guideName } = order;
    Object.assign(goods, { guideId, guideNo, guideName });
  } else if (staffNo && [chosen, `${chosen}(外)`].includes(inputStaff))
    Object.assign(goods, { guideId: salesmanId, guideNo: staffNo, guideName: staffName });
}

function join(sale: Sale, goods: SalesGoodsLine, order: OrderLine | undefined): boolean {
  const returnMode = sale.mode === 'return';
  const lines = sale.salesGoodsList;
  sale.lastOrder = null;
  const equal = lines[findEqualLine(lines, goods, guideRules())];

  if (equal && returnMode && sale.returned?.sale && returnable(equal) === equal.salesReturnNo) {
    showBox({ text: '不能超出可退数量' });
    choose(sale, equal);
    return false;
  }
  if (equal && returnMode) equal.salesReturnNo = (equal.salesReturnNo ?? 0) + 1;
  else if (equal) {
    equal.salesNumber += goods.salesNumber;
    Object.assign(equal, withOrder(equal, order));
  } else {
    if (returnMode) goods.salesReturnNo = sale.returned?.scale === 'FULL' ? returnable(goods) : 1;
    goods.oriSalesPrice = goods.salesPrice;
    goods.oriSMmberPrice = goods.memberPrice;
    Object.assign(goods, inheritedGuide(lines, goods, sale.guide.salesmanId, guideRules()));
    lines.push(goods);
    for (const [place, line] of lines.entries()) line.goodsIndex = place;
    runIfOffered('checkGoodsMemberJoint');
  }
  choose(sale, equal ?? (lines.at(-1) as SalesGoodsLine));
  return true;
}

/** The cashier stands on this line and on no other; a quantity that was being typed is closed. */
export function choose(sale: Sale, chosen: SalesGoodsLine | undefined): void {
  for (const line of sale.salesGoodsList) {
    if (line.checked && line !== chosen) line.checked = false;
    if (line.showinput) line.showinput = false;
  }
  if (chosen) chosen.checked = true;
}
