/** Codes of single pieces that come back to the shop, or leave it again. */
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { setting } from '@/core/settings';
import type { CodedUnits } from './code-faults';
import { type CodedGoods, fieldsOf, missingCodes } from './code-rows';

export type CodesByGoods = Record<string, SecurityCodeRow[]>;

export interface MovingGoods {
  goods: CodedGoods;
  units: number;
}

/** Goods whose pieces need codes, with the units that move now, whichever lines they stand on. */
export function movingGoods<Line extends CodedGoods>(
  lines: readonly Line[],
  unitsOf: (line: Line) => number,
): Map<string, MovingGoods> {
  const moving = new Map<string, MovingGoods>();
  if (!setting('isSecurityCodeFlag')) return moving;
  for (const line of lines.filter((each) => fieldsOf(each).length > 0 && unitsOf(each) > 0)) {
    const known = moving.get(line.goodsId);
    moving.set(line.goodsId, {
      goods: known?.goods ?? line,
      units: (known?.units ?? 0) + unitsOf(line),
    });
  }
  return moving;
}

export const codesToCheck = (moving: Map<string, MovingGoods>, codes: CodesByGoods): CodedUnits[] =>
  [...moving.values()].map(({ goods, units }) => ({
    goodsId: goods.goodsId,
    goodsName: goods.goodsName,
    securityCodeFlag: goods.securityCodeFlag,
    rows: codes[goods.goodsId] ?? [],
    needed: units,
  }));

/** Units that still lack a code, by goods id. */
export const lackingCodes = (moving: Map<string, MovingGoods>, codes: CodesByGoods): Map<string, number> =>
  new Map([...moving].map(([goodsId, { units }]) => [goodsId, missingCodes(codes[goodsId] ?? [], units)]));
