/** What goes out once from a dialog of its own: checks, the press, and the end that the store tells. */
import { showBox } from '@/core/screen/message-boxes';
import { endOfEarlier, type SentEnd, type SentOnce, sendOnce } from '@/services/sent-once';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { givenUp, type Run, type RunState, settleRun } from '@/view/pay/settle-run';

/** `info`: what the store itself said; empty where the till has found out the end by itself. */
type Ended<Sent, Told> = (sent: Sent, told: Told | null, info: string) => void;

/** The end of a run in which something goes out that can't be taken back. `ended` gets what the store has. */
export const sendDocument = async <Sent, Told>(
  once: SentOnce<Sent, Told>,
  sent: Sent,
  ended: Ended<Sent, Told>,
): Promise<Refusal | null> => tellEnd(await sendOnce(once, sent), ended);

interface OnceRun<Sent, Told> {
  waits: string;
  checks: Run['checks'];
  /** Null while nothing is chosen: then the checks say so. */
  sent(): Sent | null;
  /** Called when the customer has his slip. */
  ended: Ended<Sent, Told>;
  /** After a refusal: whether it is tried anew at once. */
  again?(): Refusal | null | Promise<Refusal | null>;
}

/**
 * A whole run that sends something once. What an earlier press has sent comes first: the checks are for what is still
 * to be sent, and would refuse what the store has done meanwhile.
 */
export function settleOnce<Sent, Told>(
  state: RunState,
  once: SentOnce<Sent, Told>,
  { waits, checks, sent, ended, again }: OnceRun<Sent, Told>,
): Promise<boolean> {
  let isOver = false;
  const finish: Ended<Sent, Told> = (stored, told, info) => {
    once.finish(stored, told);
    ended(stored, told, info);
  };
  async function lookBack(): Promise<Refusal | null> {
    const wanted = sent();
    const end = wanted && (await endOfEarlier(once, wanted));
    isOver = end !== null;
    return end && tellEnd(end, finish);
  }
  return settleRun(state, {
    waits,
    confirm: () => true,
    checks: [lookBack, ...checks.map((check) => () => (isOver ? null : check()))],
    async send() {
      while (!isOver) {
        const refusal = await sendDocument(once, sent()!, finish);
        if (!refusal || !again) return refusal;
        await showBox({ ...refusal.box, text: refusal.text }).answer;
        if (await again()) return givenUp;
      }
      return null;
    },
  });
}

function tellEnd<Sent, Told>(end: SentEnd<Sent, Told>, ended: Ended<Sent, Told>): Refusal | null {
  if (end.end !== 'done') return inBox(end.info, end.end === 'refused' ? 'error' : 'warning');
  ended(end.sent, end.data, end.info);
  return null;
}
