/** The goods that a code stands for. Nothing changes, and nobody is told: that is for whoever wanted them. */
import { GOODS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { type Answer, answersTo, answerTo, silentStore } from '@/core/calls/backend';
import type { BoxOptions } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { machineTax } from '@/core/start/registration';
import { type GoodsCondition, readQuantityForm, shortened } from '@/services/goods/codes';
import { type AutomaticPrice, shiftAccountByLevel } from '../cart/line-pricing';
import type { GoodsBaseRecord, Sale, SalesGoodsLine } from '../sale-state';
import { type GoodsSource, isSoldHere, lineFromHit } from './goods-hits';
import { codeKind } from './scanned-code';

export interface WantedGoods extends GoodsCondition {
  source?: GoodsSource;
}

/** Goods with their prices for the buyer at hand; of several the cashier picks one. */
export interface FoundGoods {
  hits: SalesGoodsLine[];
  /** Units asked for with the code. */
  count?: number;
  source?: GoodsSource;
  /** Where the store was asked for it together with others'. */
  price?: AutomaticPrice;
}

export interface NotFound {
  /** What there is to say; it names the code. */
  box: BoxOptions;
  /** Nobody answered: the goods may be there all the same. */
  isSilent: boolean;
}

export const findGoods = (sale: Sale, wanted: WantedGoods): FoundGoods | NotFound =>
  goodsIn(answerTo(goodsCall(wanted)), sale, wanted);

/** The same for several in one request. Nobody waits once more for a store that has fallen silent. */
export function findAll(sale: Sale, wanted: readonly WantedGoods[]): (FoundGoods | NotFound)[] {
  const answers = answersTo(wanted.map(goodsCall));
  return wanted.map((goods, place) => goodsIn(answers[place] ?? { end: 'unknown' }, sale, goods));
}

/** Only what this till may sell. */
function goodsIn(
  answer: Answer<GoodsBaseRecord[]>,
  sale: Sale,
  { condition, count, source }: WantedGoods,
): FoundGoods | NotFound {
  if (answer.end === 'unknown') return unanswered(condition);
  if (answer.end === 'refused' || !answer.data?.length) {
    const reason = (answer.end === 'refused' && answer.info) || '没有查找到数据';
    return {
      box: { title: '操作提示', text: `${reason}：${shown(condition)}`, kind: 'warning' },
      isSilent: false,
    };
  }
  const sold = setting('isMustTaxSales') ? answer.data.filter(isSoldHere) : answer.data;
  if (sold.length === 0) return { box: soldElsewhere(answer.data), isSilent: false };
  const hits = sold.map(lineFromHit);
  shiftAccountByLevel(sale, hits);
  return { hits, count, source };
}

const shown = (code: string) => shortened(code, 60);

export const unanswered = (condition: string): NotFound => ({
  box: { text: `${silentStore}：${shown(condition)}`, kind: 'error' },
  isSilent: true,
});

const goodsCall = ({ condition, source }: WantedGoods) =>
  [
    GOODS,
    'queryGoodsByCondition',
    condition,
    String(app.netOnline),
    app.superMemberId,
    source?.order?.goodsId ?? source?.package?.goodsId ?? '',
  ] as const;

function soldElsewhere(hits: GoodsBaseRecord[]): BoxOptions {
  const kind = machineTax() === 'tax' ? '开票' : '不开票';
  return hits.length === 1
    ? { title: '收银机与商品开票属性不一致,不可销售!', kind: 'error' }
    : { text: `${kind}商品不存在,请尝试输入更多条件信息` };
}

/** Whether a code that was scanned elsewhere belongs into the scan field. */
export function isForCart(code: string): boolean {
  if (codeKind(code) !== 'goods') return true;
  const answer = answerTo(goodsCall({ condition: code }));
  return answer.end === 'done' && Boolean(answer.data?.length);
}

/** The same, unless it is the code of a piece of these goods; its label may bring their barcode along. */
export function isNextGoods(code: string, goodsId: string): boolean {
  if (codeKind(code) !== 'goods') return true;
  const answer = answerTo(goodsCall(readQuantityForm(code) ?? { condition: code }));
  const hits = answer.end === 'done' ? (answer.data ?? []) : [];
  return answer.end === 'unknown' || hits.some((hit) => hit.goodsId !== goodsId || !hit.securityCode);
}
