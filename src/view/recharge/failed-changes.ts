/**
 * Changes of members' books over the provider that nobody has finished, as the store lists them. What this till still
 * holds goes on as it was sent; anything else is put together from what the store has of it.
 */

import type { MemberOnlinePayEntry } from '@/backend/contract/account-changes';
import { GOODS, MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { ownShopId } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { agreesTo, showBox, warn } from '@/core/screen/message-boxes';
import type { Money } from '@/services/money';
import { paymentAttempts } from '@/services/payments/payment-attempts';
import { sentParts, storedParts } from '@/view/pay/later/cash-beside-phone';
import { onlyCustomerKnows } from '@/view/pay/online/online-payment';
import { keysOf } from '@/view/pay/payable';
import { type DocumentHolder, holderOf, type SentDocument } from '@/view/pay/sent-document';
import { newRunState } from '@/view/pay/settle-run';
import { askStore } from '@/view/records/ask-store';
import { type DatedFilter, type RecordScreen, wholeDays } from '@/view/records/record-list';
import { changeOf, openedChange } from './book-change';
import { paidAndOpen, postedPayments } from './change-kinds';
import {
  cashToReturn,
  endedElsewhere,
  finishChange,
  forgetOnWord,
  giveUpChange,
  hasMoved,
  isCash,
  unfinishedChanges,
} from './finish-change';
import { rebuilt } from './rebuilt-change';

interface FailedFilter extends DatedFilter {
  thisTill: boolean;
}

export interface FailedChange {
  id: string;
  no: string;
  date: string;
  memberId: string;
  book: string;
  /** Below 0 where the money goes to the customer. */
  own: Money;
  gift: Money;
  ways: string[];
  /** Null: only this till knows of it. */
  entry: MemberOnlinePayEntry | null;
}

export interface FailedDetail extends FailedChange {
  lines: UnfinishedPayLine[];
  /** Null: nobody can say who he is. */
  member: Member | null;
}

export const isRefund = ({ entry, own }: FailedChange): boolean =>
  entry ? !['', '0'].includes(String(entry.payType)) : own < 0;

const MOST_ENTRIES = 100;

export const failedChanges: RecordScreen<FailedChange, FailedDetail, FailedFilter> = {
  textIsForStore: true,
  most: MOST_ENTRIES,
  query({ thisTill, text, ...days }) {
    const [begin, end] = wholeDays(days);
    return askStore(
      null,
      [
        MEMBERS,
        'selectMsMemberOnlinePayRefund',
        thisTill,
        ownShopId(),
        text.trim(),
        begin,
        end,
        0,
        MOST_ENTRIES,
      ],
      (found) =>
        withOwn(
          (found?.memberOnlineData ?? []).map(listed).filter(({ no }) => !postedPayments.has(no)),
          text.trim(),
        ),
    );
  },
  idOf: ({ id }) => id,
  detail(row) {
    const { entry, no } = row;
    if (!entry) return { ...row, lines: [], member: changeOf(holderFor(row)!.sent!).member };
    const lines = askStore(null, [GOODS, 'queryGoodsSalesAllGoodsSalesPay', no], (found) => found ?? []);
    return lines && { ...row, lines, member: memberOf(entry) };
  },
};

const listed = (entry: MemberOnlinePayEntry): FailedChange => ({
  id: entry.id,
  no: entry.salesNo,
  date: entry.createDate,
  memberId: entry.memberId,
  book: entry.acctBookName || '会员卡',
  own: entry.balance,
  gift: entry.giftBalance,
  ways: entry.payWay.split(','),
  entry,
});

/**
 * With this till's own unfinished changes, of the member who is searched for. The store has posted them or never heard of
 * them, and their customers still wait.
 */
function withOwn(rows: FailedChange[], text: string): FailedChange[] {
  const wanted = unfinishedChanges('recharge').filter(({ sent }) => isFoundBy(text, sent!));
  const own = wanted.map(({ sent }): FailedChange => {
    const { book, posted, member } = changeOf(sent!);
    const { salesNo: no = '' } = openedChange(sent!) ?? {};
    return {
      id: sent!.requestId,
      no,
      date: sent!.payment.date,
      memberId: member?.id ?? '',
      book,
      own: posted.rechargeAmount,
      gift: posted.giftAmount ?? 0,
      ways: keysOf(sent!.payment.paytype),
      entry: null,
    };
  });
  return [...own.filter(({ no }) => !no || rows.every((row) => row.no !== no)), ...rows];
}

function isFoundBy(text: string, sent: SentDocument): boolean {
  const { mobile, no, name } = changeOf(sent).member ?? {};
  return [mobile, no, name, openedChange(sent)?.salesNo].some((known) => (known ?? '').includes(text));
}

function memberOf({ memberId, acctBookId, acctDefId }: MemberOnlinePayEntry): Member | null {
  const asked = [memberId, acctBookId, acctDefId] as const;
  const answer = answerTo([MEMBERS, 'queryMsMemberAndAcctBookDefByCondition', ...asked]);
  return (answer.end === 'done' && answer.data?.msMember) || null;
}

/** Repayments of credit stand in the store's list too. */
const holderFor = ({ id, no }: FailedChange): DocumentHolder | undefined =>
  [...unfinishedChanges('recharge'), ...unfinishedChanges('creditRepayment')].find(
    ({ sent }) => sent!.requestId === id || (no !== '' && openedChange(sent!)?.salesNo === no),
  );

function begun(detail: FailedDetail): DocumentHolder {
  const own = holderFor(detail);
  if (own) return own;
  const entry = detail.entry!;
  const holder = holderOf({ kind: 'recharge', id: `${entry.memberId} ${entry.id}` });
  holder.sent = { ...rebuilt({ ...detail, entry }, isRefund(detail)), account: holder.account };
  return holder;
}

const notFound = (detail: FailedDetail): string =>
  `系统未查询到${isRefund(detail) ? '退款' : '支付'}成功信息,请稍后再试`;

/** True: the money had moved, and the book has changed with it. */
export async function repeatChange(detail: FailedDetail): Promise<boolean> {
  if (detail.entry && !detail.member) {
    await warn('会员信息有误！', { title: '' });
    return false;
  }
  return finish(detail, begun(detail));
}

/** What was to come in beside the phone's money. */
const partsOf = ({ lines }: FailedDetail, { payment }: SentDocument) =>
  lines.length > 0 ? storedParts(lines) : sentParts(payment);

async function finish(detail: FailedDetail, holder: DocumentHolder): Promise<boolean> {
  const sent = holder.sent!;
  const state = newRunState();
  if (await finishChange(holder, state, partsOf(detail, sent))) return true;
  const isKnown = sent.online.confirmed !== null || !sent.online.payId;
  forgetUnkept(holder);
  const reason = isKnown ? state.paymentMessage + paidAndOpen(sent) : notFound(detail);
  if (state.paymentMessage) await warn(reason, { title: '' });
  return false;
}

/**
 * What isn't on the disk was put together from what the store has of it, and will be once more: by then another till may
 * have finished it. What was posted goes on as it went out.
 */
function forgetUnkept(holder: DocumentHolder): void {
  const { requestId, posting } = holder.sent ?? {};
  const isKept = paymentAttempts
    .entries()
    .some(({ document }) => (document as SentDocument).requestId === requestId);
  if (!isKept && !posting) holder.sent = null;
}

/** 'done': the money had moved after all. 'deleted': it never did, and never will. 'told': the cashier knows which. */
export async function cancelChange(detail: FailedDetail): Promise<'done' | 'deleted' | 'told' | null> {
  const holder = begun(detail);
  const sent = holder.sent!;
  const elsewhere = endedElsewhere(holder);
  if (elsewhere) {
    showBox({ ...elsewhere.box, text: elsewhere.text });
    return 'done';
  }
  if (isCash(sent)) return (await giveUpChange(holder, newRunState())) && 'told';
  const entryId = detail.entry?.id ?? openedChange(sent)?.onlinePayId;
  if (!entryId || sent.posting || (await hasMoved(sent))) {
    if (detail.entry && !detail.member) return (await repeatChange(detail)) ? 'done' : null;
    return (await finish(detail, holder)) ? 'done' : null;
  }
  const lacksLines = detail.entry !== null && detail.lines.length === 0 && detail.ways.length > 1;
  const mayStillMove = (sent.online.uncertain && !onlyCustomerKnows(sent)) || lacksLines;
  forgetUnkept(holder);
  if (!mayStillMove) return deleteChange(detail, holder, sent, entryId);
  await warn(notFound(detail), { title: '' });
  return null;
}

async function deleteChange(
  detail: FailedDetail,
  holder: DocumentHolder,
  sent: SentDocument,
  entryId: string,
): Promise<'deleted' | 'told' | null> {
  const asksCustomer = onlyCustomerKnows(sent);
  const moved = isRefund(detail) ? '收到退款' : '付款';
  const doubt = `支付平台没有说明结果，请查看顾客手机：已${moved}的请勿取消。\n`;
  const isCancelled = await agreesTo({
    title: '请确认是否取消？',
    text: `${asksCustomer ? doubt : ''}取消后，该数据将会被删除`,
    kind: 'warning',
    confirm: '确认',
    cancel: '返回',
    cancelFirst: true,
  });
  if (!isCancelled) return null;
  const deleted = answerTo([MEMBERS, 'cancelMemberPayRefund', entryId]);
  const cashBack = cashToReturn(sent, partsOf(detail, sent));
  // The store refuses to delete a change that it doesn't list: then only this till still has it.
  if (deleted.end === 'done' || (deleted.end === 'refused' && !detail.entry)) {
    if (asksCustomer) forgetOnWord(holder, sent);
    else holder.sent = null;
    if (cashBack) await warn(cashBack, { title: '充值已取消' });
    return 'deleted';
  }
  // Either way the list shows what has become of it.
  if (deleted.end === 'refused') await warn(refusalIn(deleted), { kind: 'error' });
  else await warn(`没有收到门店系统的答复，可能已经取消，请在列表中核对。${cashBack}`);
  return 'told';
}
