/** What holds for all goods that come back, wherever the cashier takes them back. */

import { toJson } from '@/backend/contract';
import { CODES, GOODS } from '@/backend/contract/classes';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { copyOf } from '@/core/calls/kept-records';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { codesFit } from '@/view/codes/check-codes';
import { type CodedUnits, type CodePlace, returnRules } from '@/view/codes/code-faults';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { ask, givenUp } from '@/view/pay/settle-run';
import { expiredBooks, notPaidBefore, notRepeated, rememberLast } from '@/view/refund/confirm-checks';
import { returnFiled } from '@/view/refund/filed-refund';
import { goodsAmount } from '@/view/refund/goods-amount';
import { goodsReturnOnce } from '@/view/refund/left-return';
import { selfPayState } from '@/view/refund/money-back';
import { notLeftOpen, type ReadGoods } from '@/view/refund/not-left-open';
import {
  memberKnown,
  memberProof,
  partCheck,
  pointsCheck,
  promotionBooksCheck,
  rebateCheck,
  returnButtons,
} from '@/view/refund/opening-checks';
import {
  type ConfirmCheck,
  type Refund,
  type RefundCheck,
  type RefundHolder,
  type RefundScreen,
  returnedLines,
} from '@/view/refund/refund';
import { isWholeOnline, saveReturn } from '@/view/refund/refund-request';
import { goodsRoutes, isWhole } from '@/view/refund/route-rules';
import { clacGiftCoupons, type GiftCards, hasEarnedGiftCards } from './gift-cards-taken-back';
import { isScanToBuy } from './load-past-sale';
import { whatComesBack } from './return-lines';
import { returnRefusal } from './return-refusal';

interface WarnedReturn extends RefundHolder, ReadGoods {
  /** What was coming back when the cashier was warned that a platform may have paid for it already. */
  warnedOf: string;
  /** The sale can't come back here, and the cashier has gone where he can do something about it. */
  hasLedOn?: true;
}

export interface ReturnedCodes {
  /** Null where nobody asks for codes. */
  units(): CodedUnits[] | null;
  ask(goodsId: string, at?: CodePlace): void;
}

/** What differs between the places where goods are taken back. */
interface OwnPart extends Pick<RefundScreen, 'done'> {
  returned: WarnedReturn;
  hasGuide: RefundCheck;
  codes: ReturnedCodes;
}

export const refuse = (text: string): Refusal => inBox(text, 'warning', '');

/** The platform that took the order may have paid for these goods already. Asked once for the same goods. */
const notPaidByPlatform =
  (returned: WarnedReturn): RefundCheck =>
  async ({ sale, lines }) => {
    const coming = whatComesBack(lines);
    if (sale?.salesChannelId !== 'WEB' || returned.warnedOf === coming) return null;
    const refusal = await ask({
      title: '询问',
      text: '请注意此为岚拓订单或第三方商城订单退货，请确保岚拓平台或第三方商城未退货，防止重复退货。是否继续退货？',
      ...returnButtons,
      cancelFirst: true,
    });
    if (!refusal) returned.warnedOf = coming;
    return refusal;
  };

export const hasGoods =
  (text: string): RefundCheck =>
  async (refund) =>
    returnedLines(refund).length > 0 ? null : refuse(text);

/** Gift cards that the goods had earned are kept back from what they cost. */
const coversGiftCards: RefundCheck = async (refund) => {
  const { sale, lines } = refund;
  const money = sale?.useGiftCouponsMoney ?? 0;
  if (!sale || money === 0) return null;
  const earners = lines.filter(({ isSendGiftCoupons }) => isSendGiftCoupons);
  const worth = earners.reduce((sum, line) => sum + line.dealPrice * line.salesReturnNo, 0);
  if (money > worth) return inBox('参与赠送礼品卡的商品可退金额小于礼品卡回收价值，不允许退货', 'warning');
  const { total } = goodsAmount({ ...refund, sale: { ...sale, useGiftCouponsMoney: 0 } });
  return total < money ? refuse('扣除礼品卡价值后，可退金额< 0，无法办理退款') : null;
};

const mayComeInParts: RefundCheck = async (refund) => {
  if (!refund.sale || isWhole(refund)) return null;
  if (isScanToBuy(refund.sale)) return refuse('小程序扫码购订单不允许部分退货！');
  return setting('acctPayOpen') && setting('goodsRefundMode') !== '1'
    ? refuse('POS开启专项账本支付,则必须配置POS支付回退模式为1:原路回退，否则不允许部分退货！')
    : null;
};

const isMember: RefundCheck = async ({ sale, member }) =>
  !sale && !member && setting('posRefundMemberCheck')
    ? refuse('只有会员才可以无单退货，非会员不允许无单退货！')
    : null;

/** Codes of a sale's own goods may be left out: the store knows them. */
export const returnedCodesFit =
  ({ units, ask: mend }: ReturnedCodes, doubted: string): RefundCheck =>
  async (refund) => {
    const { sale, scale, codes } = refund;
    const goods = units();
    if (!goods || setting('refundNeedBottomCode') === 'nocheck') return null;
    const askStore = () =>
      answerTo([
        CODES,
        'checkRefundSalesBottomCode',
        toJson({ salesNo: sale?.salesNo, goodsSalesDetailSecurityList: codes }),
        asItCame(returnedLines(refund)),
        sale ? scale : 'FULL',
      ]);
    return (await codesFit({ goods, rules: returnRules, askStore, doubted }, mend)) ? null : givenUp;
  };

/** Another till may have taken the same goods back meanwhile. */
const stillReturnable =
  (returned: WarnedReturn): ConfirmCheck =>
  async ({ refund }) => {
    const box = refund.sale && returnRefusal(refund.sale.salesNo, 'all', 'refund');
    if (!box) return null;
    const { onConfirm } = box;
    const leadOn = () => {
      returned.hasLedOn = true;
      onConfirm?.();
    };
    showBox({ ...box, onConfirm: onConfirm && leadOn });
    return givenUp;
  };

/** Copies: whatever the cashier does meanwhile, the refund stays what he has confirmed. */
export function withGiftCards(giftCards: GiftCards, refund: Refund): Refund {
  const lines = refund.lines.map((line) => ({
    ...line,
    isSendGiftCoupons: hasEarnedGiftCards(giftCards, line),
  }));
  const sale = refund.sale && { ...refund.sale, ...clacGiftCoupons(giftCards, lines) };
  return copyOf({ ...refund, sale, lines });
}

export const goodsReturn = ({ returned, hasGuide, codes, done }: OwnPart): RefundScreen => ({
  name: '退货单',
  holder: returned,
  amount: goodsAmount,
  payLines: (refund) =>
    answerTo([
      GOODS,
      'queryGoodsSalesPayForRefund',
      refund.sale?.salesNo ?? '',
      asItCame(returnedLines(refund)),
      refund.scale,
    ]),
  paidIn: ({ sale }, money) =>
    answerTo([
      GOODS,
      'calculateChangeMoneyNew',
      sale?.salesNo ?? '',
      'memberpay',
      String(money),
      selfPayState(sale),
    ]),
  before: [
    notLeftOpen(returned),
    notPaidByPlatform(returned),
    hasGoods('当前没有可退商品，请选择商品或填写退货商品数量！'),
    coversGiftCards,
    hasGuide,
    mayComeInParts,
    isMember,
    returnedCodesFit(codes, '是否继续退货'),
    rebateCheck(),
    partCheck(),
    promotionBooksCheck(),
    memberKnown,
    pointsCheck(),
    memberProof,
  ],
  routes: goodsRoutes,
  asksReason: true,
  question: '是否确认退货',
  tooSoon: '退货中，请勿重复操作',
  waits: '退货中...请稍等',
  checks: [stillReturnable(returned), notPaidBefore, expiredBooks, notRepeated],
  agreed: rememberLast,
  save: saveReturn,
  look: returnFiled,
  waitsAs: goodsReturnOnce,
  online: {
    type: 'refund',
    purpose: '退款订单',
    isWhole: isWholeOnline,
    parameters: ({ facts }) => ({ currentRefundPointAmount: facts.points }),
  },
  done,
});
