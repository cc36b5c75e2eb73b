/** A member pays from everything that he has. Screen, request and the store's books agree to the unit. */

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GOODS, MEMBERS } from '@/backend/contract/classes';
import type { LineShares } from '@/backend/contract/goods-record';
import type { MemberPayEntry, SettlementPayMap } from '@/backend/contract/pay-parts';
import { app } from '@/core/application';
import { ask, silentStore } from '@/core/calls/backend';
import { bridge, useBridge } from '@/core/calls/bridge';
import { forgetProof, rememberProof } from '@/global/member-proof/proofs';
import { asksProof } from '@/view/pay/account-proofs';
import { freightPayable, freightPayScreen } from '@/view/pay/freight-payment';
import { closePayDialog, openPayDialog } from '@/view/pay/open-pay-dialog';
import type { PayDialog } from '@/view/pay/pay-screen';
import { receivedRefusal, restToPay, surplus } from '@/view/pay/received-money';
import { booksPayNoFreight } from '@/view/pay/settle-checks';
import { settlePayment } from '@/view/pay/settle-payment';
import { finishTyping } from '@/view/pay/typing';
import { searchAndAdd } from '@/view/pay/ways/gift-cards';
import { addPayOtherinfo, enterReference } from '@/view/pay/ways/outside-payments';
import { booksFor, enterBook, newSplit, onlyFreightLeft, takeSplit } from '@/view/pay/ways/pay-from-books';
import { setParts, sumOf } from '@/view/pay/ways/pay-parts';
import { sharedMoney } from '@/view/pay/ways/pay-shares';
import { changePayType, enterPayMoney, selectCombinationPay } from '@/view/pay/ways/pay-way-choice';
import { payWay } from '@/view/pay/ways/pay-way-fixture';
import { limitsOf, type PointLimits } from '@/view/pay/ways/point-limits';
import { changePoint, enterPoints, selectMemberPoint } from '@/view/pay/ways/points';
import { lastMonth, selectStaticCodePayList } from '@/view/pay/ways/static-code-receipts';
import { openCheckout, setParameters } from './checkout-fixture';

// Vitest lifts this mock above the imports, so the settlement code already gets the empty printer
// when it loads, and a finished payment prints nothing.
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

let till: ReturnType<typeof openCheckout>;
/**
 * The helpers below read this variable on each call, so a test that closes the dialog and opens
 * another has to assign the new one here.
 */
let pay: PayDialog;
/** What is left of the lines' shares in the store's answer. */
let shorten: (lines: LineShares[]) => LineShares[];
/** What it says of each book that pays. */
let tellBook: (book: MemberPayEntry) => object;
/** What went to the store with each save: its arguments, JSON texts read. */
const saved: { info: Record<string, unknown>; lines: Record<string, unknown>[]; paytype: unknown }[] = [];

/**
 * Amounts are whole ten-thousandths of a yuan: 20.02 becomes 200200. Rounding removes the error of
 * the binary fraction, so sums can be compared with toBe.
 */
const yuan = (amount: number) => Math.round(amount * 10000);

const ways = {
  cash: payWay('cash'),
  memberpay: payWay('memberpay', { ext2: 'combination' }),
  membercredit: payWay('membercredit', { ext2: 'combination' }),
  card_pay: payWay('card_pay'),
  static_code_pay: payWay('static_code_pay', { ext2: 'combination' }),
  transfer: payWay('transfer', { name: '对公转账', otherInfoType: 'other' }),
};

/** Apples for 20.02 yuan, toothpaste for 30 and formula, which points can't pay, for 100.07. */
const goods: [string, number, number][] = [
  ['1184', 2, 10.01],
  ['6999020200016', 1, 30],
  ['6999030100016', 1, 100.07],
];

// Parameters, pay ways, member and cart are in place before the dialog opens at the end. Sale
// total and count are written by hand and have to fit the lines: 2 × 10.01 + 30 + 100.07 = 150.09,
// and 2 + 1 + 1 = 4.
beforeEach(() => {
  till = openCheckout();
  setParameters({ acctPayOpen: 'true' });
  app.shopPayWays = Object.values(ways);
  app.msMember = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000013'])!;
  // The goods come from the store, and only number and prices are replaced. The line total is the
  // rounded unit price times the number: 100100 × 2 = 200200 for the apples.
  till.sale.salesGoodsList = goods.map(([code, salesNumber, price]) => {
    const [found] = ask([GOODS, 'queryGoodsByCondition', code, 'true', '', ''])!;
    return { ...found!, salesNumber, dealPrice: yuan(price), totalPrice: yuan(price) * salesNumber };
  });
  Object.assign(till.sale.totals, { totalPrice: yuan(150.09), totalCount: 4 });
  // The array is a constant shared by all tests, so it is emptied in place.
  saved.length = 0;
  shorten = (lines) => lines;
  tellBook = (book) => book;
  const connection = bridge();
  // Wraps the connection that is there: everything but callSync stays as it was. The wrapper
  // records what is saved and can change what the store answers about books and points.
  useBridge({
    ...connection,
    callSync(className, method, args) {
      // These places have this meaning for settlementSales alone. For other methods the values are
      // picked out but not used.
      const [, info, lines, , , paytype] = args as string[];
      // Recorded before the call goes on to the store, so a save that the store refuses would be
      // seen as well.
      if (method === 'settlementSales')
        saved.push({ info: JSON.parse(info!), lines: JSON.parse(lines!), paytype: read(paytype!) });
      // The store always does its own work first, and just the reply is rewritten. A reply without
      // data passes untouched, which the “hollow” faults need. The two functions are looked up at
      // each call, so a test can exchange them halfway.
      const answer = connection.callSync(className, method, args);
      if (!['calMemberCardList', 'calPointExchangeList'].includes(method)) return answer;
      const { data, ...reply } = JSON.parse(answer!);
      if (!data) return answer;
      const selectedMemberPayList = data.selectedMemberPayList?.map(tellBook);
      const told = { ...data, selectedMemberPayList, salesGoodsList: shorten(data.salesGoodsList) };
      return JSON.stringify({ ...reply, data: told });
    },
  });
  pay = till.openDialog();
});
afterEach(() => till.close());

/**
 * Several ways arrive as a JSON object, which is parsed. Any text that doesn't start with a brace
 * stays as it is.
 */
const read = (paytype: string) => (paytype.startsWith('{') ? JSON.parse(paytype) : paytype);

/** Leaves the amount to the books, as the cashier does when he goes on. */
function wantFromBooks(money: number): void {
  // newSplit can also give a text, or null when nothing is to be shared anew. The cast rules both
  // out, so this helper fits only where the amount really leads to a new split.
  enterPayMoney(pay, 'memberpay', money);
  takeSplit(
    pay,
    ways.memberpay,
    newSplit(pay, ways.memberpay) as Exclude<ReturnType<typeof newSplit>, string | null>,
  );
}

/**
 * Switches points on only if they are off, so a second call in the same test just changes the
 * number. Gives back the refusal's text, or null when the points count.
 */
function givePoints(points: string): string | null {
  if (!pay.state.points) selectMemberPoint(pay);
  enterPoints(pay.state, points);
  return changePoint(pay);
}

/**
 * Money is turned back into yuan to read like the prices above. A way that has no list of parts
 * makes this throw.
 */
const parts = (type: string) => pay.state.parts[type]!.map(({ name, useMoney }) => [name, useMoney / 10000]);

/**
 * Read from the store's own tables and not from the screen, so it shows what was really taken.
 * Books come as [name, balance] pairs, and the test below picks them by their row in this query.
 */
const held = () =>
  till.read((db) => ({
    books: db.prepare(`select name, balance from memberBook where memberId = 'm80000013'`).raw().all(),
    card: db.prepare(`select balance from giftCard where cardNo = '70000001'`).pluck().get(),
    points: db.prepare(`select points from member where id = 'm80000013'`).pluck().get(),
  }));

test('books, a gift card, points and cash: each offers the rest, and the store takes it from each source once', async () => {
  changePayType(pay, ways.memberpay);
  expect([parts('memberpay'), surplus(pay)]).toEqual([
    [
      ['会员卡', 20.02],
      ['青柠家品牌卡', 30],
      ['奶粉储值卡', 100.07],
    ],
    0,
  ]);
  // Without an amount, each line found its own book, 150.09 in all. With 60 to share, the brand
  // and formula cards take 30 each and the general card drops out.
  wantFromBooks(yuan(60));
  expect(parts('memberpay')).toEqual([
    ['青柠家品牌卡', 30],
    ['奶粉储值卡', 30],
  ]);
  changePayType(pay, ways.card_pay);
  searchAndAdd(pay, ways.card_pay, '70000001');
  expect([parts('card_pay'), restToPay(pay)]).toEqual([[['70000001', 90.09]], 0]);
  // The gift card had offered all of the 90.09 left. Cut to 40.05 it leaves 50.04, and 500 points,
  // worth 5 yuan, bring that to 45.04. Cash of 50 then gives 4.96 back.
  setParts(pay.state, ways.card_pay, [{ ...pay.state.parts.card_pay![0]!, useMoney: yuan(40.05) }]);
  expect(givePoints('500')).toBeNull();
  expect(restToPay(pay)).toBe(yuan(45.04));
  changePayType(pay, ways.cash);
  enterPayMoney(pay, 'cash', yuan(50));
  expect(surplus(pay)).toBe(yuan(4.96));

  const before = held();
  // The text of this proof travels with the save and is expected below as superMemberCode.
  rememberProof('memberPay', app.msMember!, { way: 'memberPayCheckDynCode', text: '000013' });
  await settlePayment(pay);
  // If nothing was saved, the default lets the expectations below fail with a readable difference,
  // where destructuring undefined would throw.
  const [{ info, lines, paytype } = { info: {}, lines: [], paytype: {} }] = saved;
  const { memberpay, card_pay, ...amounts } = paytype as SettlementPayMap;
  // Cash is sent as handed over, 50 yuan and not the 45.04 that it pays. Plain amounts are texts,
  // while books and gift cards are lists with numbers.
  expect(amounts).toEqual({ cash: '500000', pointpay: '50000' });
  expect([memberpay, card_pay]).toMatchObject([
    [
      { id: 'book-6', key: 'memberpay', useMoney: 300000 },
      { id: 'book-8', key: 'memberpay', useMoney: 300000, maxMoney: 1000700 },
    ],
    [{ cardNo: '70000001', useMoney: 400500 }],
  ]);
  // Received is 600000 + 400500 + 50000 + 500000 = 1550500. The change is the price less that sum,
  // and so it is negative.
  expect(info).toMatchObject({
    realPay: 1500900,
    receivedMoney: 1550500,
    returnChange: -49600,
    salesMemberPoint: 500,
    superMemberCode: '000013',
  });
  const shares = lines.map(({ goodsSalesPayDetailList }) =>
    (goodsSalesPayDetailList as { payWay: string; payMoney: number }[]).map(({ payWay, payMoney }) => [
      payWay,
      payMoney,
    ]),
  );
  // Only books and points are shared among the lines; gift card and cash don't appear. The points
  // lie on the apples, since formula can't take them.
  expect(shares).toEqual([[['pointpay', 50000]], [['memberpay', 300000]], [['memberpay', 300000]]]);
  const moved = (place: number) =>
    (before.books[place] as [string, number])[1] - (held().books[place] as [string, number])[1];
  expect([moved(1), moved(3)]).toEqual([300000, 300000]);
  // One point for each yuan of the sale comes back.
  expect([held().card, held().points]).toEqual([yuan(59.95), 5000 - 500 + 150]);
});

// 1000 points pay 10 yuan and leave 140.09. With 150 in cash, 160 is received and 9.91 goes back.
// The request names the 150 handed over, but the store's books keep 140.09, the cash without its
// change.
test('points beside a single way: the screen stays as it is, and two ways are sent', async () => {
  expect(givePoints('1000')).toBeNull();
  expect([pay.state.combinationPay, restToPay(pay)]).toEqual([false, yuan(140.09)]);
  pay.state.receivedMoney = yuan(150);
  await settlePayment(pay);
  expect(saved[0]).toMatchObject({
    paytype: { cash: '1500000', pointpay: '100000' },
    info: { receivedMoney: 1600000, returnChange: -99100 },
  });
  expect(till.stored()[0]?.paid).toEqual([
    ['cash', 1400900],
    ['pointpay', 100000],
  ]);
});

test.each([
  ['5001', '抵扣积分不能大于已有积分5000'],
  ['12.5', '积分值请输入整数'],
  ['x', '积分值请输入整数'],
  // Formula leaves 50.02 yuan for points, and he has only 50.
  ['5000', null],
])('%s points: %s', (points, refusal) => {
  // Points that count are entered first, so that a refusal has something to undo: the whole 150.09
  // is open again and no share is left. When 5000 pass, their 50 yuan reach over two lines, hence
  // two shares.
  expect(givePoints('100')).toBeNull();
  expect(givePoints(points)).toBe(refusal);
  expect(restToPay(pay)).toBe(refusal === null ? yuan(100.09) : yuan(150.09));
  const shared = pay.state.shares.lines.flatMap(({ goodsSalesPayDetailList }) => goodsSalesPayDetailList);
  expect(shared).toHaveLength(refusal === null ? 2 : 0);
});

test('points that a promotion takes pay nothing more', () => {
  closePayDialog();
  // He has 5000 points and the promotion uses 4900, so 100 are left: 101 are refused and 100 pass.
  till.sale.promotions.usedPointAmount = 4900;
  pay = till.openDialog();
  expect([givePoints('101'), givePoints('100')]).toEqual(['抵扣积分不能大于已有积分100', null]);
});

test('a refused number of points goes, so that the next doesn’t join it, and nothing is sent without one', async () => {
  // Points stay switched on with an empty field. That is why the settlement asks for a number and
  // doesn't go on as if none were wanted.
  expect([givePoints('5001'), pay.state.points?.typed]).toEqual(['抵扣积分不能大于已有积分5000', '']);
  await settlePayment(pay);
  expect([pay.state.paymentMessage, saved]).toEqual(['请输入抵扣积分!', []]);
});

test.each(['countSalesMemberPointAmount', 'calPointExchangeList'])(
  'a “yes” without data (%s) pays nothing, and whoever confirms has seen what points leave to pay',
  async (method) => {
    givePoints('1000');
    // The fault is set once and spoils one call. The first press loses what the points paid. The
    // second counts them again but stops to show their 10.00 yuan, because the amount to collect
    // has changed. The third saves.
    till.faults[method] = 'hollow';
    const told: unknown[] = [];
    for (let press = 0; press < 3; press++) {
      await settlePayment(pay);
      told.push([saved.length, pay.state.paymentMessage]);
    }
    expect(told).toEqual([
      [0, silentStore],
      [0, '积分现在抵10.00元，请核对待收金额后再确认'],
      [1, ''],
    ]);
  },
);

test('points pay nothing until the store has said how far they may', () => {
  // Points are switched on although the store refused, but without a known limit. Entering a
  // number asks again: the hollow answer refuses it, and the next, proper one lets it pass.
  till.faults.queryCurrentOrderAmount = 'refused';
  selectMemberPoint(pay);
  expect(pay.state.points?.most).toBeNull();
  till.faults.queryCurrentOrderAmount = 'hollow';
  expect([givePoints('500'), givePoints('500')]).toEqual([silentStore, null]);
});

test('books share anew what the cashier leaves to them, and never pay more than they may', () => {
  changePayType(pay, ways.memberpay);
  givePoints('0');
  const [card, , brand] = booksFor(pay, ways.memberpay);
  // The brand card is held to the 30 yuan of its line, whatever is typed. With 5 on the member
  // card, none on the brand card and 100.07 on the formula card, the sum to share anew is 105.07.
  enterBook(pay, ways.memberpay, brand!, yuan(99));
  expect(parts('memberpay')[1]).toEqual(['青柠家品牌卡', 30]);
  enterBook(pay, ways.memberpay, card!, yuan(5));
  enterBook(pay, ways.memberpay, brand!, 0);
  const split = newSplit(pay, ways.memberpay);
  expect(split).toMatchObject({ money: yuan(105.07), parts: [{ name: '会员卡' }, { name: '奶粉储值卡' }] });
  // An amount above the price is cut to the 150.09 that is due.
  enterPayMoney(pay, 'memberpay', yuan(900));
  expect(newSplit(pay, ways.memberpay)).toMatchObject({ money: yuan(150.09) });
});

test('unless the shop shares all stored value, one book that pays what is left is no business of the store’s', async () => {
  // Without acctPayOpen, the member card alone pays 150.09 − 5 − 100 = 45.09. No line gets a share
  // of it, newSplit has nothing to do, and the points keep their 5 yuan.
  setParameters({});
  givePoints('500');
  selectCombinationPay(pay);
  enterPayMoney(pay, 'cash', yuan(100));
  changePayType(pay, ways.memberpay);
  expect([parts('memberpay'), sharedMoney(pay.state, 'memberpay')]).toEqual([[['会员卡', 45.09]], 0]);
  expect([pay.state.points?.money, newSplit(pay, ways.memberpay)]).toEqual([yuan(5), null]);
  // A total that was typed, and several books, are shared as everywhere.
  wantFromBooks(yuan(40));
  expect([parts('memberpay'), sharedMoney(pay.state, 'memberpay')]).toEqual([
    [
      ['青柠家品牌卡', 30],
      ['奶粉储值卡', 10],
    ],
    yuan(40),
  ]);
  const [card, , brand] = booksFor(pay, ways.memberpay);
  // The total is again 40, now 30 from the member card and 10 from the formula card. It is the
  // change of books that calls for a new split, not the sum.
  enterBook(pay, ways.memberpay, brand!, 0);
  enterBook(pay, ways.memberpay, card!, yuan(30));
  expect(newSplit(pay, ways.memberpay)).toMatchObject({ money: yuan(40), shares: { freight: [] } });
});

test('lines that the store doesn’t name keep what else pays for them, and what the same way paid goes', () => {
  changePayType(pay, ways.memberpay);
  // The answer names no line at all. The split still counts as taken, or newSplit would ask for
  // the same one again and again.
  shorten = () => [];
  wantFromBooks(yuan(50));
  expect(newSplit(pay, ways.memberpay)).toBeNull();
  shorten = (lines) => lines;
  wantFromBooks(yuan(60));
  const namesOnly = (way: string) => (lines: LineShares[]) =>
    lines.filter((line) => line.goodsSalesPayDetailList?.some(({ payWay }) => payWay === way));
  shorten = namesOnly('pointpay');
  expect(givePoints('500')).toBeNull();
  // Nothing is shared anew, and so the points stay.
  expect([newSplit(pay, ways.memberpay), pay.state.points?.money]).toEqual([null, yuan(5)]);
  // Puts a share of a third way on every line, as a copy of its first share with another way and
  // amount. Each line has one by now: points on the apples, books on the other two.
  for (const { goodsSalesPayDetailList } of pay.state.shares.lines)
    goodsSalesPayDetailList.push({ ...goodsSalesPayDetailList[0]!, payWay: 'brand_coupon', payMoney: 100 });
  shorten = namesOnly('memberpay');
  wantFromBooks(yuan(20));
  // The 60 yuan of the earlier split are gone and 20 have taken their place. The points' share
  // went too, as the books now pay another sum. The coupon stays on all three lines, including
  // those the answer left out. Sorted, because the order doesn't matter.
  const left = pay.state.shares.lines.flatMap((line) => line.goodsSalesPayDetailList);
  expect(left.map(({ payWay, payMoney }) => `${payWay} ${payMoney}`).sort()).toEqual([
    'brand_coupon 100',
    'brand_coupon 100',
    'brand_coupon 100',
    'memberpay 200000',
  ]);
});

test('points that were entered before the books make room for them, and stay switched on', () => {
  // Books that share the full 150.09 push out the 5 yuan of the points. The message names that
  // amount, since memberpay has to go down by it before points can pay again.
  givePoints('500');
  changePayType(pay, ways.memberpay);
  // The books have taken all: points that are entered again would pay nothing.
  expect(pay.state.paymentMessage).toBe('积分抵现已取消。仍要用积分，请先把memberpay减少 5.00');
  expect([surplus(pay), pay.state.points]).toMatchObject([0, { typed: '', money: 0 }]);
  closePayDialog();
  pay = till.openDialog();
  givePoints('500');
  // When the store refuses the split, the books take nothing, and so the points have no reason to
  // go.
  till.faults.calMemberCardList = 'refused';
  changePayType(pay, ways.memberpay);
  expect([pay.state.paymentMessage, pay.state.points?.money]).toEqual(['库存服务忙', yuan(5)]);
});

test('points that are typed right behind the books’ amount pay what that leaves', () => {
  changePayType(pay, ways.memberpay);
  selectMemberPoint(pay);
  enterPayMoney(pay, 'memberpay', yuan(100));
  enterPoints(pay.state, '500');
  // Typed amounts count once typing is finished, the books first and then the points: 150.09 − 100
  // − 5 = 45.09. The other order would measure the points against an old split.
  expect([finishTyping(pay), pay.state.points?.money, restToPay(pay)]).toEqual([true, yuan(5), yuan(45.09)]);
  // Another split is another sum: what was counted for the one before goes.
  enterPayMoney(pay, 'memberpay', yuan(90));
  expect([finishTyping(pay), pay.state.points?.money, pay.state.paymentMessage]).toEqual([
    true,
    0,
    '积分抵现已取消，请重新输入积分',
  ]);
});

test('books for the goods leave the freight to the member’s card', () => {
  setParameters({});
  const { due } = pay.payable;
  // Adds a freight of 6 yuan to whatever the sale owes, which makes 156.09. Books cover the goods
  // with 150.09 and the card gives its 4 for the freight, so 154.09 is paid and 2 are missing.
  pay.payable.due = (bargain) => ({ ...due(bargain), freight: yuan(6) });
  Object.assign(app.msMember!, { balance: yuan(4), exchangeBalance: 0 });
  changePayType(pay, ways.memberpay);
  expect([pay.state.payMoney.memberpay, surplus(pay)]).toEqual([yuan(154.09), yuan(-2)]);
  expect(booksPayNoFreight(pay)).toBeNull();
});

test('where points have paid for the goods, books don’t pay the freight in their place', () => {
  setParameters({});
  // Without the formula the goods cost 50.02. 5000 points pay 50 of it, which leaves the books
  // 0.02. The card is empty, so the freight of 6 stays open.
  till.sale.salesGoodsList.pop();
  till.sale.totals.totalPrice = yuan(50.02);
  const { due } = pay.payable;
  pay.payable.due = (bargain) => ({ ...due(bargain), freight: yuan(6) });
  Object.assign(app.msMember!, { balance: 0, exchangeBalance: 0 });
  expect(givePoints('5000')).toBeNull();
  changePayType(pay, ways.memberpay);
  expect([pay.state.payMoney.memberpay, booksPayNoFreight(pay)]).toEqual([yuan(0.02), null]);
  const [book] = booksFor(pay, ways.memberpay);
  // 6.02 would be the 0.02 for goods plus the freight, which books may not pay.
  enterBook(pay, ways.memberpay, book!, yuan(6.02));
  expect(booksPayNoFreight(pay)).toEqual({ text: onlyFreightLeft });
  // At a total of 50 the points cover the goods completely. Choosing the way twice makes it count
  // anew, and with nothing but freight open it offers 0 and says why.
  till.sale.totals.totalPrice = yuan(50);
  changePayType(pay, ways.memberpay);
  changePayType(pay, ways.memberpay);
  expect([pay.state.payMoney.memberpay, pay.state.paymentMessage]).toEqual([0, onlyFreightLeft]);
});

test('a store that writes the place of a book as a text, and repeats little of it, is understood', async () => {
  // The answer keeps four fields, with the index as a text. The request must still carry name, key
  // and maxMoney from what the till knew, joined with the store's own exField1.
  tellBook = ({ id, index, useMoney }) => ({ id, index: String(index ?? 0), useMoney, exField1: 'own' });
  changePayType(pay, ways.memberpay);
  await settlePayment(pay);
  const { memberpay } = saved[0]!.paytype as SettlementPayMap;
  expect(memberpay).toMatchObject([
    { id: '', name: '会员卡', index: '0', useMoney: yuan(20.02), exField1: 'own' },
    { id: 'book-6', key: 'memberpay', useMoney: yuan(30) },
    { id: 'book-8', maxMoney: yuan(100.07) },
  ]);
});

test('points alone are no advance', () => {
  pay.screen.takesLess = { rest: '尾款', nothing: '结算金额必须大于0' };
  // This screen accepts less than the full price. Still, 5 yuan in points with no money beside
  // them are refused, and one yuan of money is enough to pass.
  givePoints('500');
  const refusals = [0, yuan(1)].map((money) => {
    pay.state.receivedMoney = money;
    return receivedRefusal(pay);
  });
  expect(refusals).toEqual(['结算金额必须大于0', null]);
});

test('what points may pay beside books the store has said with their shares', () => {
  setParameters({});
  wantFromBooks(yuan(40));
  expect((limitsOf(pay) as PointLimits).remain).toBe(pay.state.shares.leftForPoints);
  // Lowered by hand to 3 yuan to show that this figure decides: 400 points are worth 4 and fail,
  // 300 fit exactly. Points that count don't use it up, so a later correction is measured against
  // the same limit.
  pay.state.shares.leftForPoints = yuan(3);
  expect(givePoints('400')).toBe('抵扣金额不能大于当前最大可抵金额，请重新输入积分');
  expect(givePoints('300')).toBeNull();
  expect(pay.state.shares.leftForPoints).toBe(yuan(3));
  // That holds only as long as the books pay the same.
  const [card] = booksFor(pay, ways.memberpay);
  enterBook(pay, ways.memberpay, card!, yuan(1));
  expect(pay.state.shares.leftForPoints).toBeUndefined();
});

test('an order that was left unpaid counts points against its goods alone, though they may pay the freight', () => {
  const { due } = pay.payable;
  const counted = () => limitsOf(pay) as PointLimits;
  const before = counted();
  pay.payable.due = (bargain) => ({ ...due(bargain), freight: yuan(6) });
  // Freight raises what is due and is named on its own. With withoutFreight, due and freight are
  // as before, and just the part still open includes the 6 yuan.
  expect(counted()).toMatchObject({ due: before.due + yuan(6), freight: yuan(6) });
  pay.screen.points!.withoutFreight = true;
  expect(counted()).toEqual({ ...before, remain: before.remain + yuan(6) });
});

test('the proof at his lookup doesn’t spare him the one for his books, but that for his card alone', () => {
  setParameters({ memberPayCheckPwd: 'true' });
  app.isCheckedByQryMode = true;
  // Proofs outlive a single payment, so one left by another test is dropped first.
  forgetProof(app.msMember!);
  expect([asksProof(pay, 'memberpay'), asksProof(pay, 'pointpay')]).toEqual(['memberPay', undefined]);
  // Now memberpay comes without “combination”, and the proof given at the lookup is enough for it.
  app.shopPayWays = [ways.cash, payWay('memberpay')];
  expect(asksProof(pay, 'memberpay')).toBeUndefined();
});

test('stored value chosen without a member is forgotten with the next way, which pays alone', () => {
  app.msMember = null;
  changePayType(pay, ways.memberpay);
  changePayType(pay, ways.cash);
  expect([pay.state.combinationPay, pay.state.paytype]).toEqual([false, 'cash']);
});

test('credit, a payment to the fixed QR code and one outside: each with what the other side knows it by', async () => {
  changePayType(pay, ways.membercredit);
  enterPayMoney(pay, 'membercredit', yuan(50.09));
  changePayType(pay, ways.static_code_pay);
  enterPayMoney(pay, 'static_code_pay', yuan(60));
  const receipts = selectStaticCodePayList(pay, '', lastMonth());
  // The list tells how much each receipt can still give. The first has 88 yuan, from which 60 are
  // taken here; the store must keep 28 at the end.
  expect(receipts.map(({ key, most }) => [key, most! / 10000])).toEqual([
    ['SK0001', 88],
    ['SK0002', 50],
    ['SK0004', 45.5],
    ['SK0006', 120],
  ]);
  pay.state.parts.static_code_pay = [{ ...receipts[0]!, useMoney: yuan(60) }];
  changePayType(pay, ways.transfer);
  const [outside] = pay.state.parts.transfer!;
  // 150.09 − 50.09 − 60 = 40 is offered to the outside way.
  expect(outside!.useMoney).toBe(yuan(40));
  await settlePayment(pay);
  expect(pay.state.paymentMessage).toBe('对公转账支付第三方信息为空，请填写');
  // The blanks around T1 are cut off before it is sent. Lowering this part to 30 lets the added
  // one take the remaining 10, and the two need different references.
  enterReference(pay, ways.transfer, { ...outside!, useMoney: yuan(30) }, ' T1 ');
  addPayOtherinfo(pay, ways.transfer);
  const second = pay.state.parts.transfer![1]!;
  enterReference(pay, ways.transfer, second, 'T1');
  await settlePayment(pay);
  expect(pay.state.paymentMessage).toBe('对公转账支付第三方信息重复');
  enterReference(pay, ways.transfer, second, 'T2');
  await settlePayment(pay);

  expect(saved[0]).toMatchObject({
    paytype: {
      membercredit: [{ id: 'book-9', useMoney: 500900 }],
      static_code_pay: '600000',
      transfer: '400000',
    },
    info: {
      receivePaymentDefList: [{ id: 'SK0001', useMoney: 600000 }],
      offOnlinePayOtherInfoList: [
        {
          type: 'transfer',
          payList: [
            { payMoney: 300000, payInformation: 'T1' },
            { payMoney: 100000, payInformation: 'T2' },
          ],
        },
      ],
    },
  });
  const left = till.read((db) =>
    db.prepare(`select surplusSettlementMoney from staticCodeReceipt where id = 'SK0001'`).pluck().get(),
  );
  expect(left).toBe(yuan(28));
});

test('Escape leaves nothing behind: neither on the cart nor for the next payment', () => {
  const cart = JSON.stringify(till.sale.salesGoodsList);
  changePayType(pay, ways.memberpay);
  givePoints('0');
  closePayDialog();
  expect(JSON.stringify(till.sale.salesGoodsList)).toBe(cart);
  expect(till.openDialog().state).toMatchObject({ paytype: 'cash', payMoney: {}, parts: {}, points: null });
  // The closed dialog still holds its own 150.09. The new one therefore starts from a state of its
  // own, and not from an old one that was emptied.
  expect(sumOf(pay.state.parts.memberpay)).toBe(yuan(150.09));
});

test('points that count only at the confirmation leave less to the other ways, which then have too much', async () => {
  changePayType(pay, ways.memberpay);
  selectMemberPoint(pay);
  // These points are typed but not yet counted, so credit takes the full 150.09. The settlement
  // then adds their 5 yuan, which is too much, and without cash there is no change to give.
  enterPoints(pay.state, '500');
  changePayType(pay, ways.memberpay);
  changePayType(pay, ways.membercredit);
  await settlePayment(pay);
  expect([saved, pay.state.paymentMessage]).toEqual([[], '仅允许现金支付找零']);
});

test('of a freight alone points pay no more than the books leave', () => {
  // Here no goods stand behind the payment, just 6 yuan of freight. After 2 from the books, 600
  // points are too many and 400 pay the remaining 4. Both shares are kept under freight instead of
  // under lines.
  const payable = freightPayable(yuan(6), { member: () => app.msMember, documentNo: () => '' });
  const own = { name: '运费', road: [], holder: { sent: null }, confirm: async () => true };
  const screen = freightPayScreen(payable, own);
  pay = openPayDialog(screen, payable, { paid() {} })!;
  changePayType(pay, ways.memberpay);
  expect(parts('memberpay')).toEqual([['会员卡', 6]]);
  wantFromBooks(yuan(2));
  expect(givePoints('600')).toBe('抵扣金额不能大于当前最大可抵金额，请重新输入积分');
  expect([
    givePoints('400'),
    restToPay(pay),
    pay.state.shares.freight.map(({ payMoney }) => payMoney),
  ]).toEqual([null, 0, [yuan(2), yuan(4)]]);
});
