/** Where the shop's takings go, what counts bank cards, and what else is handed over with them. */
import type { DepositBank } from '@/backend/contract/login-control';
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
