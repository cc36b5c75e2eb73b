import { execFileSync } from 'node:child_process';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { readPaper } from '@/printing/testing/paper';
import { openPrintSystem } from './print-system';
import { logIn, type ServedTill, serveTill, shopWith } from './served-till';

/** The shop's printers: devices on the USB port, and the print system with its jobs. */
const printers = openPrintSystem();
const { jobs } = printers;
/**
 * Nothing exists at this path until the second test writes a file there; until then the till finds
 * no USB printer.
 */
const device = join(printers.folder, 'lp0');
let till: ServedTill;

beforeAll(async () => {
  till = await serveTill(shopWith({ enableNoDriverPrinter: 'true' }), {
    TILL_USB_PRINTERS: printers.folder,
    TILL_LP: printers.lp,
  });
  await logIn(till.page);
}, 120_000);
afterAll(async () => {
  // The till goes first, because closing the printers deletes the folder it prints to.
  await till?.close();
  printers.close();
});

/** Two apples and a bottle of water, 9.96 yuan, paid with 10. */
async function sell(): Promise<void> {
  const { page } = till;
  // The word Enter stands for the key, anything else is typed as text. 2*1184 means two pieces of
  // 1184.
  for (const key of ['2*1184', 'Enter', '6999010100012', 'Enter'])
    await (key === 'Enter' ? page.keyboard.press(key) : page.keyboard.type(key));
  await page.getByText('共 3 件').waitFor();
  await page.keyboard.press('F8');
  await page.locator('#submit_results_money').waitFor();
  await page.keyboard.type('10');
  await till.press('Enter');
  await page.locator('#submit_results_money').waitFor({ state: 'detached' });
}

/** What can be read on the paper, without numbers and times that change from sale to sale. */
const readable = (bytes: Uint8Array): string[] =>
  readPaper(bytes, 32)
    .lines.filter(Boolean)
    .map((line) => line.replace(/(?<=单号：|日期：|时间:).*/, '…'));

/** Printers take their time. */
const comesOut = (paper: () => unknown) => expect.poll(paper, { timeout: 15_000 });

/**
 * As wide as the paper that readable assumes, 32 characters.
 */
const rule = '-'.repeat(32);
/**
 * The sums follow from the sale: 2 x 3.98 = 7.96, with 2.00 makes 9.96, and 10.00 - 9.96 = 0.04
 * change.
 */
const receipt = [
  '   春风生活馆',
  '       春风生活馆人民路店',
  '单号：…',
  '日期：…',
  '收银员：1001',
  '会员：----',
  rule,
  '编码  品名  数量  单价  金额',
  'SG-1184  红富士苹果（一级）',
  '               2  3.98  7.96',
  'CX-550  晨溪饮用天然水550ml',
  '               1  2.00  2.00',
  rule,
  '件数：3         抹零：0.00',
  '应收：9.96',
  '实收：10.00',
  '现金：10.00',
  '找零：0.04',
  '本次积分：----  积分余额：----',
  '谢谢惠顾，欢迎再次光临！',
];
const end = [rule, '[cut 0]', expect.stringContaining('[drawer')];

test('without a printer on the USB port the print system gets the receipt', async () => {
  await sell();
  // One outer entry: the sale makes a single job, with receipt, cut and drawer together.
  await comesOut(() => jobs().map(readable)).toEqual([[...receipt, ...end]]);
});

test('a printer on the USB port gets it directly', async () => {
  // An empty plain file plays the device, and keeps the bytes written to it for reading.
  writeFileSync(device, '');
  await sell();
  await comesOut(() => readable(readFileSync(device))).toEqual([...receipt, ...end]);
  expect(readPaper(readFileSync(device), 32).large).toEqual(['春风生活馆', '应收：9.96']);
});

test('a printer pulled out in the middle: the cashier hears of it once, and prints the whole receipt again', async () => {
  const { page } = till;
  rmSync(device);
  // A named pipe can be opened for reading only when a writer comes, so the open below resolves
  // just as the till begins to print.
  execFileSync('mkfifo', [device]);
  // The device opens with the first line that is written.
  const pulledOut = open(device, 'r').then((paper) => {
    // Taking the name away leaves the open pipe readable, but the till can't open the device
    // again.
    rmSync(device);
    return paper;
  });
  await sell();
  const paper = await pulledOut;
  // What was written before the break can still be read, and it must stop short of the total.
  expect(readable(await paper.readFile())).not.toContain('应收：9.96');
  await paper.close();
  await page.getByText('9.96：小票没有打印好').waitFor();

  writeFileSync(device, '');
  await page.keyboard.press('Control+ArrowDown');
  await page.getByText('正在打印...').waitFor();
  // A receipt printed again carries these two lines between its text and its end.
  const mark = ['    ******* 重打印小票 *******', '打印时间:…'];
  await comesOut(() => readable(readFileSync(device))).toEqual([...receipt, ...mark, ...end]);
  await page.getByText('小票没有打印好').waitFor({ state: 'detached' });
  // Counted again after the message has gone, so a second copy that came late would show.
  expect(readable(readFileSync(device))).toHaveLength(receipt.length + mark.length + end.length);
  // Meanwhile the drawer had opened by the print system.
  expect(jobs().slice(1).map(readable)).toEqual([[expect.stringContaining('[drawer')]]);
});
