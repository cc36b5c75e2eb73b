/** An order of an activity becomes a sale: its customer has paid before, and fetches his goods when he likes. */
import type {
  DepositedGoods,
  HandedOutLine,
  PreActivityIssueResult,
} from '@/backend/contract/pre-sales-order';
import { Refusal } from '../../answer';
import { type Db, first } from '../../database';
import { TICKET_TERMS } from '../../example-shop/tickets';
import { deadlineOf } from '../deposits/deposit-lines';
import { leaveInShop, type NewDeposit } from '../deposits/deposits';
import { checkGoods } from '../goods/goods-settlement';
import { memberById } from '../members/members';
import { headerOf, type StoredRow, withPeople } from '../sales/sales-records';
import { type DocumentInfo, resultOf, saveDocument } from '../sales/settlement';
import type { Shop } from '../shop/shop';
import { isOnItsDays } from './activities';
import { asDeposit, openUnits, orderLines } from './order-lines';
import { isPaidInPart, type OrderRow, orderRow, pickedUnits } from './orders';

/** All that isn't fetched is to stay in the shop. */
const STAYS = '1';

/** The lines that the till has sent say which goods stay. */
export function depositsAmong(db: Db, order: OrderRow, sent: HandedOutLine[]): DepositedGoods[] {
  const lines = orderLines(db, order);
  return sent.flatMap(({ id, depositingNumber = 0 }) => {
    // Left out before the line is looked up, so an entry that leaves nothing here isn't checked at
    // all.
    if (depositingNumber === 0) return [];
    const line = lines.find((each) => each.id === id);
    // Put as a negated range, so that negative numbers and NaN are refused too. With 5 units
    // ordered and 2 fetched, 3 may stay and 4 are refused. A line that takes money off has no open
    // units and can't stay.
    if (!line || !(depositingNumber > 0 && depositingNumber <= openUnits(line)))
      throw new Refusal('寄存数量超过未提数量');
    if (line.depositLimitFlag) throw new Refusal(`${line.goodsName}不支持寄存`);
    return [asDeposit(line, depositingNumber)];
  });
}

/** All goods that may stay, where the order was to stay in the shop as a whole. */
export const depositsWanted = (db: Db, order: OrderRow): DepositedGoods[] =>
  JSON.parse(order.infoJson).salesPickType === STAYS
    ? orderLines(db, order).flatMap((line) =>
        openUnits(line) > 0 && !line.depositLimitFlag ? [asDeposit(line, openUnits(line))] : [],
      )
    : [];

/**
 * Runs as part of `check` in `issueOrder`, so a refusal here undoes the whole transaction.
 */
function checkIssue(db: Db, order: OrderRow): void {
  const { memberId, infoJson, linesJson } = order;
  // This asks only whether the order's info has a `payMoney` field, not whether anything is still
  // owed.
  if (isPaidInPart(JSON.parse(infoJson))) throw new Refusal('商品预售订单请在收银台出单');
  // An order whose activity can't be found is refused here as well: its last day is then '', and
  // no present time is that early.
  if (!isOnItsDays(db, order)) throw new Refusal('不在活动出单时间内');
  if (memberId && memberById(db, memberId).exField31 === '1') throw new Refusal('会员禁止购买商品');
  checkGoods(db, JSON.parse(linesJson));
}

/** What has paid for the order isn't taken again. */
function infoOf({ salesNo: id, infoJson, payMoney }: OrderRow): DocumentInfo {
  const info: DocumentInfo = JSON.parse(infoJson);
  const { memberId, guideId, realPay, duePay, gainsLoss, discount, receivedMoney, remarks } = info;
  const { promotionAcctBookList, usedPointAmount, exField4, exField11 } = info;
  // The fields are picked one by one, so others in the order's info don't slip into the sale.
  // `withOrder` adds the sent `payMoney` less the stored one to `returnChange`. Both come from the
  // same column here, for instance 100 - 100, and the change stays 0.
  return {
    memberId,
    guideId,
    realPay,
    duePay,
    gainsLoss,
    discount,
    receivedMoney,
    remarks,
    promotionAcctBookList,
    usedPointAmount,
    exField4,
    exField11,
    returnChange: 0,
    preSalesOrder: { id, payMoney },
    issuedFrom: id,
  };
}

export function issueOrder(
  shop: Shop,
  requestId: string,
  orderId: string,
  deposits: (order: OrderRow) => DepositedGoods[],
  pickUp?: NewDeposit['pickUp'],
): PreActivityIssueResult {
  const { db } = shop;
  // The sale and its deposits are stored together or not at all. `immediate` takes the write lock
  // at the start, so no other connection can change the order between reading it and saving its
  // sale.
  return db
    .transaction(() => {
      const order = orderRow(db, orderId);
      const lines = (JSON.parse(order.linesJson) as { ticketId?: string }[]).map(
        ({ ticketId: _, ...line }) => line,
      );
      // Filled by `check` while the sale is being saved, and read only afterwards. If
      // `saveDocument` returns without calling `check`, the list stays empty and no deposit is
      // written.
      let staying: DepositedGoods[] = [];
      const { salesNo } = saveDocument(shop, {
        kind: 'sales',
        requestId,
        info: infoOf(order),
        lines,
        // Evens out with `withOrder`: what was fetched has left the shelf with its pick-up.
        goodsOut: [...pickedUnits(db, orderId, 'goodsId')].map(([goodsId, units]) => ({ goodsId, units })),
        payWay: '{}',
        combinationPay: true,
        relations: { promotions: JSON.parse(order.relationsJson).promotions },
        check() {
          checkIssue(db, order);
          // Comes after `checkIssue`, so an order that can't be issued is refused for that reason
          // before its deposits are looked at. `deposits` may refuse as well, as `depositsAmong`
          // does.
          staying = deposits(order);
        },
      });
      const goods = staying.map(({ goodsId, depositNumber: units, dealPrice }) => ({
        goodsId,
        units,
        dealPrice,
      }));
      // The deposit is stored under the number of the sale, not that of the order, so it has to
      // wait until the sale is saved. `orderLines` finds it again through `soldBy`.
      if (goods.length > 0) leaveInShop(db, { documentNo: salesNo, memberId: order.memberId, goods, pickUp });
      // Read afresh, because `order` dates from before the sale and `issued` needs the present
      // `soldBy`.
      return issued(db, orderRow(db, orderId));
    })
    .immediate();
}

function issued(db: Db, order: OrderRow): PreActivityIssueResult {
  // The `!` relies on `soldBy` naming a stored sale, so this must run after the order has been
  // sold.
  const row = first<StoredRow & { relationsJson: string; cancelled: number; completed: number }>(
    db,
    `${withPeople} where salesNo = ?`,
    order.soldBy,
  )!;
  // `orderLines` works out `depositNumber` from the deposits of the sale, so these must be stored
  // by now. Lines of which nothing stays are left out.
  const depositDetailList = orderLines(db, order).flatMap((line) =>
    line.depositNumber ? [asDeposit(line, line.depositNumber)] : [],
  );
  const { sendTicketList = [], ...sale } = resultOf(db, row);
  // A ticket whose name has no entry in `TICKET_TERMS` gets an undefined `classifyMode`.
  // `printPickDate` is there only if something stays, and is cut to the day.
  return {
    ...sale,
    sendTicketList: sendTicketList.map((ticket) => ({
      ...ticket,
      classifyMode: TICKET_TERMS[ticket.name]?.classifyMode,
    })),
    salesInfo: headerOf(row),
    salesGoodsList: JSON.parse(row.linesJson),
    depositDetailList,
    ...(depositDetailList.length > 0 && {
      printPickDate: deadlineOf({ depositDate: row.salesDate }).slice(0, 10),
    }),
  };
}
