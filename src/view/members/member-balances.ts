/** A member's books, asked for from any screen. */

import { shallowReactive } from 'vue';
import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { balancesOf, type MemberBalanceEntry, type UseStatus } from './balance-rows';

interface ShownBalances {
  open: boolean;
  member: Member | null;
  /** All his books were loaded: they are shown again without asking the store, on the tab chosen last. */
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
  if (!app.netOnline) warn('网络不通,请在联网下查询会员余额！');
  else if (!member) warn('请先输入会员信息');
  else {
    if (memberBalances.member !== member || !memberBalances.whole) load(member);
    memberBalances.open = true;
  }
}

/** Without an answer the card alone is shown, and the next opening asks again. */
function load(member: Member): void {
  const answer = answerTo([MEMBERS, 'getMsMemberAcctBookRemain', member.id]);
  const whole = answer.end === 'done';
  const books = whole ? (answer.data ?? []) : [];
  const countsExpired = !setting('expiredLedgerBalancesNotDisplayedChannels').includes('pos');
  const fresh = { member, whole, tab: '1', ...balancesOf(member, books, countsExpired) } as const;
  Object.assign(memberBalances, fresh);
  const refusal = refusalIn(answer);
  if (refusal) warn(refusal, { kind: 'error' });
}
