/** Services, a gift card, goods ordered ahead and those that are fetched: each as the cashier has them on his list. */

import { CARDS, MEMBERS, PRE_SALES, SERVICES } from '@/backend/contract/classes';
import { APPLE, goodsOf } from '@/backend/store/testing/own-store';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { preSaleModels } from '@/services/goods/pre-sale-models';
import type { Money } from '@/services/money';
import { cartTotals } from '@/view/collect/cart/cart-totals';
import { newSaleDelivery, saleDelivery, takeDelivery } from '@/view/collect/checkout/sale-delivery';
import { recalledSale } from '@/view/collect/held-sales/held-sale';
import { settledService } from '@/view/collect/modes/service-figures';
import type { PreSalesOrder, Sale } from '@/view/collect/sale-state';
import { withFreight } from '@/view/delivery/freight-quote';
import type { PayDialog } from '@/view/pay/pay-screen';
import { unfinishedCards, unfinishedSale, unfinishedService } from './books';
import { broughtTomorrow } from './brought-home';
import { unpaidOrderAhead } from './ordered-ahead';

export interface SpecialSale {
  put(sale: Sale): void;
  /** What the customer wants to pay now; all of it where nothing is said. */
  pays?: Money;
  /** What the cashier does first when the payment opens. False: it didn't work out, and he begins again. */
  opened?(sale: Sale, pay: PayDialog): boolean;
  /** What the sale costs with all that was added to it. */
  comesTo?: Money;
  /** The records in which it is finished when it was left unpaid. */
  records: (salesNo: string) => { repeatSettlementSales(): unknown };
}

const serveMember = () => {
  app.msMember = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000002'])!;
};

const withTotals =
  (content: () => Partial<Sale>) =>
  (sale: Sale): void => {
    serveMember();
    Object.assign(sale, content());
    sale.totals = cartTotals(sale, { posGwdBarcode: '', moneyscale: 10000 });
  };

const goods = (units: number) => {
  const [apple] = goodsOf(APPLE);
  const dealPrice = 39800;
  return { ...apple!, salesNumber: units, dealPrice, totalPrice: dealPrice * units };
};

/** A coupon pays three of the freight's six yuan. */
function sendHome(sale: Sale, pay: PayDialog): boolean {
  const begun = newSaleDelivery(sale);
  const quoted = typeof begun === 'string' ? begun : withFreight(begun, saleDelivery(sale));
  const delivery = typeof quoted === 'string' ? null : broughtTomorrow(quoted, '运费抵3元券');
  if (delivery) takeDelivery(sale, pay, delivery);
  return delivery !== null;
}

export const specialSales: Record<string, SpecialSale> = {
  'services are saved, then paid': {
    records: unfinishedService,
    put: withTotals(() => ({
      mode: 'service',
      salesServiceList: ask([SERVICES, 'queryServiceByCondition', 'FW001'])!.map(settledService),
    })),
  },
  'a gift card is saved, then paid': {
    records: unfinishedCards,
    put: withTotals(() => ({
      mode: 'card',
      cardGoodsList: [{ ...ask([CARDS, 'queryCardByCardNo', '70000101', 'buy'])! }],
    })),
  },
  'goods ordered ahead are paid in part': {
    records: (id) => unpaidOrderAhead(id, undefined, preSaleModels.pre_goods),
    put: withTotals(() => ({
      mode: 'pre_goods',
      preSalesActivity: { id: 'YS02', activityType: 'pre_goods' },
      salesGoodsList: [goods(5)],
    })),
    pays: 50000,
  },
  'goods are sent home': {
    records: unfinishedSale,
    put: withTotals(() => ({ mode: 'goods', salesGoodsList: [goods(8)] })),
    opened: sendHome,
    comesTo: 8 * 39800 + 60000 - 30000,
  },
  'the rest of an order is paid': {
    records: unfinishedSale,
    put: withTotals(() => {
      const order = ask([PRE_SALES, 'queryGoodsPreSalesOrderInfo', 'YSD0001'])!;
      return {
        ...recalledSale('', order, []),
        preSalesOrder: { ...order.goodssales } as unknown as PreSalesOrder,
      };
    }),
  },
};
