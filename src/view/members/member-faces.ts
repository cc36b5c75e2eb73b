/** The faces that the till's camera has just seen, so that one of them can be bound to the member. */
import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { CapturedFace } from '@/backend/contract/ms-member-utils';
import { ask } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { frameDialog } from '@/global/frame-dialog';

const dialog = frameDialog<{ member: Member; faces: CapturedFace[] }, void>(undefined);
export const { asked: offeredFaces, end: endOfferedFaces } = dialog;

/** Offers nothing where the shop binds no faces, the member has his, or there are no pictures. Waits for the dialog. */
export async function offerMemberFaces(member: Member): Promise<void> {
  if (!setting('msFaceBindFlag') || member.exField23) return;
  const faces = ask([MEMBERS, 'queryCurrFace'], {
    unreachable: (failure) => console.error('queryCurrFace', failure),
  });
  if (faces?.length) await dialog.ask({ member, faces });
}
