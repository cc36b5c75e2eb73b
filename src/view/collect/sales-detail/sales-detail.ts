/** What was sold: line by line, or summed by kinds of goods. Each view keeps its answer until it is asked for anew. */

import { reactive } from 'vue';
import { GOODS } from '@/backend/contract/classes';
import type { Person, SoldBy, SoldGoods, SoldWhere } from '@/backend/contract/stored-sales';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { today } from '@/core/dates';
import { warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';

/** What the store has answered, and for which tills. */
interface Found {
  rows: SoldGoods[];
  where: SoldWhere;
}

/** Today until midnight, sold by anybody. Times are "yyyy-MM-dd HH:mm:ss". */
const newQuery = () => ({
  beginTime: `${today()} 00:00:00`,
  endTime: `${today()} 23:59:59`,
  cashierId: '',
  guideId: '',
  salesNo: '',
  member: '',
  goods: '',
});

export type SalesDetail = ReturnType<typeof newSalesDetail>;

/** Made whole at each opening: this till's sales of the day, by the cashier who is logged in. */
export function newSalesDetail() {
  const state = reactive({
    query: newQuery(),
    where: 'host' as SoldWhere,
    by: 'sales' as SoldBy,
    /** Null: this view hasn't been asked for. */
    found: { sales: null, one: null, two: null } as Record<SoldBy, Found | null>,
    /** Who is logged in; nobody while the store doesn't say. */
    user: null as Person | null,
    cashiers: [] as Person[],
    guides: [] as Person[],
  });

  function resetSalesDetailCodeParam(): void {
    state.query = { ...newQuery(), cashierId: state.user?.id ?? '' };
  }

  function loadSalesDetailInfo(): void {
    const { query, where, by } = state;
    const { beginTime, endTime, cashierId, guideId, salesNo, member, goods } = query;
    if (!beginTime || !endTime) {
      warn(beginTime ? '结束时间不能为空' : '开始时间不能为空');
      return;
    }
    state.found[by] = null;
    const answer = answerTo([
      GOODS,
      'getSalesDetailInfo',
      beginTime,
      endTime,
      cashierId || null,
      guideId || null,
      salesNo.trim(),
      member.trim(),
      goods.trim(),
      where,
      by,
    ]);
    if (answer.end === 'done') state.found[by] = { rows: answer.data ?? [], where };
    else warn(refusalIn(answer) ?? '');
  }

  const people = answerTo([GOODS, 'getCurrentGuide', 'false', 'ALL']);
  if (people.end === 'done' && people.data) {
    const { currentUser, cashierList, guideList } = people.data;
    Object.assign(state, { user: currentUser, cashiers: cashierList, guides: guideList });
    resetSalesDetailCodeParam();
    loadSalesDetailInfo();
  } else warn(refusalIn(people) ?? '请求失败');

  return { state, resetSalesDetailCodeParam, loadSalesDetailInfo };
}

interface Column {
  name: string;
  field: keyof SoldGoods;
  /** Its share of the width. */
  width: number;
  shows?: 'money' | 'number';
}

const units: Column = { name: '数量', field: 'salesNumber', width: 1, shows: 'number' };
const amount: Column = { name: '金额', field: 'totalPrice', width: 1.3, shows: 'money' };
const kinds: Column[] = [{ name: '品类', field: 'kindName', width: 4 }, units, amount];

/** What each view shows of the store's rows. */
export const columnsOf = (view: SoldBy): Column[] =>
  views[view].filter((column) => column !== amount || setting('posSalesDetailSalesMoney'));

const views: Record<SoldBy, Column[]> = {
  sales: [
    { name: '单号', field: 'salesNo', width: 2.4 },
    { name: '时间', field: 'salesDate', width: 2.4 },
    { name: '商品', field: 'goodsName', width: 3 },
    { name: '条码', field: 'barCode', width: 1.9 },
    units,
    { name: '单价', field: 'dealPrice', width: 1.2, shows: 'money' },
    amount,
    { name: '收银员', field: 'cashierName', width: 1.1 },
    { name: '导购', field: 'guideName', width: 1.1 },
    { name: '会员', field: 'msName', width: 1.1 },
  ],
  one: kinds,
  two: kinds,
};
