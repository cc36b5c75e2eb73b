import { app } from '@/core/application';
import { parameterItem, type SettingName, type SettingValue, setting } from '@/core/settings';

const names = [
  'abbreviation',
  'countPromotionTicket',
  'demandMoneyShow',
  'isAllowPromotionGoodsGuide',
  'isAllowTicketGoodsGuide',
  'isCouponMerge',
  'isNotPrintGoodsGuide',
  'isNotPrinterMemberNo',
  'isPrintLogo',
  'isPrintOriginPrice',
  'isPrinterCashierName',
  'isPrinterMemberLevel',
  'posIdenticalPriceGoodsSupportDifferentSalesGuid',
  'posPrintType',
  'posSaleGuidGroupPrint',
  'posSalesPrintSalesPrice',
  'posSalesprintIsAccountBookSetUp',
  'printAcctBookInfo',
  'printDepositOpenLine',
  'printDisableHeadLine',
  'printDisableLine',
  'printGoodsCode',
  'printGoodsNameLength',
  'printGuideName',
  'printHideMemberName',
  'printPoint',
  'printQrImg',
  'printSalesTitle',
  'printTicketNumber',
  'printlnNumber',
  'promotionGoodsName',
  'salesNoTypeFlag',
  'shopContainer',
  'superMsLevelPriceOpen',
] as const satisfies SettingName[];

/** What the shop has set for its slips, as it stands when a slip is made. */
export type SlipSettings = { [N in (typeof names)[number]]: SettingValue<N> } & {
  /** 80 mm paper; every other setting of the paper counts as 58 mm. */
  wide: boolean;
  /** Characters to a line that the goods columns fill. */
  printLength: number;
  netOnline: boolean;
  /** The text that the shop has set under a parameter of its own; empty without one. */
  shopText: (key: string) => string;
};

export function readSlipSettings(): SlipSettings {
  const settings = Object.fromEntries(names.map((name) => [name, setting(name)]));
  const wide = settings.posPrintType === '80';
  const length = parameterItem('qom-pos.print', 'pos.print.printLength');
  return {
    ...settings,
    wide,
    printLength: Number(wide ? length?.ext1 || 44 : length?.itemValue || 32),
    netOnline: app.netOnline,
    shopText: (key) => parameterItem('qom-pos.properties', key)?.itemValue ?? '',
  } as SlipSettings;
}

/** Characters to a line of the paper. */
export const lineWidth = ({ wide }: Pick<SlipSettings, 'wide'>): number => (wide ? 44 : 32);
