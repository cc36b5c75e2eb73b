/** Goods are sold before their day: under an activity that is chosen first, and that can be changed. */
import type { PreSalesActivity } from '@/backend/contract/pre-sales-order-utils';
import { agreesTo, showBox } from '@/core/screen/message-boxes';
import { lacksNetwork } from '@/core/start/shift-check';
import { type PreSaleModel, preSaleModel } from '@/services/goods/pre-sale-models';
import { combinedRelease, release } from '../cart/releases';
import type { Cashier } from '../cashier';
import { goodsPackageSendTicketListFun } from '../packages/package-gifts';
import { listsOf, replaceSale, type Sale } from '../sale-state';
import { outPreGoodsSales } from './given-up-order';

/** The list of activities is open. */
export interface ActivityChoice {
  model: PreSaleModel;
  /** The activity that is to be changed. */
  running: string;
  /** False: the list stays open. */
  take(activity: PreSalesActivity): Promise<boolean>;
  close(): void;
}

/**
 * Whether anything was priced for the present way of selling, and has to be priced anew for another. A promotion may
 * also have changed no price, and promised a coupon.
 */
const isPriced = ({ salesGoodsList, promotions }: Sale): boolean =>
  Boolean(promotions.gpRelations?.length) ||
  salesGoodsList.some((line) => line.ticketFlag || line.inPromotion || line.autoDiscount);

async function mayRelease(sale: Sale, text: string): Promise<boolean> {
  if (!isPriced(sale)) return true;
  return agreesTo({ title: '操作提示', text, kind: 'warning', cancel: '取消' });
}

/** Switches first, then lets promotions and coupons go: so the lines get the prices of the new way. */
function switchTo(sale: Sale, change: () => void): void {
  const wasPriced = isPriced(sale);
  change();
  if (wasPriced) release(sale, combinedRelease, null);
  else goodsPackageSendTicketListFun(sale);
}

const asRunning = (activity: PreSalesActivity, { activityType }: PreSaleModel): Sale['preSalesActivity'] => ({
  ...activity,
  activityType,
});

/** Until an activity is chosen nothing changes. */
export async function beginPreSale(cashier: Cashier, model: PreSaleModel): Promise<boolean> {
  const { sale, screen } = cashier;
  if (!model.offered() || lacksNetwork()) return false;
  // What was paid for these goods before must not be forgotten.
  if (sale.preSalesOrder && !(await outPreGoodsSales(cashier))) return false;
  return new Promise((end) => {
    const finish = (entered: boolean) => {
      screen.activityChoice = null;
      end(entered);
    };
    screen.activityChoice = {
      model,
      running: '',
      close: () => finish(false),
      async take(activity) {
        const text = `进入${model.name}下单模式，购物车所有已选促销和优惠券将被删除，是否继续?`;
        if (!(await mayRelease(sale, text))) return false;
        const { salesGoodsList, codes, promotions, coupons, cameWith, grants } = sale;
        const preSalesActivity = asRunning(activity, model);
        const kept = { salesGoodsList, codes, promotions, coupons, cameWith, grants, ...listsOf(sale) };
        switchTo(sale, () => replaceSale(sale, { ...kept, mode: model.activityType, preSalesActivity }));
        finish(true);
        return true;
      },
    };
  });
}

export function changePreSalesActivity({ sale, screen }: Cashier): void {
  const model = preSaleModel(sale.mode);
  if (!model || sale.stage) return;
  const running = String(sale.preSalesActivity?.id ?? '');
  const close = () => {
    screen.activityChoice = null;
  };
  screen.activityChoice = {
    model,
    running,
    close,
    async take(activity) {
      if (activity.id === running) {
        showBox({ title: '输入提示', text: '请选择其他预售活动', kind: 'error' });
        return false;
      }
      const goes = model.paidInFull ? '促销和优惠券' : '促销';
      if (!(await mayRelease(sale, `预售活动切换，所有已选${goes}将被删除，是否继续?`))) return false;
      switchTo(sale, () => {
        sale.preSalesActivity = asRunning(activity, model);
      });
      close();
      return true;
    },
  };
}

/** Its goods go on as an ordinary sale. */
export async function leavePreSale({ sale }: Cashier): Promise<boolean> {
  const name = preSaleModel(sale.mode)?.name;
  if (!(await mayRelease(sale, `退出${name}下单模式，所有已选促销和优惠券将被删除，是否继续?`))) return false;
  switchTo(sale, () => Object.assign(sale, { mode: 'goods', preSalesActivity: null, tmpSalesId: '' }));
  return true;
}
