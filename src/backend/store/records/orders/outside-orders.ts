/** What orders of the online mall and orders by phone have in common. */
import type { O2oOrderLine, O2oSalesOrder, PickStatus } from '@/backend/contract/outside-orders';
import { Refusal } from '../../answer';
import { all, change, type Db, first, insert } from '../../database';
import { SHOP } from '../../example-shop/address';
import { sum } from '../../money';
import { holds } from '../../search';
import { memberById } from '../members/members';

type Origin = 'mall' | 'phone';

/** What an order says of itself; the rest of its record is worked out. */
export type OrderInfo = Partial<O2oSalesOrder>;

interface Row {
  salesNo: string;
  origin: Origin;
  /**
   * For a phone order this is the number of the sale that settles it, and empty until there is
   * one.
   */
  externalSaleNo: string;
  shopId: string;
  memberId: string;
  salesDate: string;
  salesStatus: PickStatus;
  courier: string;
  infoJson: string;
  linesJson: string;
}

export interface OutsideOrder extends Omit<Row, 'infoJson' | 'linesJson'> {
  info: OrderInfo;
  lines: O2oOrderLine[];
}

const read = ({ infoJson, linesJson, ...row }: Row): OutsideOrder => ({
  ...row,
  info: JSON.parse(infoJson),
  lines: JSON.parse(linesJson),
});

const write = ({ info, lines, ...row }: OutsideOrder): Row & Record<string, string> => ({
  ...row,
  infoJson: JSON.stringify(info),
  linesJson: JSON.stringify(lines),
});

/**
 * The defaults come before `order`, so a field given there wins, even one given as `undefined`.
 */
export const addOrder = (db: Db, order: Partial<OutsideOrder> & Pick<OutsideOrder, 'salesNo' | 'origin'>) =>
  insert(
    db,
    'outsideOrder',
    write({
      externalSaleNo: '',
      shopId: SHOP.officeId,
      memberId: '',
      salesDate: '',
      salesStatus: '0',
      courier: '',
      info: {},
      lines: [],
      ...order,
    }),
  );

/**
 * Writes back these four columns only. A change to the shop, member, date or courier of an order
 * in memory is not kept.
 */
export function saveOrder(db: Db, order: OutsideOrder): void {
  const { salesNo, externalSaleNo, salesStatus, infoJson, linesJson } = write(order);
  change(
    db,
    `update outsideOrder set externalSaleNo = ?, salesStatus = ?, infoJson = ?, linesJson = ? where salesNo = ?`,
    externalSaleNo,
    salesStatus,
    infoJson,
    linesJson,
    salesNo,
  );
}

/**
 * A column name can't be bound like a value, so `by` becomes part of the SQL text and its type
 * admits just two names. An order of the other origin isn't found.
 */
export function findOrder(
  db: Db,
  origin: Origin,
  by: 'salesNo' | 'externalSaleNo',
  no: string,
): OutsideOrder | null {
  const row = first<Row>(db, `select * from outsideOrder where origin = ? and ${by} = ?`, origin, no);
  return row ? read(row) : null;
}

export function orderOf(...asked: Parameters<typeof findOrder>): OutsideOrder {
  const order = findOrder(...asked);
  if (!order) throw new Refusal('订单不存在');
  return order;
}

/** The newest first. */
export const ordersOf = (db: Db, origin: Origin): OutsideOrder[] =>
  all<Row>(db, 'select * from outsideOrder where origin = ? order by salesDate desc, salesNo', origin).map(
    read,
  );

/**
 * A line without `returnToltalNum` has had nothing returned; 5 sold and 2 returned leave 3.
 */
export const openUnits = ({ salesNumber, returnToltalNum = 0 }: O2oOrderLine): number =>
  salesNumber - returnToltalNum;

/** As lists show it. */
export function headerOf(db: Db, { info, lines, ...order }: OutsideOrder): O2oSalesOrder {
  const { salesNo, externalSaleNo, shopId, memberId, salesDate, salesStatus } = order;
  // Without a member no lookup is made, and the member's fields stay blank.
  const { no = '', name = '', mobile = '', remainPointAmount } = memberId ? memberById(db, memberId) : {};
  // Counts all units ordered, returned ones too: 2 at 500 and 1 at 300 make 1300.
  const realPay = sum(lines.map(({ salesNumber, dealPrice }) => salesNumber * dealPrice));
  // The info comes last and overrides the fields above it. That is how a phone order shows the
  // `realPay` it was taken with instead of the sum of its lines.
  return {
    id: salesNo,
    salesNo,
    externalSaleNo,
    salesdepartId: shopId,
    salesDate,
    salesStatus,
    salesType: '1',
    realPay,
    receivedMoney: realPay,
    memberId,
    memberNo: no,
    msName: name,
    msMobile: mobile,
    remainPointAmount,
    ...info,
  };
}

/**
 * `status` is compared with the status in the finished header, so callers must work it out first.
 * `atMost` cuts the list after all filters, so it limits matches and not the orders looked at.
 */
interface Search {
  text: string;
  status: string;
  begin: string;
  end: string;
  atMost: number;
}

/** Days or moments; what is empty doesn't narrow the list. */
export const searched = (orders: O2oSalesOrder[], { text, status, begin, end, atMost }: Search) =>
  orders
    .filter(({ salesDate }) => salesDate >= begin && (!end || salesDate <= `${end}~`))
    .filter(({ salesStatus }) => !status || salesStatus === status)
    .filter(
      ({ salesNo, externalSaleNo, msName, msMobile, memberNo }) =>
        !text || holds(text, salesNo, externalSaleNo, msName, msMobile, memberNo),
    )
    .slice(0, atMost);

/** One request is done once, however often it is sent. */
export const answerOnce = <Told>(db: Db, requestId: string, run: () => Told): Told =>
  db
    .transaction(() => {
      // With an empty id, unrelated requests would share one stored answer.
      if (!requestId) throw new Refusal('业务请求号为空');
      const known = first<{ answerJson: string }>(
        db,
        'select answerJson from answeredRequest where requestId = ?',
        requestId,
      );
      if (known) return JSON.parse(known.answerJson) as Told;
      // If this throws, the transaction is rolled back and no answer is kept, so the same id can
      // be tried again. A repeated request gets the stored answer parsed from JSON, and `run` is
      // not called.
      const answer = run();
      insert(db, 'answeredRequest', { requestId, answerJson: JSON.stringify(answer) });
      return answer;
    })
    .immediate();
