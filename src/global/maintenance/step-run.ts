/** Hands the chosen rows to the store one after the other, until it gives no answer; each row shows how it went. */
import { GLOBAL } from '@/backend/contract/classes';
import type { DataSynItem, SynTable } from '@/backend/contract/global';
import { asItCame } from '@/core/calls/as-it-came';
import { type Answer, answerTo, silentStore } from '@/core/calls/backend';
import { whileWaiting } from '@/core/screen/busy-overlay';
import { agreesTo, showBox } from '@/core/screen/message-boxes';
import { relaunchProgram } from '@/core/start/program-end';
import { invalidatePosRuntimeCache } from '@/core/start/runtime-caches';
import { closeMaintenance, unfinishedSale } from './maintenance';

/**
 * Both fields sit on the caller's own row objects: the run writes `status` straight into them and
 * makes no copy. An empty or missing status means that there is no result yet.
 */
export interface Step {
  checked?: boolean;
  status?: 'success' | 'failed' | '';
}

interface StepRun<Item extends Step> {
  /** What the rows are called, and what happens to them. */
  words: { none: string; doing: string; done: string; verb: string };
  send(item: Item): Answer<unknown>;
  label(item: Item): string;
  /** Rows with the same key are settled by one step. */
  key(item: Item): string;
  /**
   * Handed bare to `filter`, so it can't rely on `this`.
   */
  isChosen(item: Item): boolean;
  /** Asked before anything begins; then the results of an earlier run are cleared. */
  question?: string;
  whenDone?(): void;
}

const isTicked = ({ checked }: Step) => checked === true;

export const tableRepair: StepRun<SynTable & Step> = {
  words: {
    none: '请先选择要修复的表',
    doing: '执行：',
    done: '收银系统数据已经修复成功，请退出POS重新登录系统，检查数据是否正确',
    verb: '修复',
  },
  send: (table) => answerTo([GLOBAL, 'repairH2DB', asItCame(table)]),
  label: ({ remarks }) => remarks,
  key: ({ tableName }) => tableName,
  // A repaired table is passed over though it is still ticked. As there is no `question` here,
  // results outlive a run, and a second run after a failure sends only what still has to be
  // repaired.
  isChosen: (table) => isTicked(table) && table.status !== 'success',
};

export const synchronisation: StepRun<DataSynItem & Step> = {
  words: {
    none: '请先选择数据同步项！',
    doing: '同步：',
    done: '收银系统数据已经同步成功，请退出POS重新登录系统，检查数据是否正确',
    verb: '同步',
  },
  send: (item) => answerTo([GLOBAL, 'repairSynH2DB', asItCame(item)]),
  label: ({ tableName }) => tableName,
  key: ({ synTable }) => synTable,
  isChosen: isTicked,
  question: '请确定是否开始同步数据？',
  whenDone: invalidatePosRuntimeCache,
};

const title = '操作提示';

export async function runSteps<Item extends Step>(list: Item[], run: StepRun<Item>): Promise<void> {
  const chosen = list.filter(run.isChosen);
  // `unfinishedSale` is consulted only once something is chosen. A text from either side ends the
  // run before a row is touched.
  const first = chosen.length === 0 ? run.words.none : unfinishedSale();
  if (first) {
    showBox({ title, text: first });
    return;
  }
  if (run.question) {
    const question = { title, text: run.question, kind: 'warning', confirm: '确定', cancel: '取消' } as const;
    if (!(await agreesTo(question))) return;
    // Every row is cleared, not just the chosen ones. This waits for the consent, so that a
    // cancelled run leaves the old results on show.
    for (const item of list) item.status = '';
  }
  let isSilent = false;
  for (const [place, item] of chosen.entries()) {
    isSilent = (await runStep(list, run, item, place, chosen.length)) === 'unknown';
    if (isSilent) break;
  }

  // Rows that were never sent count too: with five different rows, two successes and silence at
  // the third, this gives 3.
  const failed = chosen.filter(({ status }) => status !== 'success').length;
  if (failed > 0) {
    const reason = isSilent ? `${silentStore}，` : '';
    showBox({ title, text: `${reason}有${failed}个表${run.words.verb}失败，请检查并重试`, kind: 'error' });
    return;
  }
  // Runs before the restart is offered, so it has happened even if the user declines.
  run.whenDone?.();
  if (await agreesTo({ title, text: run.words.done, kind: 'success', confirm: '确认' })) {
    relaunchProgram();
    closeMaintenance();
  }
}

/**
 * A refusal and a silence both mark the row 'failed'; the returned `end` lets the caller tell them
 * apart and stop at 'unknown'.
 */
async function runStep<Item extends Step>(
  list: Item[],
  run: StepRun<Item>,
  item: Item,
  place: number,
  count: number,
): Promise<Answer<unknown>['end']> {
  console.log(run.words.doing, JSON.stringify(item), place, count);
  // `place` counts from 0, so the text tells how many steps are finished: the first of three shows
  // 0/3.
  const text = `请稍候，预计需等待<${count}分钟 (处理 ${run.label(item)} ${place}/${count})`;
  const answer = await whileWaiting(text, () => run.send(item));
  // Goes through the whole list, so a row with the same key gets the result even if it wasn't
  // chosen.
  for (const row of list) {
    if (run.key(row) === run.key(item)) row.status = answer.end === 'done' ? 'success' : 'failed';
  }
  return answer.end;
}
