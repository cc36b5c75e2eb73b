// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { nextTick } from 'vue';
import { app } from '@/core/application';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { offerOperations } from '@/core/screen/operations';
import { currentPayDialog } from '@/view/pay/open-pay-dialog';
import { settlePayment } from '@/view/pay/settle-payment';
import { choose } from '../cart/add-to-cart';
import { delTr, eidtTr } from '../cart/cart-editing';
import { openFollowedCart } from '../member/member-fixture';
import type { DepositDetail, Sale, SecurityCodeRow } from '../sale-state';
import { askForCodes, codeFault, putRows } from './sale-codes';
import { removeUnits } from './unit-removal';

const milk = '6999030100047';
const pump = '6999030300034';
const water = '6999010100012';
/**
 * The barcode and the code are the last two parts of the text on a label.
 */
const label = (barCode: string, code: string) => `https://maker.example/${barCode}/${code}`;

let shop: ReturnType<typeof openFollowedCart>;
let sale: Sale;
let takeBack: () => void;

beforeEach(() => {
  shop = openFollowedCart();
  sale = shop.sale;
  app.userToken = { settlementSales: true, delGoodsList: true };
  // Goods that join without all their codes ask for the dialog through this operation. Here it
  // only queues them in wantedCodes, where the tests can count them.
  takeBack = offerOperations({
    viewSecurityCode: (goodsId, at) => askForCodes(shop.cashier, goodsId!, at),
  });
});
afterEach(() => {
  takeBack();
  shop.close();
});

const goodsIdOf = (barCode: string) =>
  sale.salesGoodsList.find((line) => line.barCode === barCode)?.goodsId ?? '';
/**
 * Read afresh on each call, because putRows replaces the whole codes object and a list kept from
 * before would be out of date.
 */
const rowsOf = (barCode = milk): SecurityCodeRow[] =>
  sale.codes.salesGoodsDetailExtendListData[goodsIdOf(barCode)] ?? [];
const codes = (barCode = milk) => rowsOf(barCode).map(({ securityCode }) => securityCode);

/** As the dialog saves them: "number/code" for goods that need both. */
function enter(barCode: string, ...texts: string[]) {
  // Reversing the parts puts the code first: "SN1/88" gives the code 88 and the serial number SN1,
  // "a" gives only a code, and "/88" leaves the serial number empty. Rows without a text are
  // emptied.
  const rows = rowsOf(barCode).map((row, place) => {
    const [securityCode = '', seriesNumber = ''] = (texts[place] ?? '').split('/').toReversed();
    return { ...row, securityCode, seriesNumber };
  });
  putRows(sale, goodsIdOf(barCode), rows);
}

const lineOf = (place: number) => sale.salesGoodsList[place]!;
const deposit = (depositNumber: number) => {
  const { goodsId, barCode, goodsName, salesNumber } = lineOf(0);
  sale.handOver.depositList = [{ goodsId, barCode, goodsName, salesNumber, depositNumber } as DepositDetail];
};
/** The same goods at another price, on a line of its own. */
async function secondLine() {
  // The line already in the cart is made cheaper, not the new one, so the next scan at the usual
  // price no longer fits it.
  lineOf(0).dealPrice -= 10000;
  await shop.scan(milk);
}
/**
 * The rows are looked up before anything is removed, so the places refer to the cart as it stood
 * at the call.
 */
const remove = (...places: number[]) =>
  removeUnits(
    sale,
    places.map((place) => rowsOf()[place]!),
    () => {},
  );

/** The cart begins with three tins of milk, whose codes are a, none and c. */
test.each<[string, () => unknown, string[], number]>([
  ['one more', () => shop.scan(milk), ['a', '', 'c', ''], 2],
  ['one with its label', () => shop.scan(label(milk, '880000000001')), ['a', '', 'c', '880000000001'], 1],
  ['one less by key', () => eidtTr(sale, 'left'), ['a', 'c'], 0],
  ['a typed quantity', () => Object.assign(lineOf(0), { salesNumber: 1 }), ['a'], 0],
  ['the row that was named, with its unit', () => remove(0), ['', 'c'], 1],
  ['two of them', () => remove(0, 2), [''], 1],
  ['other goods', () => shop.scan(water), ['a', '', 'c'], 1],
  ['the same goods on another line', secondLine, ['a', '', 'c', ''], 2],
  [
    'one of the lines leaves',
    async () => {
      // The cart now holds 3 + 1 units. When the first line goes, one unit and one row remain, and
      // the filled row a is kept before the empty ones.
      await secondLine();
      choose(sale, lineOf(0));
      await delTr(sale);
    },
    ['a'],
    0,
  ],
  [
    'more rows than the chosen line has units',
    async () => {
      await secondLine();
      // Two rows are named but the chosen line has one unit, so that line goes whole and the other
      // drops from 3 units to 2. The rows that stay are c and the empty one.
      await remove(0, 1);
    },
    ['c', ''],
    1,
  ],
  ['a unit stays in the shop: the empty row needs nothing now', () => deposit(1), ['a', '', 'c'], 0],
  ['two units stay', () => deposit(2), ['a', '', 'c'], 0],
  ['the whole order stays', () => Object.assign(sale.handOver, { isDeposit: true }), ['a', '', 'c'], 0],
])('rows follow units: %s', async (_, change, expected, lacking) => {
  await shop.scan(`3*${milk}`);
  // The rows are made by code that reacts to the cart. Without this wait there would be no rows
  // yet, and enter would fill nothing.
  await nextTick();
  enter(milk, 'a', '', 'c');
  await nextTick();
  sale.codes.verifyBottonCodeFlag = false;
  await change();
  await nextTick();
  const lines = sale.salesGoodsList.filter((line) => line.barCode === milk);
  expect(codes()).toEqual(expected);
  // There are as many rows as units over all lines of the goods, also after a line was added or
  // deleted.
  expect(lines.map((line) => line.salesNumber).reduce((sum, units) => sum + units)).toBe(expected.length);
  // Whether codes are lacking is decided for the goods as a whole, so their lines carry the same
  // flag. With 3 units and 1 deposited, 2 codes are needed; a and c suffice.
  expect(new Set(lines.map((line) => line.securityItemFlag))).toEqual(new Set([lacking === 0]));
});

test('a changed code is looked at again before the payment', async () => {
  await shop.scan(milk);
  await nextTick();
  // Lowered by hand, so that a raised flag below can only come from the entered code.
  sale.codes.verifyBottonCodeFlag = false;
  enter(milk, 'a');
  expect(sale.codes.verifyBottonCodeFlag).toBe(true);
});

test('a promoted line keeps its unit and its row until its promotion has gone', async () => {
  await shop.scan(`3*${milk}`);
  await nextTick();
  enter(milk, 'a', 'b', 'c');
  lineOf(0).inPromotion = true;
  // Cancelling keeps the promotion and confirming ends it, yet neither answer removes the unit:
  // that takes another call, made after the loop.
  for (const [answer, isPromoted] of [
    ['cancel', true],
    ['confirm', undefined],
  ] as const) {
    // Not awaited yet, since the removal finishes only after its question has been answered below.
    const removal = remove(1);
    await vi.waitFor(() => expect(messageBoxes).toHaveLength(1));
    answerBox(messageBoxes[0]!.id, answer);
    expect([await removal, codes(), lineOf(0).salesNumber]).toEqual([false, ['a', 'b', 'c'], 3]);
    expect(lineOf(0).inPromotion).toBe(isPromoted);
  }
  // With the promotion gone no question comes, and the row b leaves together with one unit.
  expect([await remove(1), codes(), lineOf(0).salesNumber]).toEqual([true, ['a', 'c'], 2]);
});

test.each([
  ['by its barcode', milk, 1],
  ['by a label that holds all', label(milk, '880000000001'), 0],
  ['by a label that lacks the serial number', label(pump, '880000000001'), 1],
])('goods whose unit lacks a code open the dialog: %s', async (_, code, dialogs) => {
  await shop.scan(code);
  expect(shop.cashier.screen.wantedCodes).toHaveLength(dialogs);
  // A scanned code goes into a row of the goods and doesn't stay on the cart line.
  expect(lineOf(0).securityCode).toBeFalsy();
});

const [one, two, three] = ['880000000001', '880000000002', '880000000003'];

/** Two tins of milk and a pump, up to the pay dialog. */
test.each<[string, string[], string, string, string[] | null]>([
  ['all there', [one!, two!], `SN1/${three}`, '', null],
  ['one is missing', [one!, ''], `SN1/${three}`, '存在商品序列号防伪码填写不完整', [milk]],
  ['the serial number is missing', [one!, two!], `/${three}`, '存在商品序列号防伪码填写不完整', [pump]],
  [
    'one stands on two goods',
    [one!, two!],
    `SN1/${two}`,
    `商品[暖阳贝贝电动吸奶器]存在识别序列号或防伪码[${two}]填写重复`,
    [pump, 'securityCode0'],
  ],
  [
    'the store refuses one',
    [one!, '880000000091'],
    `SN1/${three}`,
    '防伪码不存在，请核对商品真伪：880000000091',
    [milk, 'securityCode1'],
  ],
])(
  'the payment wants every code, and opens the dialog where one is wrong: %s',
  async (_, ofMilk, ofPump, text, at) => {
    await shop.scan(`2*${milk}`, pump);
    await nextTick();
    enter(milk, ...ofMilk);
    enter(pump, ofPump);
    await nextTick();
    // Scanning has already queued the goods that lacked codes. Emptying the queue makes its first
    // entry the one that settling asks for.
    shop.cashier.screen.wantedCodes = [];
    shop.settle();
    expect(shop.told().map((told) => told.replace('操作提示', ''))).toEqual(text ? [text] : []);
    expect(currentPayDialog() === null).toBe(text !== '');
    const [wanted] = shop.cashier.screen.wantedCodes;
    // A wrong code is located by field and row, as in securityCode0. A missing one names only the
    // goods, so the place is undefined and filtered out below.
    const place = wanted?.at && `${wanted.at.field}${wanted.at.place}`;
    expect(wanted ? [wanted.goodsId, place].filter(Boolean) : null).toEqual(
      at && [goodsIdOf(at[0]!), ...at.slice(1)],
    );
  },
);

test('a code that is gone when the money is there is told in few words', async () => {
  await shop.scan(pump, milk);
  await nextTick();
  // Both goods lack something here, but only the first fault is told: the pump's missing serial
  // number. Once that is filled in, the milk's missing code comes up.
  enter(pump, `/${three}`);
  expect(codeFault(sale)).toBe('商品[暖阳贝贝电动吸奶器]存在序列号和防伪码填写不完整');
  enter(pump, `SN1/${three}`);
  expect(codeFault(sale)).toBe('商品[暖阳贝贝婴儿奶粉3段800g]存在识别序列号或防伪码填写不完整');
});

test.each(['unreachable', 'nothing'] as const)(
  'codes nobody has looked at open no payment: %s',
  async (fault) => {
    // The label fills the only code needed, so nothing but the two failing checks can hold the
    // payment back.
    await shop.scan(label(milk, one!));
    await nextTick();
    shop.faults.checkSalesRepeatBottomCode = shop.faults.checkSalesValidBottomCode = fault;
    shop.settle();
    expect([shop.told(), currentPayDialog()]).toEqual([['操作提示商品编码没有核对成功，请稍后再试'], null]);
    Object.assign(shop.faults, {
      checkSalesRepeatBottomCode: undefined,
      checkSalesValidBottomCode: undefined,
    });
    messageBoxes.length = 0;
    // The same sale goes through once the checks answer, so a failed check leaves nothing behind
    // that blocks it.
    shop.settle();
    expect(currentPayDialog()).not.toBeNull();
  },
);

test('each unit that was handed over has a code of its own in the store’s records', async () => {
  await shop.scan(`2*${milk}`);
  await nextTick();
  enter(milk, one!, two!);
  await nextTick();
  shop.settle();
  const pay = currentPayDialog()!;
  pay.state.receivedMoney = 4360000;
  await settlePayment(pay);
  expect(shop.stored()).toHaveLength(1);
  // Sorted by code, so the comparison doesn't depend on the order in which the units were stored.
  expect(shop.read((db) => db.prepare('select code from soldCode order by code').pluck().all())).toEqual([
    one,
    two,
  ]);
});
