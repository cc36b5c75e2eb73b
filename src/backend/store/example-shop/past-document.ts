import dayjs from 'dayjs';
import { change, type Db, first, insert } from '../database';
import { findGoods } from '../records/goods/catalogue';
import { payLinesOf } from '../records/sales/stored-documents';

interface PastDocument {
  salesNo: string;
  kind: string;
  tillCode: string;
  cashierId: string;
  salesDate: string;
  memberId: string;
  completed: 0 | 1;
  points?: number;
  returnOf?: string;
  /** Where nothing else is said, the exact price was paid and nothing taken off. */
  info: { realPay: number; [figure: string]: unknown };
  lines: object[];
  relations?: object;
}

const EARLY = '00:00:00';

/** Documents of today are dated at midnight: at no hour do they lie ahead, or in the day before. */
export const pastDate = (daysAgo: number, time = EARLY): string =>
  dayjs()
    .subtract(daysAgo, 'day')
    .format(`YYYY-MM-DD ${daysAgo > 0 ? time : EARLY}`);

/** Goods as they were sold, at the shelf's price where no other is given. */
export function pastLine(db: Db, barCode: string, salesNumber: number, price?: number) {
  const [goods] = findGoods(db, barCode, '');
  const dealPrice = price ?? goods!.salesPrice;
  return { ...goods!, salesNumber, dealPrice, totalPrice: dealPrice * salesNumber };
}

/** No till has requested the document, so its own number stands for the request. */
export function insertPastDocument(db: Db, document: PastDocument): void {
  const { info, lines, relations = {}, ...row } = document;
  const { realPay } = info;
  const exact = { duePay: realPay, receivedMoney: realPay, returnChange: 0, gainsLoss: 0, discount: 0 };
  insert(db, 'sale', {
    ...row,
    requestId: row.salesNo,
    infoJson: JSON.stringify({ ...exact, ...info }),
    linesJson: JSON.stringify(lines),
    relationsJson: JSON.stringify(relations),
  });
}

/** Writes into the provider's book that he has taken the money of a sale. */
export function addTrades(db: Db, salesNo: string, createdAt: string, isBooked = true): void {
  for (const { payId, payWay, payMoney, paid } of payLinesOf(db, salesNo)) {
    if (paid) continue;
    const { trades } = first<{ trades: number }>(db, 'select count(*) as trades from trade')!;
    const tradeId = `9${String(trades + 1).padStart(18, '0')}`;
    insert(db, 'trade', {
      tradeId,
      documentNo: salesNo,
      payId,
      payWay,
      amount: payMoney / 100,
      state: 'paid',
      createdAt,
    });
    if (isBooked) change(db, 'update payLine set paid = 1, tradeId = ? where payId = ?', tradeId, payId);
  }
}
