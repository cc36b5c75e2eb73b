/** The customer fetches goods of his order. Where he has paid an advance, he gets as much as that covers. */
import type { PreSalesOrder } from '@/backend/contract/pre-sales-order';
import type { PreSalesActivityType } from '@/backend/contract/pre-sales-order-utils';
import { setting } from '@/core/settings';
import { initMemberCheckModal } from '@/global/member-proof/ask-proof';
import { authMember } from '@/global/member-proof/auth-member';
import type { PreSaleModel } from '@/services/goods/pre-sale-models';
import type { Money } from '@/services/money';
import { initFirstDesShop, pickUpFields } from '@/services/places/pick-up-shops';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { ask, givenUp } from '@/view/pay/settle-run';
import { whoseGoods } from '@/view/records/whose-goods';
import { type HandOut, handOut, newHandOut } from './hand-out';
import { barredMember, keepsGoods, pickUpChosen } from './issue';
import { stateOf } from './order-actions';
import { advanceLeft, isBeyondAdvance, pickedNow, sumOf, unitsOf, unitsToLeave } from './order-figures';
import type { StoredOrder } from './order-records';

const refuse = (text: string): Refusal => inBox(text, 'error', '提示');

/**
 * A line fetched beyond its quantity has nothing open either. Without any lines this is true, so
 * such an order is refused as fully fetched.
 */
const isFetched = ({ lines }: StoredOrder): boolean => lines.every((line) => unitsOf(line).open === 0);

/** What the two kinds of order do differently. */
interface Fetching {
  /** Before the dialog opens. */
  refusal(stored: StoredOrder): Refusal | null;
  run(state: HandOut): Promise<boolean>;
  done: string;
}

/**
 * The two `run` functions are declared further down; function declarations are hoisted, so they
 * can be named here already.
 */
const kinds: Record<PreSalesActivityType, Fetching> = {
  pre_activity: {
    // `salesPickType` is turned into text first, so that 2 and "2" both count as fully fetched,
    // even if the lines still show open units.
    refusal: (stored) =>
      String(stored.order.salesPickType) === '2' || isFetched(stored)
        ? refuse('已全部提货，无法再提货。')
        : null,
    run: fetchOfActivity,
    done: '操作成功',
  },
  pre_goods: {
    refusal(stored) {
      const { salesEndDate } = stored.order;
      // Without an end date there is no limit. The end comes before the member and the open units,
      // so the cashier reads the reason that nothing on the order can change.
      if (salesEndDate && Date.now() > salesEndDate) return refuse('活动已经结束，不允许提货。');
      const barred = barredMember(stored.order);
      return barred ?? (isFetched(stored) ? refuse('所以商品都已被提取，无法继续提取。') : null);
    },
    run: fetchOfGoodsOrder,
    done: '提货成功',
  },
};

export const fetching = ({ activityType }: PreSaleModel): Fetching => kinds[activityType];

export function newPickUp(model: PreSaleModel, stored: StoredOrder): HandOut {
  const state = newHandOut('pickUp', model, stored, initFirstDesShop());
  // Can only be worked out once the state exists, since it needs the order and its lines. The box
  // starts ticked wherever something may stay.
  state.restStays = mayLeaveRest(state);
  return state;
}

/** A deposit belongs to the sale that the order has become. */
export const mayLeaveRest = ({ model, order, lines }: HandOut): boolean =>
  model.issuedInRecords &&
  keepsGoods() &&
  stateOf(order) === 'sold' &&
  lines.some((line) => unitsToLeave(line) > 0);

/** Whatever isn't fetched now is left in the shop, as long as there is any. */
export const leavesRest = (state: HandOut): boolean => state.restStays && mayLeaveRest(state);

/** What the advance still covers. */
export const stillGood = ({ order, lines }: HandOut): Money | null =>
  advanceLeft(order, lines, setting('preGoodsPickType'));

/** A customer who takes all leaves nothing in the shop. Switched off, it leaves the quantities as they are. */
export function switchAllFetched(state: HandOut): void {
  state.takesAll = !state.takesAll;
  // Cleared when switching off as well, so the cashier has to choose again whether the rest stays.
  state.restStays = false;
  // With 4 ordered and 1 fetched before, 3 are entered. This overwrites whatever the cashier has
  // typed.
  if (state.takesAll) for (const line of state.lines) line.pickingNumber = unitsOf(line).open;
}

/** Where the shop asks for it, the customer proves that the goods are his. */
async function memberProof({ memberId }: PreSalesOrder): Promise<Refusal | null> {
  const ways = setting('memberPrePickChecks');
  // No ways chosen means that no proof is wanted. Null lets the pick-up go on; a refusal or
  // `givenUp` ends it.
  if (ways.length === 0) return null;
  const answer = authMember(memberId);
  if (answer.end !== 'done' || !answer.data) {
    // An answer that never came carries no reason, so the general text below is shown instead.
    const reason = answer.end === 'unknown' ? '' : answer.info;
    return inBox(reason || '查询会员信息出错', 'error', '');
  }
  const member = answer.data;
  // Told before the dialog opens, because a member without a password could not prove himself by
  // it.
  if (ways.includes('2') && !member.password) return inBox('会员没有设置密码,请先设置密码', 'warning', '');
  return (await initMemberCheckModal('prePick', member)) === 'none' ? givenUp : null;
}

/**
 * Gives back a function, so the quantities are added up when the question is asked and not when
 * the list of checks is made.
 */
const confirms =
  (text: string, { order, lines }: HandOut) =>
  () => {
    const staying = sumOf(lines, ({ depositingNumber = 0 }) => depositingNumber);
    const facts = whoseGoods(order, { 本次提货: pickedNow(lines), 本次寄存: staying });
    return ask({ title: '', text, facts, confirm: '确认' });
  };

function fetchOfActivity(state: HandOut): Promise<boolean> {
  const { order, lines, pickUp } = state;
  const picks = pickedNow(lines) > 0;
  const leaves = leavesRest(state);
  // Written onto the lines themselves, because both the question and the submission read it from
  // there. The 0 matters too: it wipes what an earlier, abandoned attempt has left.
  for (const line of lines) line.depositingNumber = leaves ? unitsToLeave(line) : 0;
  // Gives 提货, 寄存 or 提货并寄存, and is empty if nothing moves; the check for that comes before the
  // question, so an empty name is never asked about.
  const done = [picks ? '提货' : '', leaves ? '寄存' : ''].filter(Boolean).join('并');
  const empty = inBox('本次没有需要提货或寄存的商品，请重新操作', 'warning', '提示');
  // The checks run from the cheapest to ask to the final question, and the member's proof is left
  // out only where goods just stay. The pick-up shop is needed, and added to the order, only if
  // something stays.
  return handOut(state, {
    checks: [
      () => (picks || !leaves ? memberProof(order) : null),
      () => barredMember(order),
      () => (leaves ? pickUpChosen(pickUp) : null),
      () => (picks || leaves ? null : empty),
      confirms(`是否确认${done}？`, state),
    ],
    name: done,
    busy: `请稍候,活动提前享${done}中...`,
    order: { ...order, ...(leaves && pickUpFields(pickUp)) },
    leavesRest: leaves,
  });
}

function fetchOfGoodsOrder(state: HandOut): Promise<boolean> {
  const { order, lines } = state;
  // The figures are checked before the member is troubled for a proof. `stillGood` may be null,
  // which means that no advance limits the pick-up.
  return handOut(state, {
    checks: [
      () => (pickedNow(lines) === 0 ? refuse('请填写提货数量。') : null),
      () => (isBeyondAdvance(stillGood(state)) ? refuse('本次提货金额不能大于剩余可提金额。') : null),
      () => memberProof(order),
      confirms('是否确认提取？', state),
    ],
    name: '提货',
    busy: '请稍候,商品提取处理中...',
  });
}
