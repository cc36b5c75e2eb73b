// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { takenText } from './brought-money';
import type { ReadyPayment } from './pay-screen';

/**
 * 10000 stand for one yuan. `receivedMoney` is the way's amount only where `paytype` is a single
 * way; a map brings its own amounts.
 */
const paid = (paytype: ReadyPayment['paytype'], receivedMoney = 60000) =>
  ({ paytype, online: ['wxpay'], stillDue: 60000, receivedMoney, returnMemberMoney: 0 }) as ReadyPayment;

test('the cashier gives back what he has taken, and nothing that phone, account or advance would have paid', () => {
  // In the last case wxpay drops out because it is in `online`, and pointpay because it is taken
  // later: 20000 and 10000 remain.
  expect([
    takenText(paid('cash', 100000)),
    takenText(paid('wxpay')),
    takenText(paid('memberpay')),
    takenText(paid('self_pay')),
    takenText(
      paid({ pre_pay: '30000', exchange_pay: '20000', brand_coupon: [], mei_grp_pay: '5000', cash: '5000' }),
    ),
    takenText(paid({ cash: '20000', unionpay: '10000', wxpay: '20000', pointpay: '10000' })),
  ]).toEqual(['cash 10.00（找零 4.00）', '', '', '', 'cash 0.50', 'cash 2.00、unionpay 1.00']);
});
