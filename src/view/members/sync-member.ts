/*
 * Looks the till's member up again by his id: a record that comes back replaces the present one,
 * an empty answer takes the member off, and a failed lookup leaves him as he was.
 */
import { app } from '@/core/application';
import { refusalIn } from '@/core/calls/backend';
import { showBox, warn } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { renewMsMember, setMsMember } from '@/services/people/current-member';
import { lookUp } from './store-members';

/** Updates the till's member from the back office. False: that failed, and the cashier was told. */
export function syncMember(): boolean {
  if (!app.msMember) {
    warn('请先查询出需要同步的会员');
    return true;
  }
  const answer = lookUp(app.msMember.id);
  if (answer.end !== 'done') {
    showBox({ title: '同步提示', text: `会员同步失败！\n${refusalIn(answer)}`, kind: 'error' });
    return false;
  }
  // One record and a list are read alike. Without data, or with an empty list, `known` is
  // undefined.
  const [known] = [answer.data ?? []].flat();
  if (known) {
    renewMsMember(known);
    tellInPassing('会员同步成功！');
  } else {
    setMsMember(null);
    warn('未找到该会员信息！');
  }
  return true;
}
