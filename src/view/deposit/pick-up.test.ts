/*
 * Runs pick-ups by order and by goods against a store with a real database file, and checks what
 * the cashier reads and how many units have left the books. Calls go through a wrapped bridge,
 * where a test can set a course for a method: a refusal, a fixed answer, or a lost call. Most
 * helpers open the deposit first and return a function that presses the button, so that settings
 * and courses can change in between. Courses, settings and the run state are shared by the tests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEPOSITS } from '@/backend/contract/classes';
import type { DepositOrder } from '@/backend/contract/deposit';
import { all } from '@/backend/store/database';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { useStore } from '@/backend/store/testing/own-store';
import { app } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { ask } from '@/core/calls/backend';
import { bridge, useBridge } from '@/core/calls/bridge';
import { useHost } from '@/core/host';
import { messageBoxes } from '@/core/screen/message-boxes';
import { answering } from '@/core/screen/message-boxes-fixture';
import type { HostApi } from '@/host/host-api';
import { readUnanswered } from '@/services/sent-once';
import { firstCodeFault } from '@/view/codes/code-faults';
import { rowsFor } from '@/view/codes/code-rows';
import type { CodesByGoods } from '@/view/codes/moving-codes';
import { waitForStore } from '@/view/collect/checkout/checkout-fixture';
import { newRunState } from '@/view/pay/settle-run';
import { codesToPick, movingOf, openGoods, type PickedGoods, sentCodes } from './deposited-goods';
import { pickUpGoods } from './goods-pick-up';
import { pickUpOrder } from './order-pick-up';
import { openOrders } from './order-records';
import { handOut } from './pick-up';
import { pickRules } from './run-steps';

vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

const { databaseFile } = useStore();

/** What becomes of a call on its way: the store may be silent, or answer something else. */
type Course = (ask: () => string | null) => string | null;
/**
 * Keyed by the store's method. The bridge looks here at each call, so a change made halfway
 * through a pick-up holds from the next call on.
 */
let courses: Record<string, Course> = {};
beforeEach(() => {
  // The host's files are kept in memory and begin empty for each test. The new host has to be in
  // place before readUnanswered is called, so that nothing left by the test before is read.
  const files: Record<string, string> = {};
  useHost({
    note() {},
    readConfigFile: (name: string) => files[name] ?? null,
    writeConfigFile(name: string, text: string) {
      files[name] = text;
    },
  } as unknown as HostApi);
  readUnanswered();
  const { callSync, callAsync } = bridge();
  useBridge({
    callAsync,
    callSync: (className, method, args) => {
      const ask = () => callSync(className, method, args);
      // A course that returns null counts as none, and the store is asked after all. A lost call
      // therefore has to throw.
      return courses[method]?.(ask) ?? ask();
    },
  });
});
afterEach(() => {
  vi.useRealTimers();
  courses = {};
  app.settingGroups = {};
});

const answers =
  (data: unknown, info = ''): Course =>
  () =>
    JSON.stringify({ result: 'success', data, info });
const refuses =
  (info: string): Course =>
  () =>
    JSON.stringify({ result: 'error', data: null, info });
/**
 * The call is lost on its way out: the store never hears of it and the books stay as they are.
 */
const breaks: Course = () => {
  throw new Error('no road');
};
/**
 * The store does its work and only the answer is lost, so the units are gone though the till sees
 * the same error as with a call that never arrived.
 */
const breaksAfterwards: Course = (ask) => {
  ask();
  throw new Error('no road');
};

interface Attempt {
  /** The deposit's slip, or its member's mobile. */
  slip?: string;
  mobile?: string;
  units?: number;
  settings?: Record<string, string>;
  courses?: Record<string, Course>;
  says?: 'cancel';
}

/**
 * One state for all pick-ups here, so a run that didn't end would get in the way of the next one.
 */
const state = newRunState();
const nobody = () => {};

/**
 * Makes a new list and asks the store again, so the lines have what was fetched up to now.
 */
function openOrder(slip: string) {
  const { records } = openOrders();
  records.show({ text: slip });
  return records.record.value!.detail;
}

/**
 * The order is read and its first line filled at once; the pick-up itself is put together at each
 * press, from the same lines.
 */
function byOrder({ slip = 'TH0019', units = 2 }: Attempt) {
  const pick = openOrder(slip);
  pick.lines[0]!.pickInNumber = units;
  return () => handOut(state, pickUpOrder(pick, null, nobody), nobody);
}

/**
 * The slip isn't looked for here. That one is given merely moves the units from the first row of
 * the member's goods to the second.
 */
function byGoods({ mobile = '13912345678', slip, units = 2 }: Attempt) {
  const { records } = openGoods();
  records.show({ text: mobile });
  const rows = records.rows.value;
  rows[slip ? 1 : 0]!.pickInNumber = units;
  return () => {
    // The cashier sees the goods once more, and doesn't try again after a refusal.
    const answers = [true];
    // A new list for each press: the first question gets true, and any later one finds the list
    // empty and gets false.
    const agreesOnce = async () => answers.pop() ?? false;
    return handOut(state, pickUpGoods(rows, null, agreesOnce, nobody), nobody);
  };
}

/** Units that have left the books, without those that online orders had been handed out before. */
function fetched(): number {
  // Read from the file itself and not over the bridge, so no course can bend the count. Picks that
  // aren't finished are left out, and without any pick the sum is 0.
  const db = openSqlite(databaseFile());
  const picks = all<{ units: number }>(
    db,
    `select units from depositPick where finished and pickNo not like 'QWS%'`,
  );
  db.close();
  return picks.reduce((sum, { units }) => sum + units, 0);
}

/**
 * Replaces courses and settings together; with an empty attempt both are cleared.
 */
function set({ settings = {}, courses: course = {} }: Attempt): void {
  courses = course;
  const items = Object.entries(settings).map(([itemKey, itemValue]) => [
    itemKey,
    { itemKey, itemName: '', itemValue },
  ]);
  app.settingGroups = { 'qom-pos.properties': Object.fromEntries(items) };
}

const CODED = 'TH0022';
const credit = { queryDepositCreditBookMoney: refuses('超过信用额度') };
const lacksCodes =
  '商品[暖阳贝贝婴儿奶粉3段800g]识别序列号或防伪码填写数量为0，小于本次取货数量2，请重新填写';
const question = '是否确认取货？';

/** What the cashier reads by order, and by goods; null where that way has no such stop. */
test.each<[string, Attempt, string[] | null, string[] | null]>([
  ['a frozen member', { slip: 'TH0023' }, ['该会员已经冻结禁用'], null],
  ['no guide', { settings: { isDepositGuide: 'true' } }, ['请选择寄存提取导购'], ['请选择寄存提取导购']],
  ['too late', { slip: 'TH0020' }, ['已超过提货截止时间，请联系总部'], null],
  [
    'beyond the credit, where that refuses',
    { settings: { posDepositCreditBookCheck: '2' }, courses: credit },
    ['超过信用额度'],
    ['超过信用额度'],
  ],
  [
    'beyond the credit, and the cashier says no',
    { settings: { posDepositCreditBookCheck: '1' }, courses: credit, says: 'cancel' },
    [''],
    [''],
  ],
  ['missing codes', { slip: CODED, settings: { isSecurityCodeFlag: 'true' } }, [lacksCodes], [lacksCodes]],
  ['a member who can’t be read', { courses: { authMember: breaks } }, ['查询会员信息出错'], null],
  [
    'a member without a password',
    { settings: { 'member.deposit.pick.check': 'POS_PWD' }, courses: { authMember: answers({ id: 'm' }) } },
    ['会员没有设置密码,请先设置密码'],
    null,
  ],
  ['a no to the question', { says: 'cancel' }, [question], null],
  [
    'goods that may be gone',
    {
      settings: { posDepositErrorPickFlag: 'true' },
      courses: { checkDepositNormalFlag: answers({ success: 'false', info: '已被取走' }) },
    },
    [question, '已被取走'],
    null,
  ],
  ['nothing taken', { units: 0 }, [question, '没有要提取的商品'], ['请选择需要取货商品']],
])('nothing leaves the shop: %s', async (_, attempt, byOrderTold, byGoodsTold) => {
  // Each case runs both ways in turn on the shared state; null skips a way.
  const ways = [
    [byOrder, byOrderTold],
    [byGoods, byGoodsTold],
  ] as const;
  for (const [way, told] of ways) {
    if (!told) continue;
    // The deposit is opened with the plain store and settings, and the attempt's own are set after
    // that. Otherwise a broken call could already spoil the opening, and not the press that is
    // tested.
    set({});
    const press = way(attempt);
    set(attempt);
    const [isDone, texts] = await answering(press(), attempt.says);
    // Besides the refusal and its texts in their order, no unit may be gone and isEnterAccount
    // must be true again, or the next way couldn't start.
    expect([isDone, texts, fetched(), state.isEnterAccount]).toEqual([false, told, 0, true]);
  }
});

// The numbers follow the search: three states in this shop, then three in others. The slip ends
// with a waiting deposit's number and stops after 1 question, the member takes the 3 states of
// this shop, and the goods code finds nothing in 3 + 3 = 6. The list itself must not ask again, as
// that would raise the count.
test.each([
  ['a slip that waits: as soon as one state has it', 'TH0019', 1, ['JTH0019']],
  ['a member: in every state', '13912345678', 3, ['JTH0019', 'JTH0020', 'JTH0022', 'JWS0008']],
  ['goods of somebody else: also in other shops, and all stays', '6999010100012', 6, ['JTH0019']],
])('scanned beside an open deposit is looked for once: %s', (_, code, questions, listed) => {
  const { records, openScanned } = openOrders();
  records.show({ text: 'TH0019' });
  // Counting begins after the first deposit is open, so its own questions aren't in the number.
  let asked = 0;
  courses = {
    queryDepositSalesInfo: (ask) => {
      asked += 1;
      return ask();
    },
  };
  openScanned(code, true);
  expect([asked, records.rows.value.map(({ salesNo }) => salesNo).sort()]).toEqual([questions, listed]);
});

test.each([
  ['by order', byOrder, 'Deposit2PickUp'],
  ['by goods', byGoods, 'depositPickingUp'],
])('%s: whatever gets lost, goods leave the books once', async (_, way, method) => {
  // A member's texts may hold anything, also what is no JSON.
  const members = ['a \\"b\\"', 'C:\\q'].map(
    (text) => `{"result":"success","data":{"id":"m","remarks":"${text}"}}`,
  );
  // Presses twice at once and returns both results, followed by all units fetched so far. The
  // second press must come back false while the first is running.
  const pressed = async (press: () => Promise<boolean>, course?: Course) => {
    // With a course the member's text has quotes that are escaped properly; without one it has
    // "\q", which JSON doesn't allow.
    courses = { authMember: () => members[course ? 0 : 1]!, ...(course && { [method]: course }) };
    const [done] = await answering(Promise.all([press(), press()]));
    return [...done, fetched()];
  };
  // The answer is lost but the 2 units are booked, and the pick-up still ends as done.
  expect(await pressed(way({}), breaksAfterwards)).toEqual([true, false, 2]);
  const press = way({});
  // Here nothing was booked, so the count stays at 2 through the lost call, the look afterwards
  // and the refusal. The same press goes through at last and makes it 4, not more.
  expect(await pressed(press, breaks)).toEqual([false, false, 2]);
  waitForStore();
  // The store hasn't got it.
  expect(await pressed(press)).toEqual([false, false, 2]);
  expect(await pressed(press, refuses('库存不足'))).toEqual([false, false, 2]);
  expect(await pressed(press)).toEqual([true, false, 4]);
});

/** Another till hands goods of the same deposit out. */
function fetchElsewhere(units: number): void {
  // Goes straight to the store without handOut, so neither the run state nor what this till
  // remembers of its own attempts knows about it.
  const { order, lines } = openOrder('TH0019');
  // The 0 stands before the spread, so it holds just for lines that have no pickNumber of their
  // own.
  const taken = lines.map((line) => ({ pickNumber: 0, ...line, pickInNumber: units }));
  const sent = { ...order, goodsSalesDetailSecurityList: null };
  ask([DEPOSITS, 'Deposit2PickUp', asItCame(sent), asItCame(taken), '0']);
}

test.each([
  ['by order, fewer units', byOrder, 'Deposit2PickUp', 1],
  ['by order, more units', byOrder, 'Deposit2PickUp', 3],
  ['by goods, fewer units', byGoods, 'depositPickingUp', 1],
  ['by goods, more units', byGoods, 'depositPickingUp', 3],
])('what another till hands out meanwhile isn’t what was sent: %s', async (_, way, method, others) => {
  const press = way({});
  set({
    courses: {
      [method]: () => {
        // Cleared before the other till calls. By order it uses the very same method over the same
        // bridge, and would run into this course again without end.
        courses = {};
        fetchElsewhere(others);
        throw new Error('no road');
      },
    },
  });
  // Neither the lost press nor the one after it may take the other till's units for its own. With
  // 3 units fetched elsewhere the count reads 3, 3, and then 5 once the own 2 have left.
  for (let before = 0; before < 2; before++) {
    expect([(await answering(press()))[0], fetched()]).toEqual([false, others]);
    waitForStore();
  }
  expect([(await answering(press()))[0], fetched()]).toEqual([true, others + 2]);
});

test('after a slip that stood in the list, the next customer’s mobile brings his own deposits', () => {
  const { records, openScanned } = openOrders();
  records.load();
  // The loaded list already has this slip, so it opens without a query. Were the scanned orders
  // kept until the next query, the mobile below would bring this slip again.
  openScanned('JTH0019');
  const [{ msMobile }] = records.rows.value.filter(({ msName }) => msName === '何丽') as [DepositOrder];
  records.find(msMobile!);
  expect(new Set(records.rows.value.map(({ msName }) => msName))).toEqual(new Set(['何丽']));
});

test('whoever has to say himself whether goods were fetched reads nothing of those fetched before', async () => {
  // One unit leaves before the goods are opened again. It is the older pick-up that must not turn
  // up in the question below.
  await answering(byGoods({ units: 1 })());
  const press = byGoods({});
  const elsewhere: Course = () => {
    courses = {};
    fetchElsewhere(3);
    throw new Error('no road');
  };
  set({ courses: { depositPickingUp: elsewhere } });
  await answering(press());
  waitForStore();
  // Not awaited, because the press ends only after somebody has answered the box that the next
  // line waits for.
  const ended = press();
  await vi.waitUntil(() => messageBoxes.at(-1)?.options.other);
  // Just the 3 units that were fetched during the attempt are shown, and not the 1 from before.
  expect(messageBoxes.at(-1)!.options.facts).toEqual([[expect.stringContaining('取货单'), '3 件']]);
  await answering(ended);
});

// The dialog's mark becomes "1" as soon as either of the two is "1", while the check goes by
// isNeedInputSerialNumber. So a security code alone passes with "2" there, and with "1" the
// missing serial number is refused.
test.each([
  ['the dialog asks for more than the pick-up needs', '1', '2', { securityCode: 'a' }, '1', null],
  ['the pick-up needs more', '2', '1', { securityCode: 'a' }, '1', '存在序列号未填写'],
  ['the store marks the pick-up alone', undefined, '2', { securityCode: 'a' }, '2', null],
])('goods have two marks for their codes: %s', (_, securityCodeFlag, needed, code, asked, told) => {
  app.settingGroups = {
    'qom-pos.properties': {
      isSecurityCodeFlag: { itemKey: 'isSecurityCodeFlag', itemName: '', itemValue: 'true' },
    },
  };
  // The rows point to this same object, so codes entered here later are found through the rows.
  const owner = { codes: {} as CodesByGoods };
  const row = { goodsId: 'g', goodsName: '奶粉', pickInNumber: 1, owner, securityCodeFlag };
  const rows = [{ ...row, isNeedInputSerialNumber: needed }] as unknown as PickedGoods[];
  const { goods } = movingOf(rows).get('g')!;
  expect(goods.securityCodeFlag).toBe(asked);
  owner.codes.g = rowsFor(goods, 1, []).map((empty) => ({ ...empty, ...code }));
  expect(firstCodeFault(codesToPick(rows), pickRules)?.text ?? null).toEqual(
    told && expect.stringContaining(told),
  );
  // Both marks are sent as they came, not as the dialog joined them; one that was missing goes out
  // as empty text.
  expect(sentCodes(rows).g).toMatchObject([
    { securityCodeFlag: securityCodeFlag ?? '', isNeedInputSerialNumber: needed, ...code },
  ]);
});
