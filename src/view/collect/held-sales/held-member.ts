/** The member of a held sale becomes the current one again. */
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import type { Member } from '../sale-state';

/** A member who isn't found leaves the sale without one: it must not go to the member who was there before. */
export function takeMember(memberId: string): Member | null {
  const msMember = load(memberId);
  if (!msMember) showBox({ text: '不存在此会员,请重新输入或新建会员！', kind: 'error' });
  const { superMemberId = '', superInstanceId = '' } = msMember ?? {};
  Object.assign(app, { msMember, superMemberId, superInstanceId });
  return msMember;
}

function load(memberId: string): Member | null {
  const unreachable = (failure: unknown) => console.error(failure);
  const member = ask(['com.qom.pos.msmember.MsMemberUtils', 'queryMsMemberByMemberId', memberId], {
    unreachable,
  });
  if (!member) return null;
  const level = app.mapMsLevl[member.levelId ?? ''] as { name?: string } | undefined;
  const hasPaidMembership = member.superMemberStatus && member.superMemberId && member.superInstanceId;
  return {
    ...member,
    levelName: level?.name ?? member.levelName,
    ...(!hasPaidMembership && { superMemberId: undefined, superInstanceId: undefined }),
  };
}
