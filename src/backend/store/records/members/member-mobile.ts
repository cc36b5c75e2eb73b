/** A mobile belongs to one member, so that a registration sent twice is one member. */
import { Refusal } from '../../answer';
import { type Db, first } from '../../database';

export function checkMobile(mobile: string): void {
  if (!/^\d{11}$/.test(mobile)) throw new Refusal('请输入有效的手机号码');
}

/** `ownerId` names the member who may have the mobile already. */
export function checkFreeMobile(db: Db, mobile: string, ownerId = ''): void {
  checkMobile(mobile);
  if (first(db, 'select id from member where mobile = ? and id <> ?', mobile, ownerId))
    throw new Refusal('该手机号码已是会员，请勿重复注册');
}
