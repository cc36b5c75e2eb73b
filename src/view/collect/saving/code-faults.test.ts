/*
 * Runs codeFault on sales with a single goods line and checks the exact text the cashier would
 * read, or null. Each case gives the line's code flag, its rows of codes and, for a part deposit,
 * how many pieces stay behind. The helper builds a fresh application and sale each time, so no
 * setting or row carries over between cases.
 */
import { expect, test } from 'vitest';
import { app, newApplication } from '@/core/application';
import { newCodes, newHandOver, newSale, type SecurityCodeRow } from '../sale-state';
import { codeFault } from './code-faults';

const whole = { seriesNumber: 's', securityCode: 'c' };
const half = { securityCode: 'c' };
const none = {};

const faultOf = (securityCodeFlag: string, rows: object[], depositNumber = 0) => {
  const on = { itemKey: '', itemName: '', itemValue: 'true' };
  Object.assign(app, newApplication(), {
    settingGroups: { 'qom-pos.properties': { isSecurityCodeFlag: on } },
  });
  // One row stands for one piece sold: three rows with a depositNumber of 2 leave 1 piece to hand
  // over.
  const goods = { goodsId: 'g', barCode: '1', goodsName: '奶粉', salesNumber: rows.length };
  return codeFault({
    ...newSale(),
    salesGoodsList: [{ ...goods, securityCodeFlag }] as never,
    codes: { ...newCodes(), salesGoodsDetailExtendListData: { g: rows as SecurityCodeRow[] } },
    handOver: { ...newHandOver(), depositList: depositNumber > 0 ? [{ ...goods, depositNumber }] : [] },
  });
};

// The faults are worked out while this table is built, before any test runs.
test.each<[string, string | null, string | null]>([
  ['both codes on each piece', faultOf('1', [whole, whole]), null],
  ['one of two missing', faultOf('1', [whole, half]), '商品[奶粉]存在序列号和防伪码填写不完整'],
  ['a kind that needs the code alone', faultOf('2', [half, half]), null],
  ['its code missing', faultOf('2', [half, none]), '商品[奶粉]存在识别序列号或防伪码填写不完整'],
  ['only what is handed over needs codes', faultOf('1', [whole, whole, whole, none, none], 2), null],
  [
    'more codes than pieces handed over',
    faultOf('1', [whole, whole, none], 2),
    '商品[奶粉]序列号和防伪码填写完整数量为2，大于本次提货数量1，请重新填写',
  ],
  [
    'too few',
    faultOf('2', [half, none, none], 1),
    '商品[奶粉]识别序列号或防伪码填写数量为1，小于本次提货数量2，请重新填写',
  ],
  [
    'half a row too many',
    faultOf('1', [whole, half, none], 2),
    '商品[奶粉]序列号和防伪码填写数量为2，大于本次提货数量1，请重新填写',
  ],
])('%s', (_, fault, expected) => {
  expect(fault).toBe(expected);
});
