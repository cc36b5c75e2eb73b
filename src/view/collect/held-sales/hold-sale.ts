/** The cart is put aside until its customer comes back, and the next one is served. */
import { toJson } from '@/backend/contract';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { localStorageH2 } from '@/core/calls/large-value-store';
import { showBox } from '@/core/screen/message-boxes';
import type { Cashier } from '../cashier';
import { resetSale, type Sale } from '../sale-state';
import { heldSaleHeader, heldSaleKind, linesToHold, paymentBegun } from './held-sale';

/** Why this cart can't be held. */
function refusal(sale: Sale): string | null {
  if (sale.salesGoodsList.length === 0) return '没有商品需要挂单';
  return sale.stage ? paymentBegun : null;
}

/** False when the cart stays. */
export function holdSale({ sale, screen }: Cashier): boolean {
  if (sale.collect_index.returnMode || !app.canSales) return false;
  const refused = refusal(sale);
  if (refused) {
    showBox({ text: refused, kind: 'warning' });
    return false;
  }
  if (sale.depositList.length > 0) showBox({ text: '挂单时原寄存数据将会清空' });
  const id = save(sale);
  if (!id) return false;
  if (sale.promotionshowList) localStorageH2.setItem(id, JSON.stringify(sale.promotionshowList));
  resetSale(sale);
  screen.msCondition = '';
  return true;
}

const save = (sale: Sale): string | undefined =>
  ask(
    [
      'com.qom.pos.goods.GoodsBaseUtils',
      'salesPauseSave',
      toJson(heldSaleHeader(sale, app)),
      toJson(linesToHold(sale.salesGoodsList)),
      toJson(sale.gpRelations),
      toJson(sale.goodsTicketRelationList),
      heldSaleKind(sale.collect_index) === 'sales' ? null : toJson(sale.preSalesActivity ?? {}),
    ],
    {
      alert: true,
      unreachable: (failure) => {
        console.error(failure);
        showBox({ text: '没有收到挂单结果，请先在挂单列表中核对', kind: 'error' });
      },
    },
  );
