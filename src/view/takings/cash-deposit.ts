/** Cash that is taken to the bank: what is typed, what was sent, and what became of it. */
import { toJson } from '@/backend/contract/json-text';
import type {
  CashKind,
  DepositBank,
  GuideRecord,
  NewCashLog,
  StoredCashLog,
} from '@/backend/contract/login-control';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { dateTimeNow, daysAgo } from '@/core/dates';
import { setting } from '@/core/settings';
import { inYuan, type Money } from '@/services/money';
import { paymentList } from '@/services/payments/payment-list';
import { encrypt } from '@/services/people/password-encryption';
import { limitRefusal, wholeHundreds } from './cash-split';

const LOGIN = 'com.qom.pos.login.LoginControl';

export const cashKinds: { key: CashKind; name: string }[] = [
  { key: 'tax', name: '自营' },
  { key: 'notax', name: '合营' },
];

export interface CashDeposit {
  banks: DepositBank[];
  bankId: string;
  type: CashKind;
  /** What the last deposit of the kind had left in the shop. */
  oldCashMoney: Money;
  /** False while the store hasn't answered: a guess mustn't get into the books. */
  knowsOldCash: boolean;
  cashMoney: Money | '';
  amount: Money | '';
  /** Who takes the cash to the bank; he proves himself by his password. */
  depositor: Pick<GuideRecord, 'id' | 'name' | 'loginName'> | null;
  password: string;
  beginTime: string;
  endTime: string;
  /** The stored deposit that is corrected; null for a new one. */
  corrected: StoredCashLog | null;
  /** It was sent and nobody knows whether it has arrived: the next press is about exactly this. */
  sent: NewCashLog | null;
}

/** Outlives a power cut: a deposit that may be in the books must not get there twice. */
const unanswered = paymentList<NewCashLog>('posCashLogs.json');

export function newDeposit(banks: DepositBank[]): CashDeposit {
  const sent = unanswered.entries()[0] ?? null;
  return {
    banks,
    bankId: sent?.bankId ?? banks[0]?.id ?? '',
    type: sent?.type ?? 'tax',
    oldCashMoney: sent?.oldcashMoney ?? 0,
    knowsOldCash: true,
    cashMoney: sent?.cashMoney ?? '',
    amount: sent?.amount ?? '',
    depositor: null,
    password: '',
    beginTime: `${daysAgo(0)} 00:00:00`,
    endTime: dateTimeNow(),
    corrected: null,
    sent,
  };
}

export const staysInShop = ({ cashMoney, amount }: CashDeposit): Money => (cashMoney || 0) - (amount || 0);

/** Gives what the store says when there is no balance. */
export function chooseKind(deposit: CashDeposit, type: CashKind): string {
  const answer = answerTo([LOGIN, 'getLastShopCashBalance', type]);
  const balance = answer.end === 'done' ? answer.data : null;
  const knowsOldCash = answer.end !== 'unknown';
  Object.assign(deposit, { type, oldCashMoney: balance?.totalBalance ?? 0, knowsOldCash });
  if (balance) return '';
  if (!knowsOldCash) return '门店系统没有回应，还不知道上日现金余额。保存时会再次查询。';
  return answer.end === 'done' ? answer.info : refusalIn(answer);
}

/** A correction leaves the deposit as it is: it was made. */
export function countCash(deposit: CashDeposit, cash: Money | ''): void {
  deposit.cashMoney = cash;
  if (!deposit.corrected) deposit.amount = cash === '' ? '' : wholeHundreds(cash);
}

/** Why the last deposit can't be corrected; null when it stands in the form. */
export function loadLast(deposit: CashDeposit): string | null {
  const answer = answerTo([LOGIN, 'getLastShopCashLog']);
  if (answer.end !== 'done') return refusalIn(answer);
  const log = answer.data;
  if (!log) return answer.info || '没有查到上次的现金存入';
  const { type, oldCashMoney, cashMoney, amount, beginTime, endTime, cashierName, loginName } = log;
  const depositor = { id: '', name: cashierName, loginName };
  Object.assign(deposit, { type, oldCashMoney, cashMoney, amount, beginTime, endTime, depositor });
  Object.assign(deposit, { corrected: log, password: '', knowsOldCash: true });
  return null;
}

const limits = () => ({ least: setting('cashSaveLimitMoney'), most: setting('cashSaveMaxMoney') });

const beyondLimits = ({ amount, corrected }: CashDeposit): string | null =>
  amount === '' || corrected ? null : limitRefusal(amount, limits());

/** Told while the amounts are typed, with the sum that would do. */
export function limitHint(deposit: CashDeposit): string | null {
  const refusal = beyondLimits(deposit);
  const { least, most } = limits();
  return refusal && `${refusal}，${inYuan(deposit.amount || 0) > most ? `最多 ${most}` : `最少 ${least}`}`;
}

const wrongPassword = '密码错误';

function passwordRefusal(loginName: string, password: string): string | null {
  if (!password) return '请输入存入员密码！';
  const account = answerTo([LOGIN, 'authUser', loginName, '']);
  if (account.end !== 'done' || !account.data) return '查询存入员失败！';
  return account.data.password === encrypt(password, loginName) ? null : wrongPassword;
}

/** Why the deposit can't be sent as it stands; null when it can. */
function refusal(deposit: CashDeposit): string | null {
  const { corrected, bankId, depositor, password, cashMoney, amount } = deposit;
  if (!corrected && !bankId) return '请选择存入银行';
  if (!depositor) return '请选择存入员';
  const wrong = passwordRefusal(depositor.loginName, password);
  if (wrong) return wrong;
  if (cashMoney === '' || amount === '') return '请输入现有金额和存入金额';
  if (staysInShop(deposit) < 0) return '存入金额不能大于现有金额';
  return beyondLimits(deposit) ?? oldCashRefusal(deposit);
}

function oldCashRefusal(deposit: CashDeposit): string | null {
  if (!deposit.knowsOldCash) chooseKind(deposit, deposit.type);
  return deposit.knowsOldCash ? null : '门店系统没有回应，还不知道上日现金余额。请稍后再按一次保存。';
}

/** "kept": it stays open with what was typed. "dropped": it can't be gone on with here. */
export interface Outcome {
  end: 'saved' | 'kept' | 'dropped';
  text: string;
}

/** Saves a new deposit or a correction once. */
export function saveDeposit(deposit: CashDeposit): Outcome {
  const again = deposit.sent;
  const reason = again ? null : refusal(deposit);
  if (reason) {
    if (reason === wrongPassword) deposit.password = '';
    return { end: 'kept', text: reason };
  }
  if (deposit.corrected) return correct(deposit, deposit.corrected);
  return settle(deposit, again ?? newLog(deposit), again !== null);
}

/** What a new deposit and a correction both say. */
const countedIn = (deposit: CashDeposit) => {
  const { type, cashMoney, amount, beginTime, endTime } = deposit;
  const totalBalance = staysInShop(deposit);
  return { type, cashMoney: cashMoney || 0, amount: amount || 0, totalBalance, beginTime, endTime };
};

const newLog = (deposit: CashDeposit): NewCashLog => ({
  ...countedIn(deposit),
  bankId: deposit.bankId,
  cashierId: deposit.depositor!.id,
  oldcashMoney: deposit.oldCashMoney,
});

/** The same correction may arrive twice: it only says again how the deposit was. */
function correct(deposit: CashDeposit, { id, cashierName, loginName }: StoredCashLog): Outcome {
  const oldcashMoney = inYuan(deposit.oldCashMoney);
  const log = { ...countedIn(deposit), id, name: cashierName, loginName, oldcashMoney };
  const answer = answerTo([LOGIN, 'editCashLog', toJson(log)]);
  if (answer.end === 'done') return { end: 'saved', text: '修改成功！' };
  const unknown = '还不知道是否修改成功，请再按一次保存';
  return { end: 'kept', text: answer.end === 'refused' ? refusalIn(answer) : unknown };
}

const saved: Outcome = { end: 'saved', text: '现金存入成功！' };

function settle(deposit: CashDeposit, log: NewCashLog, isRepeated: boolean): Outcome {
  const before = isRepeated ? lookFor(log) : 'missing';
  if (before !== 'missing') return outcomeOf(deposit, before);
  unanswered.change(() => [log]);
  deposit.sent = log;
  const answer = answerTo([LOGIN, 'submitShopCashLog', toJson(log)]);
  if (answer.end === 'refused') {
    forget(deposit);
    return { end: 'kept', text: refusalIn(answer) };
  }
  return outcomeOf(deposit, answer.end === 'done' ? 'arrived' : lookFor(log));
}

/** "overtaken": a later deposit hides whether this one has arrived. */
type Arrival = 'arrived' | 'missing' | 'overtaken' | 'unknown';

function lookFor({ type, amount, endTime }: NewCashLog): Arrival {
  const answer = answerTo([LOGIN, 'getLastShopCashLog']);
  if (answer.end !== 'done') return 'unknown';
  const last = answer.data;
  if (last?.endTime === endTime && last.type === type && last.amount === amount) return 'arrived';
  return last && last.endTime > endTime ? 'overtaken' : 'missing';
}

function outcomeOf(deposit: CashDeposit, arrival: Arrival): Outcome {
  if (arrival === 'unknown' || arrival === 'missing') return { end: 'kept', text: lost[arrival] };
  forget(deposit);
  return arrival === 'arrived' ? saved : { end: 'dropped', text: lost.overtaken };
}

function forget(deposit: CashDeposit): void {
  unanswered.change(() => []);
  deposit.sent = null;
}

const lost = {
  missing: '门店系统没有收到这笔存入。请再按一次保存，将原样重新发送。',
  unknown: '还不知道这笔存入是否送达。请稍后再按一次保存：先查询，确认没有送达才会重新发送。',
  overtaken: '之后又有新的现金存入，查不到这一笔是否送达。请到后台核对，不要重复登记。',
};
