import type { DepositDetail, SalesGoodsLine, SecurityCodeRow } from '@/backend/contract/goods-record';
import type { Member } from '@/backend/contract/member';

/** The unfinished sale while another screen is shown. It lives as long as the program and is never copied. */
export interface KeptSale {
  /** The very list that the cashier screen works on. */
  goodsSalesList: SalesGoodsLine[];
  goodsTicketRelationList?: Record<string, unknown>;
  combinationPackageRelations?: unknown[];
  combinationTicketPackageMap?: Record<string, unknown>;
  salesGoodsDetailExtendListData?: Record<string, SecurityCodeRow[]>;
  area_select_goods_list?: Record<string, unknown[]>;
  depositList?: DepositDetail[];
  goodsMember?: Member;
  msMemberQryData?: Member;
  preSalesOrder?: { id: string; payMoney?: number; [key: string]: unknown };
  gpRelations?: unknown;
  sendtickList?: unknown[];
  promotionAcctBook?: unknown[];
  showPromotionAcctBook?: unknown[];
  promotionshowList?: unknown[];
  promotionServiceshowList?: unknown[];
  inputStaff?: string;
  salesmanId?: string;
  staffNo?: string;
  staffName?: string;
  /** The held sale from which the cart was taken. */
  tmpSalesId?: string;
}

export const TemporaryData: KeptSale = { goodsSalesList: [] };
