import { vi } from 'vitest';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { APPLE, lineOf, sell } from '@/backend/store/testing/own-store';
import { app } from '@/core/application';
import type { Delivery } from '@/view/delivery/delivery';
import { withFreight } from '@/view/delivery/freight-quote';
import { convertedOnce } from '@/view/delivery-conversion/converted-once';
import { deliverableSales, newDeliverableFilter } from '@/view/delivery-conversion/deliverable-sales';
import { useConversion } from '@/view/delivery-conversion/use-conversion';
import { broughtTomorrow } from '../brought-home';
import type { Deal } from './deal';

vi.stubGlobal('sessionStorage', { getItem: () => null, setItem: () => {} });

const member = 'm80000002';
const units = { this: 10, other: 11 };
/** Nobody pays for the way there. */
const NEARBY = '330102';
const PRICE = 39800;

export const deals: Record<string, Deal> = {
  'sales sent home for nothing': {
    once: convertedOnce,
    method: 'newTurnSendHomeBill',
    records: 'queryTakeOutList',
    parameters: { posShop: 'true' },
    open(_, which) {
      Object.assign(app, { mapDict: { logistics_mode: { shop: '门店配送' } } });
      for (const [requestId, number] of Object.entries(units)) {
        const money = { realPay: number * PRICE, receivedMoney: number * PRICE };
        sell({ requestId, lines: [lineOf(APPLE, number, PRICE)], info: { ...money, memberId: member } });
      }
      const offered = deliverableSales.query(newDeliverableFilter()) as GoodsSales[];
      const sales = offered.filter(({ salesNumber }) => salesNumber === units[which]);
      if (sales.length === 0) return null;
      let isOver = false;
      const work = useConversion(() => {
        isOver = true;
      });
      work.begin(sales);
      const { delivery, screen } = work.conversion.value!;
      const nearby = { ...delivery, receiver: { ...delivery.receiver, district: NEARBY } };
      work.take(withFreight(broughtTomorrow(nearby, '')!, screen) as Delivery);
      return async () => {
        await work.submit();
        return isOver ? 'done' : 'read';
      };
    },
    booked(db) {
      const of = (number: number) =>
        db
          .prepare(`select count(*) from sale where kind = 'takeOut' and linesJson like ?`)
          .pluck()
          .get(`%"salesNumber":${number},%`) as number;
      return [of(units.this), of(units.other)];
    },
  },
};
