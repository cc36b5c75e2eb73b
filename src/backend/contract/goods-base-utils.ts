import type { GoodsBaseRecord } from './goods-record';
import type { JsonText } from './json-text';

/** What the cashier screen needs to know when it opens. */
export interface CashierStartData {
  /** "true" when goods may be left on deposit. */
  deposit: string;
  /** "true" when goods may be exchanged. */
  exchangeGoods: string;
  grpChannelRelationList: { grpChannel: string; relationKey: string }[];
}

/** Conditions of the goods search; an empty one narrows nothing. */
export interface GoodsPageCondition {
  goodsName: string;
  barCode: string;
  articleNo: string;
  brandIds: string[];
  kindIds: string[];
  orders?: { column: string; asc: 'asc' | 'desc' }[];
}

export interface GoodsBrand {
  id: string;
  brandName: string;
}

export interface GoodsKind {
  id: string;
  kindName: string;
  children?: GoodsKind[];
}

export interface GoodsBaseUtils {
  /**
   * Goods by barcode, goods number or part of the name. The network state is "true" or "false"; the goods id
   * narrows the hits for an order or a package.
   */
  queryGoodsByCondition(
    condition: string,
    netOnline: string,
    superMemberId: string,
    goodsId: string,
  ): GoodsBaseRecord[];
  /** The page counts from 0. */
  queryGoodsPage(
    condition: JsonText<GoodsPageCondition>,
    page: number,
    size: number,
  ): { count: number; list: GoodsBaseRecord[] };
  queryGoodsBrandPage(name: string, page: number, size: number): { count: number; brands: GoodsBrand[] };
  /** The kinds whose name holds the condition, as a tree. */
  queryGoodsKinds(condition: string): GoodsKind[];
  initD(kind: '1'): CashierStartData;
}
