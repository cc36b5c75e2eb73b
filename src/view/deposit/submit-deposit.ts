/** Goods of a finished sale stay in the shop: checked, asked about, and sent once. */

import { toJson } from '@/backend/contract';
import { CODES } from '@/backend/contract/classes';
import type { LineForDeposit } from '@/backend/contract/deposit';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { lackingInDeposit, pickUpFields, pickUpRefusal } from '@/services/places/pick-up-shops';
import { codesFit } from '@/view/codes/check-codes';
import type { CodePlace } from '@/view/codes/code-faults';
import { isBegun } from '@/view/codes/code-rows';
import { codesToCheck, type MovingGoods, movingGoods } from '@/view/codes/moving-codes';
import { specialCodesFault, strangeCode } from '@/view/codes/sold-codes';
import { inBox } from '@/view/pay/pay-screen';
import { givenUp, type RunState } from '@/view/pay/settle-run';
import { settleOnce } from '@/view/submissions/settle-once';
import { depositedOnce, type SentGoods } from './deposited-once';
import { sum } from './quantities';
import { agreed, depositRules, proves, type Step, waits } from './run-steps';
import type { DepositDraft } from './sale-records';

/**
 * Decides three things together: whether goods are checked for codes, whether the store is asked
 * about them, and whether the codes are sent at all or null in their place.
 */
const takesCodes = (): boolean =>
  setting('isSecurityCodeFlag') && setting('refundNeedBottomCode') !== 'nocheck';

/** Nothing where the shop doesn't look at the codes of goods that come back. */
export const codesThatStay = ({ lines }: Pick<DepositDraft, 'lines'>): Map<string, MovingGoods> =>
  takesCodes() ? movingGoods(lines, ({ depositNumber }) => depositNumber) : new Map();

/**
 * The same goods can stand in several lines of a sale, so their codes are gathered from all of
 * these.
 */
const linesOf = ({ lines }: DepositDraft, goodsId: string): LineForDeposit[] =>
  lines.filter((line) => line.goodsId === goodsId);

/** With what codes the goods were sold. */
export const soldCodes = (draft: DepositDraft, goodsId: string): SecurityCodeRow[] =>
  linesOf(draft, goodsId).flatMap(({ goodsSalesDetailSecurityList = [] }) => goodsSalesDetailSecurityList);

/**
 * The keys are the reasons that strangeCode gives as `why`.
 */
const strange = {
  deposited: '下方商品识别序列号或防伪码已被寄存退回：',
  returned: '下方商品识别序列号或防伪码已被退货退回：',
  unknown: '下方商品识别序列号或防伪码和原单不一致：',
};

/** Where the shop is strict, only codes come back that were sold with the goods, and special ones must be on record. */
export function codesRefusal(
  draft: DepositDraft,
  goodsId: string,
  rows: readonly SecurityCodeRow[],
): string | null {
  const sold = soldCodes(draft, goodsId);
  if (setting('refundNeedBottomCode') !== 'strong') return null;
  // Codes that were already returned are handed over apart from the sold ones, so that the refusal
  // can say why a code is strange.
  const takenBack = linesOf(draft, goodsId).flatMap(({ refundSecurityList = [] }) => refundSecurityList);
  // With no sold codes on record there is nothing to compare with, and any code would look
  // strange. The special codes are still checked below, against the empty list.
  const stranger = sold.length > 0 ? strangeCode(rows, { sold, takenBack }) : null;
  return stranger
    ? `${strange[stranger.why]}\n${stranger.row.goodsName}【${stranger.row.securityCode}】`
    : specialCodesFault(rows, sold, '本次寄存填写数量');
}

const shopsChosen =
  ({ pickUp }: DepositDraft): Step =>
  () => {
    const lacking = pickUpRefusal(pickUp, lackingInDeposit);
    return lacking ? inBox(lacking, 'warning') : null;
  };

/**
 * Holds back just the sales marked 'selfPayGoodsSales' whose exField19 isn't '1'. Other sales pass
 * whatever exField19 says, and with salesSelfUnpaidDeposit set all of them pass.
 */
const isPaid =
  ({ sale: { exField18, exField19 } }: DepositDraft): Step =>
  () =>
    !setting('salesSelfUnpaidDeposit') && exField18 === 'selfPayGoodsSales' && exField19 !== '1'
      ? inBox('自助付款订单还未付款,不允许寄存', 'warning')
      : null;

/**
 * Puts together what will be sent, then leaves it to settleOnce with the checks that come before.
 * A check that returns null lets the next one run; a refusal or givenUp ends the attempt.
 */
export function submitDeposit(
  state: RunState,
  draft: DepositDraft,
  mend: (goodsId: string, at?: CodePlace) => void,
  ended: () => void,
  isOfBefore = false,
): Promise<boolean> {
  const { sale, lines, pickUp, remarks, codes } = draft;
  const { salesNo, memberId, exField18 = '' } = sale;
  // The total over all lines that the cashier is asked to confirm: 2, 0 and 1 make 3.
  const units = sum(lines.map(({ depositNumber }) => depositNumber));
  // desShopValue is taken out because it can be null. It is written after both spreads, even as
  // undefined: if it were left out, the sale's own value would go along.
  const { desShopValue, ...chosen } = pickUpFields(pickUp);
  // One row that somebody began, for any of the goods, is enough to mark the deposit as one with
  // codes.
  const hasCodes = Object.values(codes).some((rows) => rows.some(isBegun));
  // The lines are copied one by one, so a quantity typed later doesn't change what was confirmed.
  // `codes` isn't copied: it is the draft's own object, and codes mended during the checks go
  // along.
  const sent: SentGoods = {
    sale: {
      ...sale,
      ...chosen,
      // Another deposit of this sale may have named shops.
      desShopValue: desShopValue ?? undefined,
      businessType: hasCodes ? 'DEPOSIT' : undefined,
      checked: true,
      isPreSalesOrder: ['preActivitySales', 'preGoodsSales'].includes(exField18),
      remarks,
      goodsSalesDetailSecurityList: takesCodes() ? codes : null,
    },
    lines: lines.map((line) => ({ ...line })),
  };
  // Runs as a step, so it reads the draft as it is at that moment. The store is asked with the
  // lines that will be sent, and not at all where the shop takes no codes.
  const codesAreGood = () => {
    // Where the sale has no codes on record, nobody has to enter any.
    const goods = codesToCheck(codesThatStay(draft), codes).filter(
      ({ goodsId, rows }) => soldCodes(draft, goodsId).length > 0 || rows.some(isBegun),
    );
    const askStore = () =>
      answerTo([
        CODES,
        'checkDepositSalesBottomCode',
        toJson({ salesNo, businessType: 'DEPOSIT' as const, goodsSalesDetailSecurityList: codes }),
        asItCame(sent.lines),
      ]);
    return codesFit(
      { goods, rules: depositRules, askStore: takesCodes() ? askStore : null, doubted: '是否继续寄存' },
      mend,
    );
  };
  // The order matters: shops and payment need nobody's help and come first, then the codes, then
  // the member's proof. The cashier confirms last, when nothing else can stop the deposit. Codes
  // that don't fit become givenUp, since codesFit answers with no refusal of its own.
  return settleOnce(state, depositedOnce, {
    waits,
    checks: [
      shopsChosen(draft),
      isPaid(draft),
      async () => ((await codesAreGood()) ? null : givenUp),
      proves('deposit', memberId),
      agreed('是否确认寄存？', sale, { 本次寄存: units }, isOfBefore),
    ],
    // Hands out the object built above, the same one that the code check used.
    sent: () => sent,
    ended,
  });
}
