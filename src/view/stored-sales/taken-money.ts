/** What a customer has handed over for a document that isn't paid: it is his until the document is. */

import { fen, moneyText } from '@/services/money';
import { nameOfWay } from '@/services/payments/pay-ways';
import { takenFacts } from '@/view/pay/brought-money';
import { sentParts, storedParts } from '@/view/pay/later/cash-beside-phone';
import { onlineLine, payLinesOf } from '@/view/pay/later/unfinished-payment';
import { phonePart } from '@/view/pay/online/charge';
import { storedPayment } from './finish-payment';
import type { OpenDocument } from './open-document';

type Facts = [name: string, money: string][];

/** Nobody knows whether the customer has his money back: the document may have been left open days ago. */
export const toReturn = '收到的款项没有入账，还没有退还的请退还顾客。';

/** All that his phone has paid for an account, and the cash beside it. */
export async function takenForAccount({ payLines, holder: { sent } }: OpenDocument): Promise<Facts> {
  const lines = (await payLines?.()) ?? [];
  const { phone, cash } = sent && lines.length === 0 ? sentParts(sent.payment) : storedParts(lines);
  const taken = [
    { name: nameOfWay(phone?.way ?? ''), money: (sent?.online.confirmed && phone?.money) || 0 },
    { name: nameOfWay('cash'), money: cash },
  ];
  return taken.filter(({ money }) => money >= fen).map(({ name, money }) => [name, moneyText(money)]);
}

/** What was handed over last for a payment that the store never got, or else beside a phone that hasn't paid. */
export async function takenForDocument({
  no,
  payLines = () => payLinesOf(no),
  holder: { sent },
}: OpenDocument): Promise<Facts> {
  const phone = sent?.online.confirmed && phonePart(sent.payment);
  const byPhone: Facts = phone ? [[nameOfWay(phone.way), moneyText(phone.money)]] : [];
  if (sent) return [...byPhone, ...takenFacts(sent.payment)];
  const lines = (await payLines()) ?? [];
  return onlineLine(lines) ? takenFacts(storedPayment(no, lines)) : [];
}
