/** Brings a return to its end whose refund hangs: booked, deleted, or revoked so that it can be made anew. */
import { GLOBAL, GOODS } from '@/backend/contract/classes';
import type { GoodsSales, UnfinishedPayLine } from '@/backend/contract/sales-record';
import type { StoredReturnDetail } from '@/backend/contract/stored-sales';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { oneAtATime } from '@/core/screen/one-at-a-time';
import { tellInPassing } from '@/core/screen/passing-notice';
import { printerPos } from '@/printing/print-entry';
import { fen, type Money, moneyText } from '@/services/money';
import { cashIn } from '@/view/pay/later/cash-beside-phone';
import { tellWithCash } from '@/view/pay/tell-paid';
import { finishRefund } from '@/view/refund/unfinished-refund';
import { goodsToPrint } from '@/view/slips/goods-to-print';
import { memberNo, type Slip } from '@/view/slips/slip';
import { paidWays } from '@/view/slips/stored-receipt';
import type { Changed } from '@/view/stored-sales/open-document';

/**
 * Adds the name to the interface for the type checker only. The function itself comes from the
 * object that `refundOperations` returns.
 */
declare module '@/core/screen/operations' {
  interface Operations {
    /** Asks what became of the refund of the chosen return. */
    repeatRefundSettlementSales(): void;
  }
}

export interface StoredReturn extends StoredReturnDetail {
  goodssales: GoodsSales;
}

/** None of these questions can be closed by Escape. */
const ask = (options: BoxOptions) => showBox({ kind: 'warning', noEscape: true, ...options }).answer;

/**
 * `chosen` is called at the press, so it's the choice of that moment that counts. The gate is made
 * once here and shared by the presses; made inside the operation, it would hold nothing back.
 */
export function refundOperations(chosen: () => StoredReturn | null, changed: Changed) {
  const once = oneAtATime();
  return { repeatRefundSettlementSales: () => once(() => finishStoredReturn(chosen(), changed)) };
}

async function finishStoredReturn(made: StoredReturn | null, changed: Changed): Promise<void> {
  const refuse = (text: string) => ask({ title: '提示', text, kind: 'error' });
  if (!made) {
    await refuse('请先选择退款未完成的退货单');
    return;
  }
  const { salesNo } = made.goodssales;
  // `??` asks the second question only when the first brought no refusal. Both must pass before
  // the provider is asked about money.
  const refusal =
    refusalIn(answerTo([GLOBAL, 'isHaveFreeSpace'])) ??
    refusalIn(answerTo([GOODS, 'checkGoodsSalesDetailNum', salesNo]));
  if (refusal === null) await finishMoney(made, changed);
  else await refuse(refusal);
}

/**
 * Asks the provider through `finishRefund` and acts on what it finds. `ended` is called when the
 * return is over or may be, `givenUp` when it was taken away. In the remaining cases neither is
 * called and the return stays as it is.
 */
async function finishMoney(made: StoredReturn, { ended, givenUp }: Changed): Promise<void> {
  const { salesNo } = made.goodssales;
  const answer = answerTo([GOODS, 'queryAllGoodsSalesPay', salesNo]);
  // A refusal, silence and an empty list all end up as no lines. The generic text below is for the
  // empty list, where `refusalIn` has nothing to say.
  const lines = (answer.end === 'done' && answer.data) || [];
  if (lines.length === 0) {
    await tell(refusalIn(answer) ?? '没有查找到数据');
    return;
  }
  const booking = { type: 'refund', purpose: '退款订单' };
  const known = await finishRefund({ documentNo: salesNo, lines, booking });
  switch (known.end) {
    case 'booked': {
      const { data, tplType } = refundedSlip(made, lines);
      printerPos(data, tplType);
      tellWithCash('退款成功,订单自动更新', cashIn(lines));
      ended(salesNo);
      break;
    }
    // No slip here, and the cash is only announced for later. `ended` is called all the same,
    // because the booking may have reached the store.
    case 'unbooked':
      await tell(known.text + cashLater(cashIn(lines)));
      ended(salesNo);
      break;
    case 'sentBack':
      if (await askToDelete(salesNo)) givenUp();
      break;
    case 'neverPaid':
      if (await askToRevoke(made)) givenUp();
      break;
    case 'offline':
      // One such line among several is enough. No slip is printed on this path.
      if (lines.some(({ payWay }) => payWay === 'brand_coupon')) {
        tellInPassing('支付成功');
        ended(salesNo);
      } else await ask({ text: '非在线支付方式不支持重新支付' });
      break;
    default:
      await tell(known.text);
  }
}

/** Told at once: the store may have booked the refund all the same, and then nobody comes back to it. */
const cashLater = (cash: Money): string =>
  cash >= fen ? `\n现金${moneyText(cash)}元请在该单显示退款完成后付给顾客。` : '';

const tell = (emphasis: string) => ask({ emphasis, kind: 'error', confirm: '关闭' });

/** The bank has sent the money back to the shop. True: the return is gone, or may be. */
async function askToDelete(salesNo: string): Promise<boolean> {
  // `&&` keeps the order: the store is asked to remove the return only after the cashier's yes,
  // and leaving the box gives false.
  const text = '确认是否删除当前退款失败的单据？';
  const buttons = { confirm: '确认删除', cancel: '退出', cancelFirst: true } as const;
  return (await ask({ text, ...buttons })) === 'confirm' && remove(salesNo, '删除单据成功');
}

/** The provider knows of no refund: then the goods can be returned anew. */
async function askToRevoke({ goodssales, isSendGiftCoupons }: StoredReturn): Promise<boolean> {
  const { salesNo, id } = goodssales;
  const title = '系统未查询到退款信息';
  // Only a clear no forbids it.
  const mayRevoke = isSendGiftCoupons === undefined || Boolean(isSendGiftCoupons);
  const buttons = { confirm: '撤销退货', cancel: '关闭', cancelFirst: true } as const;
  const answer = await ask({ title, ...(mayRevoke ? buttons : { confirm: '关闭' }) });
  // `mayRevoke` has to be tested first: where revoking is forbidden, the only button closes the
  // box and yet answers `confirm`.
  if (!mayRevoke || answer !== 'confirm') return false;
  // A second question, since revoking opens the way to another refund of the same money. It shows
  // the `id`, while the store is given the `salesNo`.
  const isSure = await ask({
    text: `您将撤销【订单号：${id}】的退货单，撤销后可重新发起退款，请务必`,
    emphasis: '确认该笔退款未成功退给顾客，否则您要承担重复退款带来的损失',
    confirm: '确认撤销',
    cancel: '暂不撤销',
    cancelFirst: true,
  });
  return isSure === 'confirm' && remove(salesNo, '撤销单据成功');
}

/**
 * True stands for removed or possibly removed, and makes the caller report the return as given up.
 * Only a refusal gives false, since then the return surely still exists.
 */
async function remove(salesNo: string, removed: string): Promise<boolean> {
  const answer = answerTo([GOODS, 'cancelRefundSettlementSalesNoPay', salesNo]);
  if (answer.end === 'refused') {
    await ask({ text: refusalIn(answer), kind: 'error' });
    return false;
  }
  if (answer.end === 'done') tellInPassing(removed);
  else ask({ text: `没有收到门店系统的答复，退货单${salesNo}可能已经删除，请在列表中核对。` });
  return true;
}

/** The return as the store has it. */
function refundedSlip({ goodssales, goodsSalesDetailList }: StoredReturn, lines: UnfinishedPayLine[]): Slip {
  // `remarks` must be a string here. Its part before the first hyphen becomes the short remark:
  // `a-b` gives `a`, while `-b` would give an empty text and so is kept whole.
  const {
    salesNo,
    salesDate,
    msMobile: mobile,
    msName,
    receivedMoney,
    realPay,
    remarks,
    guideNo,
  } = goodssales;
  // One payment line prints by its `payWay` code, several as the text from `paidWays`.
  // `finishMoney` has already turned away an empty list.
  const [only, ...more] = lines;
  return {
    tplType: 'returnsales',
    data: {
      ...goodsToPrint(goodsSalesDetailList),
      dibsPrice: receivedMoney - realPay,
      receivedPrice: receivedMoney,
      totalPrice: realPay,
      memberNo: memberNo({ mobile, no: goodssales.memberNo }),
      memberName: msName || '----',
      salesNo,
      date: salesDate,
      title: '商品退货小票',
      user: guideNo ?? '',
      paytype: more.length > 0 ? paidWays(goodssales, lines) : only?.payWay,
      shopPayWays: app.shopPayWays,
      remark: remarks.split('-')[0] || remarks,
      printRemarks: remarks,
    },
  };
}
