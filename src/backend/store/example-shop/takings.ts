/** Where the shop's takings go, what counts bank cards, and what else is handed over with them. */
import dayjs from 'dayjs';
import type { DepositBank } from '@/backend/contract/login-control';
import { type Db, insert } from '../database';
import { units } from '../money';

export const BANKS: DepositBank[] = [
  { id: 'bank-1', name: '工商银行人民路支行' },
  { id: 'bank-2', name: '建设银行西湖支行' },
];

export const TERMINALS = [{ mposCode: 'POS-8801' }, { mposCode: 'POS-8802' }];

/** One adds, one subtracts, one is no longer used, one stands on slips by itself, one brings a second. */
export const OTHER_HAND_OVERS = {
  showCase: { itemName: '展台租金', itemValue: 'true', dataPattern: '1' },
  expenses: { itemName: '门店零星支出', itemValue: 'true', dataPattern: '-1' },
  oldRent: { itemName: '旧柜台租金', itemValue: 'false', dataPattern: '1' },
  reserve: { itemName: '备用金', itemValue: 'true', ext1: 'default', dataPattern: '1' },
  parcel: { itemName: '代收快递费', itemValue: 'true', ext1: 'parcelFee', dataPattern: '1' },
  parcelFee: { itemName: '快递手续费', itemValue: 'true', dataPattern: '-1' },
};

export const DEFAULT_AMOUNTS = { reserve: units(200) };

/** Yesterday a guide took the shop's own cash to the bank. The partners' has never gone. */
export function addLastDeposit(db: Db): void {
  const day = dayjs().subtract(1, 'day').format('YYYY-MM-DD');
  insert(db, 'cashLog', {
    type: 'tax',
    bankId: 'bank-1',
    cashierId: 'op-2001',
    cashMoney: units(2368.5),
    amount: units(2300),
    totalBalance: units(68.5),
    oldCashMoney: units(20),
    beginTime: `${day} 00:00:00`,
    endTime: `${day} 21:40:00`,
  });
}
