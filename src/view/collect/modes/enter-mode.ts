/** The one way from what the screen sells to anything else that it can sell. */
import { app } from '@/core/application';
import { runIfOffered } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { preSaleModels } from '@/services/goods/pre-sale-models';
import { setMsMember } from '@/services/people/current-member';
import { chosenFor, chosenForServices, releaseChosen, releaseServices } from '../cart/releases';
import type { Cashier } from '../cashier';
import { type Customer, customerNow, putBack } from '../kept-sale';
import { leaveReturn } from '../returns/return-mode';
import { copySale } from '../sale-copy';
import { isPreSale, listsOf, newSale, replaceSale, type Sale, type SellingMode } from '../sale-state';
import { mayBecomeAnother } from '../saving/as-sent';
import { beginPreSale, leavePreSale } from './pre-sale-mode';
import { priceServices } from './service-prices';

type Step = (cashier: Cashier) => Promise<boolean>;

/**
 * The running mode is left first, with its questions. False: nothing has changed, because the cashier has thought
 * better of it, or because the sale at hand was sent and isn't complete.
 */
export async function enterMode(cashier: Cashier, mode: Exclude<SellingMode, 'return'>): Promise<boolean> {
  const { sale } = cashier;
  if (sale.mode === mode) return true;
  if (!mayBecomeAnother(sale)) return false;
  const changesOnTheWay = mode !== 'goods' && (sale.mode !== 'goods' || sale.preSalesOrder || sale.returned);
  const stay = changesOnTheWay ? copySale(sale) : () => {};
  // The customer who buys services may want gift cards too, also when the waiting goods are somebody else's.
  const served = sale.waiting ? customerNow() : null;
  // One question is enough from one pre-sale to the other: the goods get their new prices at once.
  const isOtherPreSale = isPreSale(sale) && (mode === 'pre_activity' || mode === 'pre_goods');
  if (!isOtherPreSale && !(await leavings[sale.mode](cashier))) return false;
  if (!(await entries[mode](cashier, served))) {
    stay();
    return false;
  }
  if (setting('isMustMemberSales') && !app.msMember) runIfOffered('resetAccount');
  else cashier.focusCode();
  return true;
}

const atOnce: Step = async () => true;

/** Back to goods. */
const leavings: Record<SellingMode, Step> = {
  // Out of an exchange, if one is under way.
  goods: async ({ sale }) => !sale.returned || leaveReturn(sale),
  return: ({ sale }) => leaveReturn(sale),
  async service({ sale }) {
    // The services stay behind, but nothing that was chosen for them.
    if (chosenForServices(sale)) await releaseServices(sale, 'promotions', '服务功能退出');
    takeGoodsBack(sale);
    return true;
  },
  async card({ sale }) {
    takeGoodsBack(sale);
    return true;
  },
  pre_activity: leavePreSale,
  pre_goods: leavePreSale,
};

/** From goods. */
const entries: Record<
  Exclude<SellingMode, 'return'>,
  (cashier: Cashier, served: Customer | null) => Promise<boolean>
> = {
  goods: atOnce,
  async service({ sale }, served) {
    // The cashier can keep coupons, and stay; promotions have to go.
    const noCancel = chosenFor(sale).promotions;
    if (!(await releaseChosen(sale, { reason: '切换到服务功能', noCancel }))) return false;
    putGoodsAside(sale, 'service', served);
    if (sale.servicesFor !== (app.msMember?.id ?? '')) priceServices(sale);
    return true;
  },
  async card({ sale }, served) {
    putGoodsAside(sale, 'card', served);
    return true;
  },
  pre_activity: (cashier) => beginPreSale(cashier, preSaleModels.pre_activity),
  pre_goods: (cashier) => beginPreSale(cashier, preSaleModels.pre_goods),
};

/** Whatever belongs to the goods waits with them. Another sale begins, for the same customer unless one is `served`. */
function putGoodsAside(sale: Sale, mode: 'service' | 'card', served: Customer | null): void {
  const lists = listsOf(sale);
  const waiting = { ...customerNow(), sale: { ...sale, ...listsOf(newSale()) } };
  replaceSale(sale, { mode, ...lists, waiting });
  if (served) setMsMember(served.goodsMember, { proved: served.proved, keepsPrices: true });
}

function takeGoodsBack(sale: Sale): void {
  const lists = listsOf(sale);
  if (sale.waiting) putBack(sale, { ...sale.waiting, sale: { ...sale.waiting.sale, ...lists } });
}
