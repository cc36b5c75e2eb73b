/** What a member may fetch, over all his deposits, and how much of it he takes now. */

import { reactive } from 'vue';
import { DEPOSITS } from '@/backend/contract/classes';
import type { DepositGoodsRow, DepositOfGoods } from '@/backend/contract/deposit';
import { answerTo, refusalIn } from '@/core/calls/backend';
import type { Picked } from '@/services/goods/kinds-and-brands';
import { type CodesByGoods, type MovingGoods, movingGoods } from '@/view/codes/moving-codes';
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

/** The goods whose pieces need codes when they are fetched. */
export const movingOf = (rows: readonly PickedGoods[]): Map<string, MovingGoods> =>
  movingGoods(
    rows.map(({ isNeedInputSerialNumber = '', ...row }) => ({
      barCode: '',
      salesPrice: 0,
      ...row,
      securityCodeFlag: isNeedInputSerialNumber,
    })),
    ({ pickInNumber }) => pickInNumber,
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
  /** Where this shop can take them from, the oldest first. */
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
