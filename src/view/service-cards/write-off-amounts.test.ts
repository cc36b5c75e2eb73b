/*
 * Runs one table of cases through the figures of a write-off, each case once as a use and once as
 * a use taken back. A case becomes a `WriteOff`, gets the proposed quantity, then what the cashier
 * enters over it, and is checked by `writeOffRefusal`. Either the refusal comes out, or three
 * figures: what is taken, what stays on the card and what the customer has to add. No store or
 * screen takes part, so the cases share no state and may run in any order.
 */
import { expect, test } from 'vitest';
import type { MovedBoxGoods, ServiceCard, ServicePreserve } from '@/backend/contract/service-cards';
import { yuan } from '@/services/money';
import {
  balanceAfter,
  isMoneyCard,
  missingMoney,
  moneyForUses,
  oneUse,
  proposed,
  type WriteOff,
} from './write-off-amounts';
import { type WriteOffRules, writeOffRefusal } from './write-off-checks';

/**
 * For a money card (`M`) the balance is in units of `yuan`; for a card of times (`T`) it is a
 * plain count, which `balanceOf` multiplies by `oneUse`.
 */
const card = (cardPayType: string, totalAmountBalance: number) => ({ cardPayType, totalAmountBalance });

/** The goods of a box: each use takes two of those that belong to it. */
const boxWith = (totalBalance: number) => ({
  requireList: [{ onceAmount: 2, totalAmount: 6, totalBalance } as MovedBoxGoods],
  optionList: [],
  multipleList: [],
  groupMap: {},
});

interface Case {
  card: { cardPayType: string; totalAmountBalance: number };
  /** Yuan that one use of a money card costs. */
  price?: number;
  /**
   * In the units of the card's balance: 45 × `yuan` on a money card, but a plain 2 on a card of
   * times.
   */
  held?: number;
  /** What the cashier enters over what is proposed. */
  uses?: number;
  /**
   * Units of the goods left in the box. At two a use, 4 are enough for two uses and 2 are not.
   */
  box?: number;
  rules?: Partial<WriteOffRules>;
  /** What is taken, what stays and what she has to add, in yuan or uses; or why not. */
  use: number[] | string;
  /** The same when it is taken back. */
  back: number[] | string;
}

const noMoreThanToday = '撤销金额/次数不能大于当前门店当天的消费额';

// Rounding goes two ways. For 1.5 uses at 33.33 the cost is 49.995: taken back it is rounded up to
// 50, taken it is cut to the 40 on the card, and the missing part is rounded down, 49.99 − 40 =
// 9.99. Three uses are refused, since 40 / 33.33 rounds up to 2.
test.each<[string, Case]>([
  ['money for one use', { card: card('M', 480 * yuan), price: 45, use: [45, 435, 0], back: [45, 525, 0] }],
  [
    'half a use costs a part of a fen more',
    { card: card('M', 10 * yuan), price: 3.35, uses: 0.5, use: [1.68, 8.32, 0], back: [1.68, 11.68, 0] },
  ],
  [
    'more than is left is cut only when it is taken',
    { card: card('M', 40 * yuan), price: 33.33, uses: 1.5, use: [40, 0, 9.99], back: [50, 90, 0] },
  ],
  [
    'she isn’t asked for a part of a fen',
    { card: card('M', 25 * yuan), price: 16.67, uses: 1.5, use: [25, 0, 0], back: [25.01, 50.01, 0] },
  ],
  [
    'uses that the money doesn’t reach for',
    {
      card: card('M', 40 * yuan),
      price: 33.33,
      uses: 3,
      use: '可用余额不足，最多只能核销2次',
      back: [99.99, 139.99, 0],
    },
  ],
  [
    'money that is held for a reservation',
    { card: card('M', 480 * yuan), price: 25, held: 45 * yuan, use: [45, 435, 0], back: [45, 525, 0] },
  ],
  ['one of several times', { card: card('T', 7), use: [1, 6, 0], back: [1, 8, 0] }],
  ['times that are held', { card: card('T', 7), held: 2, use: [2, 5, 0], back: [2, 9, 0] }],
  ['half a time', { card: card('T', 7), uses: 1.5, use: [1.5, 5.5, 0], back: [1.5, 8.5, 0] }],
  [
    'half a time where only whole ones count',
    {
      card: card('T', 7),
      uses: 1.5,
      rules: { halves: false },
      use: '请输入数量/金额',
      back: '请输入数量/金额',
    },
  ],
  ['a third of a time', { card: card('T', 7), uses: 0.3, use: '请输入数量/金额', back: '请输入数量/金额' }],
  ['nothing', { card: card('T', 7), uses: 0, use: '请输入数量/金额', back: '请输入数量/金额' }],
  [
    'more than was used today',
    { card: card('T', 7), uses: 2, rules: { usedToday: 1 }, use: [2, 5, 0], back: noMoreThanToday },
  ],
  ['a box', { card: card('T', 3), box: 4, uses: 2, use: [2, 1, 0], back: [2, 5, 0] }],
  [
    'a box without enough goods',
    { card: card('T', 3), box: 2, uses: 2, use: '当前套盒剩余商品不足', back: [2, 5, 0] },
  ],
  [
    'half a box',
    {
      card: card('T', 3),
      box: 4,
      uses: 0.5,
      use: '核销/撤销次数请输入正整数',
      back: '核销/撤销次数请输入正整数',
    },
  ],
  ['a card that counts days', { card: card('Y', 0), use: [0, 0, 0], back: [0, 0, 0] }],
])('%s', (_, { price, held, uses, box, rules, use, back, ...of }) => {
  function figures(revokes: boolean) {
    // A technician is set in each case, so that his absence can't be the refusal that comes out.
    const begun = {
      card: of.card as ServiceCard,
      reservation: held ? ({ serviceCardDefId: 'c', holdingAmount: held } as ServicePreserve) : null,
      revokes,
      subType: price ? { id: 'wash', serviceTypeName: '', onceAmount: Math.round(price * yuan) } : null,
      technician: { id: 't', no: '', name: '' },
      box: box === undefined ? null : boxWith(box),
    } as unknown as WriteOff;
    const writeOff: WriteOff = { ...begun, ...proposed(begun) };
    // Compared with undefined, so that 0 counts as entered. A money card gets its quantity from
    // the price, which also cuts it to the balance when it is taken.
    if (uses !== undefined)
      Object.assign(
        writeOff,
        isMoneyCard(writeOff)
          ? { uses, quantity: moneyForUses(writeOff, uses) }
          : { quantity: uses * oneUse },
      );
    const refusal = writeOffRefusal(writeOff, { halves: true, fixedPrice: true, usedToday: null, ...rules });
    // Dividing by `yuan` suits both kinds of card, because one use is the same number of units as
    // one yuan.
    return (
      refusal ?? [writeOff.quantity, balanceAfter(writeOff), missingMoney(writeOff)].map((sum) => sum / yuan)
    );
  }
  expect([figures(false), figures(true)]).toEqual([use, back]);
});
