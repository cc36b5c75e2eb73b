/** An unfinished sale outlives a visit to another screen: kept at every leaving, back at every entry. */
import { app } from '@/core/application';
import { TemporaryData } from '@/core/temporary-data';
import { currentBuyer } from './cart/line-pricing';
import { withoutCoupons, withoutPromotions } from './cart/released-lines';
import { type Member, replaceSale, type Sale } from './sale-state';

/** The member at hand, as prices see him. */
interface KeptMember {
  msMember: Member | null;
  superMemberId: string;
  superInstanceId: string;
}

interface Kept {
  sale: Partial<Sale>;
  member?: KeptMember;
}

const asMember = (msMember: Member | null): KeptMember => ({
  msMember,
  superMemberId: msMember?.superMemberId ?? '',
  superInstanceId: msMember?.superInstanceId ?? '',
});

function keep({ sale: { salesGoodsList = [], ...others }, member }: Kept): void {
  for (const field of Object.keys(TemporaryData)) delete TemporaryData[field];
  Object.assign(TemporaryData, others, { goodsSalesList: salesGoodsList, member });
  app.salesGoodsList = salesGoodsList;
}

/** The one step of every change of screen. It ends with the operator's login; a left return or exchange is dropped. */
export function leaveSale(sale: Sale): void {
  if (!app.currentUser || sale.openExchangePayFlag) {
    Object.assign(app, asMember(null));
    keep({ sale: {} });
  } else if (sale.collect_index.returnMode) {
    const { goodsMember } = sale;
    keep({ sale: { goodsMember }, member: asMember(goodsMember) });
  } else {
    const { msMember, superMemberId, superInstanceId } = app;
    keep({ sale: unfinished(sale), member: { msMember, superMemberId, superInstanceId } });
  }
}

/** What stays of the sale: modes end with the screen, and a pre-sale's promotions and coupons with its mode. */
function unfinished(sale: Sale): Partial<Sale> {
  const { collect_index, salesServiceList, cardGoodsList, lastOrder, ...kept } = sale;
  if (!collect_index.preActivityModel && !collect_index.preGoodsModel) return kept;
  const buyer = currentBuyer();
  const salesGoodsList = withoutCoupons(withoutPromotions(sale.salesGoodsList, buyer), buyer);
  return { ...guideAndMember(kept), salesGoodsList };
}

const guideAndMember = (kept: Partial<Sale>): Partial<Sale> => {
  const { inputStaff = '', salesmanId = '', staffNo = '', staffName = '' } = kept;
  const { msMemberQryData = null, goodsMember = null } = kept;
  return { inputStaff, salesmanId, staffNo, staffName, msMemberQryData, goodsMember };
};

/** Puts the kept sale back, with its member. Its lines may have been taken away meanwhile. */
export function restoreSale(sale: Sale): void {
  const { goodsSalesList, member = asMember(null), ...others } = TemporaryData;
  const kept = others as Partial<Sale>;
  Object.assign(app, member);
  replaceSale(
    sale,
    goodsSalesList.length > 0 ? { ...kept, salesGoodsList: goodsSalesList } : guideAndMember(kept),
  );
}

/** Drops what a sale carries beside its lines: deposits, promotion relations, gifts of goods packages. */
export function removeCurrentOrderData(sale: Sale): void {
  sale.gpRelations = null;
  sale.isDeposit = false;
  sale.isPartDeposit = false;
  sale.depositList = [];
  sale.combinationPackageRelations = [];
  sale.combinationTicketPackageMap = {};
}
