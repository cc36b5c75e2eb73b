import { type BoxAnswer, type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { runIfOffered } from '@/core/screen/operations';
import { functionOf } from '@/core/screen/shortcuts';

/** The sale lacks its member. Whoever is typed under the box already is looked for, else the cashier goes on in his field. */
export async function askForMember(box: BoxOptions): Promise<BoxAnswer> {
  const asksFor = { key: functionOf('resetAccount').key, typed: '' };
  const answer = await showBox({ ...box, asksFor }).answer;
  if (asksFor.typed) runIfOffered('findMember', asksFor.typed);
  else runIfOffered('resetAccount');
  return answer;
}
