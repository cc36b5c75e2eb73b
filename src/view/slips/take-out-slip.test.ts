/*
 * Runs a paid delivery and a cancelled one through the real takeout template and compares four
 * printed amounts. Each bill becomes a slip, whose data is turned into template variables, and the
 * filled template is searched for the freight and the footer's sums. So the slip's figures and the
 * template's signs are tested together.
 */
import { expect, test } from 'vitest';
import { SLIP_TEMPLATES } from '@/backend/store/example-shop/slip-templates';
import { tplOption } from '@/printing/content/print-variables';
import { varTpl } from '@/printing/content/receipt-template';
import { readSlipSettings } from '@/printing/content/slip-settings';
import { noLookups, useParameters, user } from '@/printing/testing/slip-shop';
import type { Slip } from './slip';
import {
  cancelledTakeOutSlip,
  freightForFree,
  type PaidFreight,
  type TakeOut,
  takeOutSlip,
} from './take-out-slip';

/** Apples for 10 yuan of freight, of which a coupon takes 2. */
const bill = (paid: Partial<PaidFreight>): TakeOut => ({
  salesNo: 'T1',
  date: '2026-01-01 10:00:00',
  member: null,
  goods: [{ goodsName: '苹果', goodsCode: '11', salesNumber: 2 }],
  note: { receivePersonName: '林芳' },
  freight: 100000,
  freightDiscount: 20000,
  paid: { ...freightForFree, ...paid },
});

/**
 * Gives freight, due, received and change, in this order. A footer entry that is missing becomes
 * the text 'undefined', so the comparison fails instead of the lookup throwing.
 */
function onPaper({ data, tplType }: Slip): string[] {
  useParameters({});
  const surroundings = { user, settings: readSlipSettings(), lookups: noLookups, now: '' };
  const variables = tplOption(data, tplType, surroundings);
  const { body = [], footer = [] } = varTpl(JSON.stringify(SLIP_TEMPLATES.takeout), variables, true);
  const freight = /运费 +(\S+)/.exec(String(body[0]?.name))?.[1] ?? '';
  return [
    freight,
    ...['应收', '实收', '找零'].map((text) => String(footer.find(({ as }) => as === text)?.name)),
  ];
}

test('what was paid for a delivery reads below 0 once it was given up', () => {
  const paid = bill({ total: 80000, received: 100000, change: 20000, ways: { cash: 100000 } });
  expect(onPaper(takeOutSlip(paid))).toEqual(['10.00', '8.00', '10.00', '2.00']);
  const back = bill({ total: 80000, received: 80000, ways: { cash: 80000 } });
  // The bill's amounts are positive here too: 80000 reads as -8.00, while a change of 0 has to
  // stay 0.00 without a sign.
  expect(onPaper(cancelledTakeOutSlip(back))).toEqual(['-10.00', '-8.00', '-8.00', '0.00']);
});
