/** What a member may fetch, over all his deposits, and how much of it he takes now. */

import { reactive } from 'vue';
import { DEPOSITS } from '@/backend/contract/classes';
import type { DepositGoodsRow, DepositOfGoods } from '@/backend/contract/deposit';
import { answerTo, refusalIn } from '@/core/calls/backend';
import type { Picked } from '@/services/goods/kinds-and-brands';
import type { CodedUnits } from '@/view/codes/code-faults';
import { type CodesByGoods, codesToCheck, type MovingGoods, movingGoods } from '@/view/codes/moving-codes';
import { askStore } from '@/view/records/ask-store';
import { newRecordList, type RecordFilter, type RecordScreen } from '@/view/records/record-list';
import { notListed } from './quantities';

interface GoodsFilter extends RecordFilter {
  goods: string;
  kinds: Picked[];
  /** Null until somebody has chosen. */
  brands: Picked[] | null;
}

interface GoodsOwner {
  id: string;
  name: string;
  mobile: string;
  /** Encrypted; only for his proof. */
  password?: string;
  codes: CodesByGoods;
}

export interface PickedGoods extends DepositGoodsRow {
  owner: GoodsOwner;
  pickInNumber: number;
}

const needsCodes = ({ isNeedInputSerialNumber = '' }: DepositGoodsRow): boolean =>
  ['1', '2'].includes(isNeedInputSerialNumber);

/** All that the goods are known by is asked for, and whatever the pick-up needs. */
const askedCodes = ({ securityCodeFlag, isNeedInputSerialNumber }: DepositGoodsRow): string =>
  [securityCodeFlag, isNeedInputSerialNumber].includes('1') ? '1' : '2';

/** The goods whose pieces need codes when they are fetched, as their dialog asks for them. */
export const movingOf = (rows: readonly PickedGoods[]): Map<string, MovingGoods> =>
  movingGoods(
    rows.filter(needsCodes).map((row) => ({
      barCode: '',
      salesPrice: 0,
      ...row,
      securityCodeFlag: askedCodes(row),
    })),
    ({ pickInNumber }) => pickInNumber,
  );

/** Checked is only what the pick-up needs, which may be less than the dialog asks for. */
export const codesToPick = (rows: readonly PickedGoods[]): CodedUnits[] =>
  codesToCheck(movingOf(rows), rows[0]?.owner.codes ?? {}).map((units) => {
    const needed = rows.find(({ goodsId }) => goodsId === units.goodsId)?.isNeedInputSerialNumber;
    const codes = units.rows.map((code) => ({ ...code, securityCodeFlag: needed }));
    return { ...units, securityCodeFlag: needed, rows: codes };
  });

/** The store gets with each code both marks of its goods. */
export const sentCodes = (rows: readonly PickedGoods[]): CodesByGoods =>
  Object.fromEntries(
    rows.flatMap(({ goodsId, owner, securityCodeFlag = '', isNeedInputSerialNumber = '' }) => {
      const codes = owner.codes[goodsId];
      if (!codes) return [];
      return [[goodsId, codes.map((code) => ({ ...code, securityCodeFlag, isNeedInputSerialNumber }))]];
    }),
  );

/** Between none and all that he may fetch here. */
export const setPicked = (row: PickedGoods, units: number): void => {
  row.pickInNumber = Math.max(0, Math.min(units, row.officePickNum));
};

const goodsScreen: RecordScreen<PickedGoods, DepositOfGoods[], GoodsFilter> = {
  query: ({ text, goods, brands, kinds }) =>
    askStore(
      null,
      [
        DEPOSITS,
        'queryDepositGoodsInfo',
        text.trim(),
        goods.trim(),
        brands?.map(({ id }) => id) ?? null,
        kinds.map(({ id }) => id).join(','),
      ],
      (found) => {
        if (!found) return [];
        const { memberId: id, name, mobile, password, goodsList } = found;
        const owner: GoodsOwner = reactive({ id, name, mobile, password, codes: {} });
        return goodsList.map((row) => reactive({ ...row, owner, pickInNumber: 0 }));
      },
    ),
  idOf: ({ goodsId }) => goodsId,
  /** The deposits from which this shop can take the goods, the oldest first. */
  detail: ({ owner, goodsId }) =>
    askStore(null, [DEPOSITS, 'findGoodsSalesDepositBySalesId', owner.id, goodsId], (found) =>
      (found ?? [])
        .filter(({ officePickNum }) => officePickNum > 0)
        .toSorted((one, other) => one.depositDate.localeCompare(other.depositDate)),
    ),
  textIsForStore: true,
  missing: ({ text }) => (text.trim() ? null : { text: '请输入会员号/手机号' }),
};

export function openGoods() {
  const filter: GoodsFilter = reactive({ text: '', goods: '', kinds: [], brands: null });
  return { filter, records: newRecordList(goodsScreen, filter) };
}

/** Why a scanned code opens the goods of no other member; null when it does. */
export function otherOwnerRefusal(scanned: string): string | null {
  // A quantity stands before goods only.
  if (scanned.includes('*')) return notListed;
  const answer = answerTo([DEPOSITS, 'queryDepositGoodsInfo', scanned, '', null, '']);
  if (answer.end === 'unknown') return refusalIn(answer);
  return answer.end === 'done' && answer.data ? null : notListed;
}
