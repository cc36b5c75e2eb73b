/*
 * Plays the till's part in promotions through the same calls that the till sends, with arguments
 * as JSON. A cart is offered promotions, choosing one gives back a changed list and cart, and
 * submitting both gives the lines and relations that a sale is paid with. The server's answer to
 * one step is the input of the next, so the tests hand lists on instead of building them. Amounts
 * are compared as differences from the cart's own total, not as fixed prices.
 */
import { expect, test } from 'vitest';
import { toJson } from '@/backend/contract';
import { MEMBERS, PROMOTIONS } from '@/backend/contract/classes';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { GiftGoodsEntry, PromotionEntry, SaleInfo } from '@/backend/contract/promotion';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { YUAN } from './money';
import { lineOf, saleOf, told, useStore } from './testing/own-store';

const MEMBER = 'm80000002';

useStore();

/**
 * The id comes from the goods code alone, so a cart made here should hold each code once.
 */
const line = (code: string, salesNumber: number): SalesGoodsLine => ({
  ...lineOf(code, salesNumber),
  id: `line-${code}`,
});
const totalOf = (lines: SalesGoodsLine[]) =>
  lines.reduce((sum, { dealPrice, salesNumber }) => sum + dealPrice * salesNumber, 0);

const saleInfo = { memberId: MEMBER, showCurrentDeposit: false } as SaleInfo;
/**
 * Without a list already shown this is a first offer. With one, the choices made in it are sent
 * along.
 */
const offered = (cart: SalesGoodsLine[], shown: PromotionEntry[] = []) =>
  told(
    answerTo([PROMOTIONS, 'selectPromotion', toJson(saleInfo), toJson(cart), toJson(shown), 0, null, false]),
  ).promotionShowList;
/**
 * Flips the mark instead of setting it, so choosing the same id a second time releases the
 * promotion.
 */
const chosen = (list: PromotionEntry[], id: string) =>
  list.map((entry) => (entry.id === id ? { ...entry, realChecked: !entry.realChecked } : entry));
const choose = (list: PromotionEntry[], cart: SalesGoodsLine[], id: string) =>
  told(
    answerTo([
      PROMOTIONS,
      'selectedPromotionProcess',
      toJson(chosen(list, id)),
      toJson(cart),
      toJson(saleInfo),
      id,
    ]),
  );
const submit = (
  cart: SalesGoodsLine[],
  list: PromotionEntry[],
  gifts: Record<string, GiftGoodsEntry[]> = {},
) =>
  told(
    answerTo([
      PROMOTIONS,
      'submitPromotion',
      toJson(cart),
      toJson(list),
      toJson(gifts),
      toJson(saleInfo),
      null,
    ]),
  );

test('a cart is offered what its goods have earned, and one promotion can bar another', () => {
  const cart = [line('6999030100016', 1)];
  const list = offered(cart);
  expect(list.map(({ id }) => id)).toEqual(['p01', 'p02', 'p05', 'p06', 'p07', 'p09', 'p10']);

  const taken = choose(list, cart, 'p02');
  expect(totalOf(taken.goodsSalesList!)).toBe(totalOf(cart) - 25 * YUAN);
  expect(taken.promotionSelectList.filter(({ disabled }) => disabled).map(({ id }) => id)).toEqual(['p01']);
  // Asking again with the reduced cart and the list in hand must change nothing. Comparing the
  // texts makes the order of entries and fields count too.
  const again = offered(taken.goodsSalesList!, taken.promotionSelectList);
  expect(JSON.stringify(again)).toBe(JSON.stringify(taken.promotionSelectList));

  // The cart sent here is already reduced, so this shows that the 25 yuan are put back on the
  // lines themselves.
  const released = choose(taken.promotionSelectList, taken.goodsSalesList!, 'p02');
  expect(totalOf(released.goodsSalesList!)).toBe(totalOf(cart));
  // Being offered isn't being allowed: p09 stands in the list above, yet choosing it brings a
  // limit message inside a normal answer, not a refusal.
  expect(choose(list, cart, 'p09')).toMatchObject({ limitErrorMsg: expect.any(String), typeFlag: 0 });
});

test('gifts come from their range, within their number, and what the shop lacks is named', () => {
  const cart = [line('6999010100036', 6)];
  const { ruleGifts, typeFlag, promotionSelectList: list } = choose(offered(cart), cart, 'p03');
  // Taken by position: the first gift is in stock, the second has a quantity of 0. The checks
  // below need both cases.
  const [biscuits, mango] = ruleGifts!;
  expect([typeFlag, mango!.quantity]).toEqual([3, 0]);
  const gifts = (of: GiftGoodsEntry, salesNumber: number) => ({ p03: [{ ...of, salesNumber }] });
  const confirm = (of: GiftGoodsEntry, salesNumber: number) =>
    answerTo([
      PROMOTIONS,
      'checkRuleGiftGoodsNum',
      toJson(gifts(of, salesNumber)),
      toJson(list),
      toJson(cart),
      'p03',
    ]);
  // Six units in the cart allow two gifts: three are refused with the limit in the message, while
  // two are added as the last line of the cart.
  expect(refusalIn(confirm(biscuits!, 3))).toContain('2');
  expect(told(confirm(biscuits!, 2)).goodsSalesList.at(-1)).toMatchObject({
    ispromotion: '1',
    salesNumber: 2,
  });
  // A gift that is in stock leaves nothing to name. Of the mango none is there, so both of the 2
  // given units are reported as lacking.
  expect(submit(cart, list, gifts(biscuits!, 2)).mapAuto).toEqual([]);
  expect(submit(cart, list, gifts(mango!, 2)).mapAuto).toMatchObject([
    { giftNumber: 2, giftDepositNumber: 2 },
  ]);

  const search = (code: string) =>
    answerTo([
      PROMOTIONS,
      'checkRuleGiftGoods',
      code,
      toJson(list.find(({ id }) => id === 'p03')!),
      toJson({ p03: [] }),
      toJson(saleInfo),
      toJson(cart),
      toJson(1),
      null,
    ]);
  expect(told(search('6999010200026')).giftGoodsItem?.goodsName).toContain('海苔');
  expect(refusalIn(search('6999020100019'))).toContain('不是本促销的赠品');
});

test('a paid sale takes points, paper coupon and use, and brings coupons and stored value, all once', () => {
  const cart = [line('6999030100016', 2)];
  let list = offered(cart);
  // Only the list is carried on; the cart stays at full price. The cuts of all chosen promotions
  // therefore reach the lines at submission.
  for (const id of ['p05', 'p08', 'p10']) list = choose(list, cart, id).promotionSelectList;
  list = told(
    answerTo([PROMOTIONS, 'checkTicketNo', 'ZQ100001', toJson(list), toJson(cart), 'p06']),
  ).promotionSelectList;
  list = told(answerTo([PROMOTIONS, 'checkMemberPoints', '100', toJson(list), 'p07'])).promotionSelectList;
  const result = submit(cart, list);
  const relations = result.goodsPromotionRelation!;
  // The cuts add up to 18 yuan, and the submitted lines must already contain them.
  const realPay = totalOf(cart) - (12 + 5 + 1) * YUAN;
  expect(totalOf(result.goodsSalesList)).toBe(realPay);

  const info = {
    memberId: MEMBER,
    realPay,
    receivedMoney: realPay,
    duePay: realPay,
    usedPointAmount: 100,
    promotionAcctBookList: result.promotionAcctBookList!,
  };
  const pay = (requestId: string) =>
    answerTo(saleOf({ requestId, info, lines: result.goodsSalesList, promotions: relations }));
  const member = () => told(answerTo([MEMBERS, 'queryMsMemberByNo', '80000002']));
  // Read before the first payment, since the checks below look at what changed.
  const before = member();
  told(pay('first'));
  // The same request id again, as when the till repeats a call. If it were booked twice, the
  // differences below would be doubled.
  told(pay('first'));
  const after = member();
  expect(after.ticketCount! - before.ticketCount!).toBe(2);
  expect(after.acctBalance! - before.acctBalance!).toBe(30 * YUAN);
  // One point comes in for each full yuan paid, and the 100 used points go out in the same sale.
  expect(after.remainPointAmount! - before.remainPointAmount!).toBe(Math.floor(realPay / YUAN) - 100);

  // The last use is gone, and so is the coupon on paper.
  expect(refusalIn(answerTo([PROMOTIONS, 'checkedPromUseLimit', toJson(relations), null]))).toContain('上限');
  // A new request id makes this a sale of its own, so here the used-up limit does refuse it.
  expect(refusalIn(pay('second'))).toContain('上限');
  expect(
    refusalIn(answerTo([PROMOTIONS, 'checkTicketNo', 'ZQ100001', toJson(list), toJson(cart), 'p06'])),
  ).toContain('已使用');
});

test('stored value is refused where its book has expired', () => {
  const gift = { name: '周年庆储值卡', giftAmount: 1, memberId: 'm80000010' };
  expect(refusalIn(answerTo([PROMOTIONS, 'checkedPromAcctBook', toJson([gift])]))).toContain('已过期');
  // The same gift for another member passes, so the refusal above depends on the member's book and
  // not on the gift.
  expect(answerTo([PROMOTIONS, 'checkedPromAcctBook', toJson([{ ...gift, memberId: MEMBER }])]).end).toBe(
    'done',
  );
});
