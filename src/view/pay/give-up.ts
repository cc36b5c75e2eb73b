/**
 * The cashier gives up what the store hasn't answered. It isn't sent again: the store's records say whether they have
 * it, and only what they lack is forgotten.
 */
import { agreesTo } from '@/core/screen/message-boxes';
import { newRequestId } from '@/services/request-id';
import type { SentEnd } from '@/services/sent-once';
import { takenText } from './brought-money';
import { inBox, type ReadyPayment } from './pay-screen';
import { lookedFor, type SavedOnce, takeSaved } from './save-document';
import type { DocumentHolder, SentMoney } from './sent-document';
import { type RunState, settleRun } from './settle-run';

interface GivenUp<Told> {
  /** As the cashier calls it, with its amount. */
  name: string;
  /** The money goes to the customer. */
  paysBack?: boolean;
  /** What the customer has handed over; empty for nothing. */
  taken: string;
  look(): Promise<SentEnd<unknown, Told>>;
  /** The store has it all the same. Returns what the cashier has left to do. */
  has(told: Told | null): string;
  forget(): void;
}

/** 'done': the store has it. Null: it stays, and the cashier knows why. */
export async function giveUp<Told>(
  state: RunState,
  { name, paysBack, taken, look, has, forget }: GivenUp<Told>,
): Promise<'done' | 'givenUp' | null> {
  let end: 'done' | 'givenUp' | null = null;
  await settleRun(state, {
    waits: '正在核对...... 请稍候',
    confirm: () =>
      agreesTo({
        title: '请确认是否取消？',
        kind: 'warning',
        cancel: '返回',
        cancelFirst: true,
        text: `${name}\n先核对门店系统的记录，没有登记的才会取消。`,
      }),
    checks: [],
    async send() {
      const found = await look();
      if (found.end === 'done') {
        end = 'done';
        return inBox(`“${name}”已经办理成功，没有取消。${has(found.data)}`, 'warning');
      }
      if (found.end === 'unknown') return inBox(found.info, 'warning');
      end = 'givenUp';
      forget();
      const goesBack = taken && `请把收到的“${taken}”退还顾客。`;
      const toDo = paysBack ? '请勿付款给顾客。' : goesBack;
      return inBox(`门店系统没有登记“${name}”，已经取消。${toDo}`, 'warning');
    },
  });
  return end;
}

/** A document that the store was sent and hasn't confirmed, and for which no phone has paid. */
export const mayBeGivenUp = <Payment extends SentMoney>({ sent }: Pick<DocumentHolder<Payment>, 'sent'>) =>
  sent !== null && !sent.isStored && sent.posting !== undefined && !sent.online.confirmed;

/** Gives up a document in its pay dialog. One that was saved after all is only completed. */
export function giveUpDocument<Payment extends SentMoney>(
  state: RunState & { requestId: string },
  holder: DocumentHolder<Payment>,
  once: SavedOnce<Payment>,
) {
  const sent = holder.sent!;
  return giveUp(state, {
    name: once.nameOf(sent),
    paysBack: once.paysBack,
    taken: once.paysBack ? '' : takenText(sent.payment as SentMoney as ReadyPayment),
    look: () => lookedFor(once, sent),
    has(saved) {
      const refusal = takeSaved(once, sent, saved);
      if (refusal) holder.sent = null;
      return refusal ? `\n${refusal.text}` : '请继续完成。';
    },
    forget() {
      holder.sent = null;
      // The document may still arrive: the next payment isn't taken for it.
      state.requestId = newRequestId();
    },
  });
}
