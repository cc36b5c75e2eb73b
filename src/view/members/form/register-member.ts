/** A new member must not be registered twice: gifts come with it. */
import type { Member } from '@/backend/contract/member';
import { answerTo } from '@/core/calls/backend';
import { dealMemberTicketSms } from '@/global/coupon-notices';
import type { SentOnce } from '@/services/sent-once';
import { lookUp } from '../store-members';
import type { registration } from './member-record';

interface Registered {
  name: string;
  mobile: string;
  call: ReturnType<typeof registration>;
}

/** The member who has this mobile. Undefined: nobody has it; null: the store doesn't say. */
export function registeredWith(mobile: string): Member | undefined | null {
  const answer = lookUp(mobile);
  if (answer.end !== 'done') return null;
  return [answer.data ?? []].flat().find((member) => member.mobile === mobile);
}

export const registrationOnce: SentOnce<Registered, Pick<Member, 'id'>> = {
  kind: 'registration',
  screen: '/collect/index',
  keyOf: ({ mobile }) => mobile,
  nameOf: ({ name, mobile }) => `会员登记 ${name} ${mobile}`,
  send: ({ call }, named) => answerTo(call, named),
  isWhole: (member) => member?.id !== undefined,
  lacksData: '没有查找到数据',
  recordIn: ({ id }) => id,
  /** Nobody had this mobile before the registration was sent: who has it now is the new member. */
  look({ mobile }) {
    const member = registeredWith(mobile);
    if (member === null) return null;
    return {
      has: member !== undefined,
      record: member?.id,
      told: member,
      list: member ? [[member.name ?? '', mobile]] : [],
    };
  },
  finish(_, member) {
    if (member) dealMemberTicketSms(member.id, 'regist', 'Y', member.id);
  },
};
