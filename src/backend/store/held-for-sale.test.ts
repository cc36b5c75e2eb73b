/** Services, gift cards and goods that are ordered ahead: what one document sells, no other can. */

import { expect, test } from 'vitest';
import { toJson } from '@/backend/contract';
import {
  CARDS,
  GOODS,
  MEMBERS,
  PRE_SALES,
  SERVICE_PROMOTIONS,
  SERVICES,
  SHIFTS,
} from '@/backend/contract/classes';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { ServiceLine } from '@/backend/contract/service-line';
import type { SalesInfo, SettlementResult } from '@/backend/contract/settlement';
import { answerTo, type BackendCall, refusalIn } from '@/core/calls/backend';
import { YUAN } from './money';
import { goodsOf, lineOf, told, useStore } from './testing/own-store';

const MEMBER = 'm80000013';

useStore();

/** The document, or why there is none. */
const saved = (call: unknown[]): SettlementResult | string => {
  // The cast lets one helper send any call that settles something, whether cards, services, goods
  // or orders.
  const answer = answerTo(call as unknown as BackendCall<typeof GOODS, 'settlementSales'>);
  // A refusal comes back as its text, so tests can compare it with the reason they expect.
  return answer.end === 'done' ? answer.data! : refusalIn(answer)!;
};
/**
 * For documents that a test needs to go on: a refusal becomes the message of the error, and the
 * test stops there with the reason.
 */
const numberOf = (document: SettlementResult | string): string => {
  if (typeof document === 'string') throw new Error(document);
  return document.salesNo;
};
const cancel = (salesNo: string) => told(answerTo([GOODS, 'cancelSettlementSalesNoPay', salesNo]));

/**
 * Takes yuan and sends units. `changes` comes last, so it can also replace the member or the
 * amount.
 */
const header = (yuan: number, changes: Partial<SalesInfo> = {}) =>
  toJson({ memberId: MEMBER, realPay: yuan * YUAN, ...changes } as SalesInfo);

test('a card is sold once, by one order, and pays only afterwards', () => {
  // Finds a card by its number or by its `cardCert`, and gives the card or the reason for refusing
  // it. The purpose decides: before the sale a card can be found to buy, but not to pay.
  const find = (number: string, purpose: 'pay' | 'buy') => {
    const answer = answerTo([CARDS, 'queryCardByCardNo', number, purpose]);
    return answer.end === 'done' ? answer.data! : refusalIn(answer);
  };
  const card = find('70000103', 'buy');
  expect(card).toMatchObject({ cardCert: '880070000103', amount: 500 * YUAN, totalAmount: 550 * YUAN });
  expect([find('880070000103', 'buy'), find('70000103', 'pay')]).toEqual([
    card,
    '该礼金卡尚未售出，不能使用',
  ]);
  // Names those of the cards that another order already holds, and answers null when there are
  // none. 70000105 is held from the start, so only it is named, although both are asked about.
  const held = (...cards: unknown[]) => answerTo([CARDS, 'queryCardListByCardInfo', toJson(cards)]);
  expect(held(card)).toMatchObject({ end: 'done', data: null });
  expect(held(card, find('70000105', 'buy'))).toMatchObject({ data: { cardNos: '70000105' } });

  // The card costs 500 yuan and is worth 550. The header must carry the price, so 5 yuan in the
  // first attempt is refused.
  const sell = (requestId: string, payWay: string, yuan = 500) =>
    saved([GOODS, 'settlementCard', requestId, header(yuan), toJson([card]), payWay, false]);
  expect(sell('r0', 'cash', 5)).toBe('单据金额与明细不符');
  // An unpaid order holds the card just as a paid one does, until it is cancelled. That is why
  // `r2` fails and `r3` succeeds.
  const unpaid = numberOf(sell('r1', 'wxpay'));
  expect(sell('r2', 'cash')).toBe('礼金卡70000103已在其他订单中');
  cancel(unpaid);
  const sold = numberOf(sell('r3', 'cash'));
  expect(numberOf(sell('r3', 'cash'))).toBe(sold);
  // Now the card can pay with its full 550 yuan, and a further sale is refused for a different
  // reason: the card is sold, no longer just held.
  expect([find('70000103', 'pay'), sell('r4', 'cash')]).toMatchObject([
    { balance: 550 * YUAN },
    '该礼金卡已售出',
  ]);
});

test('services have a price for members, and no more are sold than there are', () => {
  // Takes two calls: the service itself, then its price for this member. The line starts at the
  // full price, and what the promotion takes off is subtracted afterwards.
  const priced = (id: string, cardNumber: number): ServiceLine => {
    const [service] = told(answerTo([SERVICES, 'queryServiceByCondition', id]));
    const line = { ...service!, discountPrice: 0, cardNumber, transactionPrice: service!.price };
    const { autoDiscountService } = told(
      answerTo([SERVICE_PROMOTIONS, 'autoGetPromotionPrice', toJson(line), MEMBER, null, '']),
    );
    const { discountPrice } = autoDiscountService;
    return { ...line, ...autoDiscountService, transactionPrice: line.price - discountPrice };
  };
  const sell = (requestId: string, line: ServiceLine, payWay = 'cash') => {
    const info = header((line.transactionPrice * line.cardNumber) / YUAN);
    return saved([
      SERVICES,
      'settlementService',
      requestId,
      info,
      toJson([line]),
      payWay,
      false,
      '[]',
      '{}',
      '',
    ]);
  };
  // A limit that is reached doesn't end the call as refused. It is done, and the reason stands in
  // `info`, which is empty when the member may buy.
  const refusal = (line: ServiceLine) => {
    const answer = answerTo([SERVICES, 'checkServerLimitSaleCount', MEMBER, toJson([line])]);
    return answer.end === 'done' && answer.info;
  };

  expect(priced('FW004', 1)).toMatchObject({ autoDiscount: true, transactionPrice: 520 * YUAN });
  const once = priced('FW005', 1);
  expect(refusal(once)).toBe('');
  // The result isn't looked at here; the next check, which finds the limit of one reached, shows
  // that the sale was saved.
  sell('r1', once);
  const onlyOnce = '服务卡[婴儿游泳体验]每位会员限购1张';
  expect([refusal(once), sell('r2', once)]).toEqual([onlyOnce, onlyOnce]);

  // Two are left. An unpaid sale of both brings the number to 0 and makes `r4` fail; once it is
  // cancelled, one can be sold again.
  expect(priced('FW006', 1).officeLimitBalanceNum).toBe(2);
  const unpaid = numberOf(sell('r3', priced('FW006', 2), 'wxpay'));
  expect(priced('FW006', 1).officeLimitBalanceNum).toBe(0);
  expect(sell('r4', priced('FW006', 1))).toBe('服务卡[亲子泳池年卡]可售数量不足');
  cancel(unpaid);
  numberOf(sell('r5', priced('FW006', 1)));

  const { requireList, optionList, multipleList, groupMap } = told(
    answerTo([SERVICES, 'viewServiceBoxDetail', 'FW008']),
  );
  expect([requireList.length, optionList.length]).toEqual([1, 2]);
  // Both choices belong to the same group, so its name comes twice.
  expect(multipleList.map(({ groupId }) => groupMap[groupId!])).toEqual(['纸尿裤任选一款', '纸尿裤任选一款']);
});

/** Formula; how many are on the shelf, and what its buyer has earned. */
const FORMULA = '6999030100023';
const points = () => told(answerTo([MEMBERS, 'queryMsMemberByMemberId', MEMBER])).remainPointAmount;

/**
 * What the till gets in order to turn an order into a sale, or the reason why it can't.
 */
const release = (id: string) => {
  const answer = answerTo([PRE_SALES, 'queryGoodsPreSalesOrderInfo', id]);
  return answer.end === 'done' ? answer.data! : refusalIn(answer)!;
};
/**
 * The number of the sale that has taken the order, even if that sale is unpaid; empty while there
 * is none.
 */
const status = (id: string) => {
  const answer = answerTo([PRE_SALES, 'checkPreSalesOrderStatus', id]);
  return answer.end === 'done' ? answer.data!.orderSalesId : refusalIn(answer);
};
const sellGoods = (requestId: string, info: string, lines: SalesGoodsLine[], payWay = 'cash') =>
  saved([GOODS, 'settlementSales', requestId, info, toJson(lines), '[]', '{}', payWay, false, '', 'false']);
/**
 * One number in yuan for each payment of the document, so an advance shows apart from what is paid
 * now.
 */
const paidFor = (salesNo: string) =>
  told(answerTo([GOODS, 'queryGoodsSalesPay', salesNo])).map(({ payMoney }) => payMoney / YUAN);

test('an order becomes a sale once, and its advance counts as it was paid', () => {
  const [activity] = told(
    answerTo([PRE_SALES, 'queryPreActivityList', '奶粉', 'pre_goods', '1', '100']),
  ).preActivityList;
  const lines = [lineOf(FORMULA, 2, 208 * YUAN)];
  // Taken before the orders, because placing them must change neither the shelf nor the points.
  // Only the sale does.
  const before = [goodsOf(FORMULA)[0]!.quantity, points()];
  // One is left of it, and it takes an order and its sale together.
  const promotions = toJson([{ promotionId: 'p10' }]);
  const order = (requestId: string, info: Partial<SalesInfo>) =>
    saved([
      PRE_SALES,
      'settlementPreSales',
      requestId,
      header(416, info),
      toJson(lines),
      promotions,
      '{}',
      'cash',
      false,
      '',
      'false',
      toJson(activity),
    ]);
  const id = numberOf(order('o1', { payMoney: 100 * YUAN, returnChange: 0 }));
  // The first order pays 100 of its 416 yuan. The second hands over 500 and gets 84 back, so 416
  // is recorded.
  expect([paidFor(id), goodsOf(FORMULA)[0]!.quantity, points()]).toEqual([[100], ...before]);
  // Change isn't part of what was paid.
  expect(paidFor(numberOf(order('o2', { payMoney: 500 * YUAN, returnChange: -84 * YUAN })))).toEqual([416]);

  expect(release(id)).toMatchObject({
    goodssales: { payMoney: 100 * YUAN, memberId: MEMBER },
    goodssalesDetail: [{ salesNumber: 2, dealPrice: 208 * YUAN }],
    gpRelations: [{ promotionId: 'p10' }],
    checkUsePromLimit: false,
    promotionshowList: expect.arrayContaining([expect.objectContaining({ id: 'p10', realChecked: true })]),
  });
  // `claimed` is the advance that the till says was paid. The backend goes by its own record of
  // the order: claiming 400 when only 100 was paid leaves too little money, and the sale is
  // refused.
  const sale = (claimed: number, missing = 0) =>
    header(416, { preSalesOrder: { id, payMoney: claimed * YUAN }, returnChange: missing * YUAN });
  expect(sellGoods('s1', sale(400), lines)).toBe('收款金额不足');

  // An unpaid sale already takes the order, so `s3` is refused and the status names the sale that
  // is in the way. Cancelling that sale frees the order for `s4`.
  const unpaid = numberOf(sellGoods('s2', sale(100), lines, 'wxpay'));
  expect([status(id), sellGoods('s3', sale(100), lines)]).toEqual([unpaid, '此预售单已生成销售单']);
  cancel(unpaid);
  expect(status(id)).toBe('');
  const sold = numberOf(sellGoods('s4', sale(100), lines));
  expect(numberOf(sellGoods('s4', sale(100), lines))).toBe(sold);
  // 316 paid now and the advance of 100 make up 416. The two tins leave the shelf with the sale,
  // and points come for the whole amount, the advance included.
  expect([paidFor(sold), goodsOf(FORMULA)[0]!.quantity, points()]).toEqual([
    [316, 100],
    before[0]! - 2,
    before[1]! + 416,
  ]);
  const done = '该预售单已出单';
  expect([release(id), status(id), sellGoods('s5', sale(100), lines)]).toEqual([done, done, done]);
});

test('goods that have become cheaper leave money to give back; what was fetched has left the shelf before', () => {
  // Opened before the sales, so that the last check finds their money in this shift.
  told(answerTo([SHIFTS, 'initCurrentGoodsShiftCycle']));
  const sold = (id: string) => {
    const order = release(id);
    if (typeof order === 'string') throw new Error(order);
    const { goodssales, goodssalesDetail } = order;
    // Sells at what the order costs now, and hands the order on with its advance.
    const info = header(goodssales.realPay / YUAN, { preSalesOrder: goodssales, returnChange: 0 });
    return paidFor(numberOf(sellGoods(`sale ${id}`, info, goodssalesDetail as SalesGoodsLine[])));
  };
  // The order now comes to 244 yuan against an advance of 300, so the sale's own payment is -56.
  expect(sold('YSD0002')).toEqual([-56, 300]);
  const rolls = () => goodsOf('6999020100026')[0]!.quantity;
  const before = rolls();
  // The order of the list matters: the sale has to be made before the shelf is counted again. The
  // advance of 76.50 covers everything, so 0 is paid now.
  expect([sold('YSD0003'), rolls()]).toEqual([[0, 76.5], before - 1]);
  // Another shift has handed over the advance.
  const taken = told(answerTo([SHIFTS, 'queryGoodsShiftCyclePayAmount', '']));
  expect(taken).toEqual([{ payWay: 'cash', payAmount: -56 * YUAN }]);
});

test('activities are offered while goods can be ordered for them, with the promotions that they allow', () => {
  // Asks for one activity to a page, so that the second page shows whether the list goes on where
  // the first one ended.
  const names = (type: 'pre_activity' | 'pre_goods', page = '1') =>
    told(answerTo([PRE_SALES, 'queryPreActivityList', '', type, page, '1'])).preActivityList.map(
      ({ name }) => name,
    );
  expect(told(answerTo([PRE_SALES, 'getAllowPreActivityTotal', '', 'pre_activity'])).size).toBe(2);
  expect([names('pre_activity'), names('pre_activity', '2'), names('pre_goods')]).toEqual([
    ['会员周双重礼'],
    ['年货节提前享'],
    ['会员周双重礼'],
  ]);
  // Null means that the activity allows the promotion; otherwise it is the reason.
  const allowed = (activity: string, promotionId: string) => {
    const relations = toJson([{ promotionId }]);
    const call = [
      PRE_SALES,
      'checkPreActivityPromotion',
      toJson({ id: activity }),
      relations,
      toJson([]),
    ] as const;
    return refusalIn(answerTo(call));
  };
  // `p06` is refused for one activity and allowed for another, so it is the activity that decides
  // and not the promotion.
  expect([allowed('YS01', 'p01'), allowed('YS01', 'p06'), allowed('YS03', 'p06')]).toEqual([
    null,
    '【年货节提前享】不参加促销【凭报纸券减5元】',
    null,
  ]);
  // `p01` was allowed above, so what fails here is the activity itself, which isn't on offer.
  expect(allowed('YS04', 'p01')).toBe('预售活动不存在或已结束');
});
