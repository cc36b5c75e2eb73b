/** What the customer before got back for his goods: it is still being counted out while the next one comes. */
import { GOODS } from '@/backend/contract/classes';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import type { Money } from '@/services/money';
import type { SentRefund } from '@/view/refund/refund';
import { isPaidBack, wayName } from '@/view/refund/refund-entries';
import type { HandedOver } from '../sale-state';

interface WayBack {
  way: string;
  name: string;
  money: Money;
}

/** Cash stands out; the rest arrives by itself. */
function handedOver(salesDate: string, ways: WayBack[]): HandedOver | null {
  const cash = ways.findIndex(({ way }) => way === 'cash');
  const main = ways[Math.max(0, cash)];
  const beside = ways.filter((way) => way !== main);
  return main ? { salesDate, name: `退款（${main.name}）`, money: main.money, beside } : null;
}

export const lastReturn = ({ payment, saved }: SentRefund): HandedOver | null =>
  handedOver(saved!.salesDate, payment.entries.filter(isPaidBack));

/** The same of a return that the store holds; after a restart it tells whether the customer has his money. */
export function storedReturn({ salesNo, salesDate }: GoodsSales): HandedOver | null {
  const pays = answerTo([GOODS, 'queryGoodsSalesPay', salesNo]);
  const ways = ((pays.end === 'done' && pays.data) || []).map(({ payWay: way, payName, payMoney }) => ({
    way,
    name: wayName(app.shopPayWays, way, payName),
    money: Math.abs(payMoney),
  }));
  return handedOver(salesDate, ways);
}
