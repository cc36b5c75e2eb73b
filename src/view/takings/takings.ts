/** The hand-over of takings: the slips, the draft of each, and their way to the store. */

import { computed, reactive } from 'vue';
import { LOGIN, SHIFTS } from '@/backend/contract/classes';
import type { TakingsSlip } from '@/backend/contract/goods-shift-cycle-utils';
import type { DepositBank } from '@/backend/contract/login-control';
import { app } from '@/core/application';
import { askAloud } from '@/core/calls/ask-aloud';
import { dateTimeNow, daysAgo } from '@/core/dates';
import { agreesTo, type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { openScreen } from '@/core/screen/navigation';
import { warnInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { PosRegisterValue } from '@/core/start/registration';
import { isHandOverDue, openHandOver } from '@/core/start/shift-check';
import { moneyText } from '@/services/money';
import { sendOnce } from '@/services/sent-once';
import { newRecordList } from '@/view/records/record-list';
import { tellNotDone } from '@/view/submissions/finish-unanswered';
import { hasFailed, loadSlip, type SlipAmounts, statusOf, usualRows } from './load-slip';
import { printDemand } from './printed-slip';
import { frozenSlip, type SentSlip, slipOnce, waitingSlip } from './send-slip';
import {
  addRow,
  fillUntold,
  hasChanges,
  isRemovable,
  lacksTypes,
  newDraft,
  type SlipDraft,
} from './slip-draft';
import { findSlips, newSearch, openSlips, type SlipSearch } from './slip-list';
import { isAutomatic, type SlipRow } from './slip-rows';
import { slipTotal } from './slip-totals';
import type { TakingsScreen } from './takings-screens';
import { takingsShop } from './takings-shop';

declare module '@/core/screen/operations' {
  interface Operations {
    submitDemand(): void;
    updateDemandDetail(): void;
    rePrintDemand(): void;
    addDemandDetail(): void;
    removeDemandDetail(place?: number): void;
    addDemandPictures(): void;
    showDemandDetail(place: number): void;
    search_demand_list(): void;
    /** The slips of one till, or of all. */
    viewDemand(machineCode?: string): void;
    switchDemandMachine(): void;
  }
}

export type Takings = ReturnType<typeof newTakings>;

export function newTakings(screen: TakingsScreen) {
  const drafts = new Map<string, SlipDraft>();
  let isSending = false;
  /** How the slips are looked for. */
  let slipsOf = (search: SlipSearch) => findSlips(search, false);

  const records = newRecordList<TakingsSlip, SlipDraft, SlipSearch>(
    {
      query: (search) => (screen.lists ? slipsOf(search) : runningShift()),
      idOf: ({ id }) => id,
      detail: draftOf,
    },
    newSearch(PosRegisterValue.machineCode),
  );
  const state = reactive({
    search: records.filter,
    /** Null while the store doesn't give them. */
    slips: computed(() => records.state.loaded),
    /** The slip that is shown. */
    slip: records.chosen,
    /** Null while its amounts are missing: nothing can be done with it then. */
    draft: computed(() => records.state.detail ?? null),
    banks: [] as DepositBank[],
    /** What every slip has beside the ways of paying; shown while there is no slip. */
    usual: [] as SlipRow[],
  });

  const tell = (text: string, kind?: BoxOptions['kind']) => showBox({ text, kind });

  /** What was typed stays with its slip, until that has moved on. */
  function draftOf(slip: TakingsSlip): SlipDraft | null {
    for (const [id, draft] of drafts)
      if (!hasChanges(draft) || (id === slip.id && statusOf(draft.slip) !== statusOf(slip)))
        drafts.delete(id);
    const draft = drafts.get(slip.id) ?? load(slip);
    if (draft) drafts.set(slip.id, draft);
    return draft;
  }

  function load(slip: TakingsSlip): SlipDraft | null {
    const amounts = loadSlip(slip, screen);
    if (!amounts) return null;
    const header = { ...slip, payTime: slip.payTime || dateTimeNow() };
    const draft = newDraft(header, amounts, state.banks[0]?.id);
    const sent = waitingSlip(slip.id)?.sent;
    return reactive(sent ? { ...draft, ...asSent(sent, amounts) } : draft);
  }

  function getDemandList(again: boolean, wanted?: (slips: TakingsSlip[]) => TakingsSlip | undefined): void {
    slipsOf = (asked) => findSlips(asked, again);
    records.load({ wanted });
  }

  /** After another search the first slip is chosen: the place in the old list means nothing there. */
  const firstSlip = ([first]: TakingsSlip[]) => first;

  const ownSlip = (slips: TakingsSlip[] | null) =>
    openSlips(slips).find(({ cashierId }) => cashierId === app.currentUser?.id);

  /** Finds the slip that is due before anything can be sold: it may be older than the list, or of another till. */
  function slipsWithDue(): TakingsSlip[] | null {
    const { search } = state;
    let slips = findSlips(search, false);
    if (slips && !ownSlip(slips)) {
      search.begin = daysAgo(365);
      slips = findSlips(search, false);
    }
    if (slips && openSlips(slips).length === 0) {
      search.machineCode = '';
      slips = findSlips(search, false);
    }
    return slips;
  }

  function open(): void {
    const banks = askAloud([LOGIN, 'queryBankInfo']);
    state.banks = banks ?? [];
    if (!screen.lists) {
      records.load();
      return;
    }
    if (banks !== undefined && state.banks.length === 0 && screen.withoutBank)
      tell(screen.withoutBank, 'error');
    if (isHandOverDue()) {
      slipsOf = slipsWithDue;
      records.load({ wanted: (slips) => ownSlip(slips) ?? openSlips(slips)[0] });
    } else getDemandList(false, ownSlip);
    if (screen.hasDefaults && !state.slip) state.usual = usualRows(takingsShop());
  }

  function runningShift(): TakingsSlip[] | null {
    const cycle = askAloud([SHIFTS, 'initCurrentGoodsShiftCycle']);
    if (!cycle) return null;
    if (cycle.id === 'NoApplyCylce') {
      openHandOver();
      return null;
    }
    const { officeId, name, shopName } = app.currentUser!;
    const { id, machineId, beginTime, cashierId } = cycle;
    const header = { id, machineId, beginTime, cashierId, salesdepartId: officeId, name, shopName };
    return [reactive(header as unknown as TakingsSlip)];
  }

  /** Why the slip can't be sent as it stands; null when it can. */
  function refusal(draft: SlipDraft, isCorrection: boolean): string | null {
    if (isCorrection && !hasFailed(draft.slip)) return '仅能修改审核未通过的缴款单';
    if (!isCorrection && statusOf(draft.slip) !== '0') return '仅能提交未交接的缴款单';
    if (!isCorrection && screen.lists && draft.rows.length < 2)
      return '缴款支付方式缺失,请先同步SYS_OFFICE_CONFIG表数据';
    if (lacksTypes(draft)) return '请选择缴款类型，缴款类型不能为空！';
    return draft.added.some(({ path }) => !path) ? '照片还在添加，请稍后再提交' : null;
  }

  async function send(isCorrection: boolean): Promise<void> {
    const { draft } = state;
    if (isSending || !draft) return;
    isSending = true;
    try {
      const sent = waitingSlip(draft.slip.id)?.sent ?? (await newAttempt(draft, isCorrection));
      if (sent) await settle(draft, sent);
    } finally {
      isSending = false;
    }
  }

  async function newAttempt(draft: SlipDraft, isCorrection: boolean): Promise<SentSlip | null> {
    fillUntold(draft, screen);
    const reason = refusal(draft, isCorrection);
    if (reason) {
      tell(reason, 'error');
      return null;
    }
    const sent = frozenSlip(draft, screen);
    if (!isCorrection && screen.lists && !(await isConfirmed(draft, screen))) return null;
    if ((sent.pictures?.length ?? 0) <= setting('demandUploadNumber')) return sent;
    tell('图片上传数量不能超过5张');
    return null;
  }

  async function settle(draft: SlipDraft, sent: SentSlip): Promise<void> {
    const { slip } = state;
    const end = await sendOnce(slipOnce, sent);
    if (end.end !== 'done') {
      tellNotDone(end);
      return;
    }
    drafts.delete(sent.slip.id);
    // From now on the slip counts as handed over, on the screen and in the list, whatever comes next.
    for (const shown of [draft.slip, slip!]) shown.status = '1';
    if (sent.isCorrection) endCorrection(end.sent, end.info);
    else await endSubmission(end.sent, typeof end.data === 'object' ? end.data?.beginTime : '');
  }

  function endCorrection(sent: SentSlip, info: string): void {
    getDemandList(true);
    slipOnce.finish(sent, null);
    tell(info || '缴款单已更新', 'success');
  }

  async function endSubmission(sent: SentSlip, nextBegin = ''): Promise<void> {
    const text = screen.lists ? '' : `当前收银员的下一个缴款起始时间 \n${nextBegin}`;
    await showBox({ title: '提交缴款单成功', text, kind: 'success', confirm: '确认' }).answer;
    slipOnce.finish(sent, null);
    openScreen('/collect/index');
  }

  /** Prints the slip from the store's books, not from what is being typed. */
  function rePrintDemand(): void {
    const { slip } = state;
    const amounts = slip && loadSlip(slip, screen);
    if (!amounts) {
      if (slip) tell('没有查到缴款单的金额，请稍后再打印', 'warning');
      return;
    }
    const rows = amounts.rows.map((row) => ({
      ...row,
      payMoney: row.payMoney || 0,
      childPayList: undefined,
    }));
    printDemand('缴款单凭证', { slip, rows, salesTotal: amounts.salesTotal }, 'update');
    if (statusOf(slip) === '0') warnInPassing('缴款单还没有提交');
  }

  return {
    screen,
    records,
    state,
    open,
    rePrintDemand,
    hasUnsent: () => [...drafts.values()].some((draft) => hasChanges(draft) && !waitingSlip(draft.slip.id)),
    /** Reads the slips anew, when the end of an earlier submission was found beside them. */
    renew: () => {
      if (!isSending) getDemandList(true);
    },
    showDemandDetail: (place: number) => {
      const slip = state.slips?.[place];
      if (slip) records.choose(slip);
    },
    viewDemand: (code = '') => {
      state.search.machineCode = code;
      getDemandList(false, firstSlip);
    },
    search_demand_list: () => getDemandList(true, firstSlip),
    /** Hands over or corrects, as the slip's state allows. */
    submitDemand: () => send(hasFailed(state.slip ?? {})),
    updateDemandDetail: () => send(true),
    addDemandDetail: () => {
      const reason = state.draft && addRow(state.draft);
      if (reason) tell(reason, 'error');
    },
    removeDemandDetail: (place: number) => {
      const row = state.draft?.rows[place];
      if (row && isRemovable(row)) state.draft!.rows.splice(place, 1);
    },
  };
}

/** A slip that waits for its answer is shown with the amounts that were sent. */
const asSent = ({ slip, rows }: SentSlip, amounts: SlipAmounts): Pick<SlipDraft, 'rows' | 'bankId'> => ({
  bankId: slip.bankId ?? '',
  rows: rows.map((row) => {
    const loaded = amounts.rows.find(({ payType }) => payType === row.payType);
    return { ...loaded, ...row } as SlipRow;
  }),
});

/** Where the cashier counts without knowing what should be there, the question doesn't tell it either. */
async function isConfirmed({ slip, rows, ...known }: SlipDraft, screen: TakingsScreen): Promise<boolean> {
  const shop = takingsShop();
  const total = slipTotal(rows, shop, screen.countsOthers);
  const shown = rows
    .filter(({ demandMoneyShowFlag }) => demandMoneyShowFlag !== false)
    .toSorted((one, other) => Number(!one.payMoney) - Number(!other.payMoney));
  const totals: [string, string][] = [
    ['销售合计', moneyText(known.salesTotal)],
    ['缴款合计', moneyText(total)],
  ];
  const isCounted = rows.some((row) => !isAutomatic(row) && !row.isDefault && row.payMoney);
  const isAllThere = known.knowsSales && total === known.salesTotal;
  const lines = [`缴款单号:${slip.id}`, '包含销售单据时间范围如下:', slip.beginTime, ' 到 ', dateTimeNow()];
  return agreesTo({
    title: lines.join('\n'),
    text: '请确认金额是否正确! 可以进行银行存款和交接班日结提交',
    facts: [
      // A long list scrolls: the totals, and what makes them up, come first.
      ...(shop.showsMoney ? totals : []),
      ...shown.map(({ payName, payMoney }): [string, string] => [payName, moneyText(payMoney || 0)]),
    ],
    kind: 'info',
    confirm: '确认',
    cancel: '取消',
    cancelFirst: !isCounted && !isAllThere,
  });
}
