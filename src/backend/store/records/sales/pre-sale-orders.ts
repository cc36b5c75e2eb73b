/** Goods that were ordered ahead: the customer has paid for them, whole or in part, and gets them with a later sale. */
import type { PromotionRelation } from '@/backend/contract/goods-package-controller';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { HeldSaleHeader } from '@/backend/contract/held-sale';
import type { ReleasedOrder, ReleasedOrderHeader } from '@/backend/contract/pre-sales-order-utils';
import { Refusal } from '../../answer';
import { change, type Db, first, insert } from '../../database';
import { goodsById } from '../goods/catalogue';
import { memberById } from '../members/members';
import { goodsAmount, offers, promotionsIn } from '../promotions/promotions';
import { withGifts } from './held-sales';
import type { DocumentInfo, DocumentToSave, SaleRow } from './settlement';

interface Row {
  id: string;
  payMoney: number;
  headerJson: string;
  linesJson: string;
  relationsJson: string;
  pickedJson: string;
  soldBy: string;
  /** Its sale is paid. */
  completed: number | null;
}

function orderRow(db: Db, id: string): Row {
  const row = first<Row>(
    db,
    `select preSalesOrder.*, completed from preSalesOrder left join sale on salesNo = soldBy where id = ?`,
    id,
  );
  if (!row) throw new Refusal('预售单不存在');
  return row;
}

function openRow(db: Db, id: string): Row {
  const row = orderRow(db, id);
  if (row.completed) throw new Refusal('该预售单已出单');
  return row;
}

/** The unpaid sale that the order has become; refused once it is paid. */
export const unpaidSaleOfOrder = (db: Db, id: string): string => openRow(db, id).soldBy;

/** Such a document brings what was paid now: only for goods that are ordered may that be less than they cost. */
export const isGoodsOrder = ({ payMoney }: DocumentInfo): boolean => payMoney !== undefined;

/** With its payment the document becomes an order. Change that went to the member's card isn't part of the advance. */
export function openOrder(db: Db, sale: SaleRow, info: DocumentInfo): void {
  const { salesNo, linesJson, relationsJson } = sale;
  const { payMoney } = first<{ payMoney: number }>(
    db,
    `select coalesce(sum(payMoney), 0) as payMoney from payLine where salesNo = ? and info1 <> 'recharge'`,
    salesNo,
  )!;
  const level = info.memberId ? String(memberById(db, info.memberId).levelId) : '';
  insert(db, 'preSalesOrder', {
    id: salesNo,
    payMoney,
    linesJson,
    headerJson: JSON.stringify({ ...info, exField6: level }),
    relationsJson: JSON.parse(relationsJson).promotions || '[]',
  });
}

type OrderInfo = DocumentInfo & Pick<HeldSaleHeader, 'exField6'>;

/** Goods that have become cheaper cost what they cost now. What a promotion has priced stays. */
function pricedNow(db: Db, line: SalesGoodsLine, level: string): SalesGoodsLine {
  if (line.inPromotion || line.ispromotion || line.ticketFlag) return line;
  const { id: _, ...goods } = goodsById(db, line.goodsId);
  const dealPrice = Math.min(line.dealPrice, goods[`memberPrice${Number(level)}`] ?? goods.salesPrice);
  return { ...line, ...goods, dealPrice, totalPrice: dealPrice * line.salesNumber };
}

function pickedGoods(db: Db, { pickedJson }: Row): ReleasedOrderHeader['goodsPickedList'] {
  return Object.entries(JSON.parse(pickedJson) as Record<string, number>).map(([goodsId, pickNumber]) => {
    const { barCode, goodsName } = goodsById(db, goodsId);
    return { goodsId, barCode, goodsName, pickNumber };
  });
}

export function releasedOrder(db: Db, id: string): ReleasedOrder {
  const row = openRow(db, id);
  const info: OrderInfo = JSON.parse(row.headerJson);
  const { memberId = '', exField6 = '' } = info;
  const ordered: SalesGoodsLine[] = JSON.parse(row.linesJson);
  const goodssalesDetail = ordered.map(({ goodsSalesPayDetailList: _, ...line }) =>
    pricedNow(db, line, exField6),
  );
  const goodsPickedList = pickedGoods(db, row);
  const total = goodssalesDetail.reduce((sum, { totalPrice }) => sum + totalPrice, 0);
  const member = memberId ? memberById(db, memberId) : null;
  const goodssales: ReleasedOrderHeader = {
    id,
    salesNo: id,
    memberId,
    exField6,
    payMoney: row.payMoney,
    realPay: total,
    guideId: info.guideId ?? '',
    superMemberId: info.superMemberId,
    remarks: info.remarks ?? '',
    usedPointAmount: info.usedPointAmount,
    promotionAcctBookList: info.promotionAcctBookList,
    exField11: info.exField11 ?? '',
    goodsPickedList,
    pickNumberSum: goodsPickedList.reduce((sum, { pickNumber }) => sum + pickNumber, 0),
    cashierId: '',
    createDate: '',
    memberName: member?.name ?? '',
    memberMobile: member?.mobile ?? '',
    totalNumber: goodssalesDetail.reduce((sum, { salesNumber }) => sum + salesNumber, 0),
  };
  const gpRelations: PromotionRelation[] = JSON.parse(row.relationsJson);
  const order = withGifts(db, {
    goodssales,
    goodssalesDetail,
    gpRelations,
    salesGoodsDetailExtendListData: info.goodsSalesDetailSecurityList ?? {},
  });
  const chosen = promotionsIn(db, gpRelations).map(({ id: promotionId, name }) => {
    const relation = gpRelations.find((each) => each.promotionId === promotionId);
    return { id: promotionId, name, realChecked: true, ticketNo: relation?.ticketNo };
  });
  const promotionshowList = offers(db, 'goods', { memberId }, chosen, (promotion) =>
    goodsAmount(promotion, goodssalesDetail),
  );
  return { ...order, goodssales, promotionshowList };
}

/** An order becomes one sale. */
export function holdOrder(db: Db, salesNo: string, id: string): void {
  if (openRow(db, id).soldBy) throw new Refusal('此预售单已生成销售单');
  change(db, 'update preSalesOrder set soldBy = ? where id = ?', salesNo, id);
}

export const freeOrder = (db: Db, salesNo: string): void => {
  change(db, `update preSalesOrder set soldBy = '' where soldBy = ?`, salesNo);
};

/** A sale that completes an order counts what the store knows to be paid and fetched, whatever the till has sent. */
export function withOrder(db: Db, document: DocumentToSave): DocumentToSave {
  const sent = document.info.preSalesOrder;
  if (!sent?.id) return document;
  const { payMoney, pickedJson } = orderRow(db, sent.id);
  const picked: Record<string, number> = JSON.parse(pickedJson);
  const { returnChange = 0 } = document.info;
  return {
    ...document,
    info: {
      ...document.info,
      preSalesOrder: { ...sent, payMoney },
      returnChange: returnChange + (sent.payMoney ?? 0) - payMoney,
    },
    goodsOut: [
      ...document.goodsOut,
      ...Object.entries(picked).map(([goodsId, units]) => ({ goodsId, units: -units })),
    ],
  };
}
