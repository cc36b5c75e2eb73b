/** The codes of the goods in the cart, as the checks on them take them. */
import { setting } from '@/core/settings';
import { type CodedUnits, goodsRules, lackingCodes } from '@/view/codes/code-faults';
import { fieldsOf } from '@/view/codes/code-rows';
import { isPartDeposit, type Sale, sellsGoods } from './sale-state';

/** The goods that need codes, each once. What stays in the shop gets its codes when it is picked up. */
function codedUnits(sale: Sale): CodedUnits[] {
  const rows = sale.codes.salesGoodsDetailExtendListData;
  const deposits = isPartDeposit(sale) ? sale.handOver.depositList : [];
  const goods = new Map(sale.salesGoodsList.map((line) => [line.goodsId, line]));
  return [...goods.values()]
    .filter((line) => fieldsOf(line).length > 0)
    .map(({ goodsId, goodsName, securityCodeFlag }) => {
      const deposit = deposits.find((each) => each.goodsId === goodsId);
      const needed = deposit && deposit.salesNumber - deposit.depositNumber;
      return { goodsId, goodsName, securityCodeFlag, rows: rows[goodsId] ?? [], needed };
    });
}

/** Null when each piece that leaves the shop has its codes. */
export function codeFault(sale: Sale): string | null {
  const asked = sellsGoods(sale) && setting('isSecurityCodeFlag') && !sale.handOver.isDeposit;
  const hasRows = Object.keys(sale.codes.salesGoodsDetailExtendListData).length > 0;
  return asked && hasRows ? lackingCodes(codedUnits(sale), goodsRules) : null;
}
