/*
 * Turns the print screen's conditions, ticked rows and printer choice into calls to the store for
 * price labels. Finding and printing everything share one reading of the conditions, so what is
 * printed goes by the same filters as the list; ticked rows are sent by themselves, with no shop
 * or conditions. The settings are read at each call, so columns, the shop choice and its refusal
 * follow the setting of that moment.
 */
import { LOGIN, PRICE_LABELS } from '@/backend/contract/classes';
import { toJson } from '@/backend/contract/json-text';
import type { LabelCondition, LabelRow } from '@/backend/contract/print-price-label-utils';
import { ownShopId } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { type Answer, answerLater, answerTo, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import type { Picked } from '@/services/goods/kinds-and-brands';
import type { Conditions, PrintKind, PrintRow } from './print-kind';

/** In most shops the operator's own; the chain's office prints for others. */
const shopId = ({ shop }: Conditions) => shop?.id ?? ownShopId();

/**
 * Text rather than a list: the ids k1 and k2 become ["k1","k2"] as one string.
 */
const idsOf = (picked: Picked[]) => toJson(picked.map(({ id }) => id));

/** What narrows nothing isn't sent. */
const labelCondition = ({ texts, barCodes, kinds, brands }: Conditions): LabelCondition => ({
  goodsCondition: texts.goodsCondition,
  ...(barCodes.length > 0 ? { barCodeListCon: barCodes } : {}),
  ...(kinds.length > 0 ? { kindsCondition: idsOf(kinds) } : {}),
  ...(brands.length > 0 ? { brandCondition: idsOf(brands) } : {}),
});

export const labels: PrintKind = {
  title: '标价签打印',
  rowName: '商品',
  columns: () => {
    const isEditable = setting('reSetPrice');
    return [
      { field: 'goodsName', title: '商品', width: 6, isEditable: true },
      { field: 'barCode', title: '条码', width: 3 },
      { field: 'spec', title: '规格', width: 3, isEditable: true },
      { field: 'unit', title: '单位', width: 1, isEditable: true },
      { field: 'salesPrice', title: '零售价', width: 2, isMoney: true, isEditable },
      { field: 'memberPrice', title: '会员价', width: 2, isMoney: true, isEditable },
    ];
  },
  texts: { goodsCondition: '商品条码或名称' },
  scan: (code, conditions) =>
    answerLater([PRICE_LABELS, 'queryScanPrintGoods', shopId(conditions), code]) as Promise<
      Answer<PrintRow | null>
    >,
  // Without this, shopId would quietly fall back to the operator's own shop.
  refusal: ({ shop }) => (setting('printAllShop') && !shop ? '请选择需要打印标价签的门店' : null),
  // Null means no choice at all; an empty list means that the question failed or found no shop,
  // and the operator has been warned.
  shops: () => {
    if (!setting('printAllShop')) return null;
    const answer = answerTo([LOGIN, 'getAllUseableShop']);
    const shops = (answer.end === 'done' && answer.data) || [];
    if (shops.length === 0) warn(refusalIn(answer) ?? '没有查找到数据', { kind: 'error' });
    return shops;
  },
  listsAll: false,
  firstPage: 0,
  async query(conditions, page, size) {
    const {
      goodsCondition = '',
      barCodeListCon,
      kindsCondition,
      brandCondition,
    } = labelCondition(conditions);
    // The store takes these by position, so a condition left out above must still hold its place
    // as null. Bar codes become text here; the ids already are.
    const answer = await answerLater([
      PRICE_LABELS,
      'queryPrintGoodsInfos',
      shopId(conditions),
      goodsCondition,
      barCodeListCon ? toJson(barCodeListCon) : null,
      kindsCondition ?? null,
      brandCondition ?? null,
      page,
      size,
    ]);
    return answer as Answer<PrintRow[]>;
  },

  noneTicked: '请选择需要打印标价签的商品',
  paper: { title: '纸张类型', lacking: '请选择纸张类型', list: 'presetTpls' },
  turns: () => false,
  busy: '请稍候,正在打印标价签...',
  printersOf: PRICE_LABELS,
  printTicked: (rows, { printerName, copies, paper }) =>
    answerLater([
      PRICE_LABELS,
      'printPriceLable',
      asItCame(rows as unknown as LabelRow[]),
      printerName,
      copies,
      paper,
    ]),
  // Here the conditions go as one text, so the ids are text within text, while bar codes stay a
  // list: {"barCodeListCon":["1"],"kindsCondition":"[\"k1\"]"}.
  printAll: (conditions, { printerName, copies, paper }) =>
    answerLater([
      PRICE_LABELS,
      'printAllPriceLable',
      shopId(conditions),
      toJson(labelCondition(conditions)),
      printerName,
      copies,
      paper,
    ]),
};
