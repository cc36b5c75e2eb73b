/*
 * Runs `tplOption` on small slips and compares single variables of the result with the text
 * expected on paper. The tests go through the helper `variables`, which sets the shop's
 * parameters, reads the settings from them and fills in a user, a pay way and a fixed time.
 * Lookups answer as `noLookups` does unless a test replaces them, so each test states just the
 * answers it relies on. Money in the data counts 10000 to the yuan.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Member } from '@/backend/contract/member';
import { noLookups, useParameters, user } from '../testing/slip-shop';
import type { PrintData } from './print-data';
import { tplOption } from './print-variables';
import type { SlipType } from './slip-kinds';
import type { SlipLookups } from './slip-lookups';
import { readSlipSettings } from './slip-settings';

/**
 * `pos` and `print` are the two groups of shop parameters; `lookups` replaces single answers of
 * `noLookups`.
 */
interface Given {
  kind?: SlipType;
  pos?: Record<string, string>;
  print?: Record<string, string>;
  lookups?: Partial<SlipLookups>;
}

function variables(data: PrintData, { kind = 'sales', pos = {}, print = {}, lookups = {} }: Given = {}) {
  // Must come before `readSlipSettings`, which takes no arguments and so can only find the
  // parameters already set.
  useParameters(pos, print);
  const settings = readSlipSettings();
  const now = '2024-01-05 9:05:07';
  const shopPayWays = [{ type: 'cash', name: '现金' }];
  // `data` is spread last so that a test may bring its own pay ways. The default one also keeps
  // the warning about missing pay ways from being raised.
  return tplOption({ shopPayWays, ...data }, kind, {
    user,
    settings,
    lookups: { ...noLookups, ...lookups },
    now,
  });
}

beforeEach(() => {
  // `tplOption` logs balances and failed level lookups, which would otherwise clutter the test
  // output.
  for (const log of ['log', 'error'] as const) vi.spyOn(console, log).mockImplementation(() => {});
});

/**
 * The doubled backslashes stand for a backslash and an "n" as two characters, the form in which
 * slips carry a line break until the template is read.
 */
const mark = '\\n    ******* 重打印小票 *******\\n打印时间:2024-01-05 9:05:07';

test('remarks: the sale’s, then the shop’s for the kind of slip, then the mark of a reprint', () => {
  const pos = { 'pos.print.remark': '谢谢惠顾', 'pos.print.pregoods.remark': '凭票提货' };
  // `<br/>` turns into a slip's line break while the real newline at the end disappears.
  expect(variables({ remark: '轻拿<br/>轻放\n' }, { pos }).remark).toBe('轻拿\\n轻放\\n谢谢惠顾');
  expect(variables({}, { pos, kind: 'presales' }).remark).toBe('凭票提货');
  expect(variables({}, { pos, kind: 'takeout' }).remark).toBe('');
  expect(variables({ isReprint: true }, { pos }).remark).toBe(`谢谢惠顾${mark}`);
  // A paper type without a mark of its own prints none, not even the time.
  expect(variables({ isReprint: true }, { pos: { posPrintType: '76' } }).remark).toBe('');
  // The card slip carries the mark at the top, behind the phone number; a sale has it behind the
  // remark.
  expect(variables({ isReprint: true }, { kind: 'card' }).shopphone).toBe(`028-86660000${mark}`);
  expect(variables({ isReprint: true }).shopphone).toBe('028-86660000');
});

test('money: change, rounding, and what was due before it', () => {
  // 998000 - (-400) = 998400 is due before rounding, hence 99.84, and the rounding itself shows as
  // 0.04.
  const data = { goodsList: [], totalPrice: 998000, gainsLoss: -400, receivedPrice: 998000, dibsPrice: 0 };
  expect(variables({ ...data, isReturnMemberCard: true, returnMemberMoney: 3000 })).toMatchObject({
    realM: '99.84',
    lessM: '0.04',
    total: '99.80',
    dibsM: '0.00(转存:0.30)',
  });
  const goodsList = [{ salesNumber: 2, salesPrice: 599000, dealPrice: 499000 }];
  const print = { 'pos.salesprint.salesprice': 'true' };
  // With retail prices on, the sum comes from the goods: 2 × 599000 = 1198000, or 119.80. The deal
  // price has no part in it.
  expect(variables({ ...data, goodsList }, { print }).realM).toBe('119.80');
  expect(variables({ ...data, goodsList }, { print, kind: 'ticket' }).realM).toBe('99.84');
  const takeout = { sendGoodsList: [], freightPrice: 0, totalPrice: 10000, receivedPrice: 10000 };
  expect(variables(takeout, { kind: 'takeout_cancel' })).toMatchObject({ realM: '-1.00', receM: '-1.00' });
});

test('points print where somebody can tell them', () => {
  const sale = { salesNo: 'S1', memberId: 'm1' };
  const lookups = { salePoints: () => ({ curPoint: 12, remainPointTotal: 0 }) };
  const print = { 'pos.print.point': 'true' };
  const points = (data: PrintData, given: Given) => {
    const { memberPoint, memberPointTotal } = variables(data, given);
    return [memberPoint, memberPointTotal];
  };
  expect(points(sale, { print, lookups })).toEqual([12, 0]);
  // A reprint still knows the points of the sale, but not what was left at that time.
  expect(points({ ...sale, isReprint: true }, { print, lookups })).toEqual([12, '----']);
  expect(points(sale, { print })).toEqual(['----', '----']);
  expect(points(sale, { lookups })).toEqual(['----', '----']);
  const point = { memberPoint: -120, memberPointTotal: 0 };
  // A return brings its own points, which win over the lookup's 12; a total of 0 prints as 0, not
  // as dashes.
  expect(points({ ...sale, point }, { kind: 'returnsales', print, lookups })).toEqual([-120, 0]);
});

test('the member’s level, looked up by the number in brackets', () => {
  const pos = { isPrinterMemberLevel: 'true' };
  // Collects the numbers asked for, to prove below that the placeholder "----" never reaches the
  // lookup.
  const asked: string[] = [];
  const member = (no: string, more: Partial<Member> = {}) => {
    asked.push(no);
    return { id: 'm1', levelId: '2', ...more };
  };
  const levelName = (id?: string) => ({ 2: '金卡' })[id ?? ''] as string;
  const level = (memberNo: string, lookups: Partial<SlipLookups>) =>
    variables({ memberNo }, { pos, lookups: { levelName, ...lookups } }).memberLevel;

  expect(level('138****8000(M001)', { member })).toBe('金卡');
  expect(level('----', { member })).toBe('----');
  expect(level('M002', { member: (no) => member(no, { superMemberId: 's' }) })).toBe('超级会员');
  expect(asked).toEqual(['M001', 'M002']);
  // A failing lookup may cost the slip its level, but must not stop it from printing.
  const unknownLevel = () => {
    throw new Error('no such level');
  };
  expect(level('M003', { member, levelName: unknownLevel })).toBe('----');
});

test('names and numbers that the shop hides', () => {
  const pos = { printHideMemberName: 'true', isNotPrinterMemberNo: 'true', isPrinterCashierName: 'true' };
  expect(variables({ memberName: '欧阳娜', memberNo: '138****8000(M001)' }, { pos })).toMatchObject({
    memberName: '欧阳*',
    memberNo: '138****8000',
    cashier: '[1001]王芳',
  });
  const shopContainer = { shopContainer: 'true', posIdenticalPriceGoodsSupportDifferentSalesGuid: 'true' };
  // Both switches and a goods list are needed to hide the user; without the list the next case
  // prints 07.
  expect(variables({ user: '07', goodsList: [] }, { pos: shopContainer }).user).toBe('--');
  expect(variables({ user: '07' }, { pos: shopContainer }).user).toBe('07');
});

test('balances are asked for only where they print', () => {
  const memberBalances = () => ({ msMemberInfo: { id: 'm1', balance: 10000 }, msAcctBookList: [] });
  const pos = { printAcctBookInfo: 'CMM' };
  const lookups = { memberBalances };
  expect(variables({ memberId: 'm1' }, { pos, lookups }).acctBookList).toEqual(['会员卡余额: 1.00']);
  // Throws so that an unwanted request fails the test instead of passing unnoticed.
  const refuse = () => {
    throw new Error('not wanted here');
  };
  expect(
    variables({ memberId: 'm1' }, { pos, kind: 'reSales', lookups: { memberBalances: refuse } }).acctBookList,
  ).toEqual([]);
});

test('the coupons of a package tell when they are valid', () => {
  const coupon = {
    name: '券',
    ticketNumber: 2,
    info: '满减',
    startTime: '2024-01-05 00:00:00',
    endTime: '2024-02-05 00:00:00',
  };
  const { ticketList } = variables({ ticketList: [coupon, { name: '券' }] }, { kind: 'pointExchange' });
  const rule = `\\n${'-'.repeat(32)}\\n`;
  // The second coupon has neither number, rule nor dates: its labels stay, and the last line break
  // is followed by nothing.
  expect(ticketList).toEqual([
    `${rule}券名称：券\\n数量：2\\n使用规则：满减\\n有效时间：2024-01-05~2024-02-05`,
    `${rule}券名称：券\\n数量：\\n使用规则：\\n`,
  ]);
});
