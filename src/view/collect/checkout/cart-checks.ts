/** What a cart must pass before it may be paid, in this order. The first refusal is shown and ends the walk. */

import { toJson } from '@/backend/contract';
import { CODES } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { runOperation } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { isHandOverDue } from '@/core/start/shift-check';
import { needSeller } from '@/services/people/guides';
import { lacksSellingShop } from '@/services/places/selling-shop';
import { isTelesales } from '@/services/places/shop-type';
import { codeStop } from '@/view/codes/check-codes';
import { type CodePlace, goodsRules } from '@/view/codes/code-faults';
import { codesToCheck, lackingUnits } from '../codes/sale-codes';
import { endAwaitedDiscount } from '../discounts/awaited-discount';
import { mayHaveGuide } from '../guides/guide-rules';
import { giftedValueFits, promotionsAreSeen, promotionsMayBeUsed } from '../promotions/promotion-checks';
import { isPartDeposit, isPreSale, type Sale, sellsGoods } from '../sale-state';
import { cardSaleFits, serviceSaleFits } from './card-and-service-checks';
import { type CartCheck, guideMissing, memberWanted, told } from './cart-check';
import { couponsAreFree, goodsCardsCover, membershipCovers } from './member-checks';
import {
  exchangePaysNothingBack,
  memberForPreSale,
  orderAsItStands,
  orderNotSoldYet,
  pickedGoodsAreSold,
  saleNotExchangedYet,
  wholeOrderMayStay,
} from './pre-sale-checks';
import { depositFault, depositLimitFault, packFault, refreshDeposits, stockFault } from './stock-at-settle';

/** Opens the code dialog at the code that has to be corrected. */
const opensCodes = (goodsId: string, at?: CodePlace) => () => runOperation('viewSecurityCode', goodsId, at);

/** Each piece that needs a serial or anti-counterfeit code has it. */
const codesFilledIn: CartCheck = (sale) => {
  if (!codesToCheck(sale) || sale.handOver.depositList.length > 0) return null;
  const [goodsId] = [...lackingUnits(sale)].find(([, units]) => units > 0) ?? [];
  if (!goodsId) return null;
  const stop = told('操作提示', '存在商品序列号防伪码填写不完整', 'warning');
  return { ...stop, opens: opensCodes(goodsId) };
};

const cartNotEmpty: CartCheck = (sale) =>
  sellsGoods(sale) && sale.salesGoodsList.length === 0
    ? told('', '当前没有订单，请先选择商品!', 'warning')
    : null;

/** In a shop with counters each line is credited to a guide of its own. */
const linesHaveGuides: CartCheck = (sale) => {
  if (!sellsGoods(sale) || !setting('shopContainer') || !needSeller('goods') || isTelesales()) return null;
  const lacking = sale.salesGoodsList.findLast(
    (line) => mayHaveGuide(line) && !(line.guideId && line.guideNo),
  );
  return lacking ? told('', `请选择商品:${lacking.goodsName}所属销售导购！`, 'warning') : null;
};

/**
 * Each piece that leaves the shop has a code, and no code stands twice. The store may know a code as sold, or doubt it
 * and leave the decision to the cashier.
 */
const codesAreGood: CartCheck = (sale) => {
  const goods = codesToCheck(sale) ?? [];
  const stop = codeStop({
    goods,
    rules: goodsRules,
    askStore: goods.length > 0 && sale.codes.verifyBottonCodeFlag ? () => askAboutCodes(sale) : null,
    doubted: '是否继续',
  });
  if (!stop) return null;
  const { box, isDoubt, at } = stop;
  if (!isDoubt) return { box, ...(at && { opens: opensCodes(at.goodsId, at.at) }) };
  const goesOn = async () => {
    sale.codes.verifyBottonCodeFlag = false;
    return true;
  };
  return { box, goesOn };
};

const askAboutCodes = ({ codes, salesGoodsList }: Sale) =>
  answerTo([
    CODES,
    setting('checkSalesRepeatBottomCodeFlag') ? 'checkSalesRepeatBottomCode' : 'checkSalesValidBottomCode',
    toJson({ goodsSalesDetailSecurityList: codes.salesGoodsDetailExtendListData }),
    toJson(salesGoodsList),
    '',
  ]);

const shiftIsOpen: CartCheck = () => (isHandOverDue() ? told('', app.initCycleInfo) : null);

const memberForDeposit: CartCheck = (sale) =>
  isPartDeposit(sale) && !app.msMember ? memberWanted('操作提示', '单品寄存必须输入会员') : null;

const memberRequired: CartCheck = () =>
  setting('isMustMemberSales') && !app.msMember ? memberWanted('操作提示', '请先输入会员') : null;

const depositsAndStockFit: CartCheck = (sale) => {
  if (!sellsGoods(sale) || isPreSale(sale)) return null;
  const limit = isPartDeposit(sale) ? depositLimitFault(sale) : null;
  if (limit !== null) return told('操作提示', limit);
  refreshDeposits(sale);
  const stock = () => (sale.handOver.isDeposit ? null : stockFault(sale));
  const fault = (isPartDeposit(sale) ? depositFault(sale) : stock()) ?? packFault(sale);
  return fault === null ? null : told('操作提示', fault);
};

const sellingShopChosen: CartCheck = () =>
  lacksSellingShop() ? { goesOn: async () => (await runOperation('selectSalseShop')) === true } : null;

const memberForTelesales: CartCheck = () =>
  isTelesales() && !app.msMember
    ? {
        box: {
          title: '请输入会员号码',
          text: '电话订单必须输入会员信息',
          kind: 'warning',
          confirm: '立即输入',
        },
        asksMember: true,
      }
    : null;

/** Nothing is shown: the total on the screen says it. */
const totalNotNegative: CartCheck = (sale) => (sale.totals.totalPrice < 0 ? {} : null);

/** Without counters the whole sale has one guide. */
const saleHasGuide: CartCheck = (sale) =>
  sellsGoods(sale) && !setting('shopContainer') ? guideMissing(sale, 'goods') : null;

/** Lines that were to get a discount by hand, and got none, have their automatic prices again. */
const pricesAreBack: CartCheck = (sale) => {
  endAwaitedDiscount(sale);
  return null;
};

export const cartChecks: CartCheck[] = [
  pricesAreBack,
  codesFilledIn,
  promotionsAreSeen,
  cartNotEmpty,
  linesHaveGuides,
  codesAreGood,
  shiftIsOpen,
  memberForPreSale,
  orderNotSoldYet,
  orderAsItStands,
  wholeOrderMayStay,
  saleNotExchangedYet,
  pickedGoodsAreSold,
  memberRequired,
  memberForDeposit,
  promotionsMayBeUsed,
  giftedValueFits,
  depositsAndStockFit,
  cardSaleFits,
  serviceSaleFits,
  sellingShopChosen,
  memberForTelesales,
  totalNotNegative,
  saleHasGuide,
  goodsCardsCover,
  couponsAreFree,
  membershipCovers,
  exchangePaysNothingBack,
];
