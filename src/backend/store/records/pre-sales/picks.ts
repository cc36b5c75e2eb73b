/** Goods of orders leave the shop with their customers, part by part. */
import type { HandedOutLine, PickedGoods } from '@/backend/contract/pre-sales-order';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { type Db, first, insert } from '../../database';
import { sum } from '../../money';
import { takeOffDeposit } from '../deposits/deposit-lines';
import { leaveInShop, type NewDeposit, unitsNotFetched } from '../deposits/deposits';
import { takeFromShelf } from '../goods/catalogue';
import type { SaleRow } from '../sales/stored-documents';
import { openUnits, orderLines } from './order-lines';
import { isPaidInPart, type OrderRow, orderRow } from './orders';

/**
 * Records what customers take away of their orders: each pick is a row of preSalesPick, with its
 * lines kept as JSON. pickGoods serves one request in a single transaction: it checks the order,
 * takes the units off the shelf, stores the pick and then brings the deposit into line with what
 * is still open. pickAllAtOnce only stores a pick and touches neither shelf nor deposit. Both
 * store through addPick, which numbers the picks of an order. The deposit steps read the order
 * lines again, so they have to come after addPick.
 */
type PickUpChoice = NewDeposit['pickUp'];

/** Goods that were fetched no longer wait as a deposit. */
function clearDeposits(db: Db, order: OrderRow): void {
  const lines = orderLines(db, order);
  // Deposits are counted by goods and an order by lines, so the open units of all lines with the
  // same goods are added up first. With 5 waiting and two lines open for 1 and 2, 5 - 3 = 2 units
  // leave the deposit.
  for (const [goodsId, waiting] of unitsNotFetched(db, order.soldBy)) {
    const open = sum(lines.filter((line) => line.goodsId === goodsId).map(openUnits));
    if (waiting > open) takeOffDeposit(db, order.soldBy, goodsId, waiting - open);
  }
}

function leaveRest(db: Db, order: OrderRow, pickUp: PickUpChoice): void {
  // Units that already wait as a deposit aren't left a second time: 5 open with 2 in deposit leave
  // 3.
  const rest = orderLines(db, order)
    .map((line) => ({ line, units: openUnits(line) - (line.depositNumber ?? 0) }))
    .filter(({ units }) => units > 0);
  // One line that may not be deposited refuses the whole request. The throw also rolls back the
  // pick and the shelf, as the caller's transaction is still running.
  const barred = rest.find(({ line }) => line.depositLimitFlag);
  if (barred) throw new Refusal(`${barred.line.goodsName}不支持寄存`);
  const goods = rest.map(({ line: { goodsId, dealPrice }, units }) => ({ goodsId, units, dealPrice }));
  if (goods.length > 0)
    leaveInShop(db, { documentNo: order.soldBy, memberId: order.memberId, goods, pickUp });
}

/** An order whose customer takes its goods along when he pays for them. */
export const PICKED_AT_ONCE = '2';

/** A pick-up bears the number of its order behind this letter. */
export const firstPickOf = (orderId: string): string => `T${orderId}`;

interface Pick {
  id: string;
  orderId: string;
  requestId: string;
  linesJson: string;
}

interface PickRequest {
  requestId: string;
  orderId: string;
  lines: HandedOutLine[];
  /** What isn't fetched now stays as a deposit, to be handed out like this. */
  rest?: PickUpChoice;
}

export function pickGoods(db: Db, request: PickRequest): string {
  const { requestId, orderId, lines: sent, rest } = request;
  return db
    .transaction(() => {
      // A request that is sent again gets the id of its first pick, and no goods leave the shelf
      // twice. The immediate transaction takes the write lock before this look-up, so two equal
      // requests can't both find nothing.
      const known = first<Pick>(db, 'select * from preSalesPick where requestId = ?', requestId);
      if (known) return known.id;
      const order = orderRow(db, orderId);
      const isGoodsOrder = isPaidInPart(JSON.parse(order.infoJson));
      if (order.refundedBy) throw new Refusal('该预售单已取消');
      if (isGoodsOrder && order.soldBy) throw new Refusal('该预售单已出单');
      // The rest is stored under the number in soldBy, so the order must be sold before anything
      // can be left.
      if (rest && !order.isSold) throw new Refusal('订单尚未出单，不能寄存');
      const lines = orderLines(db, order);
      const picked = sent
        .filter(({ pickingNumber }) => pickingNumber !== 0)
        .map(({ id, pickingNumber }): PickedGoods => {
          const line = lines.find((each) => each.id === id);
          // The range is tested in its negated form, so a number that is missing or NaN is refused
          // too. With 3 units open, 1 to 3 pass, and 4 or -1 don't.
          if (!line || !(pickingNumber > 0 && pickingNumber <= openUnits(line)))
            throw new Refusal('提货数量超过未提数量');
          const { pickNumber: pickedNumber = 0 } = line;
          return { ...line, pickedNumber, pickingNumber };
        });
      for (const { goodsId, pickingNumber } of picked) takeFromShelf(db, goodsId, pickingNumber);
      const id = addPick(db, { orderId, requestId, lines: picked });
      // Fetched units leave the deposit first; leaveRest then adds only what isn't waiting yet.
      if (order.isSold) clearDeposits(db, order);
      if (rest) leaveRest(db, order, rest);
      return id;
    })
    .immediate();
}

export function pickAllAtOnce(db: Db, order: SaleRow): void {
  const lines = orderLines(db, order).filter((line) => openUnits(line) > 0);
  // Each line that still has open units is stored with its full sales number, as if nothing had
  // been fetched before.
  const all = lines.map((line) => ({ ...line, pickedNumber: 0, pickingNumber: line.salesNumber }));
  addPick(db, { orderId: order.salesNo, requestId: order.salesNo, lines: all });
}

interface NewPick {
  orderId: string;
  requestId: string;
  lines: PickedGoods[];
}

function addPick(db: Db, { orderId, requestId, lines }: NewPick): string {
  const { picks } = first<{ picks: number }>(
    db,
    'select count(*) as picks from preSalesPick where orderId = ?',
    orderId,
  )!;
  // The first pick of order 123 is T123. The next one finds 1 row and becomes T123-2, the one
  // after that T123-3.
  const id = firstPickOf(orderId) + (picks > 0 ? `-${picks + 1}` : '');
  const linesJson = JSON.stringify(lines);
  insert(db, 'preSalesPick', { id, orderId, requestId, createDate: dateTimeText(), linesJson });
  return id;
}
