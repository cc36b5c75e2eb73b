/** What a cart must pass before it may be paid, in this order. The first refusal is shown and ends the walk. */
import { app } from '@/core/application';
import type { BoxOptions } from '@/core/message-boxes';
import { setting } from '@/core/settings';
import { getStaffList, needSeller } from '@/services/guides';
import { type Sale, sellsGoods } from '../sale-state';
import { depositFault, depositLimitFault, packFault, refreshDeposits, stockFault } from './stock-at-settle';

export interface Stop {
  /** What the cashier is told; some refusals need no words. */
  box?: BoxOptions;
  /** After the box, if any, the guide choice opens, and settling goes on from there. */
  needsGuide?: true;
}

export type CartCheck = (sale: Sale) => Stop | null;

const told = (title: string, text: string, kind: BoxOptions['kind'] = 'error'): Stop => ({
  box: { title, text, kind },
});

const isTelesales = () => app.currentUser?.shopType === '7';
const inPreSale = ({ collect_index }: Sale) => collect_index.preActivityModel || collect_index.preGoodsModel;

/** Each piece that needs a serial or anti-counterfeit code has it. */
const codesFilledIn: CartCheck = (sale) => {
  if (!sellsGoods(sale) || !setting('isSecurityCodeFlag') || sale.isDeposit || sale.depositList.length > 0)
    return null;
  const complete = sale.salesGoodsList
    .filter(({ securityCodeFlag = '' }) => ['1', '2'].includes(securityCodeFlag))
    .every((line) => line.securityItemFlag && sale.salesGoodsDetailExtendListData[line.goodsId]);
  return complete ? null : told('操作提示', '存在商品序列号防伪码填写不完整', 'warning');
};

const cartNotEmpty: CartCheck = (sale) =>
  sellsGoods(sale) && sale.salesGoodsList.length === 0
    ? told('', '当前没有订单，请先选择商品!', 'warning')
    : null;

/** In a shop with counters each line is credited to a guide of its own. */
const linesHaveGuides: CartCheck = (sale) => {
  if (!sellsGoods(sale) || !setting('shopContainer') || !needSeller('goods') || isTelesales()) return null;
  const lacking = sale.salesGoodsList.findLast((line) => {
    const exempt =
      (line.ispromotion && !setting('isAllowPromotionGoodsGuide')) ||
      (line.ticketFlag && !setting('isAllowTicketGoodsGuide'));
    return !exempt && !(line.guideId && line.guideNo);
  });
  return lacking ? told('', `请选择商品:${lacking.goodsName}所属销售导购！`, 'warning') : null;
};

const shiftIsOpen: CartCheck = () => (app.initCycle === 'NoApplyCylce' ? told('', app.initCycleInfo) : null);

const memberForDeposit: CartCheck = (sale) =>
  sale.isPartDeposit && !app.msMember ? told('操作提示', '单品寄存必须输入会员', 'warning') : null;

const memberRequired: CartCheck = () =>
  setting('isMustMemberSales') && !app.msMember ? told('操作提示', '请先输入会员', 'warning') : null;

const depositsAndStockFit: CartCheck = (sale) => {
  if (!sellsGoods(sale) || inPreSale(sale)) return null;
  const limit = sale.isPartDeposit ? depositLimitFault(sale) : null;
  if (limit !== null) return told('操作提示', limit);
  refreshDeposits(sale);
  const stock = () => (sale.isDeposit ? null : stockFault(sale));
  const fault = (sale.isPartDeposit ? depositFault(sale) : stock()) ?? packFault(sale);
  return fault === null ? null : told('操作提示', fault);
};

const memberForTelesales: CartCheck = () =>
  isTelesales() && !app.msMember
    ? {
        box: {
          title: '请输入会员号码',
          text: '电话订单必须输入会员信息',
          kind: 'warning',
          confirm: '立即输入',
        },
      }
    : null;

/** Nothing is shown: the total on the screen says it. */
const totalNotNegative: CartCheck = (sale) => (sale.totalPrice < 0 ? {} : null);

/** Without counters the whole sale has one guide; a typed one must exist. */
const saleHasGuide: CartCheck = (sale) => {
  if (!sellsGoods(sale) || setting('shopContainer') || isTelesales() || !needSeller('goods')) return null;
  if (!sale.inputStaff) return { needsGuide: true };
  const typed = getStaffList(sale.staffNo).find(({ no, name }) =>
    [`[${no}]${name}`, `[${no}]${name}(外)`].includes(sale.inputStaff),
  );
  if (!typed)
    return {
      needsGuide: true,
      box: { title: '收款提示', text: '导购员不存在,请重新选择!', kind: 'warning', confirm: '前往选择' },
    };
  if (!sale.salesmanId || !sale.staffNo)
    Object.assign(sale, { salesmanId: typed.id, staffNo: typed.no, staffName: typed.name });
  return null;
};

export const cartChecks: CartCheck[] = [
  codesFilledIn,
  cartNotEmpty,
  linesHaveGuides,
  shiftIsOpen,
  memberRequired,
  memberForDeposit,
  depositsAndStockFit,
  memberForTelesales,
  totalNotNegative,
  saleHasGuide,
];
