/** Goods are taken for goods: the old ones come back first, then new ones are sold for what those are worth. */
import type { ReturnChoice } from '@/backend/contract/returns';
import { followLateCodes } from '@/core/screen/late-codes';
import { agreesTo, showBox } from '@/core/screen/message-boxes';
import { moveSalesGrantPermissionsRecord } from '@/global/grant-records';
import { tellRefusal } from '@/view/refund/opening-checks';
import { forExchange, loadPastSale } from '@/view/returns/load-past-sale';
import type { Cashier } from '../cashier';
import { mayReplaceCart } from '../held-sales/replace-cart';
import { enterMode } from '../modes/enter-mode';
import { newCodes, newGuide, replaceSale, saleGuide } from '../sale-state';
import { takeSale } from './return-mode';
import { codesOf, hasGuide, refundOf } from './sale-return';
import { handBack } from './value-returned';

/** A sale was chosen to be exchanged. Until the cashier has agreed to everything his cart stays. */
export async function beginExchange(
  cashier: Cashier,
  salesNo: string,
  choice: Exclude<ReturnChoice, 'none'>,
): Promise<void> {
  const { sale } = cashier;
  if (!(await enterMode(cashier, 'goods'))) return;
  const found = await loadPastSale(salesNo, choice, forExchange);
  const text = '购物车中现有的商品将被清除，需要保留时请先挂单，再重新换货。';
  if (!found || !(await mayReplaceCart(sale, text))) return;
  takeSale(sale, found, choice, { page: 'refund', handedBack: null });
  // The screen may have begun with its member, who is that of the sale now.
  cashier.focusCode();
}

/** Over to the new goods. They are sold like any others, to the same member; the guide may be changed. */
export async function goExchangeSales(cashier: Cashier): Promise<void> {
  const { sale } = cashier;
  sale.collectContinue = false;
  const haveMoreCome = followLateCodes();
  const own = { read: sale.returned!, hasGuide: hasGuide(cashier), codes: codesOf(cashier) };
  const handedBack = await handBack(refundOf(sale), own);
  if ('refusal' in handedBack) {
    tellRefusal(handedBack.refusal);
    return;
  }
  // What was scanned meanwhile comes back too, and isn't among the new goods.
  if (haveMoreCome()) return;
  moveSalesGrantPermissionsRecord('refund', 'exchange');
  replaceSale(sale, {
    guide: sale.guide,
    returned: { ...sale.returned!, exchange: { page: 'sales', handedBack } },
  });
}

/** Back to the goods that were handed back, with their units as they were. The new ones go. */
export async function callBackRefundExchange({ sale }: Cashier): Promise<void> {
  const { handedBack } = sale.returned?.exchange ?? {};
  if (!handedBack) return;
  const box = { title: '操作提示', kind: 'warning' } as const;
  if (sale.stage) {
    showBox({ ...box, text: '换货已经提交，退回的商品不能再修改。请继续结算，或退出换货。' });
    return;
  }
  const text = '返回退货页面会清空当前购物车，是否确定？';
  const question = { ...box, text, cancel: '取消', cancelFirst: true };
  if (sale.salesGoodsList.length > 0 && !(await agreesTo(question))) return;
  const { lines, codes, guide } = handedBack.refund;
  replaceSale(sale, {
    mode: 'return',
    salesGoodsList: lines.map((line) => ({ ...line })),
    codes: { ...newCodes(), salesGoodsDetailExtendListData: { ...codes } },
    guide: guide ? saleGuide(guide) : newGuide(),
    returned: { ...sale.returned!, exchange: { page: 'refund', handedBack: null } },
  });
}
