/** An earlier sale is asked about and loaded. Until the cashier has agreed to everything nothing else changes. */

import dayjs from 'dayjs';
import { COUPONS, GOODS } from '@/backend/contract/classes';
import type {
  ReturnChoice,
  ReturnPurpose,
  SaleToReturn,
  UsedGiftedCoupons,
} from '@/backend/contract/returns';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { app, ownShopId } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { type BoxOptions, showBox, warn } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { isReturn } from '@/view/slips/stored-receipt';
import { returnable, scatteredText } from './return-lines';
import { isReturnable } from './return-refusal';

/** Why goods are wanted back: what is asked then, and in which words. */
interface LoadFor {
  purpose: ReturnPurpose;
  name: '退货' | '退换货';
  unpaidInParts: string;
  /** Asked by the number alone. */
  questions: Question[];
  rules: Rule[];
}

/** Null: the sale isn't loaded, and the cashier knows why. */
export async function loadPastSale(
  salesNo: string,
  choice: ReturnChoice,
  kind = forRefund,
): Promise<SaleToReturn | null> {
  if (!(await mayComeBack(salesNo, choice, kind))) return null;
  const shopId = ownShopId();
  const answer = answerTo([
    GOODS,
    'queryReturnGoodsSalesDetailBySalesNo',
    salesNo,
    shopId,
    choice,
    kind.purpose,
  ]);
  const found = answer.end === 'done' ? answer.data : null;
  if (!found?.goodssalesDetail.length) {
    warn(refusalIn(answer) ?? '没有查找到数据', { kind: 'error' });
    return null;
  }
  for (const rule of kind.rules) {
    const objection = rule(found, choice, kind);
    if (objection && !(await isOverruled(objection))) return null;
  }
  return found;
}

export async function mayComeBack(salesNo: string, choice: ReturnChoice, kind = forRefund): Promise<boolean> {
  for (const question of kind.questions) if (!(await question(salesNo, choice, kind))) return false;
  return true;
}

/** False: the cashier knows why not, or has thought better of it. */
type Question = (salesNo: string, choice: ReturnChoice, kind: LoadFor) => boolean | Promise<boolean>;

const storeAgrees: Question = (salesNo, choice, { purpose }) => isReturnable(salesNo, choice, purpose);

const couponsAgree: Question = async (salesNo, _, { purpose, name }) => {
  const answer = answerTo([COUPONS, 'validateSendTicketBySalesId', salesNo, purpose]);
  if (answer.end !== 'done') {
    showBox({ text: refusalIn(answer) ?? '', kind: 'error' });
    return false;
  }
  const refused = {
    coupons: setting('refundSendTicketValidateFlag'),
    giftCards: setting('refundSendGiftTicketValidateFlag'),
  };
  const objection = usedCoupons(answer.data ?? {}, refused, name);
  return objection === null || isOverruled(objection);
};

/** What stands in the way; some of it the cashier may overrule. */
interface Objection {
  box: BoxOptions;
  asks: boolean;
}

async function isOverruled({ box, asks }: Objection): Promise<boolean> {
  const answer = await showBox({ kind: 'warning', ...box }).answer;
  return asks && answer === 'confirm';
}

const refusal = (text: string): Objection => ({ box: { text }, asks: false });

const question = (text: string): Objection => ({
  box: { title: '操作提示', text, confirm: '继续', cancel: '返回' },
  asks: true,
});

/** The sale had given coupons, and the customer has used some of them since. */
function usedCoupons(
  used: UsedGiftedCoupons,
  refused: { coupons: boolean; giftCards: boolean },
  name: LoadFor['name'],
): Objection | null {
  const { ticketsNum = 0, ticketsMoney = 0, giftCouponsAmount = 0 } = used;
  const { deductionCount = 0, discountCount = 0, giftCount = 0 } = used;
  if (ticketsNum === 0) return null;
  const kinds = [
    deductionCount > 0 && `抵扣券${deductionCount}张`,
    discountCount > 0 && `折扣券${discountCount}张`,
    giftCount > 0 && `礼品卡${giftCount}张${giftCouponsAmount ? `价值为：${giftCouponsAmount}元` : ''}`,
  ].filter((kind) => kind !== false);
  const named = deductionCount + discountCount + giftCount;
  const money =
    kinds.length === 0
      ? `金额为：${ticketsMoney}元`
      : ticketsNum > named && `其余优惠券金额为：${ticketsMoney}元`;
  const details = ticketsMoney > 0 && money ? [...kinds, money] : kinds;

  const what = '订单赠送的券已被使用';
  const isRefused =
    (refused.coupons && Boolean(used.normalTicketUsedFlag)) || (refused.giftCards && giftCount > 0);
  if (isRefused) return { box: { title: `${what}，不允许退货`, text: details.join('\n') }, asks: false };
  const title =
    giftCouponsAmount > 0 ? `退货可能扣减以上礼品卡价值，确认${name}？` : `是否继续按单${name}操作`;
  const text = [what, ...details].join('\n');
  return { box: { title, text, confirm: '确定', cancel: '取消' }, asks: true };
}

type Rule = (found: SaleToReturn, choice: ReturnChoice, kind: LoadFor) => Objection | null;

const isNoReturn: Rule = ({ goodssales }) => (isReturn(goodssales) ? refusal('退款订单不能操作！') : null);

/** Today counts as the first day. */
const isRecent: Rule = ({ goodssales }) => {
  const days = setting('posSalesRefundDays');
  const sold = dayjs(goodssales.salesDate || goodssales.createDate);
  if (dayjs().startOf('day').diff(sold.startOf('day'), 'day') < days) return null;
  return refusal(`该订单超过了允许退货的天数【${days}天】,不允许退货`);
};

const hasArrived: Rule = ({ goodssales }, _, { name }) => {
  const { salesReturnFlag, deliveryMode = '', takeOutId, takeOutCreateDate = '' } = goodssales;
  const isSent = salesReturnFlag === 'Y' && ['wms', 'logistics'].includes(deliveryMode);
  if (salesReturnFlag !== 'N') return isSent ? question(`已发货，收到寄回的货物后可以发起${name}`) : null;
  const onItsWay = refusal(`该单为送货上门订单，请派送完成或取消后再${name}!`);
  if (!takeOutId) return onItsWay;
  const onConfirm = () => {
    Object.assign(app, { cancelTakeOutId: takeOutId, cancelTakeOutDate: takeOutCreateDate });
    runOperation('redirectPath', '/pay/takeout-sendhome');
  };
  const buttons = {
    title: '操作提示',
    confirm: '去取消送货上门',
    cancel: '关闭',
    cancelFirst: true,
    onConfirm,
  };
  return { ...onItsWay, box: { ...onItsWay.box, ...buttons } };
};

/** The customer pays such an order himself, and can't any more once it comes back. */
const isSelfPaid: Rule = ({ goodssales }, choice, { purpose, unpaidInParts }) => {
  if (goodssales.exField18 !== 'selfPayGoodsSales' || goodssales.exField19 === '1') return null;
  if (choice === 'some') return refusal(unpaidInParts);
  // What nobody has paid neither pays for other goods nor comes back as cash.
  return purpose === 'goodsExchange'
    ? refusal('该自助付款订单还没有付款，不能抵扣换购商品。请先整单退货，再重新销售。')
    : question('自助付款订单退货后顾客无法再付款，请确认是否继续退货？');
};

const wonNothing: Rule = ({ gameLotteryFlag }) => {
  const rule = gameLotteryFlag === '1' ? setting('salesGameLotteryRefund') : '';
  if (rule === '1') return question('该销售单是参与游戏中奖的订单，请确认是否继续退货？');
  return rule === '2' ? refusal('该销售单是参与游戏中奖的订单，不允许退货！') : null;
};

const comesWhole: Rule = ({ goodssales }, choice, { name }) => {
  if (choice !== 'some') return null;
  if (goodssales.delivery) return refusal(`配送订单不能部分${name}!`);
  return isScanToBuy(goodssales) ? refusal(`小程序扫码购订单不能部分${name}!`) : null;
};

/** Bought through the mini program by scanning in the shop. */
export const isScanToBuy = ({ exField5, salesChannelId }: GoodsSales): boolean =>
  exField5 === 'SMG' && salesChannelId === 'AUTO_SMG';

/** Some of the goods may be in the shop still, and others with the customer. */
const lieTogether: Rule = ({ goodssalesDetail }, choice) => {
  const all = goodssalesDetail.map((line) => ({ ...line, salesReturnNo: returnable(line) }));
  const text = choice === 'all' ? scatteredText(all, 'FULL') : null;
  return text === null ? null : refusal(text);
};

const forRefund: LoadFor = {
  purpose: 'refund',
  name: '退货',
  unpaidInParts: '未付款的自助付款订单不允许部分退!',
  questions: [storeAgrees, couponsAgree],
  rules: [isNoReturn, isRecent, hasArrived, isSelfPaid, wonNothing, comesWhole],
};

/** Goods can be exchanged however long ago they were sold, and whatever the sale has won. */
export const forExchange: LoadFor = {
  purpose: 'goodsExchange',
  name: '退换货',
  unpaidInParts: '未付款的自助付款订单不允许部分退换货!',
  questions: [couponsAgree, storeAgrees],
  rules: [isNoReturn, hasArrived, isSelfPaid, comesWhole, lieTogether],
};
