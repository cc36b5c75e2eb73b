/*
 * Runs vouchers through the functions that split their goods into taken and left units, and checks
 * that the record for the store carries the same figures. In the table test, each row builds a new
 * voucher, applies its choices in order, compares the units and the last refusal, and then resets
 * the choices. The second test follows entered codes on a single voucher while the number of units
 * falls, rises and is partly left. Its steps build on each other, so their order matters.
 */
import { expect, test } from 'vitest';
import type { GroupVoucherItem, VoucherChoice } from '@/backend/contract/third-platform-group-utils';
import type { VoucherItem } from '@/services/coupons/platform-vouchers';
import {
  choose,
  chooseAnew,
  type DepositType,
  type GoodsVoucher,
  goodsOf,
  keepCodes,
  leftUnits,
  openChoices,
  sentGoods,
  shownCodes,
  takenUnits,
  units,
} from './redeemed-goods';

/**
 * The mark '2', together with the voucher's securityCodeFlag, makes needsCodes true. Without both,
 * the sent code list would be empty.
 */
const choice = (goodsName: string, number = 1): VoucherChoice => ({
  id: goodsName,
  goodsName,
  goodsBarCode: goodsName,
  number,
  isNeedInputSerialNumber: '2',
});

/**
 * A group without optionalNumber leaves nothing to choose: flag '0' gives its goods once, flag '1'
 * not at all. The number 3 in "set" must have no effect, as only 'G' multiplies by it: 3 vouchers
 * of 2 A give 6, not 18.
 */
const kinds: Record<string, Partial<GroupVoucherItem>> = {
  one: { entitySubType: 'G', number: 3, detail: { id: 'A', name: 'A', goodsCount: 1 } },
  set: {
    entitySubType: 'GP',
    number: 3,
    subDetailList: [
      { id: 'A', name: 'A', goodsCount: 2 },
      { id: 'B', name: 'B', goodsCount: 1 },
    ],
  },
  once: {
    entitySubType: 'GC',
    subDetailList: [
      {
        name: '任选',
        optionalNumber: 2,
        singleRepeatFlag: '0',
        optionalDetailList: [choice('A', 2), choice('B')],
      },
      { name: '赠品', singleRepeatFlag: '0', optionalDetailList: [choice('C')] },
    ],
  },
  often: {
    entitySubType: 'GC',
    subDetailList: [
      {
        name: '任选',
        optionalNumber: 2,
        singleRepeatFlag: '1',
        optionalDetailList: [choice('A'), choice('B')],
      },
      { name: '任选', singleRepeatFlag: '1', optionalDetailList: [choice('C')] },
    ],
  },
};

function voucherFor(kind: string, verifyCount: number, depositType: DepositType = ''): GoodsVoucher {
  const whole = { entityType: 'G', securityCodeFlag: true, certificates: [], verifyToken: '', orderId: '' };
  const item = { ...whole, extProdDefId: '', canVerifyCount: 9, verifyCount, ...kinds[kind] } as VoucherItem;
  // The goods must come from this same item, because groups are matched by reference. Both groups
  // of "often" have the same name, so a name couldn't tell them apart.
  return { item, goods: goodsOf(item), depositType };
}

/** What is chosen in turn, with the refusal of the last choice. */
test.each<
  [string, string, number, DepositType, [place: number, times: number][], string | null, [number, number][]]
>([
  ['one goods takes its factor', 'one', 2, '', [], null, [[6, 0]]],
  ['all of it may stay', 'one', 2, '1', [], null, [[0, 6]]],
  [
    'a set has no factor',
    'set',
    3,
    '',
    [],
    null,
    [
      [6, 0],
      [3, 0],
    ],
  ],
  [
    'nothing is chosen at first, a gift comes along',
    'once',
    1,
    '',
    [],
    null,
    [
      [0, 0],
      [0, 0],
      [1, 0],
    ],
  ],
  [
    'each choice has its units',
    'once',
    2,
    '',
    [
      [0, 1],
      [1, 1],
    ],
    null,
    [
      [4, 0],
      [2, 0],
      [2, 0],
    ],
  ],
  [
    'nothing twice where once is allowed',
    'once',
    1,
    '',
    [[0, 2]],
    'A，只能兑换1次',
    [
      [0, 0],
      [0, 0],
      [1, 0],
    ],
  ],
  [
    'no choice beyond the last',
    'often',
    1,
    '',
    [
      [0, 2],
      [1, 1],
    ],
    '剩余可兑换数量：0',
    [
      [2, 0],
      [0, 0],
      [0, 0],
    ],
  ],
  [
    'a typed number says how many are open',
    'often',
    1,
    '',
    [[0, 3]],
    '剩余可兑换数量：2',
    [
      [0, 0],
      [0, 0],
      [0, 0],
    ],
  ],
  [
    'another choice takes its place',
    'often',
    1,
    '1',
    [
      [0, 2],
      [0, 1],
      [1, 1],
    ],
    null,
    [
      [0, 1],
      [0, 1],
      [0, 0],
    ],
  ],
])('%s', (_, kind, vouchers, depositType, choices, refusal, expected) => {
  const voucher = voucherFor(kind, vouchers, depositType);
  const { goods, item } = voucher;
  // Every choice works on what the earlier ones left. After A twice, B finds 2 - 2 = 0 open and is
  // refused; A itself may still go down to once, since its own 2 count as open again.
  const refusals = choices.map(([place, times]) => choose(goods, goods[place]!, times));
  expect(refusals.at(-1) ?? null).toBe(refusal);
  expect(goods.map((each) => [takenUnits(voucher, each), leftUnits(voucher, each)])).toEqual(expected);

  // The store gets the same figures, in groups or lines.
  const { groupDefList, detailList } = sentGoods(voucher);
  // Flattening the groups gives the order of goodsOf, so the rows can be compared by position.
  const sent = detailList ?? groupDefList!.flatMap(({ optionalDetailList = [] }) => optionalDetailList);
  expect(sent.map(({ verifyNumber, depositNumber }) => [verifyNumber, depositNumber])).toEqual(expected);
  expect(sent.map(({ totalVerifyNumber }) => totalVerifyNumber)).toEqual(
    goods.map((each) => units(item, each)),
  );

  chooseAnew(goods);
  const [group] = item.subDetailList ?? [];
  // Both choices are open again, even where the row had used them up.
  if (group?.optionalNumber) expect(openChoices(goods, group)).toBe(2);
});

test('codes out of sight stay until their units come back, and aren’t sent', () => {
  const voucher = voucherFor('often', 1);
  const [goods] = voucher.goods;
  const codesSent = () =>
    sentGoods(voucher).groupDefList![0]!.optionalDetailList![0]!.goodsSalesDetailSecurityList!.map(
      ({ securityCode }) => securityCode,
    );
  const row = (securityCode: string) => ({ goodsId: 'A', securityCode });
  choose(voucher.goods, goods!, 2);
  keepCodes(voucher, goods!, [row('1'), row('2')]);
  choose(voucher.goods, goods!, 1);
  expect(codesSent()).toEqual(['1']);
  // Only row 1 is in sight with one unit, so 3 replaces it and 2 stays behind.
  keepCodes(voucher, goods!, [row('3')]);
  choose(voucher.goods, goods!, 2);
  expect(codesSent()).toEqual(['3', '2']);

  // Where some stay, a code too many is seen: the cashier takes out the one of the piece that stays.
  Object.assign(voucher, { depositType: '2' });
  goods!.left = 1;
  // Of 2 units 1 stays, so 1 is taken. Row 3 is shown for that unit, and row 2 because its code is
  // filled in.
  expect([takenUnits(voucher, goods!), shownCodes(voucher, goods!).length]).toEqual([1, 2]);
});
