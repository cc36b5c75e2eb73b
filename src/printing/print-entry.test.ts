// @vitest-environment happy-dom

import { beforeEach, expect, test, vi } from 'vitest';
import { useBridge } from '@/core/calls/bridge';
import type { Soon } from '@/core/soon';
import type { PrintData } from './content/print-data';
import type { SlipPictures } from './content/receipt-layout';
import type { SlipType } from './content/slip-kinds';
import { newPrinterService } from './print-entry';
import { readPaper } from './testing/paper';
import { salesTemplate, useParameters, user } from './testing/slip-shop';
import { forgetUnprinted, unprinted } from './unprinted';

/**
 * Amounts count ten-thousandths: 30000 prints as 3.00, and 100000 received less 60000 leaves
 * 40000, the 4.00 of change. The paytype 'cash' is what makes the drawer open.
 */
const sale: PrintData = {
  title: '春熙路店',
  salesNo: 'S1',
  date: '2024-01-05 9:05:07',
  goodsList: [
    {
      goodsCode: 'A1',
      goodsName: '苹果',
      salesNumber: 2,
      salesPrice: 30000,
      dealPrice: 30000,
      totalPrice: 60000,
    },
  ],
  totalPrice: 60000,
  receivedPrice: 100000,
  dibsPrice: 40000,
  paytype: 'cash',
  shopPayWays: [{ type: 'cash', name: '现金' }],
};

const rule = '-'.repeat(32);
/**
 * Ends at the cut. The drawer pulse follows it only for a cash sale, so tests add it themselves or
 * slice it off.
 */
const receipt = [
  '    春熙路店',
  '',
  '单号：S1',
  '日期：2024-01-05 9:05:07',
  rule,
  '编码  品名',
  '               数量  单价  金额',
  rule,
  'A1  苹果',
  '               2  3.00  6.00',
  rule,
  '件数：2         应收：6.00',
  '实收：10.00',
  '现金：10.00',
  '找零：4.00',
  rule,
  '',
  '',
  '',
  '',
  '[cut 0]',
];

/** A till with a receipt printer on the USB port, and the system's printers beside it. */
function till({ hasUsb = true, preparePictures = (): Soon<SlipPictures> => new Map() } = {}) {
  // One entry for each block the USB device took, so its length tells how far a slip got.
  const paper: Uint8Array[] = [];
  const jobs: { name: string; lines: string[] }[] = [];
  const lists = { usb: 0 };
  // Tests change this while slips are under way. `takes` is the number of blocks that the device
  // still accepts.
  const printer = { isThere: hasUsb, takes: Number.POSITIVE_INFINITY, hasPaper: true };
  const service = newPrinterService({
    usb: {
      list: () => {
        lists.usb++;
        const device = { serviceName: 'usbprint', friendlyName: 'POS58', locationText: '1-2', path: 'lp0' };
        return printer.isThere ? [device] : [];
      },
      write: async (_, blocks) => {
        // A slip of several blocks is refused whole, while a lone drawer pulse is one block and
        // still passes.
        if (!printer.hasPaper && blocks.length > 1) return { success: false, err: 'No paper' };
        for (const bytes of blocks) {
          // Gives way between blocks, so that two slips sent at the same time would mix here if
          // the queue didn't hold the second back.
          await Promise.resolve();
          if (!printer.isThere || printer.takes-- <= 0) return { success: false, err: 'No such device' };
          paper.push(bytes);
        }
        return { success: true };
      },
    },
    printRaw: async (bytes, name) => {
      jobs.push({ name, lines: readPaper(bytes, 32).lines });
      return { success: true, isDefault: false };
    },
    preparePictures,
  });
  // Joins the blocks of all slips into one stream before reading, as they would follow each other
  // on paper.
  const lines = () => readPaper(Uint8Array.from(paper.flatMap((bytes) => [...bytes])), 32).lines;
  return { ...service, paper, lines, jobs, lists, printer };
}

const told = () => unprinted.value.map(({ slip, text }) => `${slip}：${text}`);

/**
 * Ten fake milliseconds run the pending promises and the zero timer that ends a press in the
 * lookups, but not a wait of a second.
 */
const settled = () => vi.advanceTimersByTimeAsync(10);

// The list of unprinted slips outlives a test, so it is emptied here. The operator must be stored,
// or printerPos stops before it prints.
beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  forgetUnprinted();
  sessionStorage.setItem('base_user_info', JSON.stringify(user));
  useParameters({ enableNoDriverPrinter: 'true' }, { 'pos.print.sales.tpl': salesTemplate });
  // By default every question to the store fails, so a test that needs answers sets its own
  // bridge.
  useBridge({
    callSync: () => {
      throw new Error('the store is away');
    },
    callAsync: () => {},
  });
});

// The second call passes null, which counts as 'sales' just like a missing kind.
test('copies of a receipt come out whole and alike, and the record stays as it was', async () => {
  const { printerPos, lines, lists } = till();
  const before = structuredClone(sale);
  printerPos(sale);
  printerPos(sale, null);
  await settled();
  const opened = '[drawer 0 25 250]';
  expect(lines()).toEqual([...receipt, opened, ...receipt, opened]);
  expect(sale).toEqual(before);
  // Two copies need one look at the device list: a printer once found isn't searched for again.
  expect(lists.usb).toBe(1);
});

test('whatever is typed as a remark prints as it was typed', async () => {
  const pos = { enableNoDriverPrinter: 'true', 'pos.print.remark': '谢谢惠顾' };
  useParameters(pos, { 'pos.print.sales.tpl': salesTemplate });
  const { printerPos, lines } = till();
  // The remark ends in a single backslash. ownCopy doubles it, since otherwise it would swallow
  // the line break that follows and join the remark to the next text.
  printerPos({ ...sale, remark: '轻拿"轻放"\\' });
  await settled();
  expect(lines().slice(15, 17)).toEqual(['轻拿"轻放"\\', '谢谢惠顾']);
});

test('a receipt prints although the store can’t tell points, balances or the logo', async () => {
  const print = { 'pos.print.sales.tpl': salesTemplate, 'pos.print.point': 'true' };
  const pos = { isPrintLogo: 'true', isPrinterMemberLevel: 'true', printAcctBookInfo: 'CMM' };
  useParameters({ enableNoDriverPrinter: 'true', ...pos }, print);
  const { printerPos, lines } = till();
  let answer = (): string => {
    throw new Error('the store is away');
  };
  // Both copies are made without a pause between them, so they share one press and its answers.
  // Waiting afterwards ends that press, and the next call asks anew.
  async function askedForTwoCopies(): Promise<string[]> {
    const asked: string[] = [];
    useBridge({
      callSync: (_, method) => {
        asked.push(method);
        return answer();
      },
      callAsync: () => {},
    });
    for (const isReprint of [false, true])
      printerPos({ ...sale, memberId: 'm1', memberNo: 'M001', isReprint });
    await settled();
    return asked;
  }
  // Nobody waits a second time for a store that doesn't answer.
  expect(await askedForTwoCopies()).toHaveLength(1);
  expect(lines().slice(0, receipt.length)).toEqual(receipt);
  // An answer without data is still an answer: it is kept as undefined, and the second copy
  // doesn't repeat the question.
  answer = () => '{"result":"success","data":null}';
  const questions = ['queryCardPayWithMbr', 'GetMemberCurPoints', 'queryMsMemberByNo'];
  // The logo is asked for here because the failed first round left it unknown. From now on it is
  // known for the whole run, so the next round lacks that question.
  expect((await askedForTwoCopies()).sort()).toEqual([...questions, 'getCompanyLogo'].sort());
  expect((await askedForTwoCopies()).sort()).toEqual([...questions].sort());
});

test('a printer that goes in the middle of a slip: told once, nothing repeats by itself, the reprint is whole', async () => {
  const { printerPos, lines, jobs, printer, paper } = till();
  // The first slip gets three blocks through and fails at the fourth; the second fails at its
  // first. Both concern the same sale, so one message remains.
  printer.takes = 3;
  printerPos(sale);
  printerPos(sale);
  await settled();
  expect(paper).toHaveLength(3);
  expect(jobs).toEqual([]);
  expect(told()).toEqual([expect.stringMatching(/^S1 6\.00：小票没有打印好.*重新打印/)]);

  // Emptied in place, because lines() reads this same array.
  paper.splice(0);
  printer.takes = Number.POSITIVE_INFINITY;
  printerPos(sale);
  await settled();
  expect(lines().slice(0, -1)).toEqual(receipt);
  expect(told()).toEqual([]);
});

// Only the first refusal of a sale adds a message, and only then is the drawer opened separately.
// The third slip isn't paid in cash and opens nothing.
test('without paper the drawer opens once for all copies, and the line stays until a later slip prints', async () => {
  const { printerPos, lines, printer } = till();
  printer.hasPaper = false;
  printerPos(sale);
  printerPos(sale);
  const wxpay = { ...sale, salesNo: 'S2', paytype: 'wxpay' };
  printerPos(wxpay);
  await vi.advanceTimersByTimeAsync(0);
  // Paper is back, yet the refused slips don't follow by themselves.
  printer.hasPaper = true;
  await settled();
  expect(lines()).toEqual(['[drawer 0 25 250]']);
  expect(told()).toEqual([expect.stringMatching(/^S1 6/), expect.stringMatching(/^S2 6/)]);
  printerPos(wxpay);
  await settled();
  // The message about S1 goes too, though only S2 was reprinted: a slip that succeeds clears all
  // messages that stood when it began.
  expect(told()).toEqual([]);
});

// The three endings of the advice: reprint where you are, reprint on a named screen, or no reprint
// at all.
test.each<[SlipType, string]>([
  ['sales', '，然后重新打印。'],
  ['demand', '，然后到“缴款交接”重新打印。'],
  ['pointExchange', '。这种小票不能补打。'],
])('whoever lacks a slip reads where it prints again, if it does: %s', async (kind, again) => {
  const template = { [`pos.print.${kind}.tpl`]: salesTemplate };
  useParameters({ enableNoDriverPrinter: 'true' }, template);
  const { printerPos, printer } = till();
  printer.takes = 0;
  printerPos(sale, kind);
  await settled();
  expect(told()).toEqual([expect.stringContaining(`纸张${again}`)]);
});

// An empty device list makes find() raise, which leads to the system's printer. There a slip and
// its drawer pulse form one job.
test('without a USB printer the system’s printer takes the slip', async () => {
  const { printerPos, cashDrwa, jobs, lists } = till({ hasUsb: false });
  printerPos(sale);
  cashDrwa();
  await settled();
  expect(jobs).toEqual([
    { name: 'XP-58', lines: [...receipt, '[drawer 0 55 121]'] },
    { name: 'XP-58', lines: ['[drawer 0 55 121]'] },
  ]);
  // With nothing found, both the slip and the drawer look at the list again.
  expect(lists).toEqual({ usb: 2 });
});

// Nothing is awaited before the check: with pictures at hand and an empty queue, the job starts
// within the call itself.
test('a slip is on its way before the page does anything else', () => {
  useParameters({}, { 'pos.print.sales.tpl': salesTemplate });
  const { printerPos, jobs } = till();
  printerPos(sale);
  expect(jobs).toHaveLength(1);
});

test('a slip that waits for its pictures keeps its place', async () => {
  // The second slip has its pictures first, but its turn comes only after the slip that waits 1000
  // ms.
  const waits = [1000, 0];
  const preparePictures = async (): Promise<SlipPictures> => {
    await new Promise((resolve) => setTimeout(resolve, waits.shift()));
    return new Map();
  };
  const { printerPos, lines } = till({ preparePictures });
  printerPos(sale);
  printerPos({ ...sale, salesNo: 'S2' });
  await settled();
  expect(lines()).toEqual([]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(lines().filter((line) => line.startsWith('单号'))).toEqual(['单号：S1', '单号：S2']);
});

test.each([
  ['no JSON', '{"footer":'],
  ['without a section that it needs', '{"header":[]}'],
  ['with lines that are none', JSON.stringify({ header: [], body: [null], footer: [] })],
])(
  'a damaged template (%s): the drawer opens, and the cashier reads why there is no slip',
  async (_, text) => {
    useParameters({ enableNoDriverPrinter: 'true' }, { 'pos.print.sales.tpl': text });
    const { printerPos, lines } = till();
    printerPos(sale);
    printerPos({ ...sale, paytype: 'wxpay' });
    await settled();
    // One pulse for two slips: the fault replaces the cash sale's content with the pulse and the
    // other's with nothing.
    expect(lines()).toEqual(['[drawer 0 25 250]']);
    expect(told()).toEqual([expect.stringContaining('“销售小票”的模板有误')]);
  },
);

test('a slip that the shop has no template for is told once a day; what was paid in cash opens the drawer', async () => {
  const { printerPos, lines } = till();
  const toldOf = async () => {
    // Empties the list, so that an empty result means that nothing new was told, not that a
    // message was already there.
    forgetUnprinted();
    printerPos(sale, 'card');
    await settled();
    return told();
  };
  expect([await toldOf(), await toldOf()]).toEqual([[expect.stringContaining('没有“礼金卡小票”的模板')], []]);
  // A day later today() differs from the day noted for this kind, so the message comes again.
  vi.setSystemTime(Date.now() + 24 * 3600 * 1000);
  expect(await toldOf()).toHaveLength(1);
  expect(lines()).toEqual(Array(3).fill('[drawer 0 25 250]'));
});

test('nothing prints and nobody is disturbed without an operator', async () => {
  const { printerPos, lines } = till();
  sessionStorage.clear();
  // Without an operator the call ends before a template is looked up, so even this cash sale opens
  // no drawer.
  printerPos(sale);
  await settled();
  expect([lines(), told()]).toEqual([[], []]);
});
