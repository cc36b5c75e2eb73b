/** What the lines of the cart cost another buyer, before the store takes anything off by itself. */
import { type Buyer, hasPriceOfBuyer, pricedByLevel, priceForBuyer } from '../cart/goods-prices';
import type { SalesGoodsLine } from '../sale-state';

/** A member who comes ends a manual discount; one who leaves takes a scan-to-buy price with him too. */
export function pricedFor(line: SalesGoodsLine, buyer: Buyer): SalesGoodsLine {
  if (!hasPriceOfBuyer(line)) return line;
  const { member } = buyer;
  if (!member) return withoutMember(line);
  const priced = pricedByLevel(line, { ...buyer, member });
  if (line.smgGoodsPrice) return priced;
  const dealPrice = priceForBuyer(priced, buyer);
  return { ...priced, dealPrice, oriDealPrice: line.oriDealPrice === undefined ? undefined : dealPrice };
}

function withoutMember(line: SalesGoodsLine): SalesGoodsLine {
  const dealPrice = line.oriSalesPrice ?? line.salesPrice;
  // What he paid is nobody's price any more, also in a sale that is held now.
  const memberPrice = line.plainMemberPrice ?? line.memberPrice;
  if (!line.smgGoodsPrice && !line.manualDiscount) {
    const oriDealPrice = line.oriDealPrice === undefined ? undefined : dealPrice;
    return { ...line, dealPrice, memberPrice, oriDealPrice };
  }
  return {
    ...line,
    dealPrice,
    memberPrice,
    smgGoodsPrice: undefined,
    manualDiscount: '',
    disValue: '',
    oriDealPrice: undefined,
    remarks: undefined,
  };
}
