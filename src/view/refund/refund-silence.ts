/**
 * Refunds that the provider was asked for without an answer. For a while they may still be on their way to him, also after
 * a restart, and that he knows of none proves nothing.
 */
import { attempt } from '@/core/attempt';
import { readConfigRecord, writeConfigRecord } from '@/core/config-files';
import { knownLater } from '@/services/sent-once';

const posRefundSilence = 'posRefundSilence.json';

/** By the refund's number, when he was asked. */
const silences = () => (readConfigRecord(posRefundSilence) ?? {}) as Record<string, string>;

export const refundSilentSince = (refundNo: string): string | undefined => silences()[refundNo];

/** `since`: undefined once the provider has answered. Refunds that he can be asked about by now are dropped with it. */
export function noteSilence(refundNo: string, since: string | undefined): void {
  attempt('退款时间', () => {
    const open = Object.entries({ ...silences(), [refundNo]: since }).filter(
      ([, at]) => at && knownLater(at),
    );
    writeConfigRecord(posRefundSilence, Object.fromEntries(open));
  });
}
