/** The held sales of the current way of selling: counted always, listed on demand. */

import { reactive } from 'vue';
import { toJson } from '@/backend/contract';
import { GOODS } from '@/backend/contract/classes';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { HeldSaleFilter, HeldSalePage, HeldSaleRow } from '@/backend/contract/held-sale';
import { app } from '@/core/application';
import {
  ask,
  formatErrorInfo,
  type NodeAjaxOptions,
  nodeAjax,
  silentStore,
  succeeds,
} from '@/core/calls/backend';
import { agreesTo, showBox, warn } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { getIdName } from '@/services/people/operator-names';
import type { Cashier } from '../cashier';
import { takesGoods } from '../modes/takes-goods';
import { forgetHeldSale, heldSaleKind, returnUnderWay } from './held-sale';

/** A row with the names by which the cashier may look for it. */
export interface ListedSale extends HeldSaleRow {
  guideName: string;
  cashierName: string;
}

export interface ViewedSale {
  goodssales: ListedSale;
  goodssalesDetail: SalesGoodsLine[];
}

const unreachable = (failure: unknown) => console.error(failure);

export function useHeldSales({ sale, screen }: Cashier) {
  const list = reactive({
    tempGoodsSalesPageInfo: { current: 1, size: 100, total: 0 },
    tempGoodsSalesParams: {} as HeldSaleFilter,
    /** The page shown; the list is open while it is there. */
    needSelectGoods: null as ListedSale[] | null,
    /** The held sale that is looked at without being recalled. */
    tmpSalesOrder: null as ViewedSale | null,
  });

  function tempGoodsSalesInit(): void {
    Object.assign(list.tempGoodsSalesPageInfo, { current: 1, size: 100 });
    list.tempGoodsSalesParams = {};
  }

  function query(told: NodeAjaxOptions<HeldSalePage>): HeldSalePage | null {
    const { current, size } = list.tempGoodsSalesPageInfo;
    const kind = heldSaleKind(sale);
    const filter = toJson(list.tempGoodsSalesParams);
    let page = null as HeldSalePage | null;
    nodeAjax([GOODS, 'queryTempGoodsSales', kind, filter, current - 1, size], {
      ...told,
      success: (reply) => {
        page = reply.data ?? null;
        if (!page) told.success?.(reply);
      },
    });
    list.tempGoodsSalesPageInfo.total = page?.total ?? 0;
    return page;
  }

  /** Renews the number of held sales that the screen shows: all of them, whatever was searched for last. */
  function selectHideOrderNum(): void {
    tempGoodsSalesInit();
    const page = query({ unreachable });
    screen.hideSalesNum = page?.total ?? 0;
    if (page) screen.heldIds = page.goodssales.map(({ id }) => id);
  }

  /** Opens the list; with `samePaging` it stays open and shows another page, or what a search has found. */
  function selectHideOrder(samePaging = false): void {
    if (sale.mode === 'return' || !app.canSales) return;
    if (sale.returned) {
      showBox({ text: returnUnderWay(sale.returned), kind: 'warning' });
      return;
    }
    if (!takesGoods(sale, '取单')) return;
    if (!samePaging) tempGoodsSalesInit();
    const refuse = (text: string) => showBox({ title: '没有找到挂单数据', text, kind: 'warning' });
    const page = query({
      success: ({ info }) => refuse(formatErrorInfo(info)),
      error: ({ info }) => refuse(formatErrorInfo(info)),
      unreachable: () => refuse(silentStore),
    });
    const total = page?.total ?? 0;
    if (!samePaging || !page) screen.hideSalesNum = total;
    if (page && total === 0 && !samePaging) screen.notice = '没有挂单';
    const rows = (page?.goodssales ?? []).map((row) => ({
      ...row,
      guideName: getIdName(row.guideId),
      cashierName: getIdName(row.cashierId),
    }));
    list.needSelectGoods = rows.length > 0 || samePaging ? rows : null;
  }

  function showPage(current: number, size = list.tempGoodsSalesPageInfo.size): void {
    Object.assign(list.tempGoodsSalesPageInfo, { current, size });
    selectHideOrder(true);
  }

  function search(params: HeldSaleFilter): void {
    list.tempGoodsSalesParams = params;
    showPage(1);
  }

  async function del_tmp_btn({ salesNo }: ListedSale): Promise<void> {
    list.needSelectGoods = null;
    const deletes = await agreesTo({
      title: '操作提示',
      text: '确定要删除挂单历史吗？删除后无法恢复',
      kind: 'warning',
      confirm: '确认删除',
      cancel: '取消',
      cancelFirst: true,
    });
    if (!deletes) return;
    const deleted = succeeds([GOODS, 'deleteTempGoodsSalesDetail', salesNo], { unreachable });
    if (deleted) {
      forgetHeldSale(salesNo);
      // The cart that was taken from it is a sale of its own now.
      if (sale.tmpSalesId === salesNo) sale.tmpSalesId = '';
    }
    selectHideOrder();
    if (deleted) tellInPassing('删除挂单历史成功');
    else warn('删除挂单历史失败', { kind: 'error' });
  }

  function view_tmp_btn(goodssales: ListedSale): void {
    const data = ask([GOODS, 'queryTempDetail4View', goodssales.id], { alert: true, unreachable });
    list.tmpSalesOrder = data ? { goodssales, goodssalesDetail: data.goodssalesDetail } : null;
  }

  return { list, selectHideOrderNum, selectHideOrder, showPage, search, del_tmp_btn, view_tmp_btn };
}

export type HeldSales = ReturnType<typeof useHeldSales>;
