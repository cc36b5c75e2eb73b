/*
 * Plays a cashier's clicks and typed amounts against a dialog from openPayDialog and checks what
 * is left in its state: the chosen way, the amounts per way, the message. The tests share `pay`,
 * which is opened anew before each one, with five pay ways and a fixed amount due. Within a test
 * every call builds on the state that the last one left, so the order of calls is part of the
 * case. Amounts count 10000 to the yuan.
 */
import { beforeEach, expect, test } from 'vitest';
import { app, type ShopPayWay } from '@/core/application';
import { openPayDialog } from '../open-pay-dialog';
import { payMap } from '../pay-map';
import type { PayDialog } from '../pay-screen';
import { changeRefusal, moneyToCard, receivedMoney, surplus } from '../received-money';
import { eachWay, partsComplete, severalWays } from '../settle-checks';
import { noMoreThanTheChange, selectReturnMemberCard } from './change-to-member-card';
import { enterChildMoney } from './child-pays';
import { changePayType, enterPayMoney, noSelfPay, selectCombinationPay, wayOfKey } from './pay-way-choice';
import { payWay } from './pay-way-fixture';

const way = (type: string, shortcut: string, more: Partial<ShopPayWay> = {}) =>
  payWay(type, { shortcut, ...more });
/**
 * Three kinds, one more than may be combined, so that the third can be refused.
 */
const child = ['a', 'b', 'c'].map((key) => ({ key, name: `券${key}` }));
const ways = [
  way('cash', 'F1'),
  way('unionpay', 'F2'),
  way('wxpay', 'F3', { onlineType: 'online' }),
  way('alipay', 'CTRL+F2', { onlineType: 'online' }),
  way('voucher', 'F4', { ext2: 'parents', ext4: '2', child }),
];
/**
 * The names follow the order of `ways`: a way inserted there must be inserted here too.
 */
const [cash, unionpay, wxpay, alipay, voucher] = ways as [
  ShopPayWay,
  ShopPayWay,
  ShopPayWay,
  ShopPayWay,
  ShopPayWay,
];

let pay: PayDialog;

/** 100.45 yuan, cash rounded down to the jiao. */
beforeEach(() => {
  const item = { itemKey: '', itemName: '', itemValue: '4' };
  app.settingGroups = { 'qom-pos.properties': { 'syn.posqom.precisiontype': item } };
  pay = openPayDialog(
    {
      ways: { allowed: () => ways, noneAllowed: null, atOpening: 'cash' },
      settle: { confirm: async () => true, checks: [] },
      road: [],
    },
    {
      // The amount ends in 5 fen so that cash (1004000) and the other ways (1004500) can be told
      // apart.
      due: () => ({ exact: 1004500, freight: 0, freightDiscount: 0, credit: 0 }),
      member: () => null,
      lines: () => [],
      documentNo: () => '',
    },
    { paid: () => {} },
  ) as PayDialog;
});

test('the dialog opens with the amount due in cash; another way takes it unrounded, and cash rounds again', () => {
  expect([pay.state.paytype, receivedMoney(pay)]).toEqual(['cash', 1004000]);
  changePayType(pay, unionpay);
  expect(receivedMoney(pay)).toBe(1004500);
  changePayType(pay, cash);
  expect(receivedMoney(pay)).toBe(1004000);
});

// The third call still runs in the combination that the second one opened: cash takes the whole
// amount there, nothing is left for wxpay, and so no message appears.
test('a part in cash that gives way to another way is named', () => {
  const told = (typed: number, change: () => void) => {
    changePayType(pay, cash);
    pay.state.receivedMoney = typed;
    change();
    return pay.state.paymentMessage;
  };
  expect([
    told(500000, () => changePayType(pay, wxpay)),
    told(500000, () => selectCombinationPay(pay)),
    told(2000000, () => changePayType(pay, wxpay)),
  ]).toEqual(['没有录入 50.00', '没有录入 50.00', '']);
});

test('several ways share the amount: each offers the rest, nothing or a second click gives a way up', () => {
  selectCombinationPay(pay);
  enterPayMoney(pay, 'unionpay', 600000);
  changePayType(pay, cash);
  // Cash takes the rest unrounded in a combination: 1004500 - 600000 = 404500.
  expect(payMap(pay)).toEqual({ unionpay: '600000', cash: '404500' });
  expect(surplus(pay)).toBe(0);
  // The rest is 0 by now, and entering 0 gives a way up, so wxpay never gets a key.
  changePayType(pay, wxpay);
  expect(pay.state.payMoney).not.toHaveProperty('wxpay');
  changePayType(pay, unionpay);
  enterPayMoney(pay, 'cash', '');
  expect(pay.state.payMoney).toEqual({});
});

test('what several ways lack is told of the last one chosen', () => {
  const lacking = eachWay((_, { type }) => (type === 'cash' ? null : type));
  selectCombinationPay(pay);
  // Chosen against the shop's order: by that order the last way lacking something would be wxpay,
  // by the order of choosing it is unionpay.
  for (const chosen of [wxpay, unionpay, cash]) enterPayMoney(pay, chosen.type, 10000);
  expect(lacking(pay)?.text).toBe('unionpay');
});

test('one sale takes one online payment', () => {
  selectCombinationPay(pay);
  enterPayMoney(pay, 'wxpay', 10000);
  // The refusal comes before any amount is entered, so the first online payment stays as it was.
  changePayType(pay, alipay);
  expect(pay.state.payMoney).toEqual({ wxpay: 10000 });
  expect(pay.state.paymentMessage).toBe('不允许两种以上在线支付');
});

test.each([alipay, unionpay, voucher])(
  'what a phone has refused to pay passes to the way that is chosen then: %o',
  ({ type }) => {
    selectCombinationPay(pay);
    changePayType(pay, cash);
    enterPayMoney(pay, 'cash', 500000);
    changePayType(pay, wxpay);
    // wxpay holds the rest of 504500 here. The next choice gives it up first, which frees that
    // amount and also lets alipay pass as the only online way.
    pay.state.isPayError = true;
    changePayType(pay, ways.find((each) => each.type === type)!);
    // Of vouchers nobody knows yet which.
    const left = type === 'voucher' ? 0 : 504500;
    expect([pay.state.payMoney, pay.state.paymentMessage]).toEqual([{ cash: 500000, [type]: left }, '']);
  },
);

test('vouchers are a combination by themselves, made of their kinds', () => {
  const complete = eachWay(partsComplete);
  // One click is enough to open the combination, with the voucher at 0 and no parts yet.
  changePayType(pay, voucher);
  expect(complete(pay)?.text).toBe('请输入子支付方式金额!');
  const enter = (place: number, money: number) => enterChildMoney(pay, voucher, child[place]!, money);
  expect([enter(0, 500000), enter(1, 10000), enter(2, 10000)]).toEqual([
    null,
    null,
    '该支付方式仅支持2种组合',
  ]);
  // A kind set to 0 no longer shows in the pay map, which lists only parts above 0.
  enter(1, 0);
  enter(0, 1000000);
  expect(payMap(pay)).toEqual({ voucher: [{ key: 'a', name: '券a', useMoney: 1000000 }] });
  // 1000000 of 1004500 is paid, so 4500 is still missing; a shortfall is a negative surplus.
  expect([surplus(pay), complete(pay), severalWays(pay)]).toEqual([-4500, null, null]);
});

test('another way, or a second click, takes the place of vouchers that bring nothing; only a rest is shared', () => {
  changePayType(pay, voucher);
  changePayType(pay, cash);
  expect([payMap(pay), receivedMoney(pay)]).toEqual(['cash', 1004000]);
  // The first click begins a combination with the voucher alone, the second empties and ends it,
  // and the dialog falls back to the way chosen at opening.
  changePayType(pay, voucher);
  changePayType(pay, voucher);
  expect([payMap(pay), receivedMoney(pay)]).toEqual(['cash', 1004000]);
  changePayType(pay, voucher);
  enterChildMoney(pay, voucher, child[0]!, 4500);
  // The voucher brings 4500 and 1000000 is still due, so cash joins it instead of replacing it.
  changePayType(pay, cash);
  expect(pay.state.payMoney).toEqual({ voucher: 4500, cash: 1000000 });
});

// Measured against 1004000 due in cash: 2003900 gives 999900 of change and passes, 2004000 gives
// exactly 1000000 and is refused already.
test.each([
  ['99.99 yuan of change', 2003900, null],
  ['100 yuan of change', 2004000, '找零金额不能大于¥100'],
  ['too little, while more is still being typed', 10000, null],
])('%s', (_, received, refusal) => {
  pay.state.receivedMoney = received;
  expect(changeRefusal(pay)).toBe(refusal);
});

test('only cash gives change', () => {
  selectCombinationPay(pay);
  enterPayMoney(pay, 'unionpay', 1104500);
  expect(changeRefusal(pay)).toBe('仅允许现金支付找零');
  // Now 200000 is over but only 100000 of it came in cash; unionpay alone still exceeds what is
  // due.
  enterPayMoney(pay, 'cash', 100000);
  expect(changeRefusal(pay)).toBe('仅允许现金支付找零');
  // 1100000 in all leaves 95500 over, which the 100000 in cash covers.
  enterPayMoney(pay, 'unionpay', 1000000);
  expect(changeRefusal(pay)).toBeNull();
});

test('change goes to the member card: all of it, or what was typed, but never more', () => {
  pay.state.receivedMoney = 1504000;
  selectReturnMemberCard(pay);
  // With nothing typed for the card, the whole change goes there: 1504000 - 1004000.
  expect(moneyToCard(pay)).toBe(500000);
  pay.state.returnMemberMoney = 600000;
  expect(noMoreThanTheChange(pay)?.text).toBe('存入会员卡金额不能大于找零金额');
  pay.state.returnMemberMoney = 200000;
  expect(noMoreThanTheChange(pay)).toBeNull();
  // A part payment leaves nothing over.
  pay.state.receivedMoney = 500000;
  // The 200000 typed before still stands, but there is no change left to take it from.
  expect(noMoreThanTheChange(pay)?.text).toBe('存入会员卡金额不能大于找零金额');
});

test('back from several ways the shop’s own one is chosen, and what is closed here says why', () => {
  const { screen, payable, events } = pay;
  const fixed = noSelfPay('运费');
  const later = { ...screen, ways: { ...screen.ways, afterSeveral: 'unionpay', fixed } };
  pay = openPayDialog(later, payable, events)!;
  const chosen = [pay.state.paytype];
  // Each call without a second argument flips the mode: the first turn opens the combination,
  // where no single way is chosen, the second closes it.
  for (const turn of [1, 2]) {
    selectCombinationPay(pay);
    chosen[turn] = pay.state.paytype;
  }
  expect(chosen).toEqual(['cash', '', 'unionpay']);
  changePayType(pay, way('self_pay', ''));
  expect([pay.state.paytype, pay.state.paymentMessage]).toEqual([
    'unionpay',
    '运费，暂时不支持使用【线下自助付款】支付方式',
  ]);
  // The way to return to is offered but fixed, so none is chosen; the one for opening doesn't step
  // in.
  const closed = { ...later.ways, allowed: () => [...ways, way('self_pay', '')], afterSeveral: 'self_pay' };
  pay = openPayDialog({ ...later, ways: closed }, payable, events)!;
  for (const _ of [1, 2]) selectCombinationPay(pay);
  expect(pay.state.paytype).toBe('');
});

test('pay ways answer to their keys', () => {
  // Only the shop's shortcut is lowercased, so the key name must come in lower case. The whole
  // text is compared: "f2" doesn't find CTRL+F2.
  expect([wayOfKey(ways, 'f2')?.type, wayOfKey(ways, 'ctrl+f2')?.type, wayOfKey(ways, 'f9')]).toEqual([
    'unionpay',
    'alipay',
    undefined,
  ]);
});

test('two payments opened in one moment are two payments', () => {
  // The three open right after one another, so an id made from the clock alone could repeat.
  const ids = [1, 2, 3].map(() => openPayDialog(pay.screen, pay.payable, pay.events)?.state.requestId);
  expect(new Set(ids).size).toBe(3);
});
