import type { DepositSalesUtils } from '@/backend/contract/deposit-sales-utils';
import { fromJson } from '@/backend/contract/json-text';
import { type Answering, Reply } from '../answer';
import { FORMER_PICK_UP_GROUPS, PICK_UP_GROUPS } from '../example-shop/address';
import { NOT_TO_BE_LEFT } from '../example-shop/goods';
import { stockOf } from '../records/goods/catalogue';
import { allUnits, checkTotal, goodsDocument, unitsLeftHere } from '../records/goods/goods-settlement';
import { saveDocument } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';

/** Days for which paid goods may stay in the shop. */
const LONGEST_DEPOSIT = 30;

export const depositSalesUtils = (shop: Shop): Answering<DepositSalesUtils> => ({
  refreshStock: (lines) =>
    fromJson(lines).map(({ goodsId }) => ({ goodsId, quantity: stockOf(shop.db, goodsId) })),
  queryLimitByOfficeId: () => ({ maxTimeLimit: LONGEST_DEPOSIT }),
  queryPickShopGroupList: () => ({
    groupList: PICK_UP_GROUPS,
    groupHistoryList: [...PICK_UP_GROUPS, ...FORMER_PICK_UP_GROUPS],
  }),
  checkSingleDeposit: (line) => {
    const { kindCode = '' } = fromJson(line);
    return kindCode.startsWith(NOT_TO_BE_LEFT) ? new Reply(null, { info: '生鲜商品不能寄存' }) : true;
  },
  checkSingleDepositLimit: () => true,
  mediumUnitLimit: () => '',
  submitDepositSales: (...sale) => {
    const deposits = sale[9];
    const document = goodsDocument(deposits ? 'partDeposit' : 'deposit', sale);
    checkTotal(document);
    if (!deposits) return saveDocument(shop, document);
    const goodsOut = [...allUnits(document.lines), ...unitsLeftHere(deposits)];
    return saveDocument(shop, { ...document, goodsOut });
  },
});
