/**
 * The one sale that is being exchanged: what is given for each line, and the codes of what comes back and of what goes
 * out. Of a substitute only its units are kept; all other figures follow from them. Records in, records out.
 */
import type { ExchangedLine, LineToExchange, Substitute } from '@/backend/contract/goods-exchange-utils';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { setting } from '@/core/settings';
import { donePlace } from '@/services/sent-once';
import { type CodesByGoods, type MovingGoods, movingGoods } from '@/view/codes/moving-codes';
import type { ReadGoods } from '@/view/refund/not-left-open';

export interface StagedLine {
  line: LineToExchange;
  substitutes: Substitute[];
  /** The codes of the substitutes' pieces. */
  codes: CodesByGoods;
}

export interface StagedExchange extends ReadGoods {
  sale: GoodsSales;
  lines: StagedLine[];
  /** The codes of pieces that come back: all lines of the goods share them. */
  codes: CodesByGoods;
}

export const stageExchange = (sale: GoodsSales, lines: readonly LineToExchange[]): StagedExchange => ({
  sale,
  readAt: donePlace(),
  lines: lines.map((line) => ({ line, substitutes: [], codes: {} })),
  codes: {},
});

/** Units of the line that are exchanged now, and those that still could be. */
export const chosenUnits = ({ substitutes }: Pick<StagedLine, 'substitutes'>): number =>
  substitutes.reduce((units, { exNum }) => units + Number(exNum), 0);
export const openUnits = (staged: StagedLine): number =>
  Number(staged.line.allowExchangeNum) - chosenUnits(staged);

/** Goods deposited in the shop have no codes to enter, and neither have those given for them. */
const isWithCustomer = ({ line }: StagedLine): boolean => line.type !== 'deposit';

/** Substitutes whose pieces need codes, with the units that leave the shop. */
export const goodsOut = (staged: StagedLine): Map<string, MovingGoods> =>
  movingGoods(
    (isWithCustomer(staged) ? staged.substitutes : []).map((each) => ({
      ...each,
      goodsId: each.newGoodsId,
      goodsName: each.name,
      barCode: each.barCode ?? '',
      salesPrice: 0,
    })),
    ({ exNum }) => Number(exNum),
  );

const looksAtCodesBack = (): boolean => setting('refundNeedBottomCode') !== 'nocheck';

/** Sold goods whose pieces need codes, with the units that come back. */
export const goodsBack = ({ lines }: Pick<StagedExchange, 'lines'>): Map<string, MovingGoods> =>
  movingGoods(
    (looksAtCodesBack() ? lines.filter(isWithCustomer) : []).map((staged) => ({
      barCode: '',
      salesPrice: 0,
      ...staged.line,
      units: chosenUnits(staged),
    })),
    ({ units }) => units,
  );

/** Goods that don't take part have no codes in the exchange, whatever was entered before. */
const codesFor = (moving: Map<string, MovingGoods>, codes: CodesByGoods): CodesByGoods =>
  Object.fromEntries([...moving.keys()].map((goodsId) => [goodsId, codes[goodsId] ?? []]));

export const codesBack = (staged: StagedExchange): CodesByGoods => codesFor(goodsBack(staged), staged.codes);

/** The line as the store gets it. */
export function sentLine(staged: StagedLine): ExchangedLine {
  const units = chosenUnits(staged);
  return {
    ...staged.line,
    goodsSalesExchangeDetailList: staged.substitutes,
    goodsBaseSecurityList: codesFor(goodsOut(staged), staged.codes),
    nowAllowExchangeNum: openUnits(staged),
    currentExchangeAmount: units,
    currentExchangeNum: units,
  };
}
