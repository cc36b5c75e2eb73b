/*
 * Scans packages into an open checkout and checks that a package joins whole or leaves the sale
 * untouched. Each test starts with a new till, view and member; the scan then runs through
 * addGoodsPackage, which looks up the goods, asks about chosen promotions, adds the lines and
 * works out the coupons. Failures come from the fixture's faults or from failAt, and the sale is
 * compared as JSON, so a change in any field that JSON carries shows.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { reactive } from 'vue';
import { bridge, useBridge } from '@/core/calls/bridge';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { queryMsMemberById, setMsMember } from '@/services/people/current-member';
import { type Cashier, newView } from '../cashier';
import { openCheckout } from '../checkout/checkout-fixture';
import { recalledSale } from '../held-sales/held-sale';
import { promotionRelations } from '../sale-state';
import { goodsPackageSendTicketListFun } from './package-gifts';
import { addGoodsPackage } from './packages';

let till: ReturnType<typeof openCheckout>;
let cashier: Cashier;

beforeEach(() => {
  till = openCheckout();
  cashier = { sale: till.sale, screen: reactive(newView()), focusCode: () => {} };
  // Without a member goodsPackageSendTicketListFun stops after emptying the gifts, and no scan
  // would earn coupons.
  setMsMember(queryMsMemberById('m80000001')!);
});
afterEach(() => till.close());

const scan = (code: string) => addGoodsPackage(cashier, code);
const cart = () =>
  till.sale.salesGoodsList.map(({ goodsName, salesNumber }) => `${goodsName} ${salesNumber}`);
const gifts = () =>
  Object.entries(till.sale.packageGifts.combinationTicketPackageMap).map(
    ([name, { sendedNum }]) => `${name} ${sendedNum}`,
  );
const boxes = () => messageBoxes.map(({ title, text }) => [title, text].filter(Boolean).join('|'));

/** The store falls silent once, at this call of the method. */
function failAt(method: string, call: number): void {
  // Counting starts here, so scans made before failAt don't use up the call number. Calls after
  // the failing one reach the store again.
  const store = bridge();
  let calls = 0;
  useBridge({
    ...store,
    callSync(className, name, args) {
      if (name === method) calls += 1;
      if (name === method && calls === call) throw new Error('silent');
      return store.callSync(className, name, args);
    },
  });
}

const travelSet = ['[宝宝出行套装]-暖阳贝贝纸尿裤M码44片 1', '[宝宝出行套装]-暖阳贝贝婴儿柔湿巾80抽 2'];

test('a package joins with all its goods, and earns its member coupons for each time that it is there', async () => {
  await scan('PAK0001');
  expect([cart(), gifts()]).toEqual([travelSet, ['母婴满100减10元券 2']]);
  await scan('PAK0002');
  await scan('PAK0001');
  // PAK0001 brings two lines and PAK0002 three. The second PAK0001 adds no line, yet its coupons
  // go from 2 to 4.
  expect([cart().length, gifts()]).toEqual([5, ['母婴满100减10元券 4']]);
  expect(boxes()).toEqual([]);

  till.faults.goodsPackageSendTicket = 'noLists';
  // The gifts are emptied before the packages are asked about, so these four are earned anew, not
  // left over.
  goodsPackageSendTicketListFun(till.sale);
  expect([cart().length, gifts()]).toEqual([5, ['母婴满100减10元券 4']]);

  setMsMember(null);
  goodsPackageSendTicketListFun(till.sale);
  expect([cart().length, gifts(), promotionRelations(till.sale)]).toEqual([5, [], []]);
});

// The faults numbered 2 strike when the first goods has already got through, so a half-joined
// package would show.
test.each<[string, string, () => void, string]>([
  ['one of its goods is out of stock', 'PAK0003', () => {}, '小象果园芒果干100g'],
  ['nobody knows it', 'PAK0009', () => {}, '您查找的包商品不存在或当前状态不可销售'],
  [
    'nobody says what it holds',
    'PAK0001',
    () => failAt('queryGoodPackageInfo', 1),
    '门店系统没有回应：PAK0001',
  ],
  [
    'its second goods aren’t found',
    'PAK0001',
    () => failAt('queryGoodsByCondition', 2),
    '门店系统没有回应：PAK0001',
  ],
  [
    'nobody prices its second goods',
    'PAK0001',
    () => failAt('autoGetPromotionPrice', 2),
    '门店系统没有回应：PAK0001',
  ],
])('the sale stays as it was when %s, and the next scan works', async (_, code, fault, told) => {
  await scan('PAK0001');
  // The notice about the refused code is on the screen, not in the sale, so it doesn't disturb
  // this comparison.
  const before = JSON.stringify(till.sale);
  fault();
  await scan(code);
  expect(JSON.stringify(till.sale)).toBe(before);
  expect(boxes()).toEqual([expect.stringContaining(told)]);
  await scan('PAK0001');
  expect(gifts()).toEqual(['母婴满100减10元券 4']);
});

test('chosen promotions are let go after one question, and are back when the package stays out', async () => {
  await scan('PAK0001');
  const promoted = { inPromotion: true, inPromotionId: 'p1' };
  Object.assign(till.sale.salesGoodsList[0]!, promoted);
  till.sale.promotions.gpRelations = [{ promotionId: 'p1' }];
  const before = JSON.stringify(till.sale);
  const answered = async (code: string, answer: 'confirm' | 'cancel') => {
    // The scan can't be awaited yet: it goes on only once its question is answered.
    const end = scan(code);
    await vi.waitFor(() => expect(boxes()).toEqual(['操作提示|输入包商品，将导致所有已选优惠促销取消']));
    const [question] = messageBoxes;
    answerBox(question!.id, answer);
    await end;
  };
  // Cancelling ends the scan before anything is released or added.
  await answered('PAK0002', 'cancel');
  expect([JSON.stringify(till.sale), boxes()]).toEqual([before, []]);

  // The question comes only after all goods are found, so PAK0003 fails while joining, with the
  // promotions already let go. They return because the copy of the sale was taken before the
  // release.
  await answered('PAK0003', 'confirm');
  expect([JSON.stringify(till.sale), boxes().length]).toEqual([before, 1]);
  // The refusal box must go, as the next wait expects the question to be the only box.
  messageBoxes.length = 0;

  await answered('PAK0002', 'confirm');
  expect([cart().length, till.sale.promotions.gpRelations, gifts()]).toEqual([
    5,
    null,
    ['母婴满100减10元券 2'],
  ]);
});

test('a package stays when nobody says what it earns, and so do the coupons of others', async () => {
  await scan('PAK0001');
  // The store is asked once for each package in the cart, so the first answer has already changed
  // the gifts when the second fails. addGifts then puts back the two coupons earned before.
  failAt('goodsPackageSendTicket', 2);
  await scan('PAK0002');
  expect([cart().length, gifts()]).toEqual([5, ['母婴满100减10元券 2']]);
  expect(boxes()).toEqual(['操作提示|门店系统没有回应：未能核对包商品赠券']);
});

test('a held sale comes back with its gifts, each told to the store once', async () => {
  await scan('PAK0001');
  const relations = promotionRelations(till.sale);
  const { combinationPackageRelations, combinationTicketPackageMap } = till.sale.packageGifts;
  // The gift relations are handed over twice, in combinationPackageRelations and among
  // gpRelations; p1 stands only in the latter. Each must come out once.
  const back = recalledSale(
    'h1',
    {
      goodssales: {} as never,
      goodssalesDetail: till.sale.salesGoodsList,
      combinationPackageRelations,
      combinationTicketPackageMap,
      gpRelations: [{ promotionId: 'p1' }, ...relations],
    },
    null,
  );
  Object.assign(till.sale, back);
  expect(promotionRelations(till.sale)).toEqual([{ promotionId: 'p1' }, ...relations]);
});
