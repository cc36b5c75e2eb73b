/*
 * Lists captured faces that no member's record holds, and links one to a member by writing its uid
 * into exField23 once the member, the face and its other bindings are checked.
 */
import type { CapturedFace } from '@/backend/contract/ms-member-utils';
import { Refusal } from '../../answer';
import { all, change, type Db, first } from '../../database';
import { memberToChange } from './members';

/** Faces that belong to nobody yet. */
export const strangeFaces = (db: Db): CapturedFace[] =>
  all<CapturedFace>(
    db,
    'select url, uid from capturedFace where uid not in (select exField23 from member) order by rowid',
  );

export function bindFace(db: Db, memberId: string, uid: string): void {
  memberToChange(db, memberId);
  if (!first(db, 'select uid from capturedFace where uid = ?', uid)) throw new Refusal('未找到该人脸照片');
  // The member's own row is left out, so binding the same face to him again passes.
  if (first(db, 'select id from member where exField23 = ? and id <> ?', uid, memberId))
    throw new Refusal('该人脸已绑定其他会员');
  change(db, 'update member set exField23 = ? where id = ?', uid, memberId);
}
