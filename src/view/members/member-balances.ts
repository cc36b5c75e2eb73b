/** A member's books, asked for from any screen. */
import { shallowReactive } from 'vue';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { balancesOf, type MemberBalanceEntry, type UseStatus } from './balance-rows';

interface ShownBalances {
  open: boolean;
  member: Member | null;
  /** All his books are there: the same record shows them again as they were, with the tab chosen last. */
  whole: boolean;
  rows: MemberBalanceEntry[];
  total: string;
  tab: UseStatus;
}

export const memberBalances = shallowReactive<ShownBalances>({
  open: false,
  member: null,
  whole: false,
  rows: [],
  total: '',
  tab: '1',
});

export function openMemberBalances(member: Member | null): void {
  const refuse = (text: string) => showBox({ title: '操作提示', text, kind: 'warning' });
  if (!app.netOnline) refuse('网络不通,请在联网下查询会员余额！');
  else if (!member) refuse('请先输入会员信息');
  else {
    if (memberBalances.member !== member || !memberBalances.whole) load(member);
    memberBalances.open = true;
  }
}

/** Without an answer the card alone is shown, and the next opening asks again. */
function load(member: Member): void {
  const answer = answerTo(['com.qom.pos.msmember.MsMemberUtils', 'getMsMemberAcctBookRemain', member.id]);
  const whole = answer.end === 'done';
  const books = whole ? (answer.data ?? []) : [];
  const countsExpired = !setting('expiredLedgerBalancesNotDisplayedChannels').includes('pos');
  const fresh = { member, whole, tab: '1', ...balancesOf(member, books, countsExpired) } as const;
  Object.assign(memberBalances, fresh);
  const refusal = refusalIn(answer);
  if (refusal) showBox({ title: '操作提示', text: refusal, kind: 'error' });
}
