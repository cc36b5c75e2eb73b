/** The codes of an exchange: of pieces that come back, and of those that are given for them. */

import { toJson } from '@/backend/contract';
import { CODES } from '@/backend/contract/classes';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { type CodeCheck, codesFit } from '@/view/codes/check-codes';
import { type CodePlace, type CodeRules, codeWords, goodsRules } from '@/view/codes/code-faults';
import type { CodeScreen } from '@/view/codes/code-screen';
import { codesToCheck } from '@/view/codes/moving-codes';
import { specialCodesFault, strangeCode } from '@/view/codes/sold-codes';
import {
  codesBack,
  goodsBack,
  goodsOut,
  type StagedExchange,
  type StagedLine,
  sentLine,
} from './staged-exchange';

const backRules: CodeRules = { ...goodsRules, words: codeWords('原商品', '本次换货需退回数量', false) };
const outWords = ['换货商品', '本次换货需出库数量'] as const;
export const outRules: CodeRules = { ...goodsRules, words: codeWords(...outWords) };
/** At the settlement the text doesn't say which code stands twice. */
const outRulesAtEnd: CodeRules = { ...goodsRules, words: codeWords(...outWords, false) };

/**
 * Pools the codes of every line of the goods, since a piece may come back on a line other than the
 * one it was sold on. A list that is present but empty still counts as known: goods with `[]` on
 * their only line give `areKnown` true and `sold` empty.
 */
const soldCodes = ({ lines }: StagedExchange, goodsId: string) => {
  const ofGoods = lines.flatMap(({ line }) => (line.goodsId === goodsId ? line : []));
  return {
    /** False: the store has no codes on record for these goods. */
    areKnown: ofGoods.some(({ goodsSalesDetailSecurityList }) => goodsSalesDetailSecurityList),
    sold: ofGoods.flatMap(({ goodsSalesDetailSecurityList = [] }) => goodsSalesDetailSecurityList),
    takenBack: ofGoods.flatMap(({ refundSecurityList = [] }) => refundSecurityList),
  };
};

/**
 * Keyed by the `why` that strangeCode gives, so a new reason there needs its text here.
 */
const strange = {
  deposited: '当前防伪码已被寄存退回：',
  returned: '当前防伪码已被退货退回：',
  unknown: '当前防伪码和原单商品防伪码不一致：',
};

/** Where the shop is strict, only codes come back with which the goods were sold, on whichever of their lines. */
function codesBackRefusal(
  staged: StagedExchange,
  goodsId: string,
  rows: readonly SecurityCodeRow[],
): string | null {
  const { areKnown, ...codes } = soldCodes(staged, goodsId);
  // The first test keeps a row with an empty code from matching an equally empty special code.
  const special = rows.find(
    ({ securityCode, specialBottomCode }) => securityCode && securityCode === specialBottomCode,
  );
  // Stands before the setting is read, so this refusal holds however strict the shop is.
  if (special && !areKnown)
    return `原商品[${special.goodsName}]存在识别序列号或防伪码[${special.securityCode}]，原单商品无防伪码，换货不支持输入特殊物流码`;
  if (setting('refundNeedBottomCode') !== 'strong') return null;
  // A code that doesn't belong to the sale is named first; only when there is none are the special
  // codes compared, and those with the sold codes alone.
  const stranger = strangeCode(rows, codes);
  return stranger
    ? `商品[${stranger.row.goodsName}]${strange[stranger.why]}${stranger.row.securityCode}`
    : specialCodesFault(rows, codes.sold);
}

export const backScreen = (
  staged: StagedExchange,
): Pick<CodeScreen, 'name' | 'checkType' | 'split' | 'rules' | 'refusal'> => ({
  name: 'base_security_code_exchange',
  // Asks for recorded codes and not for `areKnown`: goods whose list is there but empty get '5' as
  // well.
  checkType: (goodsId) => (soldCodes(staged, goodsId).sold.length > 0 ? '0' : '5'),
  split: { salesId: staged.sale.salesNo, businessType: 'EXCHANGE' },
  rules: backRules,
  // The sold codes are gathered anew on each call, from the staged lines as they are then.
  refusal: (goodsId, rows) => codesBackRefusal(staged, goodsId, rows),
});

export const outScreen = {
  name: 'base_security_code_new',
  checkType: () => '1',
  split: null,
  rules: outRules,
} satisfies Partial<CodeScreen>;

/**
 * Takes the line's own codes, while pieces that come back share those of the whole exchange. A
 * line of deposited goods yields nothing here.
 */
export const unitsOut = (staged: StagedLine) => codesToCheck(goodsOut(staged), staged.codes);

const doubted = '是否继续换货';

export interface CodesToMend {
  goodsId: string;
  at?: CodePlace;
}

/** Checks the codes of what comes back, then of what goes out. `mendOut` opens the line with its codes. */
export async function exchangeCodesFit(
  staged: StagedExchange,
  mendBack: (goodsId: string, at?: CodePlace) => void,
  mendOut: (line: StagedLine, codes: CodesToMend) => void,
): Promise<boolean> {
  // A shop without codes passes at once, and the store isn't asked.
  if (!setting('isSecurityCodeFlag')) return true;
  const lines = staged.lines.map(sentLine);
  const back: CodeCheck = {
    goods: codesToCheck(goodsBack(staged), staged.codes),
    rules: backRules,
    askStore: () =>
      answerTo([
        CODES,
        'checkExchangeRefundSalesBottomCode',
        toJson({
          salesNo: staged.sale.salesNo,
          businessType: 'EXCHANGE' as const,
          goodsSalesDetailSecurityList: codesBack(staged),
        }),
        asItCame(lines),
      ]),
    doubted,
  };
  // What goes out is looked at only once what comes back has passed, so the cashier mends one side
  // at a time. With 'nocheck' the returned pieces are skipped altogether.
  if (setting('refundNeedBottomCode') !== 'nocheck' && !(await codesFit(back, mendBack))) return false;

  const leaving = staged.lines.flatMap(unitsOut);
  const rows: Record<string, SecurityCodeRow[]> = {};
  // Two lines may give out the same goods, so their codes are joined: one tin on the first line
  // and two on the second make three rows under that tin. Plain assignment would keep only those
  // of the last line.
  for (const { goodsId, rows: codes } of leaving) rows[goodsId] = [...(rows[goodsId] ?? []), ...codes];
  const method = setting('checkSalesRepeatBottomCodeFlag')
    ? 'checkSalesRepeatBottomCode'
    : 'checkSalesValidBottomCode';
  // Stays one entry per line, unlike `rows`, so goods given on two lines stand here twice.
  const goods = leaving.map(({ securityCodeFlag, goodsId, goodsName }) => ({
    securityCodeFlag,
    goodsId,
    goodsName,
  }));
  // With nothing leaving that needs codes there is no question for the store, hence null and not a
  // call with empty lists.
  const out: CodeCheck = {
    goods: leaving,
    rules: outRulesAtEnd,
    askStore:
      leaving.length > 0
        ? () => answerTo([CODES, method, toJson({ goodsSalesDetailSecurityList: rows }), toJson(goods), ''])
        : null,
    doubted,
  };
  return codesFit(out, (goodsId, at) => {
    // A fault names goods and perhaps a place, but the codes are kept by line. The place is looked
    // up in each line's own codes: place 1 passes over a line that has a single code for the
    // goods. Without a place the first line that gives out these goods is opened.
    const line = staged.lines.find(
      (each) => goodsOut(each).has(goodsId) && (!at || each.codes[goodsId]?.[at.place]),
    );
    if (line) mendOut(line, { goodsId, at });
  });
}
