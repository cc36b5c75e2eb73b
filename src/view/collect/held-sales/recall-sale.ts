/** A held sale comes back into the cart as it was: member, prices and lines. */
import { GOODS } from '@/backend/contract/classes';
import type { HeldSale, HeldSaleRow } from '@/backend/contract/held-sale';
import type { PromotionEntry } from '@/backend/contract/promotion';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { localStorageH2 } from '@/core/calls/large-value-store';
import { showBox } from '@/core/screen/message-boxes';
import { grantsFor } from '@/global/grant-records';
import { readQuantityForm } from '@/services/goods/codes';
import type { Cashier } from '../cashier';
import { addSeveral, findSeveral, tellWhatIsMissing } from '../goods/several-goods';
import type { Sale } from '../sale-state';
import { putInPlace, releaseWhatNoLongerHolds, type StoredCart } from '../stored-cart';
import { heldSaleKind, isPromoted } from './held-sale';
import { mayReplaceCart, replaceCart } from './replace-cart';

/** `recalled` is called as soon as the cart has changed; questions about the sale may follow. */
export async function recallSale(cashier: Cashier, row: HeldSaleRow, recalled: () => void): Promise<void> {
  const { sale } = cashier;
  const text = '购物车中现有的商品将被清除，需要保留时请先挂单。';
  if (!(await mayReplaceCart(sale, text))) return;
  const answer = askFor(row.id);
  if ('held' in answer) {
    const stored = heldCart(sale, row, answer.held);
    if (!(await putInPlace(sale, stored))) return;
    recalled();
    await releaseWhatNoLongerHolds(sale, stored);
    return;
  }
  showBox({ text: answer.refusal, kind: 'error' });
  if (answer.codes.length === 0) return;
  replaceCart(sale);
  recalled();
  const { found, refusals } = await findSeveral(
    cashier,
    answer.codes.map((code) => readQuantityForm(code) ?? { condition: code }),
  );
  const outcome = await addSeveral(cashier, found);
  tellWhatIsMissing([...refusals, ...outcome.refusals]);
}

/** The held sale, or why not, with the codes of the goods that are to be scanned in its place. */
type Recalled = { held: HeldSale } | { refusal: string; codes: string[] };

function askFor(id: string): Recalled {
  const answer = answerTo([GOODS, 'queryTempGoodsSalesDetailBySalesId', id]);
  if (answer.end === 'done') {
    const { data: held, info } = answer;
    // A held sale has goods: an answer without any is a refusal.
    return held?.goodssalesDetail.length ? { held } : { refusal: info || '请求失败', codes: [] };
  }
  const codes = answer.end === 'refused' && Array.isArray(answer.data) ? answer.data.map(String) : [];
  return { refusal: refusalIn(answer), codes };
}

const heldCart = (sale: Sale, { id, memberId }: HeldSaleRow, held: HeldSale): StoredCart => ({
  held,
  memberId,
  name: '解挂',
  promotions: isPromoted(held) ? promotionsOf(id) : [],
  tmpSalesId: id,
  beside: {
    preSalesActivity: held.preSalesActivity
      ? { ...held.preSalesActivity, activityType: heldSaleKind(sale) }
      : sale.preSalesActivity,
    // The held sale keeps its own: until it is paid it can be recalled again.
    grants: grantsFor(id),
  },
});

/** The promotion list as it was chosen; it may have been lost, which only the log tells. */
function promotionsOf(id: string): PromotionEntry[] | null {
  try {
    return JSON.parse(localStorageH2.getItem(id));
  } catch {
    console.error('销售单解挂之后，促销缓存数据[promotionshowList]丢失!');
    return null;
  }
}
