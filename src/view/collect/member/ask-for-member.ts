import { type BoxAnswer, type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { runIfOffered } from '@/core/screen/operations';
import { lateCodes } from '@/core/screen/scans';
import { functionOf } from '@/core/screen/shortcuts';
import { isMembersCard } from './member-lookup';

/**
 * The sale lacks its member. Whoever is typed under the box already, or scanned, is looked for, else the cashier goes on
 * in his field.
 */
export async function askForMember(box: BoxOptions): Promise<BoxAnswer> {
  const asksFor = { key: functionOf('resetAccount').key, typed: '' };
  const answer = await showBox({ ...box, asksFor }).answer;
  const member = asksFor.typed || scannedMember();
  if (member) runIfOffered('findMember', member);
  else runIfOffered('resetAccount');
  return answer;
}

function scannedMember(): string | undefined {
  const card = lateCodes.find(isMembersCard);
  if (card) lateCodes.splice(lateCodes.indexOf(card), 1);
  return card;
}
