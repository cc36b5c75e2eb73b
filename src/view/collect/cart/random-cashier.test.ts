// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { app } from '@/core/application';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { askedText, endTextQuestion } from '@/global/ask-text';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { payBy } from '../checkout/checkout-fixture';
import { useCoupon } from '../coupons/coupon-use';
import { useHeldSales } from '../held-sales/held-sales-list';
import { holdSale } from '../held-sales/hold-sale';
import { recallSale } from '../held-sales/recall-sale';
import { openMemberService } from '../member/member-fixture';
import { queryMsMember } from '../member/member-lookup';
import { outPreGoodsSales } from '../modes/given-up-order';
import { releaseOrder } from '../modes/released-order';
import { addUnit } from '../promotions/gift-choice';
import { usePromotionList } from '../promotions/promotion-list';
import { paidBefore, type Sale, type SalesGoodsLine } from '../sale-state';
import { choose } from './add-to-cart';
import { clearTr, delTr, eidtTr, hideinput, showinput } from './cart-editing';
import { followCart } from './cart-follow-up';

vi.mock('@/core/screen/painted', () => ({ painted: async () => {} }));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

const BAG = '6999090100018';
const goods = ['6999010100012', '6999010100043', '6999030100016', '6999010100036', '6999010300023', BAG];
const members = ['13900000001', '13900000002'];
const coupons = [1, 5, 6, 7].map((place) => `20260101${String(place).padStart(12, '0')}`);
/** Ordered ahead, with the advance that was paid. */
const orders: Record<string, number> = { YSD0001: 1000000, YSD0002: 3000000 };

/** Each run is another day; the seed in the test's name brings it back. */
const seed = Number(process.env.TILL_SEED ?? Date.now() % 1000000);
const steps = Number(process.env.TILL_STEPS ?? 150);
let state = seed + 1;
const below = (limit: number) => {
  state = (state * 48271) % 2147483647;
  return state % limit;
};
const oneOf = <T>(list: readonly T[]): T | undefined => list[below(list.length || 1)];

let shop: ReturnType<typeof openMemberService>;
let sale: Sale;
const living = effectScope();
beforeEach(() => {
  shop = openMemberService();
  sale = shop.sale;
  living.run(() => followCart(sale));
});
afterEach(() => {
  living.stop();
  shop.close();
});

/** What promotions give, and take off: nobody else makes more of it. */
const unitsGiven = ({ salesGoodsList }: Sale): number =>
  salesGoodsList.reduce((units, line) => units + (line.ispromotion === '1' ? line.salesNumber : 0), 0);

/** What is wrong with the cart, whatever was done to it. */
function faultsOf({ salesGoodsList: lines, totals, preSalesOrder }: Sale): string[] {
  const sum = lines.reduce((total, { dealPrice, salesNumber }) => total + dealPrice * salesNumber, 0);
  const used = lines.filter(({ ticketFlag }) => ticketFlag);
  const faults = {
    'the sum isn’t that of the lines': totals.totalPrice !== Math.round(sum / 100) * 100,
    'a line costs something else': lines.some(
      (line) => line.totalPrice !== line.dealPrice * line.salesNumber,
    ),
    'a coupon counts more than once':
      used.some(({ salesNumber }) => salesNumber !== 1) ||
      new Set(used.map(({ ticketNo }) => ticketNo)).size < used.length,
    'a bag costs something': lines.some(({ barCode, totalPrice }) => barCode === BAG && totalPrice !== 0),
    'another advance counts': preSalesOrder !== null && paidBefore(sale) !== orders[preSalesOrder.id],
  };
  return Object.entries(faults).flatMap(([fault, isThere]) => (isThere ? fault : []));
}

test(`random cashiers find no way to a wrong sum (TILL_SEED=${seed})`, {
  timeout: 10000 + steps * 50,
}, async () => {
  const { cashier } = shop;
  const list = usePromotionList(cashier);
  const held = useHeldSales(cashier);
  /** What was asked and told in this step. */
  let told: string[] = [];

  /** Answers whatever comes until the work is over. */
  async function during(work: unknown): Promise<void> {
    let isOver = false;
    Promise.resolve(work).finally(() => {
      isOver = true;
    });
    const moment = () => new Promise((passed) => setTimeout(passed));
    for (await moment(); !isOver || messageBoxes.length > 0; await moment()) {
      const box = messageBoxes.at(-1);
      const gifts = list.gifts.value;
      if (box) {
        told.push(box.text);
        answerBox(box.id, below(4) > 0 ? 'confirm' : 'cancel');
      } else if (askedText.value) endTextQuestion(null);
      else if (gifts) {
        addUnit(gifts, oneOf(gifts.gifts)!);
        if (below(2) > 0) list.submitGifts();
        else list.leaveGifts();
      }
    }
    await shop.followed();
  }

  async function type(line?: SalesGoodsLine): Promise<void> {
    await during(showinput(sale, line));
    const open = sale.salesGoodsList.find((each) => each.showinput);
    if (!open) return;
    open.salesNumber = below(9) + 1;
    await nextTick();
    await during(hideinput(sale, open));
  }

  const acts: Record<string, () => unknown> = {
    scan: () => during(shop.scan(`${below(4) + 1}*${oneOf(goods)}`)),
    choose: () => choose(sale, oneOf(sale.salesGoodsList)),
    f2: () => type(),
    touch: () => type(oneOf(sale.salesGoodsList)),
    arrows: () => during(eidtTr(sale, below(3) > 0 ? 'right' : 'left')),
    member: () => during(queryMsMember(cashier, oneOf(members)!)),
    nobody: () => app.msMember && during(queryMsMember(cashier, '')),
    coupon: () => sale.salesGoodsList.length > 0 && useCoupon(sale, oneOf(coupons)!),
    async promotions() {
      await during(list.queryPromotion());
      for (let times = below(3); times >= 0 && list.draft.value; times--)
        await during(list.selectPromotion(oneOf(list.draft.value.list)!));
      if (list.draft.value) await during(list.submitPromotion());
      list.close();
    },
    remove: () => during(delTr(sale)),
    clear: () => clearTr(sale),
    hold: () => during(holdSale(cashier)),
    async recall() {
      held.selectHideOrder();
      const row = oneOf(held.list.needSelectGoods ?? []);
      if (row) await during(recallSale(cashier, row, () => {}));
    },
    release: () => during(releaseOrder(cashier, oneOf(Object.keys(orders))!)),
    giveUp: () => sale.preSalesOrder && during(outPreGoodsSales(cashier)),
    async pay() {
      const { tmpSalesId, totals } = sale;
      const due = totals.totalPrice - paidBefore(sale);
      const documents = shop.stored().length;
      await during(shop.settle());
      const dialog = currentPayDialog();
      if (dialog) await during(payBy(dialog, 'cash'));
      closePayDialog();
      app.canSales = true;
      if (shop.stored().length === documents) return;
      const cash = `select payMoney from payLine where payWay = 'cash' order by rowid desc`;
      expect(shop.read((db) => db.prepare(cash).pluck().get())).toBe(due);
      held.selectHideOrderNum();
      expect(cashier.screen.heldIds).not.toContain(tmpSalesId || 'none');
    },
  };
  /** Only these lead away from an order, after a question, and from a held sale. */
  const endings = ['hold', 'recall', 'release', 'giveUp', 'pay'];

  const done: string[] = [];
  for (let step = 0; step < steps; step++) {
    const name = below(2) > 0 ? oneOf(['scan', 'scan', 'touch', 'arrows'])! : oneOf(Object.keys(acts))!;
    const { preSalesOrder, tmpSalesId } = sale;
    const given = unitsGiven(sale);
    told = [];
    done.push(name);
    await acts[name]!();
    await nextTick();
    const faults = faultsOf(sale);
    if (tmpSalesId !== sale.tmpSalesId && !endings.includes(name)) faults.push('the held sale is forgotten');
    const isAsked = name === 'pay' || told.some((text) => text.includes(preSalesOrder?.id ?? ''));
    if (preSalesOrder && preSalesOrder.id !== sale.preSalesOrder?.id && !isAsked)
      faults.push('the order is forgotten');
    if (unitsGiven(sale) > given && !['promotions', 'recall', 'release'].includes(name))
      faults.push('gifts multiply');
    expect(faults, done.slice(-15).join(', ')).toEqual([]);
  }
});
