/** Sales on their way to the customer. A sale holds its own delivery, whenever it became one. */
import type { SendGoodsOrder } from '@/backend/contract/ms-send-home-utils';
import type {
  CourierFields,
  DeliveredLine,
  DeliveryInfo,
  SentLine,
  StoredDelivery,
  TurnedSale,
} from '@/backend/contract/send-home';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { change, type Db, first, insert } from '../../database';
import { COURIERS } from '../../example-shop/deliveries';
import { memberById } from '../members/members';
import { type SoldRow, soldLinesLeft, soldRow, unitsBack } from '../returns/returned-sales';
import type { DocumentInfo } from '../sales/settlement';
import type { SaleRow } from '../sales/stored-documents';
import { fileRecord } from '../shop/filed-records';
import { columnOf, hasArrived, isGoodsLine, timeText, unitsBy, unitsOf } from './delivered-units';
import { billWith, takeOutIdOf } from './units-on-bills';

const rowOf = (db: Db, documentNo: string) =>
  first<SaleRow>(db, 'select * from sale where salesNo = ?', documentNo);

/** One sender, or those of several that have something to bring. */
function sendersOf(info: DocumentInfo, lines: DeliveredLine[]): Partial<DeliveryInfo>[] {
  const { coordinationSalesSendFlag, salesDeliveryModeList = [], saveSendParams = {} } = info;
  if (!coordinationSalesSendFlag) return [saveSendParams as Partial<DeliveryInfo>];
  // Senders without units are left out, and a place counts only those that remain. If the first of
  // three brings nothing, the second has place 0. Whoever uses a place must therefore take it from
  // this same list.
  return salesDeliveryModeList.filter(({ deliveryMode }) =>
    lines.some((line) => unitsBy(info, line, deliveryMode) > 0),
  );
}

type SentRow = Pick<SaleRow, 'salesNo' | 'kind' | 'salesDate' | 'memberId' | 'infoJson' | 'linesJson'>;

/** What each sender brings has a number of its own. */
const deliveryNo = (takeOutId: string, place: number): string =>
  `${takeOutId.startsWith('S') ? '' : 'S'}${takeOutId}${place ? `-${place + 1}` : ''}`;

/** A bill for each sender; none when the customer took the goods along. */
export function deliveriesOf(row: SentRow): SendGoodsOrder[] {
  const info: DocumentInfo = JSON.parse(row.infoJson);
  // The flag alone decides. A delivery that was given up leaves its other fields in the info, and
  // they must not produce bills.
  if (!info.sendHomeFlag) return [];
  const { saveSendParams = {}, logisticsSendType, sentDate = row.salesDate, deliveryChanges = [] } = info;
  const takeOutId = takeOutIdOf(row);
  // The first sender's number has no suffix: for take-out id 123 the bills are S123, S123-2,
  // S123-3. Later changes to a bill are stored by the same place and spread last, so they win over
  // what the sale says.
  return sendersOf(info, JSON.parse(row.linesJson)).map((sender, place) => ({
    id: deliveryNo(takeOutId, place),
    deliveryMode: sender.deliveryMode ?? 'shop',
    isTaday: sender.isTaday || undefined,
    sendTimeSlot: sender.expectationSendTime ?? '',
    expectationSendTime: timeText(sentDate, sender),
    sendTiemTotal: timeText(sentDate, sender),
    receivePersonName: saveSendParams.linkPerson,
    receivePersonMoblie: saveSendParams.linkTele,
    memberId: row.memberId,
    wholeAdress: saveSendParams.wholeAdress,
    province: saveSendParams.province,
    city: saveSendParams.city,
    area: saveSendParams.district,
    detailAddress: saveSendParams.detailAddress,
    weight: sender.weight ?? '',
    ...courierFields(sender),
    exField5: logisticsSendType ?? '1',
    stockUpStatus: '0',
    createDate: sentDate,
    remarks: info.remarks ?? '',
    ...deliveryChanges[place],
  }));
}

/** Who brings it, and the number of his waybill. */
export const courierFields = ({ logisticsCompany, logisticsBill, dockingWay }: CourierFields) => ({
  logisticsBill: logisticsBill ?? '',
  logisticsCompany: logisticsCompany ?? '',
  logisticsCompanyName: COURIERS.find(({ code }) => code === logisticsCompany)?.name ?? '',
  exField2: dockingWay ?? '',
});

/** What the sender at this place brings. */
export function sentGoods(row: SentRow | undefined, place?: number) {
  const bills = row ? deliveriesOf(row) : [];
  // Unless one sender is asked for, it is the first that isn't a warehouse: his slip goes with the goods.
  const shops = bills.findIndex(({ deliveryMode }) => !deliveryMode?.endsWith('wms'));
  // When only warehouses deliver, findIndex gives -1, and the first bill is taken instead.
  const at = place ?? Math.max(0, shops);
  if (!row || !bills[at]) return null;
  const info: DocumentInfo = JSON.parse(row.infoJson);
  const lines: DeliveredLine[] = JSON.parse(row.linesJson);
  // The same senders in the same order as in deliveriesOf, so the place of the bill also finds its
  // sender.
  const sender = sendersOf(info, lines)[at]?.deliveryMode ?? '';
  const goodsSalesDetailList = lines.flatMap((line, lineAt) => {
    const salesNumber = unitsBy(info, line, sender);
    // The number counts all lines of the sale, also those that this sender doesn't bring. The
    // third line stays "-3" on every slip, and storedDelivery builds the same id.
    const id = line.id ?? `${row.salesNo}-${lineAt + 1}`;
    return salesNumber > 0 ? [{ ...line, id, salesNumber }] : [];
  });
  return { msSendGoodsOrderDef: bills[at], goodsSalesDetailList };
}

export const deliveryOfSale = (db: Db, salesNo: string) => sentGoods(rowOf(db, salesNo));

export function storedDelivery(db: Db, salesNo: string): StoredDelivery {
  const row = rowOf(db, salesNo);
  const msSendGoodsOrderDefList = row ? deliveriesOf(row) : [];
  if (!row || msSendGoodsOrderDefList.length === 0) throw new Refusal('该销售单没有送货上门信息');
  const info: DocumentInfo = JSON.parse(row.infoJson);
  const lines: DeliveredLine[] = JSON.parse(row.linesJson);
  const [only] = msSendGoodsOrderDefList;
  const sentBy = (sender: string): SentLine[] => {
    // With a single sender, unitsBy gives the full units whatever name it is asked for. Without
    // this check the same goods would appear in the lists of the others as well.
    if (!info.coordinationSalesSendFlag && only?.deliveryMode !== sender) return [];
    return lines.flatMap((line, place) => {
      const salesNumber = unitsBy(info, line, sender);
      return salesNumber > 0 ? [{ salesDetailId: line.id ?? `${salesNo}-${place + 1}`, salesNumber }] : [];
    });
  };
  return {
    msMemberDef: row.memberId ? memberById(db, row.memberId) : null,
    msSendGoodsOrderDefList,
    shopSendNumList: sentBy('shop'),
    logisticsSendNumList: sentBy('logistics'),
    wmsSendNumList: sentBy('wms'),
  };
}

function deliverable(db: Db, salesNo: string): SaleRow {
  // Every change to a delivery passes here first: the sale must exist, not be cancelled, and be
  // paid.
  const row = rowOf(db, salesNo);
  if (!row || row.cancelled) throw new Refusal('销售单不存在');
  if (!row.completed) throw new Refusal('该销售单尚未付款，不能送货上门');
  return row;
}

const onItsWay = ({ infoJson }: SaleRow): boolean => JSON.parse(infoJson).sendHomeFlag === true;

/**
 * Info and lines are written in one statement, because the unit columns of the lines only count
 * while the flag in the info says that several senders share.
 */
function keep(db: Db, salesNo: string, info: DocumentInfo, linesJson: string): void {
  change(
    db,
    'update sale set infoJson = ?, linesJson = ? where salesNo = ?',
    JSON.stringify(info),
    linesJson,
    salesNo,
  );
}

/** Units that stay in the shop are fetched first, and those on a bill with other sales are on their way already. */
function checkAtHand(db: Db, row: SoldRow): void {
  if (billWith(db, row.salesNo)) throw new Refusal('该销售单的商品已转为送货上门，请勿重复配送');
  const staying = soldLinesLeft(db, row).some(({ depositPojo }) => depositPojo?.depositNumber);
  if (staying) throw new Refusal('该销售单有商品寄存在店，不能整单送货上门');
}

/** A finished sale is sent home, or its delivery changes. The customer pays nothing for it. */
export function turnSale(db: Db, sale: TurnedSale, lines: DeliveredLine[] | null, type: string): void {
  const row = deliverable(db, sale.salesNo);
  if (type === 'add' && onItsWay(row)) throw new Refusal('该销售单已经是送货上门订单');
  // Any type but "add" changes a delivery that is under way. That ends with the day it was sent:
  // sent on the 5th, it can be changed on the 5th but not on the 6th.
  if (type !== 'add' && (!onItsWay(row) || hasArrived(row))) throw new Refusal('该销售单已不能修改配送信息');
  const stored = soldRow(db, sale.salesNo);
  checkAtHand(db, stored);
  const { saveSendParams } = sale;
  if (!saveSendParams.wholeAdress || !saveSendParams.linkPerson) throw new Refusal('收货信息不完整');
  const sold: DeliveredLine[] = JSON.parse(row.linesJson);
  // Units that came back, by the place of their line. The same places are used for the shares
  // below.
  const back = unitsBack(db, stored);
  // Whoever sends lines says who brings what of them; otherwise one sender brings all that hasn't come back.
  const shares = lines ?? (back.some((units) => units > 0) ? sharesOfOne(sale, sold, back) : null);
  // The sent date is renewed with a change too, so the delivery counts from today. Earlier changes
  // to bills are dropped, since they are kept by place and the senders may be others now. The
  // sharing flag is also set for one sender when units came back, because only the unit columns
  // can say that fewer than the sold units go out.
  const info: DocumentInfo = {
    ...JSON.parse(row.infoJson),
    sendHomeFlag: true,
    sentDate: dateTimeText(),
    saveSendParams,
    coordinationSalesSendFlag: shares !== null,
    salesDeliveryModeList: lines ? sale.salesDeliveryModeList : [saveSendParams],
    deliveryChanges: [],
  };
  const sent = shares ? sold.map((line, place) => withUnits(line, shares[place], back[place])) : sold;
  // This happens when everything came back, or when the shares are all 0. Nothing has been written
  // up to here.
  if (!sent.some((line) => unitsOf(info, line) > 0)) throw new Refusal('没有需要配送的商品');
  keep(db, sale.salesNo, info, JSON.stringify(sent));
}

/**
 * Overwrites the columns that an earlier delivery may have left on the line, before the one
 * sender's column is filled.
 */
const nobodys = { shopSendNum: 0, logisticsSendNum: 0, wmsSendNum: 0 };

const sharesOfOne = (
  { saveSendParams }: TurnedSale,
  sold: DeliveredLine[],
  back: number[],
): DeliveredLine[] =>
  sold.map((line, place) => ({
    ...line,
    ...nobodys,
    [columnOf(saveSendParams.deliveryMode)]: isGoodsLine(line) ? line.salesNumber - back[place]! : 0,
  }));

function withUnits(line: DeliveredLine, sent: DeliveredLine | undefined, back = 0): DeliveredLine {
  const { shopSendNum = 0, logisticsSendNum = 0, wmsSendNum = 0 } = sent ?? {};
  const all = Number(shopSendNum) + Number(logisticsSendNum) + Number(wmsSendNum);
  // Shares must stand in the order of the sold lines; a missing or different one is refused. With
  // 5 sold and 2 back, 2 + 1 passes and 2 + 2 doesn't. Fewer are allowed, and the rest isn't
  // delivered.
  if (sent?.goodsId !== line.goodsId || all > Math.max(0, line.salesNumber - back))
    throw new Refusal('配送数量与销售单不符');
  // Only the three counts are taken from the sent line. Price, goods and sold units stay as
  // stored.
  return { ...line, shopSendNum, logisticsSendNum, wmsSendNum };
}

/** What a sale has paid to have its goods brought; what it is sent later costs nothing. */
export function ownFreight(info: DocumentInfo): { price: number; discount: number } {
  const { freightPrice: price = 0, freightDiscount: discount = 0, givenUpDeliveries = 0 } = info;
  // The freight belonged to the first delivery. Once that was given up, the amounts still in the
  // info are no longer this sale's to charge or refund.
  return givenUpDeliveries > 0 ? { price: 0, discount: 0 } : { price, discount };
}

export function cancelDelivery(db: Db, salesNo: string): void {
  const row = deliverable(db, salesNo);
  if (!onItsWay(row)) throw new Refusal('该销售单不是送货上门订单');
  if (hasArrived(row)) throw new Refusal('商品已送达，不能取消送货上门');
  const { price, discount } = ownFreight(JSON.parse(row.infoJson));
  // Only freight that was really paid stands in the way. A price of 8 with 8 off can be cancelled
  // here; with 5 off, the money has to go back through the bill.
  if (price > discount) throw new Refusal(`已收取运费，请在提取单${takeOutIdOf(row)}中取消送货`);
  giveUpDelivery(db, row);
}

/** The sale's goods are in the shop's hands again. The bill stays as it was, for whoever prints it once more. */
export function giveUpDelivery(db: Db, row: SaleRow): void {
  const { salesNo, memberId, infoJson, linesJson } = row;
  const info: DocumentInfo = JSON.parse(infoJson);
  const { price, discount } = ownFreight(info);
  const { tillCode, cashierId } = first<{ tillCode: string; cashierId: string }>(
    db,
    'select tillCode, cashierId from sale where salesNo = ?',
    salesNo,
  )!;
  const bill = takeOutIdOf(row);
  // The info copied to the bill holds the amounts of the whole sale, so they are replaced by those
  // of the freight alone.
  const freight = { freightPrice: price, freightDiscount: discount, realPay: price - discount };
  const lines: DeliveredLine[] = JSON.parse(linesJson);
  // The delivery lives on as a row of its own, completed and cancelled at once. Its info still has
  // the send-home flag, so deliveriesOf can rebuild the bills from it. The line ids name the sale
  // and the line's place there.
  insert(db, 'sale', {
    salesNo: bill,
    requestId: bill,
    kind: 'takeOut',
    tillCode,
    cashierId,
    memberId,
    salesDate: info.sentDate ?? row.salesDate,
    completed: 1,
    cancelled: 1,
    infoJson: JSON.stringify({ ...info, ...freight, gainsLoss: 0, returnChange: 0, returnMemberMoney: 0 }),
    linesJson: JSON.stringify(lines.map((line, place) => ({ ...line, id: `${salesNo}-${place + 1}` }))),
    relationsJson: '{}',
  });
  const { givenUpDeliveries = 0 } = info;
  const changed = { sendHomeFlag: false, givenUpDeliveries: givenUpDeliveries + 1 };
  // Clearing the flag makes the sale one that was taken along, and it can be sent home again. The
  // raised count tells ownFreight that a later delivery is free.
  keep(db, salesNo, { ...info, ...changed }, linesJson);
}

/** The sale's goods go out with the delivery order of the day. */
export function bindDelivery(db: Db, salesNo: string): boolean {
  // deliverable comes first, so an unpaid or cancelled sale gets its own refusal.
  if (!onItsWay(deliverable(db, salesNo))) throw new Refusal('该销售单没有可绑定的配送单');
  return fileRecord(db, 'deliveryBinding', JSON.stringify({ salesNo }));
}
