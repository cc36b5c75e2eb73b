/** The list as it was queried, for other programs on this page's address. The till itself never reads it. */
import type { PromotionDraft } from './promotion-draft';

type Snapshot = Pick<PromotionDraft, 'business'>;

export const savePromotions = ({ business, list }: Snapshot & Pick<PromotionDraft, 'list'>): void =>
  localStorage.setItem(business.snapshot.valid, JSON.stringify(list));

export function forgetPromotions({ business }: Snapshot): void {
  for (const key of Object.values(business.snapshot)) localStorage.removeItem(key);
}
