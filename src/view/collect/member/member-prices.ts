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
  if (!line.smgGoodsPrice && !line.manualDiscount)
    return { ...line, dealPrice, oriDealPrice: line.oriDealPrice === undefined ? undefined : dealPrice };
  return {
    ...line,
    dealPrice,
    smgGoodsPrice: undefined,
    manualDiscount: '',
    disValue: '',
    oriDealPrice: undefined,
    remarks: undefined,
  };
}
