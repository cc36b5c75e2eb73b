/** From the text in the scan field to a line in the cart. */
import { app } from '@/core/application';
import { silentStore } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { hasOperation, runIfOffered, runOperation } from '@/core/screen/operations';
import { isJustUncovered } from '@/core/screen/uncovered';
import { setting } from '@/core/settings';
import { cleanCode, readQuantityForm } from '@/services/goods/codes';
import { shiftAccountByLevel } from '../cart/line-pricing';
import { type Cashier, isSecondPress } from '../cashier';
import { isEmptied, mayAddGoods } from '../modes/given-up-order';
import { mayBuy, refuse } from '../refused-entry';
import { takeBack, takeBackPicked, tellStranger } from '../returns/return-editing';
import { type GoodsBaseRecord, isOfSale, type Sale } from '../sale-state';
import { addHit, addPriced, offerChoice, warnOfInvoicing, withWhatFollows } from './add-goods';
import { findGoods } from './find-goods';
import { type GoodsSource, isSoldHere, lineFromHit, withSource } from './goods-hits';
import { codeKind } from './scanned-code';

/** A store backend that can't be reached has no words of its own. */
const tellFailure =
  (cashier: Cashier) =>
  (failure: unknown): false => {
    console.error(failure);
    refuse(cashier, { text: silentStore, kind: 'error' });
    return false;
  };

/** Enter in the scan field. */
export async function queryBase(cashier: Cashier): Promise<void> {
  const { sale, screen } = cashier;
  screen.notice = '';
  screen.barCode = cleanCode(screen.barCode);
  // Enter was pressed once too often: for the last payment, whose change must stay in view, for the member, or a dialog.
  if (!screen.barCode && (sale.lastOrder || isSecondPress(screen.memberSearch) || isJustUncovered())) return;
  const code = screen.barCode;
  if (isEmptied(sale) && !(await mayJoinEmptied(cashier, code))) return;
  if (sale.mode !== 'return' && !mayBuy(cashier)) return;
  if (code && beginsUnnamed(sale)) {
    screen.barCode = '';
    await runIfOffered('inputMemberInfo');
    screen.barCode = code;
  }
  await invalidQueryBase(cashier).catch(tellFailure(cashier));
}

/** Nobody is asked about goods that can't be had. A customer's own basket is asked about once it has been checked. */
async function mayJoinEmptied(cashier: Cashier, code: string): Promise<boolean> {
  const kind = codeKind(code);
  if (kind === 'package') return mayAddGoods(cashier);
  const asked = kind === 'goods' && readQuantityForm(code);
  if (!asked) return true;
  const found = findGoods(cashier.sale, asked);
  if ('hits' in found) return mayAddGoods(cashier);
  refuse(cashier, found.box);
  return false;
}

/** Some shops ask who buys before the first goods of a sale. */
const beginsUnnamed = ({ mode, totals }: Sale): boolean =>
  setting('isInputMemberInfo') && !app.msMember && totals.totalCount === 0 && mode !== 'return';

/** Parts of the screen that take codes of their own. Without its part a code is looked for among the goods. */
const takers = {
  coupon: 'selectMsMemberTicket',
  scanToBuyOrder: 'addSmgGoods',
  package: 'addGoodsPackage',
} as const;

/** Sends the code where its form belongs. */
async function invalidQueryBase(cashier: Cashier): Promise<void> {
  const { sale, screen } = cashier;
  const code = screen.barCode;
  const kind = codeKind(code);
  if (kind === 'empty') return refuse(cashier, { title: '操作提示', text: '数据不能为空', kind: 'warning' });
  if (kind !== 'goods' && isOfSale(sale)) return tellStranger(cashier, '退货模式下，不能添加新商品');

  const taker = kind === 'goods' ? null : takers[kind];
  if (!taker || !hasOperation(taker)) return queryGoodsBaseByCondtion(cashier, code);
  if (kind !== 'coupon') screen.barCode = '';
  await runOperation(taker, code);
}

const formatText = '仅支持使用" [数量]*[条形码] "的格式快速录入,例如" 3*1184 "';

/** Looks the goods up: a single hit joins the cart, several are listed. */
async function queryGoodsBaseByCondtion(cashier: Cashier, code: string): Promise<void> {
  const asked = readQuantityForm(code);
  if (!asked) return refuse(cashier, { title: '格式错误', text: formatText, kind: 'info' });
  if (isOfSale(cashier.sale)) return takeBack(cashier, asked);
  const found = findGoods(cashier.sale, asked);
  if ('box' in found) return refuse(cashier, found.box);
  const [only] = found.hits;
  if (only && found.hits.length === 1) await withWhatFollows(cashier, () => addHit(cashier, only, found));
  // The entry ends here: the next scan waits for the open list by itself.
  else withWhatFollows(cashier, () => offerChoice(cashier, found));
}

/** The cashier has picked goods from a list. False when they may not be sold. */
export async function selectGoodsfunction(
  cashier: Cashier,
  picked: GoodsBaseRecord | undefined,
  count?: number,
  source: GoodsSource = {},
): Promise<boolean> {
  const { sale } = cashier;
  if (!picked) {
    showBox({ title: '操作提示', text: '没有选择商品！', kind: 'info' });
    return false;
  }
  if (isOfSale(sale)) return takeBackPicked(cashier, picked, count);
  if (!isSoldHere(picked)) {
    if (setting('isMustTaxSales')) {
      showBox({ text: '收银机与商品开票属性不一致,不可销售!' });
      return false;
    }
    warnOfInvoicing(picked);
  }
  sale.collectContinue = false;
  const goods = withSource(lineFromHit(picked), source);
  shiftAccountByLevel(sale, [goods]);
  return addPriced(cashier, goods, { count, source }).catch(tellFailure(cashier));
}
