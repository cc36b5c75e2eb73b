// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { app } from '@/core/application';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { askedText, endTextQuestion } from '@/global/ask-text';
import { jiao, type Money, yuan } from '@/services/money';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { closeRefund, currentRefund, settle } from '@/view/refund/open-refund';
import { paidOut } from '@/view/refund/refund-inputs';
import { returnable, setPicked } from '@/view/returns/return-lines';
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
import { beginExchange, goExchangeSales } from '../returns/exchange';
import { beginReturn, endReturn } from '../returns/return-mode';
import { settleReturn } from '../returns/sale-return';
import { paidBefore, type Sale, type SalesGoodsLine } from '../sale-state';
import { choose } from './add-to-cart';
import { clearTr, delTr, eidtTr, hideinput, showinput } from './cart-editing';
import { followCart } from './cart-follow-up';

vi.mock('@/core/screen/painted', () => ({ painted: async () => {} }));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

const BAG = '6999090100018';
/**
 * The order matters: buyer turns a member's place here into the column of prices, 1 or 2, with 0
 * for an unknown customer.
 */
const members = ['13900000001', '13900000002'];
/** What one piece costs an unknown customer, and each of the members. */
const prices: Record<string, [Money, Money, Money]> = {
  '6999010100012': [20_000, 19_000, 18_000],
  '6999010100043': [35_000, 33_000, 31_000],
  '6999030100016': [2_380_000, 2_280_000, 2_180_000],
  '6999010100036': [30_000, 30_000, 30_000],
  '6999010300023': [1_290_000, 1_220_000, 1_155_000],
  [BAG]: [0, 0, 0],
};
const goods = Object.keys(prices);
const coupons = [1, 5, 6, 7].map((place) => `20260101${String(place).padStart(12, '0')}`);
/** Ordered ahead, with the advance that was paid. */
const orders: Record<string, number> = { YSD0001: 1000000, YSD0002: 3000000 };

/** Each run is another day; the seed in the test's name brings it back. */
const seed = Number(process.env.TILL_SEED ?? Date.now() % 1000000);
const steps = Number(process.env.TILL_STEPS ?? 400);
/**
 * One is added because a state of 0 would stay 0 forever. Seed 0 thus starts at 1, the first draw
 * moves the state to 48271, and 48271 % 6 = 1 gives precision 2.
 */
let state = seed + 1;
/**
 * Gives a whole number from 0 to limit - 1. Every draw moves the one shared state, so adding,
 * removing or reordering draws changes the whole run that a seed stands for.
 */
const below = (limit: number) => {
  // The product stays below 2 to the power of 53, so the remainder is exact and a seed repeats the
  // same run everywhere.
  state = (state * 48271) % 2147483647;
  return state % limit;
};
/** How the shop rounds cash, and whether it rounds all other money too. */
const precision = below(6) + 1;
const roundsAll = below(3) === 0;
/**
 * Indexed by precision - 1. For 3.78 yuan they give 3.78, 3.8, 3.5, 3.7, 4 and 3. They see amounts
 * without a sign; toPay puts it back, so money paid out is rounded like money taken in.
 */
const roundings: ((due: Money) => Money)[] = [
  (due) => due,
  (due) => Math.round(due / jiao) * jiao,
  (due) => Math.floor(due / (5 * jiao)) * 5 * jiao,
  (due) => Math.floor(due / jiao) * jiao,
  (due) => Math.round(due / yuan) * yuan,
  (due) => Math.floor(due / yuan) * yuan,
];
/** Below 0 the customer gets it. */
const toPay = (due: Money, way: string): Money =>
  way === 'cash' || roundsAll ? Math.sign(due) * roundings[precision - 1]!(Math.abs(due)) : due;

/**
 * An empty list gives undefined but still uses up a draw.
 */
const oneOf = <T>(list: readonly T[]): T | undefined => list[below(list.length || 1)];

let shop: ReturnType<typeof openMemberService>;
let sale: Sale;
/**
 * Holds the watchers that followCart starts. A stopped scope cannot run again, so this one serves
 * the single test of the file.
 */
const living = effectScope();
beforeEach(() => {
  shop = openMemberService();
  sale = shop.sale;
  // The rounding drawn from the seed is written into the shop's settings before followCart starts,
  // so the till and toPay round alike from the first step.
  const ofShop = app.settingGroups['qom-pos.properties'] as object;
  const rounding = { 'syn.posqom.precisiontype': precision, isAllPayTypeGainLoss: roundsAll };
  for (const [itemKey, value] of Object.entries(rounding))
    Object.assign(ofShop, { [itemKey]: { itemKey, itemName: '', itemValue: String(value) } });
  living.run(() => followCart(sale));
});
afterEach(() => {
  living.stop();
  shop.close();
});

/** Units that promotions give: nothing else may add to them. */
const unitsGiven = ({ salesGoodsList }: Sale): number =>
  salesGoodsList.reduce((units, line) => units + (line.ispromotion === '1' ? line.salesNumber : 0), 0);

/** Whom the till serves: nobody, or one of the members. */
const buyer = () => 1 + members.indexOf(app.msMember?.mobile ?? '');

/** Goods that neither a promotion nor a coupon has priced cost the buyer what they always do. */
const isMispriced = (line: SalesGoodsLine): boolean =>
  line.ispromotion !== '1' &&
  !line.inPromotion &&
  !line.ticketFlag &&
  !line.inTicketFlag &&
  line.dealPrice !== prices[line.barCode ?? '']?.[buyer()];

/** What is wrong with the cart, whatever was done to it. */
function faultsOf({ salesGoodsList: lines, totals, preSalesOrder }: Sale): string[] {
  // Computed from price and units rather than from each line's totalPrice, so a wrong line total
  // cannot hide a wrong sum. Both are checked separately below.
  const sum = lines.reduce((total, { dealPrice, salesNumber }) => total + dealPrice * salesNumber, 0);
  // Two lines with the same coupon number leave a set of 1 for 2 lines, which counts as a fault.
  const used = lines.filter(({ ticketFlag }) => ticketFlag);
  const faults = {
    'the sum isn’t that of the lines': totals.totalPrice !== Math.round(sum / 100) * 100,
    'a line costs something else': lines.some(
      (line) => line.totalPrice !== line.dealPrice * line.salesNumber,
    ),
    'a coupon counts more than once':
      used.some(({ salesNumber }) => salesNumber !== 1) ||
      new Set(used.map(({ ticketNo }) => ticketNo)).size < used.length,
    'somebody else’s price': sale.mode === 'goods' && lines.some(isMispriced),
    'a bag costs something': lines.some(({ barCode, totalPrice }) => barCode === BAG && totalPrice !== 0),
    'another advance counts': preSalesOrder !== null && paidBefore(sale) !== orders[preSalesOrder.id],
  };
  return Object.entries(faults).flatMap(([fault, isThere]) => (isThere ? fault : []));
}

// Each step does one random act, answers whatever the till asks meanwhile, and then checks the
// cart. The time limit grows with the steps: 400 of them get 30 seconds.
test(`random cashiers find no way to a wrong sum (TILL_SEED=${seed})`, {
  timeout: 10000 + steps * 50,
}, async () => {
  const { cashier } = shop;
  const list = usePromotionList(cashier);
  const held = useHeldSales(cashier);
  const done: string[] = [];
  const lately = () => done.slice(-15).join(', ');
  /** What was asked and told in this step. */
  let told: string[] = [];

  /** Answers whatever comes until the work is over. */
  async function during(work: unknown): Promise<void> {
    let isOver = false;
    // Also takes plain values and work that is finished already. Work that fails ends the loop
    // too.
    Promise.resolve(work).finally(() => {
      isOver = true;
    });
    // A timer lets waiting promise callbacks run first, so the loop looks at what the work has led
    // to.
    const moment = () => new Promise((passed) => setTimeout(passed));
    // A box may outlast the work that opened it, so the loop goes on until the boxes are gone as
    // well.
    for (await moment(); !isOver || messageBoxes.length > 0; await moment()) {
      const box = messageBoxes.at(-1);
      const gifts = list.gifts.value;
      if (box) {
        told.push(box.text);
        // Three of four boxes are confirmed, which lets most acts get through while refusals still
        // occur.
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
    // The open line is looked up afterwards, because showinput can be called without a line and
    // need not open one.
    const open = sale.salesGoodsList.find((each) => each.showinput);
    if (!open) return;
    open.salesNumber = below(9) + 1;
    // Watchers see the typed number before the input is closed.
    await nextTick();
    await during(hideinput(sale, open));
  }

  /** What each sale may still give back. Goods that are exchanged are worth what they cost, however cash was rounded. */
  const left = new Map<string, Money>();
  // Cash rounding may take a sale below zero, but by less than one yuan. With 3.5 left and 4 paid
  // out, the rest of -0.5 passes and is stored as 0.
  function giveBack(salesNo: string, money: Money): void {
    const rest = left.get(salesNo)! - money;
    expect(rest, `${salesNo}: ${lately()}`).toBeGreaterThan(-yuan);
    left.set(salesNo, Math.max(0, rest));
  }

  /** The last sale, and what changed hands for it after those pay lines; below 0 the customer got it. */
  const paidSince = (lines: number) =>
    shop.read((db) =>
      db
        .prepare(
          `select max(salesNo) as salesNo, total(iif(payWay in ('cash', 'unionpay'), payMoney, 0)) as money
             from payLine where rowid > ?`,
        )
        .get(lines),
    ) as { salesNo: string; money: Money };
  // Taken before a payment, this marks where paidSince begins to count; an empty table gives 0.
  const payLines = () =>
    shop.read((db) => db.prepare('select coalesce(max(rowid), 0) from payLine').pluck().get()) as number;

  // Adding 1 includes the full returnable number; 0 is possible too, so a return may end up with
  // nothing picked.
  function pickSome(): void {
    for (const line of sale.salesGoodsList) setPicked(line, below(returnable(line) + 1));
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
      // Counts from 0, 1 or 2 down to 0, so one to three promotions are chosen, fewer if the draft
      // goes away.
      for (let times = below(3); times >= 0 && list.draft.value; times--)
        await during(list.selectPromotion(oneOf(list.draft.value.list)!));
      if (list.draft.value) await during(list.submitPromotion());
      list.close();
    },
    remove: () => during(delTr(sale)),
    clear: () => clearTr(sale),
    hold: () => during(holdSale(cashier)),
    async recall() {
      // Emptied first, so that the row comes from the list fetched now and not from one of an
      // earlier step.
      held.list.needSelectGoods = null;
      held.selectHideOrder();
      const row = oneOf(held.list.needSelectGoods ?? []);
      if (row) await during(recallSale(cashier, row, () => {}));
    },
    release: () => during(releaseOrder(cashier, oneOf(Object.keys(orders))!)),
    giveUp: () => sale.preSalesOrder && during(outPreGoodsSales(cashier)),
    async pay() {
      // Read before settling, since a finished payment changes the sale.
      const { tmpSalesId, totals } = sale;
      const earlier = paidBefore(sale);
      const old = sale.returned?.sale?.salesNo;
      const difference = totals.totalPrice - earlier;
      // Only money that comes in has a choice of ways. If the rounded difference is zero or
      // negative, cash is used.
      const way = toPay(difference, 'cash') > 0 ? oneOf(['cash', 'unionpay'])! : 'cash';
      const due = toPay(difference, way);
      const linesBefore = payLines();
      await during(shop.settle());
      const dialog = currentPayDialog();
      if (dialog) await during(payBy(dialog, way));
      closePayDialog();
      app.canSales = true;
      // Without new pay lines no payment took place, and there is nothing to book.
      if (payLines() === linesBefore) return;
      const { salesNo, money } = paidSince(linesBefore);
      expect(money, lately()).toBe(due);
      // Money that is paid out is rounded with the old goods, money that comes in with the new ones.
      const worth = due < 0 ? totals.totalPrice : earlier + due;
      // With rounding to whole yuan, 50 paid before and new goods for 30.4, the customer gets 20.
      // The old sale is charged 30.4 + 20 = 50.4, and giveBack allows the 0.4 too much.
      if (old) giveBack(old, worth - due);
      left.set(salesNo, worth);
      // Renews the held ids before the check that the paid sale is no longer among them.
      held.selectHideOrderNum();
      expect(cashier.screen.heldIds).not.toContain(tmpSalesId || 'none');
    },
    async giveBack() {
      const salesNo = oneOf([...left.keys()]);
      if (!salesNo) return;
      await during(beginReturn(sale, 'some', salesNo));
      if (sale.mode !== 'return') return;
      pickSome();
      await during(settleReturn(cashier));
      const open = currentRefund();
      if (open) {
        const { state, refund } = open;
        const worth = refund.lines.reduce(
          (sum, { dealPrice, salesReturnNo }) => sum + dealPrice * salesReturnNo,
          0,
        );
        const way = state.entries.find(({ money }) => money > 0)?.way ?? '';
        const money = paidOut(state);
        const rest = left.get(salesNo)!;
        // A single way pays out exactly the rounded worth, but never more than the sale has left.
        if (state.isSingle) expect(money, lately()).toBe(Math.min(toPay(worth, way), rest));
        // Of several ways the cash alone is rounded.
        else expect(Math.abs(money - Math.min(worth, rest)), lately()).toBeLessThan(yuan);
        await during(settle(open));
        // The refund counts only once it is no longer open; otherwise the sale keeps what it had
        // left.
        if (!currentRefund()) giveBack(salesNo, money);
      }
      closeRefund();
      endReturn(sale);
    },
    async exchange() {
      const salesNo = oneOf([...left.keys()]);
      if (!salesNo) return;
      await during(beginExchange(cashier, salesNo, 'some'));
      if (sale.mode !== 'return') return;
      pickSome();
      await during(goExchangeSales(cashier));
      // Still being in return mode means the exchange did not go ahead. Otherwise the old goods
      // are booked by a later pay.
      if (sale.mode === 'return') endReturn(sale);
    },
  };
  /** Only these acts may take an order (after a question) or a held sale out of the cart. */
  const endings = ['hold', 'recall', 'release', 'giveUp', 'pay', 'giveBack', 'exchange'];

  for (let step = 0; step < steps; step++) {
    // Half of the steps come from four quick acts, with scan twice as likely, so the cart keeps
    // filling up between acts that empty it.
    const name = below(2) > 0 ? oneOf(['scan', 'scan', 'touch', 'arrows'])! : oneOf(Object.keys(acts))!;
    // These values are kept from before the act, to tell afterwards what it took away or added.
    const { preSalesOrder, tmpSalesId } = sale;
    const given = unitsGiven(sale);
    told = [];
    done.push(name);
    await acts[name]!();
    await nextTick();
    const faults = faultsOf(sale);
    const isOther = told.some((text) => text.includes('挂单商品已清空'));
    if (tmpSalesId !== sale.tmpSalesId && !endings.includes(name) && !isOther)
      faults.push('the held sale is forgotten');
    // An order may leave the cart by payment or after a box that named its id, but not silently.
    const isAsked = name === 'pay' || told.some((text) => text.includes(preSalesOrder?.id ?? ''));
    if (preSalesOrder && preSalesOrder.id !== sale.preSalesOrder?.id && !isAsked)
      faults.push('the order is forgotten');
    // Units given may grow only through acts that choose promotions or bring in another sale or
    // order.
    if (unitsGiven(sale) > given && !['promotions', 'recall', 'release'].includes(name))
      faults.push('gifts multiply');
    expect(faults, lately()).toEqual([]);
  }
});
