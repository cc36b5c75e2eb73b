/** The hand-over of takings: the slips, the draft of each, and their way to the store. */
import { reactive } from 'vue';
import type { TakingsSlip } from '@/backend/contract/goods-shift-cycle-utils';
import type { DepositBank } from '@/backend/contract/login-control';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { dateTimeNow } from '@/core/dates';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { openScreen } from '@/core/screen/navigation';
import { setting } from '@/core/settings';
import { PosRegisterValue } from '@/core/start/registration';
import { isHandOverDue, openHandOver } from '@/core/start/shift-check';
import { hasFailed, loadSlip, statusOf, usualRows } from './load-slip';
import { frozenSlip, type SentSlip, sendSlip } from './send-slip';
import { addRow, hasChanges, isRemovable, lacksTypes, newDraft, type SlipDraft } from './slip-draft';
import { daysAgo, findSlips, newSearch, openSlips, type SlipSearch } from './slip-list';
import type { SlipRow } from './slip-rows';
import { printDemand } from './slip-voucher';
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

const SHIFTS = 'com.qom.pos.goods.GoodsShiftCycleUtils';

interface TakingsState {
  search: SlipSearch;
  /** Null while the store doesn't give them. */
  slips: TakingsSlip[] | null;
  /** The slip that is shown. */
  slip: TakingsSlip | null;
  /** Null while its amounts are missing: nothing can be done with it then. */
  draft: SlipDraft | null;
  banks: DepositBank[];
  /** What every slip has beside the ways of paying; shown while there is no slip. */
  usual: SlipRow[];
}

export type Takings = ReturnType<typeof newTakings>;

export function newTakings(screen: TakingsScreen) {
  const { machineCode } = PosRegisterValue;
  const state = reactive<TakingsState>({
    search: newSearch(machineCode),
    slips: [],
    slip: null,
    draft: null,
    usual: [],
    banks: [],
  });
  const drafts = new Map<string, SlipDraft>();
  let isSending = false;

  const tell = (text: string, kind?: BoxOptions['kind']) => showBox({ text, kind });

  function choose(slip: TakingsSlip | undefined): void {
    if (state.draft && !hasChanges(state.draft)) drafts.delete(state.draft.slip.id);
    state.slip = slip ?? null;
    state.draft = slip ? (keptDraft(slip) ?? load(slip)) : null;
    if (state.draft) drafts.set(state.draft.slip.id, state.draft);
  }

  /** What was typed for a slip that has moved on since is out of date. */
  function keptDraft(slip: TakingsSlip): SlipDraft | undefined {
    const kept = drafts.get(slip.id);
    if (kept && statusOf(kept.slip) !== statusOf(slip)) drafts.delete(slip.id);
    return drafts.get(slip.id);
  }

  function load(slip: TakingsSlip): SlipDraft | null {
    const amounts = loadSlip(slip, screen);
    return (
      amounts && newDraft({ ...slip, payTime: slip.payTime || dateTimeNow() }, amounts, state.banks[0]?.id)
    );
  }

  function list(again: boolean): void {
    const { search } = state;
    search.begin ||= daysAgo(10);
    search.end ||= daysAgo(0);
    state.slips = findSlips(search, again);
  }

  /** Lists the slips and shows the wanted one, else the first. */
  function getDemandList(again: boolean, wanted?: (slips: TakingsSlip[]) => TakingsSlip | undefined): void {
    list(again);
    choose(wanted?.(state.slips ?? []) ?? state.slips?.[0]);
  }

  const ownSlip = (slips: TakingsSlip[] | null) =>
    openSlips(slips).find(({ cashierId }) => cashierId === app.currentUser?.id);

  /** Nothing can be sold before it is found: it may be older than the list, or from another till. */
  function findDueSlip(): void {
    list(false);
    if (state.slips && !ownSlip(state.slips)) {
      state.search.begin = daysAgo(365);
      list(false);
    }
    if (state.slips && openSlips(state.slips).length === 0) {
      state.search.machineCode = '';
      list(false);
    }
    choose(ownSlip(state.slips) ?? openSlips(state.slips)[0] ?? state.slips?.[0]);
  }

  function open(): void {
    state.banks = ask(['com.qom.pos.login.LoginControl', 'queryBankInfo'], { alert: true }) ?? [];
    if (!screen.lists) {
      openRunningShift();
      return;
    }
    if (state.banks.length === 0 && screen.withoutBank) tell(screen.withoutBank, 'error');
    if (isHandOverDue()) findDueSlip();
    else getDemandList(false, ownSlip);
    if (screen.hasDefaults && !state.slip) state.usual = usualRows(takingsShop());
  }

  function openRunningShift(): void {
    const cycle = ask([SHIFTS, 'initCurrentGoodsShiftCycle'], { alert: true });
    if (!cycle) return;
    if (cycle.id === 'NoApplyCylce') {
      openHandOver();
      return;
    }
    const { officeId, name, shopName } = app.currentUser!;
    const { id, machineId, beginTime, cashierId } = cycle;
    const header = { id, machineId, beginTime, cashierId, salesdepartId: officeId, name, shopName };
    choose(header as unknown as TakingsSlip);
  }

  /** Why the slip can't be sent as it stands; null when it can. */
  function refusal(draft: SlipDraft, isCorrection: boolean): string | null {
    if (isCorrection && !hasFailed(draft.slip)) return '仅能修改审核未通过的缴款单';
    if (!isCorrection && statusOf(draft.slip) !== '0') return '仅能提交未交接的缴款单';
    if (!isCorrection && draft.rows.length < 2) return '缴款支付方式缺失,请先同步SYS_OFFICE_CONFIG表数据';
    return lacksTypes(draft) ? '请选择缴款类型，缴款类型不能为空！' : null;
  }

  async function send(isCorrection: boolean): Promise<void> {
    const { draft } = state;
    if (isSending || !draft) return;
    isSending = true;
    try {
      const sent = draft.sent ?? (await newAttempt(draft, isCorrection));
      if (sent) await settle(draft, sent);
    } finally {
      isSending = false;
    }
  }

  async function newAttempt(draft: SlipDraft, isCorrection: boolean): Promise<SentSlip | null> {
    const reason = refusal(draft, isCorrection);
    if (reason) {
      tell(reason, 'error');
      return null;
    }
    const sent = frozenSlip(draft, screen);
    if (!isCorrection && screen.lists && !(await isConfirmed(sent))) return null;
    if ((sent.pictures?.length ?? 0) <= setting('demandUploadNumber')) return sent;
    tell('图片上传数量不能超过5张');
    return null;
  }

  async function settle(draft: SlipDraft, sent: SentSlip): Promise<void> {
    const arrival = sendSlip(sent, draft.sent !== null);
    draft.sent = arrival.end === 'missing' || arrival.end === 'unknown' ? sent : null;
    if (arrival.end === 'refused')
      showBox({ title: '操作提示', text: arrival.info || '请求失败', kind: 'error' });
    else if (arrival.end !== 'arrived') showBox({ ...lost[arrival.end], kind: 'warning' });
    else {
      drafts.delete(sent.slip.id);
      // Whatever comes next, on the screen and in the list it is handed over.
      for (const slip of [draft.slip, state.slip!]) slip.status = '1';
      if (sent.isCorrection) endCorrection(sent, arrival.info);
      else await endSubmission(sent, arrival.nextBegin);
    }
  }

  function endCorrection(sent: SentSlip, info: string): void {
    getDemandList(true, (slips) => slips.find(({ id }) => id === sent.slip.id));
    printDemand('更新缴款单凭证', sent, 'update');
    tell(info || '缴款单已更新', 'success');
  }

  async function endSubmission(sent: SentSlip, nextBegin = ''): Promise<void> {
    const text = screen.lists ? '' : `当前收银员的下一个缴款起始时间 \n${nextBegin}`;
    await showBox({ title: '提交缴款单成功', text, kind: 'success', confirm: '确认' }).answer;
    if (screen.lists) printDemand('缴款单凭证', sent, 'submit');
    openScreen('/collect/index');
  }

  /** From the store's books, not from what is being typed. */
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
  }

  return {
    screen,
    state,
    open,
    rePrintDemand,
    hasUnsent: () => [...drafts.values()].some(hasChanges),
    showDemandDetail: (place: number) => {
      const slip = state.slips?.[place];
      if (slip) choose(slip);
    },
    viewDemand: (code = '') => {
      state.search.machineCode = code;
      getDemandList(false);
    },
    search_demand_list: () => getDemandList(true),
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

const lost = {
  missing: {
    title: '缴款单没有送达',
    text: '门店系统没有收到这张缴款单。请再按一次提交，将原样重新发送。',
  },
  unknown: {
    title: '还不知道缴款单是否送达',
    text: '门店系统没有答复。填写的内容都还在，请稍后再按一次提交：先查询，确认没有送达才会重新发送。',
  },
};

async function isConfirmed({ slip }: SentSlip): Promise<boolean> {
  const lines = [`缴款单号:${slip.id}`, '包含销售单据时间范围如下:', slip.beginTime, ' 到 ', dateTimeNow()];
  const question = showBox({
    title: lines.join('\n'),
    text: '请确认金额是否正确! 可以进行银行存款和交接班日结提交',
    kind: 'info',
    confirm: '确认',
    cancel: '取消',
  });
  return (await question.answer) === 'confirm';
}
