/** How screens and slips show codes, names and figures, and mobile numbers with their digits hidden. */
import { app, type ShopPayWay } from '@/core/application';
import { moneyscale } from './money';

/** A text for each value, and one for all others. */
export const textOf =
  (texts: Record<string, string>, otherwise: string) =>
  (value: unknown): string =>
    Object.hasOwn(texts, String(value)) ? texts[String(value)]! : otherwise;

/** The till's invoicing kind. */
export const taxName = textOf({ tax: '开票收银机', notax: '非开票收银机' }, '通用收银机');
/** When a paid membership takes effect. */
export const transActiveModeMode = textOf({ immediately: '立即生效' }, '首次使用生效');

const demandStates = ['未交接', '待审核', '通过', '未通过', '通过', '未通过'];
const checkedBy: Record<string, string> = { 2: '系统审核', 3: '系统审核', 4: '人工审核', 5: '人工审核' };

/** The state of a takings hand-over; the long form tells who has checked it. */
export function changeStatus(value: string | number, type?: 'demand' | 'shortDemand'): string {
  const state = String(value) && demandStates[Number(value)];
  if (!type || !state) return '';
  const checker = checkedBy[value];
  return type === 'demand' && checker ? `${state}\u3000(${checker})` : state;
}

/** The parts of a receipt template. */
export const translatePrint = (value = 'header'): string =>
  textOf({ header: '头部设置', body: '主体设置', footer: '底部设置', title: '小票标题' }, '')(value);

/** The whole numbers from 1 to 10. */
export const translateNum = (value: unknown): string =>
  (typeof value === 'number' && value > 0 && '一二三四五六七八九十'[value - 1]) || '暂不支持';

/** The label of a dictionary's key; nothing when there is none. */
export const dict = (key: string, type: string): string | undefined => app.mapDict[type]?.[key];

/** Like `dict`, for screens that say when the dictionary is missing. */
export const transSysDict = (key: string | null | undefined, type: string): string =>
  key ? (dict(key, type) ?? '字典数据未同步') : '';

export const showPayName = (
  type: string,
  payWays: Pick<ShopPayWay, 'type' | 'name'>[],
  otherwise: string,
): string => payWays.findLast((payWay) => payWay.type === type)?.name || otherwise;

/** "1,298.00" */
export const grouped = (figure: number, decimals: number): string =>
  new Intl.NumberFormat('en', { minimumFractionDigits: decimals, maximumFractionDigits: decimals }).format(
    figure,
  );

/** An amount cut down to whole fen. */
export function MathFloor(amount: number): number {
  const fen = moneyscale() / 100;
  return Math.floor(amount / fen) * fen;
}

/** The width of a text: a Chinese character counts two. */
export const totallength = (text: string | null | undefined): number =>
  (text ?? '').replace(/[\u0100-\uffff]/g, '  ').length;

export const hiddenMobile = (mobile?: string | null): string => (mobile ? `${mobile.slice(0, 7)}****` : '');

export const hiddenMilldeMobile = (mobile?: string | null): string =>
  mobile ? `${mobile.slice(0, 4)}***${mobile.slice(-4)}` : '';

/** A member's mobile as receipts show it, by the shop's setting `returnHideModel`. */
export function hiddenMemberNumber(mode: string, mobile: string): string {
  if (mode === 'middleHide') return hiddenMilldeMobile(mobile);
  return mode === 'tailHide' ? hiddenMobile(mobile) : mobile;
}
