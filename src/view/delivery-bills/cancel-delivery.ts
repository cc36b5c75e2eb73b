/** A delivery is given up. An earlier refund of its freight comes before any other money. */
import { GOODS, SEND_HOME } from '@/backend/contract/classes';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import type { GoodsTakeOut } from '@/backend/contract/take-out';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { dayOf, slipTime } from '@/core/dates';
import { warn } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { endOfEarlier, type SentEnd, sendOnce } from '@/services/sent-once';
import { billOnce, callOf, type DeliveryChange } from '@/view/delivery/changed-once';
import { cashIn } from '@/view/pay/later/cash-beside-phone';
import { isLocked } from '@/view/pay/sent-document';
import { tellWithCash } from '@/view/pay/tell-paid';
import { refundHolderOf } from '@/view/refund/refund-holder';
import { finishRefund } from '@/view/refund/unfinished-refund';
import { printAlike } from '@/view/slips/print-alike';
import { isPayKnown } from './bill-actions';
import type { TakeOutBill } from './bill-records';
import { givenBack, takeOut } from './bill-slips';
import { booking, refundFreight, withHiddenMember } from './freight-refund';

/**
 * The holder is looked up by the bill's id at each call, so the answer changes as soon as
 * finishEarlier empties that holder after a booked refund.
 */
const isSentHere = ({ id }: GoodsTakeOut): boolean => isLocked(refundHolderOf(id));

/** True: the list has to be read anew. */
export async function cancelDelivery(detail: TakeOutBill): Promise<boolean> {
  const { bill } = detail;
  // A refund that this till has already sent skips the store's check and the search for an earlier
  // cancelling, and goes straight to the open pay lines. With false it may also open the refund
  // dialog where no such line is left.
  if (isSentHere(bill)) return finishOrBegin(detail, false);
  // A delivery whose cancelling had no answer may be given up already: then nothing is there to check.
  const before = await endOfEarlier(billOnce, givenUp(bill));
  // An end that is known by now is just told: the store's check is passed over, and nothing is
  // sent a second time.
  if (before) return tellGivenUp(before);
  const checked = answerTo([SEND_HOME, 'checkCancelSendHomeBill', bill.id]);
  // An answer that is done but brings no data stops the cancelling as well. The fallback text is
  // for such a case, where refusalIn has nothing to tell.
  if (checked.end !== 'done' || !checked.data) {
    await warn(refusalIn(checked) ?? '没有查找到数据');
    return false;
  }
  const { freeFreight, freightPrice, freightDiscount } = checked.data;
  // The store's values are converted before they are compared: a freeFreight of 1 or '1' is free,
  // and so is a freightPrice of 0 or '0'. A missing price becomes NaN, which isn't free, so such a
  // delivery goes on to the check of its payment.
  const isFree = String(freeFreight) === '1' || Number(freightPrice) === 0;
  if (isFree) return giveUpForNothing(bill, Number(freightDiscount) > 0);
  const unpaid = unpaidRefusal(bill);
  // Null lets the refund go ahead. A text ends here before any money moves.
  if (unpaid === null) return finishOrBegin(detail, false);
  await warn(unpaid);
  return false;
}

/** Null: its freight is paid. Where the bill itself doesn't say so, the store's record of the payment does. */
function unpaidRefusal(bill: GoodsTakeOut): string | null {
  if (isPayKnown(bill)) return null;
  const paid = answerTo([GOODS, 'checkGoodsSalesPaySuccess', bill.id]);
  // A refusal is how the store says that no payment succeeded. A call that got no answer comes
  // back with its own text, so doubt holds the refund back too.
  return paid.end === 'refused' ? '该提取单的运费尚未支付，请取消提取单' : refusalIn(paid);
}

/** The delivery was given up before: a refund that is still open is finished, and no new one begins. */
export const finishFreightRefund = (detail: TakeOutBill): Promise<boolean> =>
  finishOrBegin(detail, !isSentHere(detail.bill));

/**
 * The search for an earlier try and the sending both describe the cancelling through this
 * function, so the two can't drift apart.
 */
const givenUp = ({ id: no, createDate }: GoodsTakeOut): DeliveryChange => ({
  no,
  name: '取消送货',
  day: dayOf(createDate),
  call: callOf([SEND_HOME, 'cancelGoodsTakeOut', no]),
  after: { status: 'cancel' },
});

async function giveUpForNothing(bill: GoodsTakeOut, usesCoupons: boolean): Promise<boolean> {
  const text = usesCoupons ? '运费券将回退，是否确定取消送货？' : '是否确定取消送货？';
  // Whatever isn't 'confirm' counts as a no. Nothing has been sent by then, so the list needn't be
  // read anew.
  if ((await warn(text, { title: '', cancel: '取消', cancelFirst: true })) !== 'confirm') return false;
  return tellGivenUp(await sendOnce(billOnce, givenUp(bill)));
}

async function tellGivenUp({ end, info }: SentEnd<DeliveryChange>): Promise<boolean> {
  if (end === 'done') tellInPassing('取消送货成功');
  else await warn(info, end === 'refused' ? { kind: 'error' } : {});
  return end === 'done';
}

/**
 * The open pay lines decide: if there are some, an earlier refund is finished, otherwise a new one
 * opens unless onlyFinish forbids it.
 */
async function finishOrBegin(detail: TakeOutBill, onlyFinish: boolean): Promise<boolean> {
  const { id } = detail.bill;
  const answer = answerTo([GOODS, 'queryGoodsSalesPayForNotPay', id]);
  // Without this answer nobody can tell whether an earlier refund is under way, and a new one
  // could pay the freight back twice.
  if (answer.end !== 'done') {
    await warn(refusalIn(answer));
    return false;
  }
  const lines = answer.data ?? [];
  if (lines.length > 0) return finishEarlier(detail, lines);
  if (onlyFinish) tellInPassing('没有未完成的退款');
  else await refundFreight(detail);
  return false;
}

/**
 * Amounts are booked without their sign: a balance of -5000 becomes 5000, and an exField4 of
 * '-300' becomes 300. Missing amounts count as 0, and an empty payName gets the member card's
 * name.
 */
const bookPaidBack = ({ payName, balance = 0, giftBalance = 0, exField4 }: UnfinishedPayLine) => ({
  name: payName || '会员卡支付',
  realBalance: Math.abs(balance),
  giftBalance: Math.abs(giftBalance),
  giftRefundMoney: Math.abs(Number(exField4 ?? 0)),
});

/** The provider knows a refund by its own number. */
async function finishEarlier(detail: TakeOutBill, lines: UnfinishedPayLine[]): Promise<boolean> {
  // The first line with a salesId names the refund. If none has one, the bill's own id is used.
  const documentNo = lines.find(({ salesId }) => salesId)?.salesId ?? detail.bill.id;
  const known = await finishRefund({
    documentNo,
    lines,
    booking,
    bookOf: bookPaidBack,
    notBooked: '退款成功,提取单更新失败',
  });
  switch (known.end) {
    case 'booked': {
      // From here on isSentHere is false for this bill, so a later press doesn't take the finished
      // refund for one that is still to be continued.
      refundHolderOf(detail.bill.id).sent = null;
      const paid = givenBack(detail.bill, lines);
      const slip = withHiddenMember(detail, { ...takeOut(detail), date: slipTime(), paid });
      printAlike(slip, setting('posPrintNum'));
      tellWithCash('退款成功,提取单自动更新', cashIn(lines));
      return true;
    }
    case 'onItsWay':
    case 'unanswered':
    case 'unbooked':
      await warn(known.text, { title: '' });
      // Of these three ends, just 'unbooked' has the list read anew.
      return known.end === 'unbooked';
    case 'neverPaid':
      // A refund that this till sent itself goes on without a question. Otherwise the cashier has
      // to confirm, and a no leaves everything as it is.
      if (!isSentHere(detail.bill) && !(await isSure())) return false;
      break;
    default:
  }
  // Reached after 'neverPaid' and by the ends that the switch doesn't name: the refund is opened
  // once more.
  await refundFreight(detail);
  return false;
}

/** Another till may have sent the refund. */
const isSure = async (): Promise<boolean> =>
  (await warn('您将重新退还运费，请务必', {
    title: '系统未查询到退款信息',
    emphasis: '确认该笔退款未成功退给顾客，否则您要承担重复退款带来的损失',
    confirm: '重新退款',
    cancel: '暂不退款',
    cancelFirst: true,
  })) === 'confirm';
