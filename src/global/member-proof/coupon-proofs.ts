/** Coupons are a member's own: some shops want a proof before anybody sees them, or before one is used. */
import type { Member } from '@/backend/contract/member';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { initMemberCheckModal } from './ask-proof';

/** Whoever has proved himself once is asked no more while he is served. */
export async function maySeeCoupons(member: Member): Promise<boolean> {
  const proof = member.isCheckedFlag ? 'proved' : await initMemberCheckModal('goodsTicket', member);
  if (proof === 'none') return false;
  member.isCheckedFlag = true;
  return true;
}

export async function mayUseCoupons(member: Member): Promise<boolean> {
  if (!setting('posUseTicketNeedAuth') || setting('posUseTicketNeedAuthMode').length === 0) return true;
  const proof = await initMemberCheckModal('goodsTicketSelect', member);
  if (proof === 'notAsked') showBox({ text: '未配置优惠券校验方式，请联系管理员！', kind: 'warning' });
  return proof === 'proved';
}
