export interface GoodsLogisticsCodeUtils {
  /** The code itself out of what was scanned from a label. */
  splitSecurityCode(
    tenantId: string,
    goodsId: string,
    code: string,
    specialBottomCode: string,
    salesId: string,
    businessType: string,
  ): string;
}
