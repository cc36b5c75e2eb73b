/** The codes of pieces that come back to stay in the shop, and of those that are fetched. */
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { change, type Db, first } from '../../database';
import { codesOf, useUpCodes } from '../goods/security-codes';

type Codes = Record<string, SecurityCodeRow[]>;

/** The codes that the customer of a sale has now. A deposit that comes from no sale has none to change. */
function changeCodes(db: Db, salesNo: string, changed: (codes: Codes) => Codes): void {
  const sale = first<{ infoJson: string }>(db, 'select infoJson from sale where salesNo = ?', salesNo);
  if (!sale) return;
  const info = JSON.parse(sale.infoJson);
  info.goodsSalesDetailSecurityList = changed(info.goodsSalesDetailSecurityList ?? {});
  change(db, 'update sale set infoJson = ? where salesNo = ?', JSON.stringify(info), salesNo);
}

/** They can be sold or handed out again. */
export function takeCodesBack(db: Db, salesNo: string, codes: Codes): void {
  for (const { code } of codesOf(codes)) change(db, 'delete from soldCode where code = ?', code);
  changeCodes(db, salesNo, (sold) => {
    const rest = Object.entries(sold).map(([goodsId, rows]): [string, SecurityCodeRow[]] => {
      const back = (codes[goodsId] ?? []).map(({ securityCode }) => securityCode?.toLowerCase());
      return [
        goodsId,
        rows.filter(({ securityCode }) => {
          const place = back.indexOf(securityCode?.toLowerCase());
          if (place >= 0) back.splice(place, 1);
          return place < 0;
        }),
      ];
    });
    return Object.fromEntries(rest);
  });
}

export function handCodesOut(db: Db, documentNo: string, goodsId: string, rows: SecurityCodeRow[]): void {
  if (rows.length === 0) return;
  useUpCodes(db, documentNo, { [goodsId]: rows });
  changeCodes(db, documentNo, (sold) => ({ ...sold, [goodsId]: [...(sold[goodsId] ?? []), ...rows] }));
}
