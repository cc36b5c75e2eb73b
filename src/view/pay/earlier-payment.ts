/** The store takes a document once. Paid anew after silence or a refusal, it may be there with an earlier payment. */
import { GOODS } from '@/backend/contract/classes';
import { answerTo } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { fen } from '@/services/money';
import { amountsText, partsOf } from './brought-money';
import type { ReadyPayment } from './pay-screen';
import { keysOf, type PayWayKey } from './payable';
import type { SentDocument } from './sent-document';

const eachOnce = (ways: string[]): string => [...new Set(ways)].sort().join();

/** The earlier payment with which the store has the document; undefined where it has the last one, or doesn't say. */
export function storedBefore({
  payment,
  saved,
  earlierPayments = [],
}: SentDocument): ReadyPayment | undefined {
  const stored = eachOnce(Object.values(saved?.paySeqWay ?? {}));
  if (!saved || stored === '') return undefined;
  const isStored = ({ paytype }: ReadyPayment) => eachOnce(keysOf(paytype)) === stored;
  const earlier = earlierPayments.filter(isStored);
  if (!isStored(payment)) return earlier[0];
  const now = amountsText(payment);
  if (earlier.every((each) => amountsText(each) === now)) return undefined;
  const held = heldAmong([payment, ...earlier], saved.salesNo);
  return held === payment ? undefined : held;
}

/** Among payments by the same ways, the one whose amounts the store has. Cash is left out: it is stored less change. */
function heldAmong(payments: ReadyPayment[], salesNo: string): ReadyPayment | undefined {
  const answer = answerTo([GOODS, 'queryGoodsSalesAllGoodsSalesPay', salesNo]);
  const lines = (answer.end === 'done' && answer.data) || [];
  const stored = (way: PayWayKey) =>
    lines.reduce((sum, { payWay, payMoney }) => (payWay === way ? sum + payMoney : sum), 0);
  return payments.find((payment) =>
    partsOf(payment).every(({ way, money }) => way === 'cash' || Math.abs(stored(way) - money) < fen),
  );
}

/**
 * The store has the document with an earlier payment, whose answer was lost, and has taken nothing for this one. Slip
 * and drawer go by what the store has.
 */
export function takeStored(sent: SentDocument, earlier: ReadyPayment, name: string): void {
  const { payment } = sent;
  sent.payment = earlier;
  const [then, now] = [amountsText(earlier), amountsText(payment)];
  warn(`${name}此前已按“${then}”付清，“${now}”没有入账。刚才多收的款项请退还顾客。`);
}
