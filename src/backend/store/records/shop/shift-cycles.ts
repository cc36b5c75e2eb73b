/** Shifts and the slips with which their takings are handed over: one record is both. */
import { readFileSync } from 'node:fs';
import { extname } from 'node:path';
import dayjs from 'dayjs';
import type {
  GoodsShiftCycle,
  PictureChange,
  TakenAmount,
  TakingsDetail,
  TakingsSlip,
} from '@/backend/contract/goods-shift-cycle-utils';
import { Refusal, Reply } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, change, type Db, first, insert } from '../../database';
import { sum } from '../../money';
import { differ } from '../payments/pay-lines';
import type { Shop } from './shop';

interface Row {
  id: string;
  machineId: string;
  cashierId: string;
  beginTime: string;
  endTime: string;
  payTime: string;
  bankId: string;
  status: string;
  rowsJson: string | null;
  picturesJson: string;
}

const OPEN = '0';
const TO_CHECK = '1';
const PASSED = '2';
const FAILED = ['3', '5'];

const shiftOf = (db: Db, id: string): Row => {
  const row = first<Row>(db, 'select * from shiftCycle where id = ?', id);
  if (!row) throw new Refusal('缴款单不存在');
  return row;
};

export const openShift = ({ db, operatorId, tillCode }: Shop): Row | undefined =>
  first<Row>(
    db,
    'select * from shiftCycle where cashierId = ? and machineId = ? and status = ? order by beginTime',
    operatorId,
    tillCode,
    OPEN,
  );

/** A shift begins with the cashier's first look at his screen, and must be handed over on the same day. */
export function currentShift(shop: Shop): GoodsShiftCycle | Reply<GoodsShiftCycle> {
  const { id, machineId, cashierId, beginTime } = openShift(shop) ?? beginShift(shop);
  const day = beginTime.slice(0, 10);
  if (day < dateTimeText().slice(0, 10))
    return new Reply({ id: 'NoApplyCylce' }, { info: `${day}的营业款还没有交接，请先交接再收款！` });
  return { id, machineId, cashierId, beginTime };
}

function beginShift({ db, operatorId, tillCode }: Shop): Row {
  const last = first<{ endTime: string | null }>(
    db,
    'select max(endTime) as endTime from shiftCycle where cashierId = ? and machineId = ?',
    operatorId,
    tillCode,
  );
  // No sale belongs to two shifts.
  const earliest = last?.endTime ? dayjs(last.endTime).add(1, 'second') : dayjs();
  const begin = earliest.isAfter(dayjs()) ? earliest : dayjs();
  const day = `${tillCode}${begin.format('YYMMDD')}`;
  const { shifts } = first<{ shifts: number }>(
    db,
    `select count(*) as shifts from shiftCycle where id like ? || '%'`,
    day,
  )!;
  const id = day + String(shifts + 1).padStart(2, '0');
  insert(db, 'shiftCycle', {
    id,
    machineId: tillCode,
    cashierId: operatorId,
    beginTime: begin.format('YYYY-MM-DD HH:mm:ss'),
  });
  return shiftOf(db, id);
}

/** The till's own slips are checked when it asks for them; the other till's wait for somebody. */
export function slips(shop: Shop, status: string, begin: string, end: string): TakingsSlip[] {
  const { db, tillCode } = shop;
  for (const row of all<Row>(
    db,
    'select * from shiftCycle where status = ? and machineId = ?',
    TO_CHECK,
    tillCode,
  ))
    change(db, 'update shiftCycle set status = ? where id = ?', agrees(db, row) ? PASSED : '3', row.id);
  return all<Row & { cashier: string | null }>(
    db,
    `select shiftCycle.*, operator.name as cashier
     from shiftCycle left join operator on operator.id = cashierId
     where beginTime between ? and ? and (? = '' or status = ?) order by beginTime desc`,
    begin,
    end,
    status,
    status,
  ).map(({ rowsJson, picturesJson, cashier, ...slip }) => ({
    ...slip,
    cashier: cashier ?? '',
    imgInfoList: JSON.parse(picturesJson),
  }));
}

function agrees(db: Db, row: Row): boolean {
  const declared: TakingsDetail[] = JSON.parse(row.rowsJson ?? '[]');
  const taken = new Map(takingsOf(db, row).map(({ payWay, payAmount }) => [payWay, payAmount]));
  const amounts = new Map(declared.filter(({ other }) => !other).map((row) => [row.payType, row.payMoney]));
  // A cashier who counts without seeing the shop's figures isn't asked for the pocket money.
  if (!amounts.has('pocketMoney')) taken.delete('pocketMoney');
  return [...new Set([...taken.keys(), ...amounts.keys()])].every(
    (way) => !differ(taken.get(way) ?? 0, amounts.get(way) ?? 0),
  );
}

/**
 * Old goods that pay for new ones bring no money, and the advance on an order was handed over by the shift that took it.
 * What was left open counts in the shift in which it was paid after all.
 */
const MONEY_OF_SHIFT = `
  from payLine join sale using (salesNo)
  where completed = 1 and payWay not in ('pre_pay', 'exchange_pay')
    and iif(paidIn <> '', paidIn = ?,
      cashierId = ? and tillCode = ? and salesDate >= ? and (? = '' or salesDate <= ?))`;

const salesOf = ({ id, cashierId, machineId, beginTime, endTime }: Row) =>
  [id, cashierId, machineId, beginTime, endTime, endTime] as const;

/** Change that went to member cards is no payment for goods, but money in the drawer. */
const takingsOf = (db: Db, row: Row): TakenAmount[] =>
  all<TakenAmount>(
    db,
    `select iif(info1 = 'recharge', 'pocketMoney', payWay) as payWay, sum(payMoney) as payAmount
     ${MONEY_OF_SHIFT} group by 1 order by min(payLine.rowid)`,
    ...salesOf(row),
  );

export const takingsOfSlip = (db: Db, id: string) => takingsOf(db, shiftOf(db, id));

export function takingsOfRunningShift(shop: Shop): TakenAmount[] {
  const shift = openShift(shop);
  return shift ? takingsOf(shop.db, shift) : [];
}

export const pocketMoneyOf = (db: Db, id: string): number =>
  takingsOfSlip(db, id).find(({ payWay }) => payWay === 'pocketMoney')?.payAmount ?? 0;

export function amountsOfSlip(
  db: Db,
  id: string,
): { demandDetail: TakingsDetail[]; payAmountList: TakenAmount[] } | [] {
  const row = shiftOf(db, id);
  if (!row.rowsJson) return [];
  return { demandDetail: JSON.parse(row.rowsJson), payAmountList: takingsOf(db, row) };
}

export function salesAndReturns(db: Db, id: string) {
  const sums = all<{ money: number }>(
    db,
    `select sum(payMoney) as money ${MONEY_OF_SHIFT} group by salesNo`,
    ...salesOf(shiftOf(db, id)),
  ).map(({ money }) => money);
  const sold = sums.filter((money) => money >= 0);
  const returned = sums.filter((money) => money < 0);
  return {
    paymentsCount: sold.length,
    paymentsSum: sum(sold),
    refundsCount: returned.length,
    refundsSum: -sum(returned),
  };
}

interface HandOver {
  slip: Partial<TakingsSlip>;
  rows: TakingsDetail[];
  pictures: PictureChange[];
}

/** Each shift is handed over once. Gives the moment from which on the next one may begin. */
export function handOver(db: Db, { slip, rows, pictures }: HandOver): string {
  const { id, status } = shiftOf(db, slip.id ?? '');
  if (status !== OPEN) throw new Refusal('该缴款单已经交接，不能重复提交');
  const endTime = dateTimeText();
  change(db, 'update shiftCycle set endTime = ?, bankId = ? where id = ?', endTime, slip.bankId ?? '', id);
  store(db, { slip: { ...slip, payTime: slip.payTime || endTime }, rows, pictures });
  return endTime;
}

export function correct(db: Db, changes: HandOver): void {
  const { status } = shiftOf(db, changes.slip.id ?? '');
  if (!FAILED.includes(status)) throw new Refusal('仅能修改审核未通过的缴款单');
  store(db, changes);
}

function store(db: Db, { slip, rows, pictures }: HandOver): void {
  const id = slip.id!;
  const stored: string[] = JSON.parse(shiftOf(db, id).picturesJson);
  const gone = pictures.filter(({ type }) => type === 'del').map(({ path }) => path);
  const kept = stored.filter((address) => !gone.some((name) => address.endsWith(`pos/img/${name}`)));
  const added = pictures
    .filter(({ type }) => type === 'add')
    .map(({ path }, place) => address(id, path, place));
  change(
    db,
    'update shiftCycle set status = ?, payTime = ?, rowsJson = ?, picturesJson = ? where id = ?',
    TO_CHECK,
    slip.payTime ?? '',
    JSON.stringify(rows.map(storedRow)),
    JSON.stringify([...kept, ...added]),
    id,
  );
}

const storedRow = ({ childPayList, ...row }: TakingsDetail): TakingsDetail => ({
  ...row,
  childPayDetailList: childPayList?.map(({ mposCode, payMoney = 0 }) => ({
    payobjectCode: mposCode,
    payMoney,
  })),
});

/** The picture itself, with the name under which it can be taken away again. */
function address(slipId: string, path: string, place: number): string {
  const kind = /^\.(jpe?g|png|bmp|gif)$/i.exec(extname(path))?.[1]?.toLowerCase();
  if (!kind) throw new Refusal('仅能上传图片');
  try {
    const name = `${slipId}-${Date.now()}-${place}.${kind}`;
    return `data:image/${kind};base64,${readFileSync(path, 'base64')}#pos/img/${name}`;
  } catch {
    throw new Refusal('图片读取失败，请重新选择图片');
  }
}
