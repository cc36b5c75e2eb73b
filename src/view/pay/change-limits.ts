import type { Money } from './payable';

/** Amounts this close count as equal, so that a rest of less than a fen stops nobody. */
const nearlyEqual = 90;
/** 100 yuan are never given as change: more likely the amount was mistyped. */
const tooMuchChange = 1_000_000;
const cashTolerance = 10;

export type ReceivedFault = 'short' | 'tooMuchChange' | 'changeNotFromCash';

/** What is wrong with the money received. Only cash gives change. */
export function receivedFault(surplus: Money, cash: Money): ReceivedFault | null {
  if (surplus < -nearlyEqual) return 'short';
  if (surplus <= nearlyEqual) return null;
  if (surplus >= tooMuchChange) return 'tooMuchChange';
  return surplus > cash + cashTolerance ? 'changeNotFromCash' : null;
}
