/** What is given back for money, where the store can't recognise a second call. */
import type { GuideRecord } from '@/backend/contract/login-control';
import type { Money } from '@/services/money';
import type { SentOnce } from '@/services/sent-once';

export interface GivenBack {
  money: Money | '';
  guide: GuideRecord | null;
  remarks: string;
  copies: number;
}

/** Then the guides are listed. */
export const noGuide = '请选择导购员';

export interface GiveBack<Draft, Told> {
  once: SentOnce<Draft, Told>;
  /** Why it can't be confirmed as it was entered. */
  missing(draft: Draft): string | null;
  /** Why the amount is too high, looked at once the cashier has agreed. */
  tooMuch?(draft: Draft): string | null;
}
