/** A card is given back, and its buyer gets money out of the drawer. */

import { SERVICES } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { ServiceCard, ServiceRefundInfo, ServiceWriteOffResult } from '@/backend/contract/service-cards';
import { app } from '@/core/application';
import { attempt } from '@/core/attempt';
import { answerTo } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { PosRegisterValue } from '@/core/start/registration';
import { convertToDBData, inYuan, type Money, moneyText } from '@/services/money';
import { nameOfWay } from '@/services/payments/pay-ways';
import type { SentOnce } from '@/services/sent-once';
import { tellWithCash } from '@/view/pay/tell-paid';
import { type GiveBack, type GivenBack, noGuide } from '@/view/refund/give-back';
import { printAlike } from '@/view/slips/print-alike';
import type { Slip } from '@/view/slips/slip';
import { lookAtOwner } from './card-changes';
import { kindOfService, lastDay, ownerOnSlip } from './write-off-slip';

/** Made whole when its dialog opens. */
export interface CardRefund extends GivenBack {
  card: ServiceCard;
  member: Member;
  /**
   * The store's answer about this refund. Both limits and the slip's card data are read from it,
   * not from the card above.
   */
  info: ServiceRefundInfo;
  /**
   * May be empty, which counts as cash when it is sent and when the cashier is told.
   */
  payWay: string;
}

/** The ways that the shop allows for it. */
export const refundPayList = (): { key: string; name: string }[] =>
  setting('serviceCardRefundType').flatMap((key) => {
    // Cash counts whatever its onlineType; any other way must be offOnline. The able flag is a
    // text, so it is compared with 'true'.
    const way = app.shopPayWays.find(
      ({ type, onlineType, able }) =>
        type === key && (type === 'cash' || onlineType === 'offOnline') && able === 'true',
    );
    // A key without a usable way drops out, and the rest keep the order of the setting.
    return way ? [{ key, name: way.name }] : [];
  });

/** A card that came by a platform's voucher has its own way of refund; cash where it has none, or the shop doesn't. */
export const defaultWay = ({ payWay }: ServiceCard): string =>
  app.shopPayWays.findLast(({ type }) => type === payWay)?.type ?? 'cash';

/**
 * The first thing missing is what the cashier reads; null means that nothing is. Only an empty
 * amount is missing here: a 0 passes.
 */
function refundMissing({ card, guide, money, remarks }: CardRefund): string | null {
  if (!card.serviceNo) return '退款服务卡号错误';
  if (!guide) return noGuide;
  if (money === '') return '请输入退款金额';
  // Remarks made of spaces alone count as none, but only where the setting asks for them.
  return setting('isPosServicecardRefundRemarks') && !remarks.trim() ? '请填写备注' : null;
}

/** As the store has worked it out. */
export const refundableMoney = ({ info }: Pick<CardRefund, 'info'>): Money =>
  Number(convertToDBData(info.refundPayMoney));

/** Why so much money can't be given back. */
function tooMuch(refund: CardRefund): string | null {
  const { info, money } = refund;
  // With this setting the limit is the price paid, rounded to a whole number, instead of what the
  // store worked out. A price of 4999.6 allows 5000 and refuses 5001. An amount equal to the limit
  // passes in both cases.
  if (setting('isAllowRefundServiceMaxAmount'))
    return Number(money) > Math.round(info.serviceCard.transactionPrice)
      ? '退款金额不能大于实际销售金额'
      : null;
  return Number(money) > refundableMoney(refund) ? '退款金额不能大于可退金额' : null;
}

/**
 * Of the store's answer only the owner is needed, for the slip.
 */
type Refunded = Pick<ServiceWriteOffResult, 'memberId' | 'memberNo' | 'msName' | 'msMobile'>;

/**
 * The card's id is the key of a refund. After silence, look can only show that it was not done,
 * while the old owner still has the card; it never answers that it was.
 */
export const refundOnce: SentOnce<CardRefund, Refunded> = {
  kind: 'serviceRefund',
  screen: '/service/index',
  keyOf: ({ card }) => card.id,
  // The amount may still be an empty text, which is named as 0.
  nameOf: ({ card, member, money }) =>
    `退卡 ${card.cardName} ${card.serviceNo} ${moneyText(money || 0)}元 ${member.name ?? ''}`,
  // The arguments go by position. The last one passes on the same setting that tooMuch reads, so
  // both sides go by the same limit.
  send: ({ card, guide, money, payWay, remarks }, named) =>
    answerTo(
      [
        SERVICES,
        'refundServiceCard',
        guide?.id ?? '',
        card.serviceNo,
        String(money),
        payWay || 'cash',
        remarks,
        setting('isAllowRefundServiceMaxAmount'),
      ],
      named,
    ),
  isWhole: Boolean,
  // A card that is gone doesn't say where its money was paid out, and how much.
  look: ({ card }) => lookAtOwner(card),
  finish: finishRefund,
};

export const cardGivenBack: GiveBack<CardRefund, Refunded> = {
  once: refundOnce,
  missing: refundMissing,
  tooMuch,
};

/** Prints the slip, and tells the cashier how much cash to count out. */
export function finishRefund(refund: CardRefund, told: Refunded | null): void {
  // Where told is null, refundSlip takes the owner from the member of the refund.
  const { card, member, money, payWay, copies } = refund;
  attempt('凭证', () => printAlike(refundSlip(refund, told), copies));
  const text = `${card.cardName} ${member.name ?? ''}\n退款 ${moneyText(money)}（${nameOfWay(payWay)}）`;
  // Only cash has to be counted out, so only then does the amount go to tellWithCash. Other ways
  // get a box with the text made above.
  if ((payWay || 'cash') === 'cash') tellWithCash('操作成功', Number(money));
  else showBox({ title: '操作成功', text, kind: 'success' });
}

function refundSlip({ info, member, money, payWay, remarks }: CardRefund, told: Refunded | null): Slip {
  // This is the card as the store gave it with the refund's info, so the balance and expiry on the
  // slip come from there.
  const { serviceCard: card } = info;
  // The store's owner is taken whole or not at all: a single field that is missing in it isn't
  // filled from the member.
  const owner = told ?? {
    memberId: member.id,
    memberNo: member.no,
    msName: member.name,
    msMobile: member.mobile,
  };
  // A balance of type T is printed as it stands, one of type M is turned into yuan, and any other
  // type prints '--'. A balance of 0 still prints as 0.
  const balances: Record<string, string> = {
    T: String(card.totalAmountBalance),
    M: String(inYuan(card.totalAmountBalance)),
  };
  // The amount goes in twice: serviceAmount as text in yuan, receivedPrice as the number in the
  // unit it was sent in.
  return {
    tplType: 'servicerefundcard',
    data: {
      ...ownerOnSlip(owner),
      title: '服务退款凭证',
      memberId: owner.memberId ?? '',
      serviceNo: card.serviceNo,
      serviceName: card.cardName,
      serviceType: kindOfService(card),
      serviceAmount: String(inYuan(Number(money))),
      serviceAmountBalance: balances[card.cardPayType] ?? '--',
      user: app.currentUser?.no,
      userName: app.currentUser?.name,
      serviceExpireTime: lastDay(card.expireTime),
      machineCode: PosRegisterValue.machineCode,
      paytype: payWay,
      receivedPrice: Number(money),
      shopPayWays: app.shopPayWays,
      printRemarks: remarks,
    },
  };
}
