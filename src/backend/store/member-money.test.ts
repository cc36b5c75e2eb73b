/*
 * Checks how the store moves a member's money when he pays from stored value, credit, gift card,
 * points and receipts. Most tests take a snapshot of his funds, send a sale and compare the
 * snapshot with what the store reports afterwards, so they see only what a till could see. Others
 * ask the store to split an amount over books, lines and freight without booking a sale. Amounts
 * are whole numbers in which 100 make one fen, so 10000 are one yuan.
 */
import { describe, expect, test } from 'vitest';
import { toJson } from '@/backend/contract';
import { BOOKS, CARDS, GOODS, MEMBERS } from '@/backend/contract/classes';
import type { GoodsSalesPayDetail, SalesGoodsLine } from '@/backend/contract/goods-record';
import type { MemberPayEntry, PayCardEntry, SettlementPayMap } from '@/backend/contract/pay-parts';
import type { SalesInfo, SoldLine } from '@/backend/contract/settlement';
import { ask, type BackendCall } from '@/core/calls/backend';
import {
  book,
  goodsOf,
  payLines,
  refusal,
  type Sale,
  saleOf,
  scan,
  sell,
  useStore,
} from './testing/own-store';

useStore();

describe('a member with books, points and receipts', () => {
  const MEMBER = 'm80000013';
  const CARD = '70000001';

  // Prices come from the store's own goods record, so a change to the example goods moves the
  // expected sums along with the cart. The member price is the deal price, as the sale is his.
  const line = (id: string, code: string, salesNumber: number): SalesGoodsLine => {
    const [goods] = goodsOf(code);
    const { memberPrice: dealPrice } = goods!;
    return { ...goods!, id, salesNumber, dealPrice, totalPrice: dealPrice * salesNumber };
  };
  /** Toothpaste of the brand whose book he has, rice, and formula that points can't pay for. */
  const cart = () => [
    line('a', '6999020200016', 3),
    line('b', '6999010300016', 1),
    line('c', '6999030100023', 2),
  ];
  // Sums line totals, not price times number, so a line whose total was changed counts as changed.
  const costOf = (lines: SoldLine[]) => lines.reduce((sum, { totalPrice }) => sum + totalPrice, 0);

  // Asks the store anew at each call, so it shows the books as they stand after earlier sales. The
  // type of a book decides under which way it pays. A credit book is limited by its available
  // credit; one without that figure can pay with its balance and its gift balance together.
  const entries = (): MemberPayEntry[] =>
    ask([MEMBERS, 'queryMemberCardPay', MEMBER, true])!.map((book) => ({
      id: book.id,
      name: book.name,
      index: book.id,
      openCardOfficeName: '',
      balance: book.balance,
      key: book.acctType === 'credit' ? 'membercredit' : 'memberpay',
      entityType: book.entityType,
      goodsList: book.goodsList,
      useMoney: 0,
      maxMoney: book.availableCredit ?? book.balance + book.giftBalance,
    }));
  // A name that isn't found spreads nothing and leaves an object with useMoney alone, so a
  // misspelt name shows up only in the store's answer.
  const entry = (name: string, useMoney: number) => ({
    ...entries().find((each) => each.name === name)!,
    useMoney,
  });
  const receipts = () => ask([GOODS, 'getStaticCodeData', '', '2000', '3000', '', '', '', '', ''])!;
  // The amount to use is set by the test and may exceed what the receipt has left, which one of
  // the refusals needs.
  const receipt = (id: string, useMoney: number) => ({
    ...receipts().find((each) => each.id === id)!,
    useMoney,
  });
  const giftCard = () => ask([CARDS, 'queryCardByCardNo', CARD, 'pay'])!;

  /** All that he could pay with, by name. */
  function funds(): Record<string, number> {
    // Books are keyed by name and receipts by id in one flat object. A book called "card",
    // "points" or "gift" would overwrite the entry above it, so the names have to stay distinct.
    const { balance = 0, remainPointAmount = 0 } = ask([MEMBERS, 'queryMsMemberByMemberId', MEMBER])!;
    return {
      card: balance,
      points: remainPointAmount,
      gift: giftCard().balance,
      ...Object.fromEntries(entries().map(({ name, maxMoney }) => [name, maxMoney])),
      ...Object.fromEntries(receipts().map(({ id, surplusSettlementMoney }) => [id, surplusSettlementMoney])),
    };
  }
  // Gives what left each fund since the snapshot; money coming in would be negative. Unchanged
  // funds are dropped, so an empty object means that nothing moved. A fund that has disappeared
  // yields NaN, which stays in and fails the comparison. A fund that is new since the snapshot
  // goes unnoticed.
  const taken = (before: Record<string, number>) => {
    const now = funds();
    const changes = Object.entries(before).map(([name, held]) => [name, held - now[name]!] as const);
    return Object.fromEntries(changes.filter(([, money]) => money !== 0));
  };

  /** Cash pays what the other ways leave. */
  function pay(ways: SettlementPayMap, changes: Partial<SalesInfo> = {}): Sale {
    const lines = cart();
    const realPay = costOf(lines);
    // A way is either an amount as text or a list of parts with useMoney. Wrapping it in an array
    // and flattening it once lets one loop read both: "10000" and a list with a single part of
    // 10000 both add 10000.
    const moneyOf = (part: string | { useMoney: number }) =>
      Number(typeof part === 'string' ? part : part.useMoney);
    const paid = Object.values(ways).reduce(
      (sum, way) => sum + [way].flat().reduce((money, part) => money + moneyOf(part), 0),
      0,
    );
    // Cash is the remainder, so the ways add up to the price of the cart. If they come to more
    // than the cart costs, cash goes below 0. The changes on the next line come last and may
    // replace realPay, but cash has been worked out by then.
    const payWay = { ...ways, cash: String(realPay - paid) };
    return { payWay, lines, info: { memberId: MEMBER, realPay, exField4: '1', ...changes } };
  }
  const gift = (useMoney: number) => [{ cardNo: CARD, useMoney } as PayCardEntry];

  test('pays one sale from all of them; each gives its money once', () => {
    const before = funds();
    // The second memberpay entry, without a book's id, is charged to the member's own balance, as
    // "card" shows below. The parts have to agree with the details beside them: 10000 from points
    // goes with 100 points, and 20000 by static code with receipts of 15000 and 5000. The voucher
    // has no fund here to come from.
    const sale = pay(
      {
        memberpay: [entry('通用储值卡', 3100000), { ...entry('通用储值卡', 50000), id: '', name: '会员卡' }],
        membercredit: [entry('通用信用卡', 20000)],
        card_pay: gift(15000),
        pointpay: '10000',
        static_code_pay: '20000',
        voucher: [{ key: 'mall', name: '商场代金券', useMoney: 5000 }],
      },
      { salesMemberPoint: 100, receivePaymentDefList: [receipt('SK0001', 15000), receipt('SK0004', 5000)] },
    );
    const { salesNo } = sell(sale);
    // The same sale is sent twice, as after a lost answer. The funds are compared only after both,
    // so taking the money again would double the amounts below.
    sell(sale);
    expect(taken(before)).toEqual({
      通用储值卡: 3100000,
      card: 50000,
      通用信用卡: 20000,
      gift: 15000,
      points: 100,
      SK0001: 15000,
      SK0004: 5000,
    });
    // What was paid in goes before what was given.
    expect(entries().find(({ name }) => name === '通用储值卡')).toMatchObject({
      balance: 0,
      maxMoney: 100000,
    });
    // The pay lines that were kept, cash and voucher included, come to the price of the cart, so
    // no way is lost or written twice by the second sending.
    expect(payLines(salesNo).reduce((sum, [, money]) => sum + Number(money), 0)).toBe(costOf(cart()));
  });

  // The sales are functions because the table is built while tests are collected, before hooks
  // run, and building a sale asks the store. Several cases fail only as a sum: the stored value
  // book can pay 3200000, so 2000000 and 1232000 each fit but 3232000 doesn't. The points cases
  // part two rules: 510000 for 5100 points has the right rate but too few points, while 10000 for
  // 10 points has the wrong rate.
  test.each<[string, () => Sale]>([
    [
      '通用储值卡余额不足',
      () => pay({ memberpay: [entry('通用储值卡', 2e6), entry('通用储值卡', 1232000)] }),
    ],
    ['通用信用卡可用额度不足', () => pay({ membercredit: [entry('通用信用卡', 5000100)] })],
    ['通用信用卡不能用于本单支付', () => pay({ memberpay: [entry('通用信用卡', 100)] })],
    ['礼金卡余额不足', () => pay({ card_pay: [...gift(600000), ...gift(600000)] })],
    ['会员积分不足', () => pay({ pointpay: '510000' }, { salesMemberPoint: 5100 })],
    ['积分抵扣金额与积分不符', () => pay({ pointpay: '10000' }, { salesMemberPoint: 10 })],
    [
      '收款单可用金额不足',
      () => pay({ static_code_pay: '500000' }, { receivePaymentDefList: [receipt('SK0004', 500000)] }),
    ],
    ['收款单金额与静态码支付金额不符', () => pay({ static_code_pay: '500000' })],
  ])('is refused what isn’t there, and nothing moves: %s', (reason, given) => {
    // Taken before the sale is built and sent; the comparison afterwards proves that a refused
    // sale has left no part of its payment behind.
    const before = funds();
    expect(refusal(saleOf(given()))).toBe(reason);
    expect(taken(before)).toEqual({});
  });

  test('gives nothing for a sale that waits for its online payment, and is asked again when that is booked', () => {
    const before = funds();
    // An online way makes the sale wait, and the 900000 from the gift card is neither taken nor
    // set aside meanwhile.
    const waiting = sell(pay({ wxpay: '1000000', card_pay: gift(900000) }));
    expect(taken(before)).toEqual({});
    const { trxid } = scan(waiting, '130000000000000018').pay();
    // The separate requestId makes this a sale of its own and not a repeat of the first. It takes
    // 200000 from the card on which the waiting sale counts.
    sell({ ...pay({ card_pay: gift(200000) }), requestId: 'r2' });
    // 900000 and 200000 are more than the card holds, so booking is refused although the online
    // payment went through. Only the 200000 of the second sale is gone.
    expect(refusal(book(waiting.salesNo, trxid))).toBe('礼金卡余额不足');
    expect(taken(before)).toEqual({ gift: 200000 });
  });

  test('has stored value and points shared over lines and freight to the unit', () => {
    const lines = cart();
    const [toothpaste, rice, formula] = lines.map(({ totalPrice }) => totalPrice) as [number, number, number];
    const books = entries().filter(({ name }) => ['通用储值卡', '青柠家品牌卡'].includes(name));
    const freight = toJson(60000);
    // The defaults stand for the whole cart with nothing paid yet. A test changes the open amount
    // or the lines on their own to reach one rule at a time.
    const split = (wanted: number, goodsOpen = costOf(lines), sold = lines) => {
      const cartAndBooks = [toJson(books), toJson(sold)] as const;
      const amounts = [toJson(wanted), toJson(goodsOpen), freight, toJson(0)] as const;
      return ask([BOOKS, 'calMemberCardList', ...cartAndBooks, ...amounts])!;
    };
    const moneyOf = (shares: GoodsSalesPayDetail[]) =>
      shares.map(({ payWay, payMoney }) => [payWay, payMoney]);

    // The odd last unit makes sure that the shares can't all come out even. The brand's book pays
    // for its toothpaste in full and the general book gives the rest.
    const part = split(1000001);
    expect(part.selectedMemberPayList.map(({ name, useMoney }) => [name, useMoney])).toEqual([
      ['通用储值卡', 1000001 - toothpaste],
      ['青柠家品牌卡', toothpaste],
    ]);
    // Each line's first pay detail holds its share of the stored value.
    const shares = part.salesGoodsList.map(({ goodsSalesPayDetailList: list }) => list[0]!.payMoney);
    expect(shares[0]).toBe(toothpaste);
    expect(shares[1]! + shares[2]!).toBe(1000001 - toothpaste);
    // Rice and formula carry the rest in proportion to their totals. Shares are whole units, so
    // the two ratios may differ by a trace; exact equality would fail on the rounding.
    expect(Math.abs(shares[1]! / rice - shares[2]! / formula)).toBeLessThan(0.00001);
    // What points may still pay is the open part of the rice alone: the toothpaste is covered and
    // formula doesn't take points.
    expect(part.remainOrderExchangeAmount).toBe(rice - shares[1]!);

    // A promotion has left the toothpaste with half a fen, which no book can give back.
    const promoted = lines.map((line) => ({ ...line, inPromotion: true, sharePromMoney: 50 }));
    const [, ofBrand] = split(1000000, costOf(lines), promoted).selectedMemberPayList;
    // A total of 300000 less 50 leaves 299950, which is cut down to whole fen as 299900. That is
    // 100 below the total, not 50.
    expect(ofBrand?.useMoney).toBe(toothpaste - 100);

    // Little is left of the goods after what was paid before: the freight comes next.
    const all = split(1000000, 300000);
    expect([all.totalGoodsMoney, moneyOf(all.freightPayDetailList)]).toEqual([
      360000,
      [['memberpay', 60000]],
    ]);
    expect(all.remainOrderExchangeAmount).toBe(0);

    // Lays the stored value shares over the cart by position, so the answer has to keep the order
    // of the lines.
    const paid = lines.map((each, place) => ({ ...each, ...part.salesGoodsList[place] }));
    // Sends the amount together with its points, at 100 units a point: 60000 for the freight means
    // 600 points.
    const share = (money: number) => {
      const rest = [toJson(costOf(lines)), freight, toJson([])] as const;
      return [GOODS, 'calPointExchangeList', toJson(paid), toJson(money), money / 100, ...rest] as const;
    };
    const open = rice - shares[1]!;
    // Exactly what is left: the rest of the rice and the freight, which comes back as a line of
    // its own. The formula gets no points.
    const shared = ask(share(open + 60000))!.salesGoodsList;
    expect(shared.map(({ id, goodsSalesPayDetailList: list }) => [id, ...moneyOf(list)])).toEqual([
      ['a', ['memberpay', toothpaste]],
      ['b', ['memberpay', shares[1]], ['pointpay', open]],
      ['c', ['memberpay', shares[2]]],
      ['logistics_goods', ['pointpay', 60000]],
    ]);
    // One unit above that limit is refused instead of being cut down to it.
    expect(refusal(share(open + 60001))).toBe('抵扣金额超过积分可抵扣的金额');
  });

  test('has a book that pays for formula at its retail price', () => {
    const before = funds();
    const lines = cart();
    const offered = ask([BOOKS, 'queryMsAcctBookInfos', MEMBER, 'G', toJson(lines)])!;
    const formula = offered.msAcctBookList.find(({ name }) => name === '奶粉储值卡')!;
    // The book counts two tins at the retail price, although the cart has them at the member
    // price.
    expect(formula).toMatchObject({ usePriceMode: 'origin', goodsMoney: lines[2]!.salesPrice * 2 });
    const changed = (cartNow: SalesGoodsLine[]) =>
      ask([BOOKS, 'validateMsAcctGoodsChange', 'G', toJson(offered.msAcctBookList), toJson(cartNow)])!
        .changeFlag;
    // The same cart reports no change; one more tin of formula does, so books chosen for an older
    // cart can be recognized.
    expect([changed(lines), changed([...lines, line('d', '6999030100016', 1)])]).toEqual([false, true]);

    // The cashier takes the toothpaste off the other book.
    const brand = offered.msAcctBookList.find(({ name }) => name === '青柠家品牌卡')!;
    // Copies the book with its goods unticked and leaves the offered list as it was, since that
    // list is sent along as the state before the change.
    const without = {
      ...brand,
      msAcctBookGoodsList: brand.msAcctBookGoodsList.map((goods) => ({ ...goods, acctBookUse: false })),
    };
    const { msAcctBookList, totalGoodsMoney } = ask([
      BOOKS,
      'calGoodsAcctBook',
      false,
      'G',
      toJson(without),
      toJson(offered.msAcctBookList),
    ] as unknown as BackendCall<typeof BOOKS, 'calGoodsAcctBook'>)!;
    expect(totalGoodsMoney).toBe(formula.goodsMoney);

    const dealPrice = lines[2]!.salesPrice;
    // The formula line is raised to the retail price that its book pays, so the line total agrees
    // with the money taken from the book. "with" returns a new array, and the cart above keeps its
    // member price.
    const sold = lines.with(2, { ...lines[2]!, dealPrice, totalPrice: dealPrice * 2 });
    const paidBefore = { msAcctBookList, msAcctBookGoodsMoney: totalGoodsMoney };
    sell({ lines: sold, info: { memberId: MEMBER, realPay: costOf(sold), exField4: '1', ...paidBefore } });
    expect(taken(before)).toEqual({ 奶粉储值卡: totalGoodsMoney });
    // Cancelling sets the goods money of both books to 0, also of the brand's book that was
    // already unticked.
    const gone = ask([BOOKS, 'cancelGoodsAcctBook', toJson(msAcctBookList)])!;
    expect([gone.totalGoodsMoney, gone.msAcctBookList.map(({ goodsMoney }) => goodsMoney)]).toEqual([
      0,
      [0, 0],
    ]);
  });

  test('is shown his own receipts and those of unknown customers that have money left', () => {
    // The store may answer with nothing at all when no receipt fits, which is read here as an
    // empty list.
    const found = (text: string, mobile: string | null) =>
      (ask([GOODS, 'selectStaticCodePayList', '', '2000', '3000', text, null, mobile]) ?? []).map(
        ({ id }) => id,
      );
    // Sorted, so the test doesn't depend on the order of the answer. SK0003 is missing here;
    // below, the text 30.00 finds it without a mobile number but not with this member's.
    expect(found('', '13900000013').sort()).toEqual(['SK0001', 'SK0002', 'SK0004', 'SK0006', 'SK0007']);
    expect([found('30.00', null), found('30.00', '13900000013'), found('000004', null)]).toEqual([
      ['SK0003'],
      [],
      ['SK0004'],
    ]);
  });
});
