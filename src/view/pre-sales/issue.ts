/** An order of an activity becomes a sale: as it is, or with goods that stay in the shop. */
import type { PreSalesOrder } from '@/backend/contract/pre-sales-order';
import { app } from '@/core/application';
import type { PreSaleModel } from '@/services/goods/pre-sale-models';
import {
  initFirstDesShop,
  lackingInDeposit,
  type PickUp,
  pickUpFields,
  pickUpRefusal,
  storedPickUp,
} from '@/services/places/pick-up-shops';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { ask } from '@/view/pay/settle-run';
import { type HandOut, handOut, newHandOut } from './hand-out';
import { isGoods, unitsOf } from './order-figures';
import type { StoredOrder } from './order-records';

/** The shop keeps goods for its customers. */
export const keepsGoods = (): boolean => app.memuDeposit === 'true';

export const barredMember = ({ memberSalesFlag }: PreSalesOrder): Refusal | null =>
  String(memberSalesFlag) === '1' ? inBox('当前会员禁止商品销售，请联系管理员处理。', 'error', '提示') : null;

/** An order becomes a sale on the days of its activity, and only where the store hasn't barred that. */
export function notOnItsDays(
  { salesStartDate, salesEndDate }: PreSalesOrder,
  isBarred = false,
): Refusal | null {
  const now = Date.now();
  const isOff = (salesStartDate && now < salesStartDate) || (salesEndDate && now > salesEndDate);
  return isOff || isBarred
    ? inBox('当前时间不在预售出单时间范围内，不允许结转销售单', 'error', '提示')
    : null;
}

/** The customer has ordered the goods to stay in the shop. */
const staysWhole = ({ salesPickType }: PreSalesOrder): boolean => String(salesPickType) === '1';

export function newIssue(model: PreSaleModel, stored: StoredOrder): HandOut {
  return newHandOut('issue', model, stored, initFirstDesShop());
}

export function newStay(model: PreSaleModel, stored: StoredOrder): HandOut {
  const hasDeposit = stored.lines.some(({ depositNumber }) => (depositNumber ?? 0) > 0);
  const pickUp = hasDeposit ? storedPickUp(stored.order) : initFirstDesShop();
  const state = newHandOut('stay', model, stored, pickUp);
  if (!keepsGoods()) return state;
  for (const line of state.lines) if (isGoods(line)) line.depositingNumber = line.depositNumber ?? 0;
  if (staysWhole(stored.order)) leaveAll(state);
  return state;
}

function leaveAll(state: HandOut): void {
  state.takesAll = true;
  for (const line of state.lines) line.depositingNumber = line.depositLimitFlag ? 0 : unitsOf(line).open;
}

/** Switched off, it leaves the quantities as they are. Null: all that isn't fetched stays. */
export function switchAllStay(state: HandOut): Refusal | null {
  if (state.takesAll) {
    state.takesAll = false;
    return null;
  }
  const barred = state.lines.filter(({ depositLimitFlag }) => depositLimitFlag);
  const names = barred.map(({ goodsName, barcode }) => `${goodsName}(${barcode})`).join(',');
  if (names) return inBox(`商品[${names}]不支持寄存，无法选择整单寄存。`, 'error');
  leaveAll(state);
  return null;
}

export const staying = ({ lines }: HandOut): number =>
  lines.reduce((sum, { depositingNumber = 0 }) => sum + depositingNumber, 0);

/** Some of what was marked to stay may have been fetched since. */
const stayingGoodsAreThere = ({ lines }: HandOut): Refusal | null =>
  lines.some((line) => isGoods(line) && !isWithin(line.depositingNumber ?? 0, unitsOf(line).open))
    ? inBox('本次出单寄存数量有负数，请重新操作', 'error', '提示')
    : null;

const isWithin = (units: number, most: number): boolean => units >= 0 && units <= most;

/** For goods that stay, a place has to be chosen where they are handed out. */
export const pickUpChosen = (pickUp: PickUp): Refusal | null => {
  const lacking = pickUpRefusal(pickUp, lackingInDeposit);
  return lacking === null ? null : inBox(lacking, 'warning');
};

export function issue(state: HandOut): Promise<boolean> {
  const { kind, order, pickUp } = state;
  const barred = () => barredMember(order);
  const plain = { name: '出单', busy: '请稍候,活动提前享出单中...' };
  if (kind === 'issue') return handOut(state, { ...plain, checks: [barred] });
  const stays = staying(state) > 0;
  return handOut(state, {
    checks: [
      barred,
      () => stayingGoodsAreThere(state),
      () => (stays ? pickUpChosen(pickUp) : null),
      () => ask({ title: '', text: stays ? '是否确认出单并寄存？' : '是否确认出单？', confirm: '确认' }),
    ],
    ...(stays ? { name: '寄存出单', busy: '请稍候,活动提前享寄存出单中...' } : plain),
    order: { ...order, ...(stays && pickUpFields(pickUp)) },
  });
}
