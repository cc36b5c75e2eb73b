/**
 * Goods leave for a voucher, or for others that come back, while store and till fail. No money moves, so only the
 * voucher and the units of the old sale can tell whether they have left already: they leave once.
 */

import { expect, test, vi } from 'vitest';
import { GOODS_EXCHANGES, VOUCHERS } from '@/backend/contract/classes';
import type { Db } from '@/backend/store/sqlite.mjs';
import { ask } from '@/core/calls/backend';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { readUnanswered } from '@/services/sent-once';
import { openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { redeem } from '@/view/deduction/redeem';
import { ownerOf } from '@/view/deduction/voucher-owner';
import { useDeduction } from '@/view/deduction/voucher-use';
import { stageExchange } from '@/view/goods-exchange/staged-exchange';
import { settleExchange } from '@/view/goods-exchange/submit-exchange';
import { newRunState } from '@/view/pay/settle-run';
import { type Course, countCourses, eachDeath, eachFailure, runAll, runCourse } from './courses';
import { fromOutside, life, onlyDead } from './steps';

// Vitest lifts this call above the imports, so the factory has to import steps by itself; a name
// imported at the top would not be ready yet.
vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

countCourses('vouchers and exchanges');

const FORMULA = '6999030100047';
const MEMBER = 'm80000009';
/**
 * Kept in ascending order: the query on soldCode sorts by code, and the voucher's expected result
 * is codes.join().
 */
const codes = ['880000000051', '880000000052'];
/**
 * The code of the tin that comes back in the exchange. Neither deal may leave it among the codes
 * that are with customers.
 */
const sold = '880000900021';
const guide = { id: 'op-2001', no: '2001', name: '孙丽', text: '', loginName: '', officeId: '' };
const nothing = () => {};

type Press = (ended: () => void) => Promise<unknown>;

/** What the cashier opens, and reads once. Null: the goods are the customer's already. */
type Open = () => Press | null;

/** The member has two of these vouchers. */
function openVoucher(): ReturnType<Open> {
  const owner = ownerOf(MEMBER);
  const voucher = owner.usable.find(({ name }) => name === '奶粉组合抵扣券')!;
  // With two vouchers at the start, a count of one means that the redemption was stored before the
  // till came back. Pressing again would spend the second voucher.
  if (voucher.number < 2) return null;
  const goods = ask([VOUCHERS, 'queryPackageGoods', 'PAK0002', ''])!;
  const use = useDeduction(voucher, goods);
  for (const rows of Object.values(use.codes))
    for (const [place, row] of rows.entries()) Object.assign(row, { securityCode: codes[place] });
  // The presses of one opening share the same owner, voucher and codes, but each gets a new run
  // state. So a repeated press is not held back by the state of the one before.
  return (ended) =>
    redeem(newRunState(), {
      member: { id: MEMBER },
      owner,
      use,
      guide: () => guide,
      mend: nothing,
      ended,
      isPrinted: () => true,
    });
}

/** Two units of the second line can be exchanged. */
function openExchange(): ReturnType<Open> {
  const { goodssales: sale, exchangeDetailList: lines } = ask([
    GOODS_EXCHANGES,
    'queryExchangeGoodsSalesDetailBySalesNo',
    'TH0027',
    '',
  ])!;
  const { goodsId, goodsName, allowExchangeNum } = lines[1]!;
  // Two units may be exchanged at first and one is taken, so fewer than two means that the
  // exchange is stored already.
  if (allowExchangeNum < 2) return null;
  const staged = stageExchange(sale!, lines);
  const row = { goodsId, goodsName, securityCodeFlag: '2' };
  const line = staged.lines[1]!;
  // One tin goes out for one of the same goods that comes back: codes[0] leaves and the sold code
  // returns, so the shelf ends with as many tins as before.
  line.substitutes = [{ newGoodsId: goodsId, name: goodsName, securityCodeFlag: '2', exNum: 1 }];
  line.codes[goodsId] = [{ ...row, securityCode: codes[0] }];
  staged.codes[goodsId] = [{ ...row, securityCode: sold }];
  const mend = { chooseGuide: nothing, mendBack: nothing, mendOut: nothing };
  return (ended) => settleExchange(newRunState(), { staged, guide, ...mend, ended });
}

const column = (db: Db, sql: string) => db.prepare(sql).pluck().all();

/** Documents of this kind, tins on the shelf, and the codes that are with customers. */
const books = (kind: string) => (db: Db) => [
  column(db, `select count(*) from sale where kind = '${kind}' and requestId <> salesNo`)[0],
  column(db, `select quantity from goods where barCode = '${FORMULA}'`)[0],
  column(
    db,
    `select code from soldCode where code in ('${codes.join("', '")}', '${sold}') order by code`,
  ).join(),
];

interface Deal extends Course {
  open: Open;
  kind: string;
  /**
   * What the books must show, in the order in which books reads them: number of documents, tins on
   * the shelf, codes joined by commas.
   */
  expected: unknown[];
}

/**
 * Plays one course on a shop of its own. It hands runCourse the way to serve, to start anew and to
 * compare, and passes on its result, so the same function does the plain run and the disturbed
 * ones.
 */
async function deal({ open, kind, expected, ...course }: Deal) {
  const shop = openCheckout();
  setParameters({ isSecurityCodeFlag: 'true' });
  let isDone = false;
  try {
    return await runCourse(course, shop.faults, {
      async serve() {
        const done = () => {
          // An end reported after the till has died does not count, because no cashier saw it.
          // Once true, it stays true.
          isDone ||= !life.dead;
        };
        // Opened once for each serving, before the loop: later presses work with what was read
        // then, even if the store has changed since.
        const press = fromOutside(open);
        // Either done() sets isDone or the till is dead, and both keep the loop from starting, so
        // press is not null where it is called.
        if (!press) done();
        // The limit ends a course that never finishes; isDone is then still false and shows up as
        // a disagreement.
        for (let presses = 0; presses < 20 && !isDone && !life.dead; presses++) {
          const box = messageBoxes.at(-1);
          // An open question is answered before anything is pressed again, one box for each turn.
          if (box) answerBox(box.id, 'confirm');
          else press!(done).catch(onlyDead);
          await vi.advanceTimersByTimeAsync(5000);
        }
      },
      startAnew: readUnanswered,
      disagreements() {
        // A voucher that went well reads [true, 1, 58, "880000000051,880000000052"]. Goods that
        // left twice would change the number of documents or of tins.
        const found = JSON.stringify([isDone, ...shop.read(books(kind))]);
        return found === JSON.stringify([true, ...expected]) ? [] : [found];
      },
    });
  } finally {
    // The list of boxes is shared by the whole module, so a box left here would be answered in the
    // next course.
    messageBoxes.length = 0;
    shop.close();
  }
}

test.each<[string, Deal]>([
  ['a voucher', { open: openVoucher, kind: 'deduction', expected: [1, 58, codes.join()] }],
  ['an exchange', { open: openExchange, kind: 'goodsExchange', expected: [1, 60, codes[0]] }],
])('the goods of %s leave once, whatever fails and wherever the till is killed', async (_, plain) => {
  // The undisturbed run has to agree first. It also gives the numbers of steps and calls from
  // which the disturbed courses are made.
  const { steps, calls, wrong } = await deal(plain);
  expect(wrong).toEqual([]);
  // A late call has used up the codes that the next press would have checked.
  const late = Array.from(
    { length: calls },
    (_, call): Deal => ({ ...plain, failures: [{ call, kind: 'late' }] }),
  );
  const courses = [...eachDeath(plain, steps), ...eachFailure(plain, calls), ...late];
  expect(await runAll(courses, deal)).toEqual([]);
});
