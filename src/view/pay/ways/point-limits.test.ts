/*
 * Runs `amountRefusal` over a table in which a case changes a few limits of a base that allows the
 * whole 100 yuan, and compares the exact text, or null. The checks go in order: due, order, goods,
 * then what remains. So a case must pass the earlier limits to reach its own, and an amount equal
 * to a limit passes.
 */
import { expect, test } from 'vitest';
import { amountRefusal, type PointLimits } from './point-limits';

const yuan = (amount: number) => Math.round(amount * 10000);

/** 100 yuan of goods; nothing limits points but the amount due. */
const free: PointLimits = {
  due: yuan(100),
  dueName: '应收金额',
  total: yuan(100),
  freight: 0,
  order: yuan(100),
  goods: 0,
  names: [],
  remain: yuan(100),
};
const half = { ratio: 0.5, order: yuan(50) };
const withFreight = { due: yuan(108), freight: yuan(8) };
/**
 * Half of 25 yuan is 12.5: the 20 yuan tried below fit the order's 100 but not this.
 */
const someGoods = { goodsRatio: 0.5, goods: yuan(12.5), remain: yuan(25), names: ['苹果', '香蕉'] };

test.each<[string, Partial<PointLimits>, number, string | null]>([
  ['all that is due', {}, 100, null],
  ['more than that', {}, 100.01, '抵扣金额不能大于应收金额，请重新输入积分'],
  ['half of the order', half, 50, null],
  ['more than half', half, 60, '抵扣金额不能大于应收金额*0.5：50元，请重新输入积分'],
  [
    'more than half, with freight',
    { ...half, ...withFreight },
    60,
    '本单实际最多可抵扣金额为58元,请重新输入积分。\n1、允许抵扣运费金额为8元；\n2、订单商品金额合计100元，可抵扣比例上限为0.5，订单商品最多只能抵扣50元',
  ],
  [
    'more than half of the goods that may be paid so',
    someGoods,
    20,
    '允许积分抵现的商品金额合计25元，可抵扣比例上限为0.5，最多只能抵扣12.5元，请重新输入积分。\n允许积分抵现的商品如下:苹果、香蕉。',
  ],
  [
    'more than other ways leave',
    { remain: yuan(10) },
    11,
    '抵扣金额不能大于当前最大可抵金额，请重新输入积分',
  ],
])('%s', (_, limits, money, refusal) => {
  expect(amountRefusal(yuan(money), { ...free, ...limits })).toBe(refusal);
});
