/** What can still be done with a verification: its question, its call, and what the cashier hears of it. */

import dayjs from 'dayjs';
import { PLATFORM_VOUCHERS } from '@/backend/contract/classes';
import type { GroupVerifyRecord } from '@/backend/contract/third-platform-group-utils';
import { type Answer, answerLater, refusalIn } from '@/core/calls/backend';
import { dayOf } from '@/core/dates';
import { behind } from '@/core/screen/busy-overlay';
import { agreesTo, showBox, warn } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { frameDialog } from '@/global/frame-dialog';
import { type SentOnce, sendOnce } from '@/services/sent-once';
import { tellNotDone } from '@/view/submissions/finish-unanswered';
import { closeByRecord, isAwaited, isOpen, listed, recordsSince } from './redeem-voucher';

type Row = Pick<GroupVerifyRecord, 'id' | 'status' | 'platformType' | 'entityType' | 'verifyDate'>;

/** The platform takes a voucher back for so many minutes. */
const minutesOf = (platformType: string): number => (platformType === '02' ? 10 : 60);

/** Counted in whole seconds: in the very second in which its time ends, a voucher can still be taken back. */
const isInTime = ({ platformType, verifyDate }: Row, now: dayjs.ConfigType = new Date()): boolean =>
  !dayjs(now)
    .startOf('second')
    .subtract(minutesOf(platformType), 'minute')
    .isAfter(dayjs(verifyDate), 'second');

const isKnown = ({ entityType }: Row): boolean => ['T', 'S', 'G'].includes(entityType);

/** What the record allows, in the words of its actions. */
export const allows = {
  cancel: (row: Row): boolean => row.status === '2' && isKnown(row) && isInTime(row),
  retry: isOpen,
  giveUp: isAwaited,
  delete: ({ status }: Row): boolean => status === '5',
  return: ({ status }: Row): boolean => status === '2',
};

interface ReturnKind {
  heading: string;
  title: string;
  text(platform: string): string;
}

const only = (what: string) => (platform: string) => `只${what}，${platform}团购券不会退回，是否继续？`;

const returnKinds: Record<string, ReturnKind> = {
  T: { heading: '优惠券回收', title: '回收券', text: only('失效会员兑换的券') },
  S: { heading: '服务退卡', title: '退卡', text: only('退回服务卡') },
  G: { heading: '商品退货', title: '退货', text: only('退回商品') },
};

const told = { title: '操作提示', kind: 'warning' } as const;
const question = { ...told, cancel: '取消', confirm: '确定', cancelFirst: true } as const;

/** True: the store has done it. Otherwise the cashier hears why not or, without an answer, to look at the records. */
function isDone<D>(answer: Answer<D>): answer is Extract<Answer<D>, { end: 'done' }> {
  if (answer.end === 'done') return true;
  const text =
    answer.end === 'refused' ? refusalIn(answer) : '没有收到门店系统的答复，请以核销记录的状态为准。';
  warn(text, { kind: 'error' });
  return false;
}

/** A member gives back what he got for a voucher. He gets the voucher itself again only where this isn't a return. */
interface TakenBack {
  row: GroupVerifyRecord;
  guideId: string;
  isReturn: boolean;
}

export const takeBackOnce: SentOnce<TakenBack> = {
  kind: 'groupVoucherBack',
  screen: '/thirdParty/ticket-data',
  keyOf: ({ row }) => row.id,
  nameOf: ({ row, isReturn }) =>
    [
      isReturn ? returnKinds[row.entityType]!.title : '撤销核销',
      row.entityName ?? '',
      row.certificateId ?? row.id,
      row.memberName ?? '',
    ].join(' '),
  send({ row: { id, entityType }, guideId, isReturn }, named) {
    const what = isReturn ? returnKinds[entityType]!.heading : '团购券核销撤销';
    const answer = isReturn
      ? answerLater([PLATFORM_VOUCHERS, 'douCancelVerify', id, guideId, '2'], named)
      : answerLater([PLATFORM_VOUCHERS, 'douCancelVerify', id, guideId], named);
    return behind(`请稍候,${what}处理中...`, answer);
  },
  look({ row, isReturn }) {
    const records = recordsSince(row.platformType, dayOf(row.verifyDate));
    const record = records?.find(({ id }) => id === row.id);
    if (!records || !record) return records && { has: null, list: listed(records) };
    const list = listed([record]);
    // The voucher of a return stays redeemed, and its record may say no more than that.
    if (record.status === '2') return { has: isReturn ? null : false, list };
    const isCancelled = record.status === '4';
    return { has: isCancelled !== isReturn ? true : null, list };
  },
  finish: ({ row }) => closeByRecord(row.id),
};

async function takeBack(sent: TakenBack, done: string): Promise<boolean> {
  const end = await sendOnce(takeBackOnce, sent);
  if (end.end === 'done') {
    takeBackOnce.finish(end.sent, end.data);
    tellInPassing(done);
  } else tellNotDone(end);
  return end.end !== 'refused';
}

/** Answers, like the next two, whether the records may have changed. */
export async function cancelVerify(
  row: GroupVerifyRecord,
  pickGuide: () => Promise<string | null>,
): Promise<boolean> {
  if (!isInTime(row)) {
    const within = row.platformType === '02' ? '10分钟' : '1个小时';
    showBox({ ...told, text: `核销超过${within}不能撤销！`, confirm: '确认' });
    return false;
  }
  const guideId = await pickGuide();
  if (guideId === null) return false;
  if (!(await agreesTo({ ...question, text: '请确认是否撤销核销？' }))) return false;
  return takeBack({ row, guideId, isReturn: false }, '撤销成功');
}

export async function returnVerify(
  row: GroupVerifyRecord,
  platform: string,
  pickGuide: () => Promise<string | null>,
): Promise<boolean> {
  const kind = returnKinds[row.entityType];
  if (!kind) {
    showBox({ ...told, text: '类型错误' });
    return false;
  }
  const guideId = await pickGuide();
  if (guideId === null) return false;
  const title = `是否确定${kind.title}`;
  if (!(await agreesTo({ ...question, title, text: kind.text(platform) }))) return false;
  return takeBack({ row, guideId, isReturn: true }, `${kind.title}成功`);
}

export async function deleteVerify({ id }: Row): Promise<boolean> {
  if (!(await agreesTo({ ...question, text: '请确认是否删除失败的核销记录？' }))) return false;
  const answer = await behind(
    '请稍候,核销记录删除中...',
    answerLater([PLATFORM_VOUCHERS, 'douDelVerify', id]),
  );
  if (isDone(answer)) closeByRecord(id);
  return answer.end !== 'refused';
}

/** Goods may be in the customer's hands already: the cashier has to say that they aren't. */
const goodsDialog = frameDialog<true, boolean>(false);
export const { asked: asksForGoods, end: answerForGoods } = goodsDialog;

const givesUp = (entityType: string): Promise<boolean> =>
  entityType === 'G'
    ? goodsDialog.ask(true)
    : agreesTo({
        title: '确认取消该待确认记录？',
        text: '请先确认团购平台未核销成功再取消',
        kind: 'warning',
        confirm: '确定取消',
        cancel: '暂不取消',
        cancelFirst: true,
      });

/** Null: the cashier has changed his mind. An answer with data: the voucher turned out to be redeemed. */
export async function giveUpVerify(entityType: string, ids: string) {
  if (!(await givesUp(entityType))) return null;
  const answer = await behind('请稍候,取消中...', answerLater([PLATFORM_VOUCHERS, 'groupCancelVerify', ids]));
  if (isDone(answer)) await showBox({ title: '操作提示', text: answer.info || '已取消' }).answer;
  return answer;
}
