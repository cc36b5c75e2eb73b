/*
 * Takes stored sales through the whole return, from choosing the units to settling the refund, and
 * checks what each way pays out. A sale is stored first, openReturn picks units of it and opens
 * the refund, the test reads or switches its entries, and settle ends it. Parts of one sale come
 * back one after the other, each settled before the next is opened, because the later part builds
 * on what the store has kept of the earlier ones. The helpers share `shop`, which is opened anew
 * before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { lineOf, saleOf } from '@/backend/store/testing/own-store';
import { ask } from '@/core/calls/backend';
import { takeLateCodes } from '@/core/screen/late-codes';
import { answering } from '@/core/screen/message-boxes-fixture';
import { passingNotice } from '@/core/screen/passing-notice';
import { lateCodes } from '@/core/screen/scans';
import type { Money } from '@/services/money';
import { getGainsLoss, roundingRule } from '@/services/payments/cash-rounding';
import { newView } from '@/view/collect/cashier';
import { openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { beginReturn } from '@/view/collect/returns/return-mode';
import { codesOf, refundOf, settleReturn } from '@/view/collect/returns/sale-return';
import { goodsReturn } from '@/view/returns/goods-return';
import { returnable, setPicked } from '@/view/returns/return-lines';
import { closeRefund, currentRefund, openRefund, settle } from './open-refund';
import { autoPayInputValue, changeRefundPayType, paidOut } from './refund-inputs';

let shop: ReturnType<typeof openCheckout>;
beforeEach(() => {
  shop = openCheckout();
});
afterEach(() => {
  // The open refund lives outside the shop, and the last test leaves one open, so it is closed
  // here before it can reach the next test.
  closeRefund();
  shop.close();
});

/** The same sales at each run. */
function dice(seed: number) {
  // The state must not start at zero, or it would stay there. The product stays below 2^53, so the
  // remainder is exact. Seed 7919 gives 382258049 first, and its remainder by 3 is 2, which picks
  // mode 5 in the first run.
  let state = seed;
  return (limit: number) => {
    state = (state * 48271) % 2147483647;
    return state % limit;
  };
}

/** Sold in cash, or for some cash and a card. */
function sellSome(below: (limit: number) => number, requestId: string) {
  // One to three units of each article, at a unit price from 100 to 400,000 in steps of 100.
  const lines = ['1184', '6999010100043'].map((code) => lineOf(code, 1 + below(3), (1 + below(4000)) * 100));
  const due = lines.reduce((sum, { totalPrice }) => sum + totalPrice, 0);
  const inOneWay = below(3) === 0;
  const rounding = getGainsLoss(due, inOneWay ? 'cash' : {}, roundingRule());
  const { gainsLoss, gainsLossTotalPrice: paid } = rounding;
  // Between 1 and 98 percent of the sum, cut down to a multiple of 1,000; the card takes the rest,
  // so both always add up to what was paid. Of 123,400 at 50 percent, 61,700 becomes 61,000 in
  // cash and 62,400 on the card.
  const cash = Math.floor((paid * (1 + below(98))) / 100 / 1000) * 1000;
  const payWay = inOneWay ? 'cash' : { cash: String(cash), unionpay: String(paid - cash) };
  const info = { duePay: due, realPay: paid, receivedMoney: paid, gainsLoss };
  return { paid, salesNo: ask(saleOf({ requestId, lines, info, payWay }))!.salesNo };
}

/**
 * Null once the sale can't be taken back any more, which is what ends the loop over its parts.
 */
async function openReturn(salesNo: string, unitsOf: (most: number) => number) {
  const { sale } = shop;
  await answering(beginReturn(sale, 'some', salesNo));
  if (!sale.returned) return null;
  const left = sale.salesGoodsList.map(returnable);
  const units = left.map(unitsOf);
  // The dice stay below the number they are given, so a line with one unit left always throws 0.
  // When every line throws 0, all that is left comes back; without this the last units would never
  // return and the loop wouldn't end.
  const back = units.some((count) => count > 0) ? units : left;
  for (const [place, count] of back.entries()) setPicked(sale.salesGoodsList[place]!, count);
  await answering(settleReturn({ sale, screen: newView(), focusCode() {} }));
  return currentRefund()!;
}

test('whatever comes back in whichever parts, nobody gets more than he has paid', async () => {
  // Failures are gathered with their seed, so one run shows all of them and each can be played
  // again alone.
  const wrong: object[] = [];
  for (let seed = 1; seed <= 40; seed++) {
    // One sequence feeds the mode, the sale, the units and the cashier's choices. A throw added
    // anywhere changes everything after it in that run.
    const below = dice(seed * 7919);
    const mode = [1, 2, 5][below(3)]!;
    const isAllPayTypeGainLoss = below(4) === 0 ? 'true' : '';
    setParameters({ 'syn.posqom.precisiontype': String(mode), isAllPayTypeGainLoss });
    const { paid, salesNo } = sellSome(below, `s${seed}`);
    let back: Money = 0;
    for (let open = await openReturn(salesNo, below); open; open = await openReturn(salesNo, below)) {
      const { entries } = open.state;
      // Now and then the cashier pays all of it in cash.
      if (below(3) === 0) {
        // Only ways that hold money are switched, since the same call also switches a way on.
        for (const entry of entries) if (entry.money > 0) changeRefundPayType(open, entry);
        autoPayInputValue(open, entries.find(({ way }) => way === 'cash')!);
      }
      // Read before settling, because no refund is open afterwards.
      back += paidOut(open.state);
      await answering(settle(open));
      expect(currentRefund()).toBe(null);
    }
    // More than was paid is wrong in each mode. In mode 1 the parts must also add up to exactly
    // what was paid, while the other modes may leave the customer with less through rounding.
    if (back > paid || (mode === 1 && back < paid)) wrong.push({ seed, mode, paid, back });
  }
  expect(wrong).toEqual([]);
});

test('of a part that was paid by card, cash is paid out as the shop rounds it, and the card gets all of it', async () => {
  setParameters({ 'syn.posqom.precisiontype': '5' });
  const lines = [lineOf('1184', 3, 186_700)];
  const info = { duePay: 560_100, realPay: 560_100, receivedMoney: 560_100 };
  const { salesNo } = ask(saleOf({ lines, info, payWay: 'unionpay' }))!;
  const open = (await openReturn(salesNo, () => 1))!;
  const [card, cash] = ['unionpay', 'cash'].map(
    (way) => open.state.entries.find((each) => each.way === way)!,
  );
  const ticked = [];
  // First from card to cash, then back again: the second turn shows that the rounding made for
  // cash is undone and doesn't stick to the total.
  for (const [off, on] of [
    [card!, cash!],
    [cash!, card!],
  ] as const) {
    changeRefundPayType(open, off);
    changeRefundPayType(open, on);
    ticked.push([on.money, open.state.total]);
  }
  // One unit of 186,700 becomes 190,000 in cash, and the total follows; on the card it is 186,700
  // again.
  expect(ticked).toEqual([
    [190_000, 190_000],
    [186_700, 186_700],
  ]);
});

test('what rounding has kept of the cash of earlier parts comes off no other way', async () => {
  setParameters({ 'syn.posqom.precisiontype': '6' });
  const lines = [lineOf('1184', 2, 209_500)];
  const info = { duePay: 419_000, realPay: 419_000, receivedMoney: 419_000 };
  // The two ways make up 419,000, while each part is worth 209,500, so neither part matches what
  // one way had paid.
  const payWay = { cash: '175000', unionpay: '244000' };
  const { salesNo } = ask(saleOf({ lines, info, payWay }))!;
  let onCard = 0;
  for (let part = 1; part <= 2; part++) {
    const open = (await openReturn(salesNo, () => 1))!;
    onCard += open.state.entries.find(({ way }) => way === 'unionpay')!.money;
    await answering(settle(open));
  }
  // Only the sum over both parts is fixed: the card gets back all it had paid, whatever rounding
  // did to the cash.
  expect(onCard).toBe(244_000);
});

test('goods that are scanned over the questions before a refund join first, and the cashier asks for it again', async () => {
  const { sale } = shop;
  const { salesNo } = ask(saleOf({ lines: [lineOf('1184', 2, 39800)], payWay: 'cash' }))!;
  await answering(beginReturn(sale, 'all', salesNo));
  const joined: string[] = [];
  // The listener for late codes needs a scope that the test can stop, as a screen would when it
  // goes away.
  const screen = effectScope();
  screen.run(() => takeLateCodes((code) => joined.push(code)));
  const open = (...scanned: string[]) => {
    // Stands for a question asked before the refund opens. The codes arrive while it is running,
    // and its null refuses nothing, so only the codes can hold the refund back.
    const hasGuide = async () => {
      lateCodes.push(...scanned);
      return null;
    };
    const codes = codesOf({ sale, screen: newView(), focusCode() {} });
    return openRefund(refundOf(sale), goodsReturn({ returned: sale.returned!, hasGuide, codes, done() {} }));
  };
  await answering(open('1184', '1185'));
  // The codes may be handed over a little later than the opening returns, hence the wait.
  await vi.waitFor(() => expect(joined).toEqual(['1184', '1185']));
  expect([currentRefund(), passingNotice.value]).toEqual([null, '已加入，请再按 F8']);
  // Nothing is scanned this time, and the same return opens.
  await answering(open());
  expect(currentRefund()).not.toBeNull();
  screen.stop();
});
