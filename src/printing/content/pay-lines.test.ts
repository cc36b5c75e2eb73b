/*
 * Checks the payment side of a slip: pay ways, balances, sold cards and the takings of a shift,
 * each given as plain data and compared with the exact text. A dictionary set on the shared app
 * object and a short list of the shop's pay ways supply the names. Amounts are whole numbers with
 * 10000 to 1.00. Lookups are stubs, so a case decides what they find and can record what they were
 * asked.
 */
import { expect, test } from 'vitest';
import { app } from '@/core/application';
import { noLookups } from '../testing/slip-shop';
import { balanceLines, giftCardLines, payTexts, serviceCardLines, takingsLines } from './pay-lines';
import type { PayWayName, PrintData, SoldServiceCard } from './print-data';
import type { SlipType } from './slip-kinds';
import { readSlipSettings } from './slip-settings';

// Set once while the module loads, so the names are there before the first case runs; no case
// changes them.
app.mapDict = { voucher_kind: { a: '团购券' }, card_pay_type: { M: '储值卡', T: '次卡' } };

const narrow = { wide: false };

/**
 * The ext3 of the vouchers names the dictionary for their parts: key 'a' prints as 团购券 there, not
 * as 代金券.
 */
const shopPayWays: PayWayName[] = [
  { type: 'cash', name: '现金' },
  { type: 'wxpay', name: '微信支付' },
  { type: 'vouchers', name: '代金券', ext2: 'parents', ext3: 'voucher_kind' },
  { type: 'memberpay', name: '会员卡支付', ext2: 'combination' },
  { type: 'card_pay', name: '礼金卡支付' },
];

// Parts and books of one name must add up: 200000 + 300000 + 10000 prints as 51.00. A book that
// paid for goods lowers the plain pay way instead, 500000 - 200000 = 300000, so 30.00. Some
// results are expected as numbers, such as -12.5, and others as text, and the comparison tells
// them apart.
test.each<[string, PrintData, SlipType, Record<string, string | number>]>([
  ['one pay way', { paytype: 'cash', receivedPrice: 500000 }, 'sales', { 现金: '50.00' }],
  [
    'goods books take their part of it',
    {
      paytype: 'cash',
      receivedPrice: 500000,
      msAcctBookGoodsMoney: 200000,
      msAcctBookList: [{ name: '奶粉卡', goodsMoney: 200000 }],
    },
    'sales',
    { 现金: '30.00', 奶粉卡: '20.00' },
  ],
  ['no pay way counts as cash', { receivedPrice: 10000 }, 'sales', { 现金: '1.00' }],
  [
    'unused ways stay out, a discount of the channel is noted',
    { paytype: { cash: 0, wxpay: '500000' }, wxPromoAmount: 150 },
    'sales',
    { 微信支付: '50.00(优惠1.50元)' },
  ],
  ['nothing paid at all', { paytype: { cash: 0 } }, 'sales', { 现金: 0 }],
  [
    'parts print by their own names',
    {
      paytype: {
        vouchers: [{ key: 'a', useMoney: 10000 }],
        memberpay: [{ name: '会员卡', useMoney: 20000, openCardOfficeName: '总店' }],
        card_pay: [{ key: 'c1', useMoney: 30000 }, { useMoney: 5000 }],
      },
    },
    'reSales',
    { 团购券: '1.00', '总店 会员卡': '2.00', 礼金卡支付: '3.50' },
  ],
  [
    'books of one name print what they have paid together',
    {
      paytype: {
        memberpay: [
          { name: '储值卡', useMoney: 200000 },
          { name: '储值卡', useMoney: 300000 },
        ],
      },
      msAcctBookList: [{ name: '储值卡', goodsMoney: 10000 }],
    },
    'sales',
    { 储值卡: '51.00' },
  ],
  [
    'so does what goes back to them',
    {
      paytype: {
        memberpay: [
          { name: '储值卡', useMoney: -1000 },
          { name: '储值卡', useMoney: -2000 },
        ],
      },
    },
    'returnsales',
    { 储值卡: -0.3 },
  ],
  [
    'money that goes back',
    { paytype: { cash: 125000 }, msAcctBookList: { a: { name: '奶粉卡', refundGoodsMoney: 10000 } } },
    'returnsales',
    { 现金: -12.5, 奶粉卡: '1.00' },
  ],
  [
    'an exchange that costs the shop',
    { paytype: 'cash', receivedPrice: 10000, exchangeDifference: -10000, gwdTotalPrice: 3000 },
    'goodsExchange',
    { 现金: -1, 购物袋: '0.30' },
  ],
])('pay lines: %s', (_, data, kind, expected) => {
  // The case's data is spread last and could bring pay ways of its own.
  const { paytype } = payTexts({ shopPayWays, ...data }, kind, noLookups, narrow);
  // Comparing entries checks the order of the lines as well, which a comparison of two objects
  // would ignore.
  expect(Object.entries(paytype)).toEqual(Object.entries(expected));
});

test('a gift card tells what is left on it', () => {
  const asked: string[] = [];
  const lookups = {
    ...noLookups,
    // Notes each sale number it is asked for, so that the case can tell which one was used.
    usedGiftCards: (salesNo: string) => {
      asked.push(salesNo);
      return [{ cardNo: '80010001', realTimeBalance: 123400 }];
    },
  };
  const data = { shopPayWays, paytype: 'card_pay', receivedPrice: 10000, salesNo: 'S1', preSalesId: 'P1' };
  // The same sale printed on both papers; each call asks for the cards once more.
  const printed = (wide: boolean) => payTexts(data, 'sales', lookups, { wide }).paytype.礼金卡支付;
  // Wide paper holds card number and balance in one line, narrow paper breaks between them. 123400
  // prints as 12.34.
  expect(printed(true)).toBe('1.00\n礼金卡卡号：80010001    余额:12.34\n');
  expect(printed(false)).toBe('1.00\n礼金卡卡号：80010001\n余额:12.34\n');
  payTexts({ ...data, preSalesActivityType: 'pre_activity' }, 'orderpresales', lookups, narrow);
  // The two plain sales ask with salesNo, the pre-sale order with preSalesId.
  expect(asked).toEqual(['S1', 'S1', 'P1']);
});

test('an account slip names its pay ways', () => {
  // Both ways were used; the account slip names both, while a sale leaves cash out of payway.
  const data = { shopPayWays, paytype: { cash: 1, wxpay: 1 } };
  expect(payTexts(data, 'voucher', noLookups, narrow).payway).toBe('现金、微信支付');
  expect(payTexts(data, 'sales', noLookups, narrow).payway).toBe('微信支付');
});

test('balances of the books that the shop shows', () => {
  // The member's balance and exchangeBalance print as one: 100000 + 5000 gives 10.50. Of the three
  // books only the first may show: the second is on credit, and the third stays out although the
  // setting lists SDL.
  const found = {
    msMemberInfo: { id: 'm1', balance: 100000, exchangeBalance: 5000 },
    msAcctBookList: [
      { id: 'b1', name: '通用账本', acctType: 'cash', entityType: 'ALL', balance: 10000, giftBalance: 1 },
      { name: '赊账', acctType: 'credit', entityType: 'ALL', balance: 10000, giftBalance: 0 },
      { name: '服务账本', acctType: 'cash', entityType: 'SDL', balance: 10000, giftBalance: 0 },
    ],
  } as unknown as Parameters<typeof balanceLines>[0];
  const settings = { ...readSlipSettings(), printAcctBookInfo: 'CMM,ALL,SDL' };
  // Blanks and a line break part the entries, so the last one, or a single one, ends without them.
  expect(balanceLines(found, {}, 'sales', settings)).toEqual([
    '会员卡余额: 10.50   \\n',
    '通用账本余额: 1.00',
  ]);

  // From here on only books that took part in the payment may show.
  const onlyUsed = { ...settings, posSalesprintIsAccountBookSetUp: true };
  // Paid in cash, so no book was used and nothing prints.
  expect(balanceLines(found, { paytype: 'cash' }, 'sales', onlyUsed)).toEqual([]);
  // A bare 'memberpay' without parts counts as the member's own balance, not as one of the books.
  expect(balanceLines(found, { paytype: 'memberpay' }, 'sales', onlyUsed)).toEqual(['会员卡余额: 10.50']);
  // Pays with a single book, with or without an id.
  const shown = (book: { id?: string; name: string }) =>
    balanceLines(found, { paytype: { memberpay: [{ ...book, useMoney: 1 }] } }, 'sales', onlyUsed);
  // Without an id the name is enough to find the book.
  expect(shown({ name: '通用账本' })).toEqual(['通用账本余额: 1.00']);
  // Another book of the same name.
  expect(shown({ id: 'b2', name: '通用账本' })).toEqual([]);
});

test('sold cards and the takings of a shift', () => {
  const settings = readSlipSettings();
  const wide = { ...settings, wide: true };
  const card = {
    cardNo: '8001',
    cardName: '礼金卡',
    amount: 1000000,
    giftAmount: 100000,
    totalAmount: 1100000,
  };
  // The three amounts are paid, given and total: 100.00 + 10.00 = 110.00.
  expect(giftCardLines({ cardList: [card] }, settings)).toEqual([
    '8001    礼金卡\\n            100.00 10.00  110.00\\n',
  ]);
  // 10 times bought and 2 given print as 12次; two such cards were sold.
  const times: SoldServiceCard = {
    cardName: '洗护',
    cardPayType: 'T',
    amount: 10,
    giftAmount: 2,
    cardNumber: 2,
    price: 1200000,
    transactionPrice: 1000000,
  };
  const services = (printed: typeof settings, ...serviceList: SoldServiceCard[]) =>
    serviceCardLines({ serviceList }, printed);
  // The part of the text that stays the same in all the cases below.
  const head = '洗护\\n      次卡    12次      2';
  // On wide paper the bracket tells the difference for one card, 120.00 - 100.00 = 20.00.
  expect(services(wide, times)).toEqual([`${head}  100.00(20.00)`]);
  // On narrow paper it covers both cards, 2 × 20.00 = 40.00.
  expect(services(settings, times)).toEqual([`${head}  100.00(40.00)`]);
  // With original prices everything is for both cards: 2 × 120.00 = 240.00, less 40.00, makes
  // 200.00.
  expect(services({ ...settings, isPrintOriginPrice: true }, times)).toEqual([
    `${head}   200.00\\n原价:240.00  优惠:40.00`,
  ]);
  // A card with a ticketId shows no bracket. It is the first of two here and ends with a rule,
  // which a card printed alone doesn't have.
  expect(services(settings, { ...times, ticketId: 'T' }, times)[0]).toBe(
    `${head}  100.00\\n--------------------------------\\n`,
  );

  // The second entry has its flag set to false and must leave no line.
  const demandList = [
    { payType: 'cash', payMoney: 10000, remarks: '早班' },
    { payType: 'wxpay', payMoney: 1, demandMoneyShowFlag: false },
  ];
  expect(takingsLines({ demandList, shopPayWays })).toEqual(['现金   1.00   早班\\n']);
});
