/** Cash that is taken to the bank: what is typed, what was sent, and what became of it. */
import { LOGIN } from '@/backend/contract/classes';
import { toJson } from '@/backend/contract/json-text';
import type {
  CashKind,
  DepositBank,
  GuideRecord,
  NewCashLog,
  StoredCashLog,
} from '@/backend/contract/login-control';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { dateTimeNow, shortMomentOf, today } from '@/core/dates';
import { setting } from '@/core/settings';
import { inYuan, type Money, moneyText } from '@/services/money';
import { encrypt } from '@/services/people/password-encryption';
import { clearUp, type SentOnce, sendOnce, unansweredOf } from '@/services/sent-once';
import { limitRefusal, wholeHundreds } from './cash-split';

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
}

const kindName = (type: CashKind) => cashKinds.find(({ key }) => key === type)?.name ?? type;

/** Only the shop's last deposit can be read, so there is one at a time. */
export const cashOnce: SentOnce<NewCashLog> = {
  kind: 'cashDeposit',
  screen: '/collect/index',
  keyOf: () => '',
  nameOf: ({ type, amount }) => `现金存入 ${kindName(type)} ${moneyText(amount)} 元`,
  send: (log, named) => answerTo([LOGIN, 'submitShopCashLog', toJson(log)], named),
  look({ type, amount, cashMoney, endTime }) {
    const answer = answerTo([LOGIN, 'getLastShopCashLog']);
    if (answer.end !== 'done') return null;
    const last = answer.data;
    if (!last) return { has: false, list: [] };
    const isThis =
      last.endTime === endTime &&
      last.type === type &&
      last.amount === amount &&
      last.cashMoney === cashMoney;
    // A later deposit hides whether this one has arrived.
    const has = isThis || (last.endTime < endTime ? false : null);
    const what = `${shortMomentOf(last.endTime)} ${kindName(last.type)} ${last.cashierName}`;
    return { has, record: isThis ? last.id : undefined, list: [[what, `${moneyText(last.amount)} 元`]] };
  },
  finish() {},
};

/** What became of the deposit before, if it got no answer: the cashier reads that before he types another. */
export async function earlierDeposit(): Promise<{ text: string; isOver: boolean } | null> {
  const [waiting] = unansweredOf(cashOnce);
  if (!waiting) return null;
  const { end, info } = await clearUp(cashOnce, waiting);
  const text = end === 'done' ? `“${waiting.name}”已经办理成功。` : info;
  return { text, isOver: unansweredOf(cashOnce).length === 0 };
}

export function newDeposit(banks: DepositBank[]): CashDeposit {
  return {
    banks,
    bankId: banks[0]?.id ?? '',
    type: 'tax',
    oldCashMoney: 0,
    knowsOldCash: true,
    cashMoney: '',
    amount: '',
    depositor: null,
    password: '',
    beginTime: `${today()} 00:00:00`,
    endTime: dateTimeNow(),
    corrected: null,
  };
}

export const staysInShop = ({ cashMoney, amount }: CashDeposit): Money => (cashMoney || 0) - (amount || 0);

/** Chooses what kind of cash it is. Returns what the store says where it has no balance. */
export function chooseKind(deposit: CashDeposit, type: CashKind): string {
  const answer = answerTo([LOGIN, 'getLastShopCashBalance', type]);
  const balance = answer.end === 'done' ? answer.data : null;
  const knowsOldCash = answer.end !== 'unknown';
  Object.assign(deposit, { type, oldCashMoney: balance?.totalBalance ?? 0, knowsOldCash });
  if (balance) return '';
  if (!knowsOldCash) return '门店系统没有回应，还不知道上日现金余额。保存时会再次查询。';
  return answer.end === 'done' ? answer.info : refusalIn(answer);
}

/** A correction of the cash leaves the deposited amount as it is: that has gone to the bank. */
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

/** "kept": the form stays open with what was typed. */
interface Outcome {
  end: 'saved' | 'kept';
  text: string;
}

/** Saves a new deposit or a correction once. */
export async function saveDeposit(deposit: CashDeposit): Promise<Outcome> {
  const reason = refusal(deposit);
  if (reason) {
    if (reason === wrongPassword) deposit.password = '';
    return { end: 'kept', text: reason };
  }
  if (deposit.corrected) return correct(deposit, deposit.corrected);
  const { end, info } = await sendOnce(cashOnce, newLog(deposit));
  return end === 'done' ? { end: 'saved', text: '现金存入成功！' } : { end: 'kept', text: info };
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
