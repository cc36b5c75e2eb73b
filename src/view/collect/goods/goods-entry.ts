/** From the text in the scan field to a line in the cart. */
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { hasOperation, runIfOffered, runOperation } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { guidesFor } from '@/services/guides';
import { combineGoods, type OrderLine } from '../cart/add-to-cart';
import { isGuidePerLine } from '../cart/cart-lines';
import { autoManage, shiftAccountByLevel } from '../cart/line-pricing';
import { guideRules } from '../cart/releases';
import { type Cashier, isSecondPress } from '../cashier';
import type { GoodsBaseRecord, Sale, SalesGoodsLine } from '../sale-state';
import { type GoodsSource, isBoxCode, isInvoicedElsewhere, isSoldHere, lineFromHit } from './goods-hits';
import { cleanCode, codeKind, readQuantityForm } from './scanned-code';

/** Says in a box why nothing was added; the words stay beside the scan field. */
function refuse({ screen }: Cashier, box: BoxOptions, read = () => {}): void {
  screen.notice = box.text || box.title || '';
  showBox(box).answer.then(read);
}

/** A store backend that can't be reached has no words of its own. */
const tellFailure =
  (cashier: Cashier) =>
  (failure: unknown): false => {
    console.error(failure);
    refuse(cashier, { text: '请求失败', kind: 'error' });
    return false;
  };

/** Enter in the scan field. */
export async function queryBase(cashier: Cashier): Promise<void> {
  const { sale, screen } = cashier;
  screen.notice = '';
  screen.barCode = cleanCode(screen.barCode);
  // Enter was pressed once too often for the last payment, whose change must stay in view, or for the member.
  if (!screen.barCode && (sale.lastOrder || isSecondPress(screen.memberSearch))) return;
  if (setting('isMustMemberSales') && !app.msMember && sale.mode !== 'return') {
    const box = { title: '操作提示', text: '请先输入会员', kind: 'warning' } as const;
    refuse(cashier, box, () => runIfOffered('resetAccount'));
    return;
  }
  const code = screen.barCode;
  if (code && beginsUnnamed(sale)) {
    screen.barCode = '';
    await runIfOffered('inputMemberInfo');
    screen.barCode = code;
  }
  await invalidQueryBase(cashier).catch(tellFailure(cashier));
}

/** Some shops ask who buys before the first goods of a sale. */
const beginsUnnamed = ({ mode, returned, totals }: Sale): boolean =>
  setting('isInputMemberInfo') &&
  !app.msMember &&
  totals.totalCount === 0 &&
  (mode !== 'return' || Boolean(returned?.sale));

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
  if (kind !== 'coupon' && !isReturnable(sale, code))
    return refuse(cashier, { title: '退货模式下，不能添加新商品' });

  const taker = kind === 'goods' ? null : takers[kind];
  if (!taker || !hasOperation(taker)) return queryGoodsBaseByCondtion(cashier, code);
  if (kind !== 'coupon') screen.barCode = '';
  await runOperation(taker, code);
}

/** In a return against an earlier sale only its own goods may be scanned. */
function isReturnable(sale: Sale, code: string): boolean {
  if (sale.mode !== 'return' || !sale.returned?.sale) return true;
  return sale.salesGoodsList.some((line) => line.barCode === code || line.no === code);
}

const formatText = '仅支持使用" [数量]*[条形码] "的格式快速录入,例如" 3*1184 "';

/** Looks the goods up: a single hit joins the cart, several are listed. */
export async function queryGoodsBaseByCondtion(
  cashier: Cashier,
  code: string,
  source: GoodsSource = {},
): Promise<void> {
  const asked = readQuantityForm(code);
  if (!asked) return refuse(cashier, { title: '格式错误', text: formatText, kind: 'info' });

  const hits = findGoods(cashier, asked.condition, source);
  if (!hits) return;
  const lines = hits.map((hit) => lineFromHit(hit, source));
  shiftAccountByLevel(cashier.sale, lines);
  const [only] = lines;
  if (only && lines.length === 1) await addHit(cashier, only, asked.count, source.order);
  else cashier.screen.goodsChoice = { hits: lines, count: asked.count };
}

/** A code that nobody knows may be a whole web address. */
const longestShown = 60;

/** The hits that this till may sell; nothing when there are none, which the cashier has then been told by the code. */
function findGoods(cashier: Cashier, condition: string, source: GoodsSource): GoodsBaseRecord[] | undefined {
  const answer = askForGoods(condition, source.order?.goodsId ?? source.package?.goodsId);
  if (answer.end === 'done' && answer.data?.length) return soldByThisTill(cashier, answer.data);
  const code = condition.length > longestShown ? `${condition.slice(0, longestShown)}…` : condition;
  const reason = (answer.end === 'refused' && answer.info) || '没有查找到数据';
  if (answer.end === 'unknown') refuse(cashier, { text: `请求失败：${code}`, kind: 'error' });
  else refuse(cashier, { title: '操作提示', text: `${reason}：${code}`, kind: 'warning' });
  return undefined;
}

const askForGoods = (condition: string, goodsId = '') =>
  answerTo([
    'com.qom.pos.goods.GoodsBaseUtils',
    'queryGoodsByCondition',
    condition,
    String(app.netOnline),
    app.superMemberId,
    goodsId,
  ]);

/** Whether a code that was scanned elsewhere belongs into the scan field. */
export function isForCart(code: string): boolean {
  if (codeKind(code) !== 'goods') return true;
  const answer = askForGoods(code);
  return answer.end === 'done' && Boolean(answer.data?.length);
}

function soldByThisTill(cashier: Cashier, hits: GoodsBaseRecord[]): GoodsBaseRecord[] | undefined {
  const machineTax = setting('machineTax');
  if (!setting('isMustTaxSales') || !machineTax) return hits;
  const sold = hits.filter((hit) => isSoldHere(hit, machineTax));
  if (sold.length > 0) return sold;
  const kind = machineTax === 'tax' ? '开票' : '不开票';
  refuse(
    cashier,
    hits.length === 1
      ? { title: '收银机与商品开票属性不一致,不可销售!', kind: 'error' }
      : { text: `${kind}商品不存在,请尝试输入更多条件信息` },
  );
  return undefined;
}

async function addHit(
  cashier: Cashier,
  goods: SalesGoodsLine,
  count: number | undefined,
  order: OrderLine | undefined,
): Promise<void> {
  const { sale } = cashier;
  if (app.funConfig.isAllowTaxSales && !setting('isMustTaxSales')) warnOfInvoicing(goods);
  if (sale.handOver.isDeposit) Object.assign(goods, { securityCode: '', selfLogisticsCode: '' });
  goods.hideModal = Boolean(goods.securityCode);
  if (isCodeInCart(sale, goods)) {
    const title = `商品：${goods.goodsName}，重复的物流码：${goods.securityCode}`;
    return refuse(cashier, { title, kind: 'error' });
  }
  const units = isBoxCode(goods) ? goods.salesNumber : count;
  if (isBoxCode(goods)) goods.currentNumber = goods.salesNumber;
  await addPriced(cashier, goods, units, order);
}

const isCodeInCart = (sale: Sale, { goodsId, securityCode }: SalesGoodsLine): boolean =>
  !sale.handOver.isDeposit &&
  Boolean(securityCode) &&
  (sale.codes.salesGoodsDetailExtendListData[goodsId] ?? []).some((row) => row.securityCode === securityCode);

function warnOfInvoicing(goods: GoodsBaseRecord): void {
  if (isInvoicedElsewhere(goods, setting('machineTax')))
    showBox({ title: '请注意,收银机与商品开票属性不一致!', kind: 'warning' });
}

/** The cashier has picked goods from a list. False when they may not be sold. */
export async function selectGoodsfunction(
  cashier: Cashier,
  picked: GoodsBaseRecord | undefined,
  count?: number,
): Promise<boolean> {
  const { sale } = cashier;
  const machineTax = setting('machineTax');
  if (!picked) {
    showBox({ title: '操作提示', text: '没有选择商品！', kind: 'info' });
    return false;
  }
  if (!isReturnable(sale, picked.barCode)) {
    showBox({ text: '订单退货模式下，不能添加新商品' });
    return false;
  }
  if (!isSoldHere(picked, machineTax)) {
    if (setting('isMustTaxSales')) {
      showBox({ text: '收银机与商品开票属性不一致,不可销售!' });
      return false;
    }
    warnOfInvoicing(picked);
  }
  const goods = lineFromHit(picked);
  shiftAccountByLevel(sale, [goods]);
  return addPriced(cashier, goods, count).catch(tellFailure(cashier));
}

async function addPriced(
  cashier: Cashier,
  goods: SalesGoodsLine,
  count: number | undefined,
  order?: OrderLine,
): Promise<boolean> {
  const { sale, screen } = cashier;
  inheritGuide(sale, goods);
  const priced = autoManage(sale, goods);
  goods.chooseFlag = true;
  const added = priced && (await combineGoods(sale, goods, count, order));
  if (added) screen.barCode = '';
  screen.notice = added ? '' : `未加入购物车：${goods.goodsName}`;
  return added;
}

/** New goods get the guide of the last line, when that guide may sell them. */
function inheritGuide(sale: Sale, goods: SalesGoodsLine): void {
  const last = sale.salesGoodsList.at(-1);
  if (!last?.guideId) return;
  if (!guidesFor(goods).some((guide) => guide.id === last.guideId)) return;
  goods.exField2 = last.exField2;
  const keepsOwn =
    isGuidePerLine(guideRules()) && sale.salesGoodsList.some((line) => line.barCode === goods.barCode);
  if (keepsOwn) return;
  const { guideId, guideNo, guideName } = last;
  Object.assign(goods, { guideId, guideNo, guideName });
}
