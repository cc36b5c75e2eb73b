/** A cashier at an example shop of his own, whose connection to the store can fail. For tests. */

import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { vi } from 'vitest';
import { effectScope, reactive } from 'vue';
import { GLOBAL, GOODS } from '@/backend/contract/classes';
import { openStore, type Store } from '@/backend/store';
import { answerText } from '@/backend/store/answer';
import { type Db, openSqlite } from '@/backend/store/sqlite.mjs';
import { newShopFolder } from '@/backend/store/testing/new-shop';
import { app, newApplication } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { useBridge } from '@/core/calls/bridge';
import type { SubmissionTrace, TracedCall } from '@/core/calls/submission-trace';
import { useHost } from '@/core/host';
import { messageBoxes } from '@/core/screen/message-boxes';
import { useNavigation } from '@/core/screen/navigation';
import { configFolder } from '@/host/config-folder';
import type { HostApi } from '@/host/host-api';
import { posOnlinePayDataEnv } from '@/services/payments/payment-journal';
import { readUnanswered } from '@/services/sent-once';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import type { PayDialog } from '@/view/pay/pay-screen';
import { isLocked, sentDocuments } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { changePayType, wayOf } from '@/view/pay/ways/pay-way-choice';
import { payWay } from '@/view/pay/ways/pay-way-fixture';
import { postedPayments } from '@/view/recharge/change-kinds';
import { leftDocuments } from '@/view/unbooked/left-documents';
import { unbookedPayments } from '@/view/unbooked/unbooked-payments';
import { newView } from '../cashier';
import { newSale } from '../sale-state';
import { useSettleAction } from './settle-action';

/** What befalls a call: it never arrives, its answer is lost, it is answered by nothing, or refused. */
export const faultKinds = ['unreachable', 'answerLost', 'nothing', 'refused'] as const;
/**
 * The store is slower than the till's patience; the line breaks, and the store is done seconds later; it says yes and has
 * done nothing; it has done it and says only yes, or leaves out the lists that cart or choice would become.
 */
export type Fault = (typeof faultKinds)[number] | 'late' | 'cut' | 'hollow' | 'bare' | 'noLists';
const newLists = ['goodsSalesList', 'salesServiceList', 'promotionSelectList', 'goodssalesDetail'];
const workTime = 8000;

const success = JSON.stringify({ result: 'success', data: null, info: null });

const registration = { 'pos.code': 'T1' };

/** The till has a number, by which its own sales are found. */
function register(folder: string, store: Store, hasPast: boolean): void {
  const db = openSqlite(join(folder, 'store.db'));
  db.exec(`insert into till values ('T1', 's1')`);
  // With one shift in its books the example shop doesn't add earlier ones.
  if (!hasPast)
    db.exec(`insert into shiftCycle (id, machineId, cashierId, beginTime) values ('', '', 'op-1002', '')`);
  db.close();
  store.call(GLOBAL, 'putContextMap', [JSON.stringify(registration)]);
}

/** `others` answers for documents that the example shop doesn't know. */
export function openCheckout(others: Record<string, (argument: string) => unknown> = {}, hasPast = false) {
  const folder = newShopFolder();
  const store = openStore({ dataFolder: folder, programVersion: '1.0.0', terse: 'fields' });
  register(folder, store, hasPast);
  /** The next call of a method meets its fault. */
  const faults: Record<string, Fault> = {};
  /** Methods that are never answered. */
  const silent = new Set<string | undefined>();
  const calls: string[] = [];
  /** So many steps later the till is dead: nothing that it does arrives any more. */
  const life = { steps: Number.POSITIVE_INFINITY };
  const live = <T>(step: () => T): T => {
    life.steps -= 1;
    if (life.steps < 0) throw new Error('the till is dead');
    const result = step();
    // It may also die before it has heard the answer.
    life.steps -= 1;
    if (life.steps < 0) throw new Error('the till is dead');
    return result;
  };

  type Call = Omit<TracedCall, 'seconds'> & { begun: number };
  const submissions = new Map<string, Omit<SubmissionTrace, 'calls'> & { calls: Call[] }>();
  /** What the store still works at; it is over once somebody has asked. */
  let atWork: (() => void)[] = [];

  /** What the page's host keeps of a submission. */
  function overTheRoad(
    className: string,
    methodName: string,
    args: readonly unknown[],
    submission?: string,
  ): string | null {
    if (submission === undefined) return toTheStore(className, methodName, args);
    const trace = submissions.get(submission) ?? { className, methodName, calls: [] };
    submissions.set(submission, trace);
    const call: Call = { end: 'running', answer: null, begun: Date.now() };
    trace.calls.push(call);
    const answered = () => {
      call.answer = toTheStore(className, methodName, args);
      call.end = 'answered';
      return call.answer;
    };
    if (faults[methodName] === 'late') {
      delete faults[methodName];
      atWork.push(answered);
      throw new Error('the store is slow');
    }
    try {
      return answered();
    } catch (failure) {
      call.end = 'lost';
      throw failure;
    }
  }

  function traceOf(submission: string): SubmissionTrace | null {
    const trace = submissions.get(submission);
    const seconds = (begun: number) => (Date.now() - begun) / 1000;
    const calls = trace?.calls.map(({ begun, ...call }) => ({ ...call, seconds: seconds(begun) }));
    const work = atWork;
    atWork = [];
    for (const finish of work) finish();
    return trace && calls ? { ...trace, calls } : null;
  }

  function toTheStore(className: string, methodName: string, args: readonly unknown[]): string | null {
    const fault = silent.has(methodName) ? 'unreachable' : faults[methodName];
    delete faults[methodName];
    if (fault === 'hollow') return success;
    if (fault === 'cut') setTimeout(() => toTheStore(className, methodName, args), workTime);
    if (fault === 'cut' || fault === 'unreachable') throw new Error('the store is gone');
    if (fault === 'nothing') return '';
    if (fault === 'refused') return JSON.stringify({ result: 'error', info: '库存服务忙' });
    calls.push(methodName);
    const other = others[methodName];
    const answer = live(() =>
      other ? answerText(() => other(String(args[0]))) : store.call(className, methodName, [...args]),
    );
    if (fault === 'answerLost' || fault === 'late') throw new Error('the answer is lost');
    if (fault === 'bare' && JSON.parse(answer ?? '').result === 'success') return success;
    if (fault === 'noLists')
      return JSON.stringify(JSON.parse(answer ?? ''), (name, value) =>
        newLists.includes(name) ? undefined : value,
      );
    return answer;
  }

  useNavigation(async () => {});
  messageBoxes.length = 0;
  unbookedPayments.length = 0;
  leftDocuments.length = 0;
  postedPayments.clear();
  const { log, warn, error } = console;
  Object.assign(console, { log() {}, warn() {}, error() {} });
  useBridge({
    callSync: overTheRoad,
    traceOf,
    callAsync: (className, methodName, args, answered, submission) => {
      let answer: string | null;
      try {
        answer = overTheRoad(className, methodName, args, submission);
      } catch (failure) {
        answered(failure as Error);
        return;
      }
      answered(null, answer);
    },
  });
  const files = configFolder(folder);
  const writeConfigFile = (name: string, text: string) => live(() => files.writeConfigFile(name, text));
  useHost({ ...files, writeConfigFile, note: () => {} } as unknown as HostApi);
  readUnanswered();
  const currentUser = { id: '1', officeId: 's1', shopType: '1' } as never;
  const shopPayWays = [payWay('cash'), payWay('unionpay'), payWay('wxpay', { onlineType: 'online' })];
  Object.assign(app, newApplication(), {
    registration,
    currentUser,
    shopPayWays,
    userToken: { settlementSales: true },
  });
  setParameters({});

  const sale = reactive(newSale());
  const screen = reactive(newView());
  const cashier = effectScope();
  const { settlementModal: settle, marks } = cashier.run(() =>
    useSettleAction({ sale, screen, focusCode() {} }, () => {}),
  )!;

  const reader = openSqlite(join(folder, 'store.db'), { readOnly: true });
  const read = <T>(query: (db: Db) => T): T => query(reader);

  return {
    /** Its `store.db` holds the shop. */
    folder,
    sale,
    screen,
    settle,
    marks,
    faults,
    silent,
    calls,
    life,
    read,
    /** One piece of goods, at a price that no shop rounds to by itself. */
    putInCart(dealPrice = 123400, salesNumber = 1): void {
      const goods = ask([GOODS, 'queryGoodsByCondition', '1184', 'true', '', '']);
      const totalPrice = dealPrice * salesNumber;
      sale.salesGoodsList = [{ ...goods![0]!, salesNumber, dealPrice, totalPrice }];
      Object.assign(sale.totals, { totalPrice, totalCount: salesNumber });
    },
    openDialog(): PayDialog {
      settle();
      return currentPayDialog()!;
    },
    /** What the store holds: each sale with the figures of its header, and its pay lines. */
    stored: () =>
      read((db) => {
        const sales = db.prepare('select * from sale order by salesNo').all() as Record<string, string>[];
        const paid = db
          .prepare('select payWay, payMoney from payLine where salesNo = ? order by rowid')
          .raw();
        return sales.map(({ salesNo, infoJson }) => {
          const { realPay, receivedMoney, returnChange, gainsLoss } = JSON.parse(infoJson!);
          return { figures: [realPay, receivedMoney, returnChange, gainsLoss], paid: paid.all(salesNo) };
        });
      }),
    /** The page and its host are new; the store has gone on. */
    startAnew(isWorkDone = false): void {
      if (isWorkDone) for (const finish of atWork) finish();
      atWork = [];
      submissions.clear();
      sentDocuments.clear();
      postedPayments.clear();
      closePayDialog();
      readUnanswered();
    },
    /** Online payments that wait to be booked. */
    journal: (): unknown[] => JSON.parse(files.readConfigFile(posOnlinePayDataEnv) ?? '[]'),
    close(): void {
      cashier.stop();
      Object.assign(console, { log, warn, error });
      vi.restoreAllMocks();
      // The clock is right again.
      if (!vi.isFakeTimers()) vi.useRealTimers();
      closePayDialog();
      reader.close();
      store.close();
      rmSync(folder, { recursive: true });
    },
  };
}

/** So long after a silence nothing that was sent is at work any more. */
export const waitForStore = () => vi.setSystemTime(Date.now() + 60_000);

export const choosePayWay = (pay: PayDialog, type: string): void => changePayType(pay, wayOf(pay, type)!);

/** The cashier chooses the way, scans the customer's code where a phone pays, and confirms. */
export function payBy(pay: PayDialog, type: string, authcode = ''): Promise<void> {
  // While the phone may have paid, the till takes nothing else: it asks about the phone again.
  if (!isLocked(pay.holder)) choosePayWay(pay, type);
  pay.state.authcode = authcode;
  return settlePayment(pay);
}

export function setParameters(values: Record<string, string>): void {
  const items = Object.entries(values).map(([key, itemValue]) => [
    key,
    { itemKey: key, itemName: '', itemValue },
  ]);
  app.settingGroups = { 'qom-pos.properties': Object.fromEntries(items) };
}
