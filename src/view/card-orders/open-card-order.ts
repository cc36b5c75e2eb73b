/** A sale of gift cards that nobody has paid: its phone payment is asked about, and booked or given up. */
import { CARDS } from '@/backend/contract/classes';
import { attempt } from '@/core/attempt';
import { answerTo } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { holderOf } from '@/view/pay/sent-document';
import { type Changed, noRoomOnDisk, type OpenDocument } from '@/view/stored-sales/open-document';
import { type CardOrder, printCardOrder } from './card-records';

/**
 * Describes the order for the handling of open documents. Booking, cancelling and printing are
 * functions, so nothing of that happens before the caller runs them.
 */
export function openCardOrder(detail: CardOrder, changed: Changed): OpenDocument {
  const { salesNo: no, memberId = '' } = detail.order;
  return {
    kind: 'card',
    no,
    memberId,
    holder: holderOf(no),
    inCarts: [no],
    changed,
    // Built at each call, so the setting is read as it stands at the booking, not as it was when
    // the order was opened.
    booking: () => ({
      type: 'card',
      purpose: '礼金卡订单支付',
      documentNo: no,
      parameters: { prepareGoods: setting('posPrepareGoods') },
    }),
    // Only a repeated question depends on the room on the disk; for other purposes the answer is
    // null at once.
    mayAsk: (purpose) => (purpose === 'repeat' ? noRoomOnDisk() : null),
    asksCashier: false,
    booksAtOnce: true,
    firstMustBeOver: false,
    payAnew: null,
    noPhone: '非在线支付方式不支持重新查询支付结果',
    notFound: '未查询到支付成功信息,请稍后重试\n若确认顾客已扣款，请联系管理员或财务处理',
    cancel: {
      question: '是否确定取消订单?\n若确认顾客已扣款，请勿取消订单，操作错误带来的损失由商家自己承担',
      run: () => answerTo([CARDS, 'cancelSettlementCard', no]),
      done: `礼金卡订单${no}已取消`,
    },
    // The slip asks the store for the payments when it prints, so this has to run after the
    // booking. False marks it as the first print.
    paid: () => attempt('小票', () => printCardOrder(detail, false)),
  };
}
