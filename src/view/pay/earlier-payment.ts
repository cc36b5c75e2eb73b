/** The store takes a document once. Paid anew after silence or a refusal, it may be there with an earlier payment. */
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { showBox, warn } from '@/core/screen/message-boxes';
import { fen } from '@/services/money';
import { amountsText, paidBefore, partsOf, takenMoney } from './brought-money';
import { filedPayLines } from './later/filed-document';
import { phonePart } from './online/charge';
import type { ReadyPayment } from './pay-screen';
import { keysOf, type PayWayKey } from './payable';
import type { SentDocument } from './sent-document';

const eachOnce = (ways: string[]): string =>
  [...new Set(ways)]
    .filter((way) => !paidBefore.includes(way))
    .sort()
    .join();

/** The earlier payment with which the store has the document; undefined where it has the last one, or doesn't say. */
export function storedBefore({
  payment,
  saved,
  earlierPayments = [],
}: SentDocument): ReadyPayment | undefined {
  if (!saved || earlierPayments.length === 0) return undefined;
  const told = Object.values(saved.paySeqWay ?? {});
  const readLines = () => filedPayLines(saved.salesNo) ?? [];
  // A store that only says yes has it among its pay lines.
  const lines = told.length > 0 ? null : readLines();
  const stored = eachOnce(lines?.map(({ payWay }) => payWay) ?? told);
  if (stored === '') return undefined;
  const isStored = ({ paytype }: ReadyPayment) => eachOnce(keysOf(paytype)) === stored;
  const earlier = earlierPayments.filter(isStored);
  if (!isStored(payment)) return earlier[0];
  const now = amountsText(payment);
  if (earlier.every((each) => amountsText(each) === now)) return undefined;
  const held = heldAmong([payment, ...earlier], lines ?? readLines());
  return held === payment ? undefined : held;
}

/** Among payments by the same ways, the one whose amounts the store has. Cash is left out: it is stored less change. */
function heldAmong(payments: ReadyPayment[], lines: UnfinishedPayLine[]): ReadyPayment | undefined {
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
  const isTaken = takenMoney(payment) > 0 || sent.online.confirmed;
  const back = isTaken ? '刚才多收的款项请退还顾客。' : '';
  warn(`${name}此前已按“${then}”付清，“${now}”没有入账。${back}`);
}

/** After the save. Where a phone was to pay before, nothing has been paid yet. */
export function takeStoredBefore(sent: SentDocument, name: string): void {
  const earlier = storedBefore(sent);
  if (earlier && !phonePart(earlier)) takeStored(sent, earlier, name);
}

/** Hours may have gone by: the customer may have his money back, or want to pay otherwise now. */
export const askAboutLast = (payment: ReadyPayment) =>
  showBox({
    title: '请核对上次的收款',
    text: `上次按“${amountsText(payment)}”收款，没有收到保存结果。\n继续入账不会重复收款。款项没有收到，或者已经退还顾客的，请重新收款。`,
    kind: 'warning',
    confirm: '继续入账',
    other: '重新收款',
    cancel: '返回',
    cancelFirst: true,
  }).answer;
