/*
 * Runs codesRefusal with the shop set to 'strong'. Each case names the codes of the sale, the code
 * that is entered and a part of the expected refusal, or null where the goods may stay.
 */
import { afterEach, expect, test } from 'vitest';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { app } from '@/core/application';
import type { DepositDraft } from './sale-records';
import { codesRefusal } from './submit-deposit';

// The settings live in the shared app object, so 'strong' would otherwise reach later tests.
afterEach(() => {
  app.settingGroups = {};
});

const row = (securityCode: string): SecurityCodeRow =>
  ({ goodsId: 'g', goodsName: '奶粉', securityCode, specialBottomCode: 'SPECIAL' }) as SecurityCodeRow;

test.each([
  [
    'a special code of which the sale has no record',
    [],
    'SPECIAL',
    '特殊物流码剩余数量为0，小于本次寄存填写数量1',
  ],
  ['one that is on record', [row('SPECIAL')], 'SPECIAL', null],
  ['another code, where the sale has none on record', [], '880000000011', null],
  ['another code than those on record', [row('880000000012')], '880000000011', '和原单不一致'],
])('where the shop is strict, goods stay with the codes of their sale: %s', (_, sold, code, refusal) => {
  const item = { itemKey: 'refundNeedBottomCode', itemName: '', itemValue: 'strong' };
  app.settingGroups = { 'qom-pos.properties': { refundNeedBottomCode: item } };
  // Holds no more than codesRefusal reads, hence the cast.
  const draft = { lines: [{ goodsId: 'g', goodsSalesDetailSecurityList: sold }] } as unknown as DepositDraft;
  const told = codesRefusal(draft, 'g', [row(code)]);
  // A refusal for a strange code goes on with the goods' name and the code, so a part is compared.
  if (refusal) expect(told).toContain(refusal);
  else expect(told).toBeNull();
});
