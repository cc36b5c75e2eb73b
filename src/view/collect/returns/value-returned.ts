/** What goods are worth that come back for others, and what they must pass before anything is sold for them. */

import { fen, type Money, toFen } from '@/services/money';
import type { HandedBack } from '@/view/exchange/handed-back';
import { checkReturned, type TakenBackTexts, takenBackChecks, takenBackOf } from '@/view/exchange/taken-back';
import type { Refusal } from '@/view/pay/pay-screen';
import { ask } from '@/view/pay/settle-run';
import { worthOf } from '@/view/refund/goods-amount';
import { notLeftOpen, type ReadGoods } from '@/view/refund/not-left-open';
import { partCheck } from '@/view/refund/opening-checks';
import type { Refund, RefundCheck } from '@/view/refund/refund';
import { isWhole } from '@/view/refund/route-rules';
import { hasGoods, type ReturnedCodes, refuse, returnedCodesFit } from '@/view/returns/goods-return';
import { isScanToBuy } from '@/view/returns/load-past-sale';
import { scatteredText } from '@/view/returns/return-lines';

/**
 * A whole sale is worth what was paid for it. So are its goods when they cost more only because the sale was rounded;
 * null: they cost more than was paid for another reason.
 */
function valueReturned(refund: Refund): Money | null {
  const { realPay = 0, gainsLoss = 0 } = refund.sale ?? {};
  const paid = Math.abs(realPay);
  const worth = isWhole(refund) ? paid : worthOf(refund);
  const value = worth < fen ? worth : toFen(worth);
  const more = value - paid;
  if (more > 0 && more <= -gainsLoss) return paid;
  return more > fen ? null : value;
}

const comesInParts: RefundCheck = async (refund) =>
  !isWhole(refund) && refund.sale && isScanToBuy(refund.sale)
    ? refuse('小程序扫码购订单不允许部分退换货！')
    : null;

const wasPaid: RefundCheck = async (refund) =>
  valueReturned(refund) === null ? refuse('换货金额不能大于原单实付金额！') : null;

const liesTogether: RefundCheck = async ({ lines, scale }) => {
  const text = scatteredText(lines, scale);
  return text === null ? null : refuse(text);
};

const texts: TakenBackTexts = {
  rebate: { confirm: '继续退货', cancel: '取消退货' },
  books: '账本余额不足，退款成功后扣减为负数',
  points: { taken: '原单退货扣减积分', goOn: '，是否继续退换货？', refused: '，不允许去退换货' },
};

const promoted = '参与了用券或参与了立减或赠品促销的单据不允许部分退换货';

interface OwnChecks {
  read: ReadGoods;
  hasGuide: RefundCheck;
  codes: ReturnedCodes;
}

/** A refusal: the goods stay as they are on the screen, and the cashier may change them. */
export async function handBack(
  refund: Refund,
  { read, hasGuide, codes }: OwnChecks,
): Promise<HandedBack | { refusal: Refusal }> {
  const checked = await checkReturned(refund, [
    notLeftOpen(read),
    hasGoods('当前没有可换商品，请选择商品或填写换货商品数量！'),
    hasGuide,
    comesInParts,
    wasPaid,
    liesTogether,
    returnedCodesFit(codes, '是否继续换货'),
    ...takenBackChecks(texts, [partCheck({ goesOnAfterFailure: true, promoted })]),
  ]);
  if ('refusal' in checked) return checked;
  // The cashier is asked about the rebate once more, now that other goods are to be taken for these.
  const { question = '' } = checked.facts.rebate ?? {};
  const refusal = question
    ? await ask({ text: question, confirm: '继续退换货', cancel: '取消退换货' })
    : null;
  if (refusal) return { refusal };
  const credit = valueReturned(refund)! - (refund.sale?.useGiftCouponsMoney ?? 0);
  return { refund, credit, takenBack: takenBackOf(checked.facts) };
}
