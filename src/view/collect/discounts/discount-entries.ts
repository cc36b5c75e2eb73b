/** The ways into a discount by hand: what each asks of operator and cart. What follows is the same for all. */
import { GOODS_KINDS } from '@/backend/contract/classes';
import { answerTo, refusalIn } from '@/core/calls/backend';
import type { BoxOptions } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import type { DiscountType } from '@/services/goods/bargaining-limits';
import { isClickSendGoods, type Sale, type SalesGoodsLine, type SellingMode } from '../sale-state';

/** Why there is no discount; null for nothing. */
type EntryCheck = (sale: Sale, chosen: Partial<SalesGoodsLine>) => BoxOptions | null;

export interface DiscountEntry {
  /** One line, or the whole bill. */
  of: 'line' | 'bill';
  title: string;
  /** The right that it takes. Another operator may lend it. */
  right: string;
  /** Only a shop that has this right in use has such discounts. */
  whereInUse?: true;
  /** The right whose value is the operator's lowest discount; the same where none is named. */
  lowest?: string;
  /** Which of the back office's limits holds. */
  limit?: DiscountType;
  /** The discount costs the shop nothing: a partner bears it. */
  borneByPartner?: true;
  /** While the member's cards pay for the goods there is none, and the cashier is told which. */
  notWithCards?: string;
  /** Run in this order; the first refusal counts. */
  checks: EntryCheck[];
  /** How the question begins about promotions and coupons that stand in the way. */
  reasons?: { promotions: string; coupons: string };
}

const warning = (text: string): BoxOptions => ({ title: '操作提示', text, kind: 'warning' });

const isJointOperation: EntryCheck = (_, { mainWay }) =>
  Number(mainWay) === 3 ? null : { text: '请选择联营商品' };

/** Goods, and whole kinds of them, may be kept out of single discounts. */
const mayBeDiscounted: EntryCheck = (_, { allowDiscount, goodsId = '' }) => {
  if (allowDiscount === 'N') return { title: '操作提示', text: '商品不允许进行折扣' };
  const kind = answerTo([GOODS_KINDS, 'getKindByGoodsId', goodsId]);
  if (kind.end !== 'done') return { title: '操作提示', text: refusalIn(kind), kind: 'error' };
  return (kind.data || 'Y') === 'Y' ? null : { text: '商品不允许单品折' };
};

const where =
  (holds: () => boolean, check: EntryCheck): EntryCheck =>
  (...asked) =>
    holds() ? check(...asked) : null;

const unitsComeBack: EntryCheck = ({ mode }, { salesReturnNo }) =>
  mode === 'return' && !salesReturnNo ? warning('请填写退货/换货数量再进行操作') : null;

const isSold =
  (discount: string): EntryCheck =>
  (_, { ispromotion, ticketFlag }) => {
    if (ispromotion === '1') return warning(`赠品不可${discount}`);
    return ticketFlag ? warning(`优惠券不可${discount}`) : null;
  };

const isNotAllGiven: EntryCheck = ({ salesGoodsList }) =>
  salesGoodsList.every(isClickSendGoods) ? warning('赠送商品不能整单折') : null;

const anythingComesBack: EntryCheck = ({ mode, salesGoodsList }) =>
  mode === 'return' && salesGoodsList.every(({ salesReturnNo }) => !salesReturnNo)
    ? warning('请至少填写一个商品的退货/换货数量之后再操作')
    : null;

const reasons = (discount: string) => ({
  promotions: `${discount}商品为促销商品时`,
  coupons: `${discount}商品为用券商品时`,
});

const singleGoods: DiscountEntry = {
  of: 'line',
  title: '单品折扣',
  right: 'billdiscGoodsType',
  limit: 'goods',
  notWithCards: '单品折扣',
  checks: [where(() => !setting('isAllowDiscountNoLimit'), mayBeDiscounted), isSold('单品折')],
  reasons: reasons('单品折'),
};
const customerRelation: DiscountEntry = {
  of: 'line',
  title: '客情折扣',
  right: 'customerBilldiscBillType',
  limit: 'guest',
  lowest: 'billdiscGoodsType',
  checks: [unitsComeBack, isSold('客情折')],
  reasons: reasons('客情折'),
};
const jointOperation: DiscountEntry = {
  of: 'line',
  title: '联营单品折扣',
  right: 'billdiscMainWayGoodsType',
  limit: 'goods',
  lowest: 'billdiscGoodsType',
  whereInUse: true,
  borneByPartner: true,
  checks: [isJointOperation, unitsComeBack, isSold('单品折')],
  reasons: reasons('单品折'),
};
const wholeBill: DiscountEntry = {
  of: 'bill',
  title: '整单折扣',
  right: 'billdiscBillType',
  limit: 'order',
  notWithCards: '整单折扣',
  checks: [isNotAllGiven],
  reasons: { promotions: '有促销商品存在时使用整单折', coupons: '用券时使用整单折' },
};
const returnedGoods: DiscountEntry = {
  of: 'line',
  title: '单品折扣',
  right: 'refundBilldiscGoodsType',
  limit: 'goods',
  checks: [
    where(() => setting('isAllowDiscountRefundLimit'), mayBeDiscounted),
    unitsComeBack,
    isSold('单品折'),
  ],
};
const wholeReturn: DiscountEntry = {
  of: 'bill',
  title: '整单折扣',
  right: 'refundBilldiscBillType',
  limit: 'order',
  checks: [isNotAllGiven, anythingComesBack],
};
/** Goods that come back keep their promotions and coupons, and have a lowest discount of their own. */
const inReturn = (entry: DiscountEntry): DiscountEntry => ({
  ...entry,
  lowest: returnedGoods.right,
  reasons: undefined,
});

const ofGoods = {
  billdiscGoodsType: singleGoods,
  billdiscBillType: wholeBill,
  customerBilldiscBillType: customerRelation,
  billdiscMainWayGoodsType: jointOperation,
};
const ofReturns = {
  billdiscGoodsType: returnedGoods,
  billdiscBillType: wholeReturn,
  refundBilldiscGoodsType: returnedGoods,
  refundBilldiscBillType: wholeReturn,
  customerBilldiscBillType: inReturn(customerRelation),
  billdiscMainWayGoodsType: inReturn(jointOperation),
};
const ofServices: Partial<typeof ofReturns> = {
  billdiscGoodsType: {
    of: 'line',
    title: '服务单品折扣',
    right: 'billdiscGoodsTypeService',
    notWithCards: '单品折扣',
    reasons: { promotions: '服务单品折', coupons: '服务单品折' },
    checks: [isSold('服务单品折')],
  },
  billdiscBillType: {
    of: 'bill',
    title: '服务整单折扣',
    right: 'billdiscBillTypeService',
    notWithCards: '整单折扣',
    checks: [],
    reasons: { promotions: '服务整单折', coupons: '服务整单折' },
  },
};

export type DiscountOperation = keyof typeof ofReturns;

/** The same keys discount whatever the screen sells or takes back. Undefined: there is no such discount here. */
export function discountEntry(operation: DiscountOperation, mode: SellingMode): DiscountEntry | undefined {
  if (mode === 'card') return undefined;
  const entries: Partial<Record<DiscountOperation, DiscountEntry>> =
    { return: ofReturns, service: ofServices }[mode as string] ?? ofGoods;
  return entries[operation];
}
