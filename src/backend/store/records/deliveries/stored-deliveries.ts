/** What the senders bring, as the shop's list has it, and what is changed of it on its way. */
import type { SendGoodsOrder } from '@/backend/contract/ms-send-home-utils';
import type { CourierFields, SaveSendParams } from '@/backend/contract/send-home';
import type { GoodsSalesDetail } from '@/backend/contract/stored-sales';
import type { ReceiverChange, SendHomeBill } from '@/backend/contract/take-out';
import { Refusal } from '../../answer';
import { change, type Db } from '../../database';
import { COURIERS } from '../../example-shop/deliveries';
import { holds } from '../../search';
import type { DocumentInfo } from '../sales/settlement';
import { hasArrived, timeText } from './delivered-units';
import { courierFields, deliveriesOf, sentGoods } from './deliveries';
import { checkReached } from './freight';
import { type BillRow, type BillSearch, billRow, billRows } from './stored-bills';
import { isBill, takeOutIdOf } from './units-on-bills';

/**
 * Member and dates are left to billRows; the other fields are applied here, where the text also
 * searches the values of each delivery.
 */
interface DeliverySearch extends BillSearch {
  /** Empty for the whole shop. */
  tillCode: string;
  /**
   * Null or empty lets every status through. It is compared with the status as listed, so '3' also
   * finds deliveries whose bill was cancelled.
   */
  stockUpStatus: string | null;
  deliveryMode: string | null;
}

/**
 * Stands in for the stored status when the whole row is cancelled. A single delivery can bear it
 * too, which is why changeDelivery asks for both.
 */
const GIVEN_UP = '3';

/** Goods whose freight nobody has paid stay where they are. */
export const deliveryList = (db: Db, search: DeliverySearch): SendHomeBill[] =>
  billRows(db, search)
    .filter(({ completed }) => completed)
    .filter(({ tillCode }) => !search.tillCode || tillCode === search.tillCode)
    .flatMap((row) => deliveriesOf(row).map((delivery) => listed(row, delivery)))
    .filter(({ stockUpStatus }) => !search.stockUpStatus || stockUpStatus === search.stockUpStatus)
    .filter(({ deliveryMode }) => !search.deliveryMode || deliveryMode === search.deliveryMode)
    .filter((bill) => !search.text || holds(search.text, ...Object.values(bill)))
    .slice(0, search.atMost);

function listed(row: BillRow, delivery: SendGoodsOrder): SendHomeBill {
  // A bill names the sales it brings, and they are listed joined by commas; a sale that goes home
  // by itself has no need of the list and gives its own number.
  const { goodsSalesList = [] }: { goodsSalesList?: { salesNo: string }[] } = JSON.parse(row.infoJson);
  const sales = goodsSalesList.map(({ salesNo }) => salesNo);
  return {
    sendHomeId: delivery.id,
    salesNo: isBill(row) ? sales.join(',') : row.salesNo,
    takeOutId: takeOutIdOf(row),
    createDate: delivery.createDate,
    memberId: row.memberId,
    memberNo: row.memberNo ?? '',
    msName: row.memberName ?? '',
    msMobile: row.memberMobile ?? '',
    deliveryMode: delivery.deliveryMode ?? '',
    stockUpStatus: row.cancelled ? GIVEN_UP : delivery.stockUpStatus,
    logisticsBill: delivery.logisticsBill,
    logisticsCompanyId: delivery.logisticsCompany,
    receivePersonName: delivery.receivePersonName ?? '',
    receivePersonMoblie: delivery.receivePersonMoblie ?? '',
    wholeAdress: delivery.wholeAdress ?? '',
    remarks: delivery.remarks,
    stockUpRemarks: delivery.stockUpRemarks,
  };
}

/** A delivery bears its bill's number, and its place among several. */
function find(db: Db, deliveryId: string): { row: BillRow; place: number } {
  // The lazy first group leaves a trailing '-2' to the second: '1001-2' is bill '1001' and place
  // 2, while '1001' has no such group and takes place 1.
  const [, bill = '', place = '1'] = /^(.*?)(?:-(\d+))?$/.exec(deliveryId) ?? [];
  // The number is tried as it stands, then without its first character, for ids with one more
  // character in front than their bill.
  const row = billRow(db, bill) ?? billRow(db, bill.slice(1));
  if (!row) throw new Refusal('派送单不存在');
  // Ids count places from 1, the arrays from 0. Whether there is such a place isn't checked here;
  // changeDelivery does that for itself.
  return { row, place: Number(place) - 1 };
}

/**
 * Refuses an unknown bill through find, then gives the goods of the one delivery at that place.
 */
export function sentBy(db: Db, deliveryId: string) {
  const { row, place } = find(db, deliveryId);
  return sentGoods(row, place);
}

/** One line for all that is alike. */
export function summedByGoods(lines: GoodsSalesDetail[]): GoodsSalesDetail[] {
  const sums = new Map<string, GoodsSalesDetail>();
  for (const line of lines) {
    // The price belongs to the key, so the same goods sold at two prices stay two lines.
    const key = `${line.goodsId} ${line.dealPrice}`;
    const salesNumber = (sums.get(key)?.salesNumber ?? 0) + line.salesNumber;
    // The total is reckoned anew from the summed units: 2 and 3 units at 5 become 5 units for 25.
    // Other fields come from the latest of the like lines, while the place in the list is that of
    // the first.
    sums.set(key, { ...line, salesNumber, totalPrice: line.dealPrice * salesNumber });
  }
  return [...sums.values()];
}

/** `changed` may refuse what doesn't fit the delivery as it stands. */
export function changeDelivery(
  db: Db,
  deliveryId: string,
  changed: (delivery: SendGoodsOrder) => Partial<SendGoodsOrder>,
): void {
  // The refusals come before `changed` is called, so it sees only a delivery that exists, wasn't
  // given up and hasn't arrived.
  const { row, place } = find(db, deliveryId);
  const delivery = deliveriesOf(row)[place];
  if (!delivery) throw new Refusal('派送单不存在');
  if (row.cancelled || delivery.stockUpStatus === GIVEN_UP) throw new Refusal('该派送单已取消');
  if (hasArrived(row)) throw new Refusal('商品已送达');
  const info: DocumentInfo = JSON.parse(row.infoJson);
  // Changes are kept by place, so every delivery needs an entry even if it is empty: changing the
  // second of two gives an empty object and then the change. Earlier changes stay unless the new
  // one names the same field.
  const deliveryChanges = deliveriesOf(row).map((_, at) => ({
    ...info.deliveryChanges?.[at],
    ...(at === place ? changed(delivery) : {}),
  }));
  // The whole infoJson is written back, so the other fields must be carried along from the row
  // read above.
  change(
    db,
    'update sale set infoJson = ? where salesNo = ?',
    JSON.stringify({ ...info, deliveryChanges }),
    row.salesNo,
  );
}

const isCouriers = ({ deliveryMode }: SendGoodsOrder): boolean => deliveryMode === 'logistics';

/** The courier's own system gives the number, once for each parcel. */
export function numberedWaybill(delivery: SendGoodsOrder): Partial<SendGoodsOrder> {
  if (!isCouriers(delivery)) throw new Refusal('只有快递配送才有快递单');
  // A number must be cancelled before another is made, else the first would be overwritten without
  // a trace.
  if (delivery.logisticsBill) throw new Refusal('已有快递单号，请先取消快递单');
  const courier = COURIERS.find(({ code }) => code === delivery.logisticsCompany);
  // An unknown company gives no courier and is refused just like one whose numbers are typed in by
  // hand.
  if (courier?.dockingWay !== 'system') throw new Refusal('该快递公司不支持自动生成单号，请手工录入');
  // Built from the delivery's id alone, so the same delivery gets the same number again after a
  // cancellation. '20240501000123-2' loses its dash, and its last 12 digits give 'KD405010001232'.
  return { logisticsBill: `KD${delivery.id.replace(/\D/g, '').slice(-12)}` };
}

export function cancelledWaybill({ logisticsBill }: SendGoodsOrder): Partial<SendGoodsOrder> {
  if (!logisticsBill) throw new Refusal('该派送单没有快递单');
  // The empty text has to be stated: changeDelivery merges fields, and one left out would keep its
  // old number.
  return { logisticsBill: '' };
}

/**
 * Gives the function that changeDelivery calls, so the check is made on the delivery as stored and
 * not on what was sent.
 */
export function otherCourier(sent: CourierFields): (delivery: SendGoodsOrder) => Partial<SendGoodsOrder> {
  return (delivery) => {
    if (!isCouriers(delivery)) throw new Refusal('只有快递配送才能修改物流信息');
    return courierFields(sent);
  };
}

export function otherSender(sent: SaveSendParams): (delivery: SendGoodsOrder) => Partial<SendGoodsOrder> {
  // The delivery's own creation date is passed on to timeText, so the expected time isn't reckoned
  // from the day of the change.
  return ({ createDate = '' }) => {
    if (!sent.deliveryMode || !sent.linkPerson || !sent.wholeAdress) throw new Refusal('配送信息不完整');
    // A new address must pass the same district check as one for which a freight is reckoned.
    checkReached(sent.district);
    const time = timeText(createDate, sent);
    return {
      ...courierFields(sent),
      deliveryMode: sent.deliveryMode,
      isTaday: sent.isTaday,
      sendTimeSlot: sent.expectationSendTime ?? '',
      expectationSendTime: time,
      sendTiemTotal: time,
      receivePersonName: sent.linkPerson,
      receivePersonMoblie: sent.linkTele,
      wholeAdress: sent.wholeAdress,
      province: sent.province,
      city: sent.city,
      area: sent.district,
      detailAddress: sent.detailAddress,
    };
  };
}

/**
 * The id is taken out so that it doesn't get among the stored changes, and wholeAddress is renamed
 * to the spelling that deliveries use.
 */
export const otherReceiver =
  ({ id: _, wholeAddress: wholeAdress, ...receiver }: ReceiverChange) =>
  (): Partial<SendGoodsOrder> => {
    if (!receiver.receivePersonName || !receiver.receivePersonMoblie || !receiver.area || !wholeAdress)
      throw new Refusal('收货信息不完整');
    checkReached(receiver.area);
    return { ...receiver, wholeAdress };
  };
