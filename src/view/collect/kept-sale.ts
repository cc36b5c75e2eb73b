/** An unfinished sale outlives a visit to another screen: kept at every leaving, back at every entry. */
import { app } from '@/core/application';
import { TemporaryData } from '@/core/temporary-data';
import { currentBuyer } from './cart/line-pricing';
import { withoutCoupons, withoutPromotions } from './cart/released-lines';
import { whatOutlives } from './sale-endings';
import { isPreSale, type Member, replaceSale, type Sale } from './sale-state';

/** The member at hand, as prices see him. */
interface KeptMember {
  msMember: Member | null;
  superMemberId: string;
  superInstanceId: string;
}

interface KeptSale {
  sale: Partial<Sale>;
  member: KeptMember;
}

const asMember = (msMember: Member | null): KeptMember => ({
  msMember,
  superMemberId: msMember?.superMemberId ?? '',
  superInstanceId: msMember?.superInstanceId ?? '',
});

const nothing = (): KeptSale => ({ sale: {}, member: asMember(null) });

/** The one step of every change of screen. It ends with the operator's login; a left return or exchange is dropped. */
export function leaveSale(sale: Sale): void {
  const kept = unfinished(sale);
  TemporaryData.unfinishedSale = kept;
  app.salesGoodsList = kept.sale.salesGoodsList ?? [];
}

function unfinished(sale: Sale): KeptSale {
  if (!app.currentUser || sale.returned?.exchange) return nothing();
  if (sale.mode === 'return')
    return { sale: whatOutlives(sale, 'leaveReturn'), member: asMember(sale.goodsMember) };
  const { msMember, superMemberId, superInstanceId } = app;
  const member = { msMember, superMemberId, superInstanceId };
  if (!isPreSale(sale)) return { sale: whatOutlives(sale, 'leave'), member };
  // The promotions and coupons of a pre-sale go with its mode.
  const buyer = currentBuyer();
  const salesGoodsList = withoutCoupons(withoutPromotions(sale.salesGoodsList, buyer), buyer);
  return { sale: { ...whatOutlives(sale, 'leavePreSale'), salesGoodsList }, member };
}

/** Puts the kept sale back, with its member. */
export function restoreSale(sale: Sale): void {
  const kept = (TemporaryData.unfinishedSale as KeptSale | null) ?? nothing();
  Object.assign(app, kept.member);
  replaceSale(sale, kept.sale);
}
