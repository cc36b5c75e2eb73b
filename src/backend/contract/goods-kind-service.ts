export interface GoodsKindService {
  /** Whether goods of this kind may be discounted one by one: "Y", or nothing. */
  getKindByGoodsId(goodsId: string): string | null;
}
