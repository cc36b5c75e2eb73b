/** Finished sales that are sent home together: how the cashier gets there, and what the shop's books say afterwards. */

import type { GoodsSales } from '@/backend/contract/sales-record';
import { sell } from '@/backend/store/testing/own-store';
import type { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { deliverableSales, newDeliverableFilter } from '@/view/delivery-conversion/deliverable-sales';
import { useConversion } from '@/view/delivery-conversion/use-conversion';
import { broughtTomorrow } from './brought-home';
import { fromOutside } from './steps';

type Shop = ReturnType<typeof openCheckout>;

const member = 'm80000002';

/** Three sales of two apples each, in cash: less isn't delivered. */
export function sellSales(): void {
  for (const requestId of ['a', 'b', 'c']) sell({ requestId, info: { memberId: member } });
}

const search = { from: '' };
const offered = (): GoodsSales[] =>
  fromOutside(() => {
    const sales = deliverableSales(search).query(newDeliverableFilter()) as GoodsSales[];
    return sales.filter(({ memberId }) => memberId === member);
  });

/** Each press brings the delivery a step on. `coupon` pays for the freight. */
export function conversionTo(district: string, coupon = '') {
  const { conversion, begin, take, submit } = useConversion(() => {});
  return {
    isOver: () => !conversion.value && offered().length === 0,
    async press() {
      if (!conversion.value) begin(offered(), search);
      if (!conversion.value) return;
      const delivery = broughtTomorrow(conversion.value.delivery, coupon);
      if (!delivery) return;
      take({ ...delivery, receiver: { ...delivery.receiver, district } });
      await submit();
    },
  };
}

/** Apart from the example shop's own, there is one bill: it brings all that was sold, and its freight is paid. */
export function billDisagreements(shop: Shop, freight: number): string[] {
  const bills = shop.read((db) =>
    db
      .prepare(
        `select completed, linesJson, (select sum(payMoney) from payLine where payLine.salesNo = sale.salesNo) as paid
         from sale where kind in ('freight', 'takeOut') and cancelled = 0 and salesNo not like 'TQ%'`,
      )
      .all(),
  ) as { completed: number; linesJson: string; paid: number | null }[];
  const told = bills.map(({ completed, linesJson, paid }) => {
    const units = JSON.parse(linesJson).reduce(
      (sum: number, line: { salesNumber: number }) => sum + line.salesNumber,
      0,
    );
    return `${completed ? 'done' : 'open'}, ${units} units, paid ${paid ?? 0}`;
  });
  const expected = `done, 6 units, paid ${freight}`;
  return told.length === 1 && told[0] === expected ? [] : [`bills: ${told.join('; ')}`];
}

/** Freight coupons that were used up. */
export const usedCoupons = (shop: Shop): unknown[] =>
  shop.read((db) =>
    db
      .prepare(
        `select name from memberTicket where used = 1 and name like '%运费%' and usedBy not like 'TQ%'`,
      )
      .pluck()
      .all(),
  );
