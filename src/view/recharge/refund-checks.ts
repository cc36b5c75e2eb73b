/** From the refund button to the customer's money: what is checked and asked, and the change that is posted. */

import { toJson } from '@/backend/contract';
import type { OriginalRechargePay, RechargeCouponUse } from '@/backend/contract/account-changes';
import { MEMBERS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { copyOf } from '@/core/calls/kept-records';
import { agreesTo } from '@/core/screen/message-boxes';
import { initMemberCheckModal } from '@/global/member-proof/ask-proof';
import { fen, type Money, moneyText } from '@/services/money';
import { newRequestId } from '@/services/request-id';
import { newOnlineStage } from '@/view/pay/online/online-payment';
import { inBox, inLine, type Refusal } from '@/view/pay/pay-screen';
import { plainPayment } from '@/view/pay/ready-payment';
import { type DocumentHolder, holderOf, type SentDocument } from '@/view/pay/sent-document';
import { begin, goOn, noRoom } from '@/view/pay/settle-payment';
import { settleRun } from '@/view/pay/settle-run';
import type { RefundEntry } from '@/view/refund/refund';
import { chosenWay, couponsIn, paidOut } from '@/view/refund/refund-inputs';
import type { BookChange } from './book-change';
import { type BookRefund, balanceAfter, isEmpty } from './book-refund';
import { servedBy } from './book-slip';
import { changeRoad } from './change-kinds';
import { changeDone, tellCash } from './finish-change';
import { carefully, guideRefusal } from './money-in-checks';

/** True: the customer has his money and his slip. */
export async function settleBookRefund(refund: BookRefund): Promise<boolean> {
  const holder = holderOf({ kind: 'recharge', id: refund.member.id });
  // Each check gives null to let the refund go on, or the refusal that stops it. `confirmed`
  // stands last so that the cashier is shown figures which the others have passed.
  const checks = [amountsFit, memberProved, waysFit, guideChosen, couponsUnused, confirmed];
  const done = await settleRun(refund.state, {
    confirm: () => true,
    checks: checks.map((check) => () => check(refund)),
    // goOn is called only if begin has accepted the new document; otherwise nothing is sent and
    // noRoom is the outcome.
    send: async () =>
      begin(holder, newSent(refund, holder)) ? goOn(holder, changeRoad('bookRefund')) : noRoom,
  });
  if (!done) return false;
  // Taken before changeDone runs, so that tellCash has the document whatever becomes of the
  // holder.
  const sent = holder.sent!;
  changeDone(holder);
  tellCash(sent);
  return true;
}

const refused = (text: string): Refusal => inBox(text, 'error');

/**
 * Holds the wanted amounts against the book. Kind '2' pays out the whole book and needs a remark;
 * kind '1' takes back a top-up and must find its principal and gift still there.
 */
function amountsFit(refund: BookRefund): Refusal | null {
  const { book, kind, principal, gift, payout, state } = refund;
  if (isEmpty(book)) return inLine('');
  if (kind === '2' && !state.remarks) return refused('全部提现请输入备注');
  if (kind === '1') {
    // The sum is looked at first, since its text points to paying out the whole book. With 100 own
    // and 20 gift, taking 100 and 30 fails here; taking 110 and 10 passes the sum and fails on the
    // principal.
    if (principal + gift > book.balance)
      return inBox('卡余额小于上一笔充值金额，无法进行退款，请选择全部提现', 'error', '');
    if (principal > book.own) return refused('无法退款，当前储值卡本金余额不足');
    if (gift > book.gift) return refused('无法退款，当前储值卡赠送余额不足');
  }
  // What only coupons have paid goes back to nobody, and can be taken off the book all the same.
  const owed = principal - couponsIn(state);
  // A payout of 0 passes only if coupons covered the principal: 100 with 100 by coupons leaves
  // nothing owed and goes on, 100 with 80 by coupons leaves 20 owed and is refused.
  if (principal <= 0 || (payout <= 0 && owed > 0)) return refused('无法退款，退款金额必须大于零');
  // Even with enough on the book, the customer can't get more than the part of the principal that
  // coupons didn't pay.
  return balanceAfter(refund) < 0 || payout > owed ? refused('无法退款，当前余额不足') : null;
}

/** Where the shop asks for it, the member says that it is he who gets the money. */
const memberProved = async ({ member }: BookRefund): Promise<Refusal | null> =>
  (await initMemberCheckModal('acctReturn', member)) === 'none' ? inLine('') : null;

/** What goes each way; coupons among them, though they don't come back. */
const waysOut = ({ state }: BookRefund): RefundEntry[] =>
  state.isSingle ? [chosenWay(state) ?? []].flat() : state.entries.filter(({ money }) => money > 0);

function waysFit(refund: BookRefund): Refusal | null {
  const ways = waysOut(refund);
  // One way that the shop knows is enough. This also proves that the list isn't empty, on which
  // `out[0]!` in newSent and refundChange relies.
  const known = app.shopPayWays.some(({ type }) => ways.some(({ way }) => way === type));
  if (!known) return inBox('暂不支持该支付方式退款！', 'error', '');
  if (refund.state.isSingle) return null;
  // The split has to match the payout in both directions, too little as well as too much; a
  // difference below one fen is let through as rounding.
  if (Math.abs(paidOut(refund.state) - refund.payout) >= fen)
    return refused('支付方式退款总金额不能大于实际退款金额');
  // A way with a trade behind it can't give back more than `trade.most`. Ways without a trade have
  // no such limit.
  const isTooMuch = ways.some(({ trade, money }) => trade && money - trade.most >= fen);
  return isTooMuch ? refused('在线支付方式退款金额不能大于该支付方式实际支付金额') : null;
}

/**
 * isWanted keeps its default here, so a missing guide stops the refund only where both shop
 * settings ask for one.
 */
const guideChosen = ({ guide }: BookRefund): Refusal | null => guideRefusal(guide);

const question = { title: '请核对退款信息！', kind: 'warning', confirm: '确认' } as const;

/** Coupons that came with the top-up may be used by now. */
async function couponsUnused({ kind, member, quote }: BookRefund): Promise<Refusal | null> {
  if (kind === '2') return null;
  // The answer is there at once, without a promise. If it isn't 'done', nobody knows whether
  // coupons were used, and the refund stops instead of going on unasked.
  const answer = answerTo([MEMBERS, 'selectGoodsTicketList', member.id, quote.refundLogId ?? '']);
  if (answer.end !== 'done') return refused(refusalIn(answer));
  const text = answer.data && answer.data.ticketCount > 0 ? refundTicketInfoMessage(answer.data) : null;
  // Only null skips the question. A ticketCount above 0 leads to it even when the counts and the
  // money give no text to show.
  return text === null || (await agreesTo({ ...question, text, cancel: '取消' })) ? null : inLine('');
}

function refundTicketInfoMessage(used: RechargeCouponUse): string {
  const { ticketCount, ticketMoney = 0, deductionCount = 0, discountCount = 0, giftCount = 0 } = used;
  const worth = used.giftCouponsAmount ? `价值为：${used.giftCouponsAmount}元` : '';
  const parts = [
    deductionCount > 0 && `抵扣券${deductionCount}张`,
    discountCount > 0 && `折扣券${discountCount}张`,
    giftCount > 0 && `礼品卡${giftCount}张${worth}`,
  ].filter(Boolean);
  if (parts.length === 0) return ticketMoney > 0 ? `充值赠送的券已被使用，金额为：${ticketMoney}元` : '';
  // Tickets beyond the three named kinds are told by their money. With 3 used, 1 deduction, 1
  // discount and ticketMoney 20, the text names one of each and adds 20元 for the rest.
  const hasOthers = ticketCount > deductionCount + discountCount + giftCount && ticketMoney > 0;
  const others = hasOthers ? `，其余优惠券金额为：${ticketMoney}元` : '';
  return `充值赠送的券已被使用：${parts.join('，')}${others}`;
}

async function confirmed(refund: BookRefund): Promise<Refusal | null> {
  const { kind, member, book, payout, quote, guide, state } = refund;
  // A single way is shown by name, as its amount is the payout below. Several show their amounts,
  // and coupons are marked as not coming back.
  const ways = waysOut(refund).map(({ name, money, paidBack }) =>
    state.isSingle ? name : `${name}:${moneyText(money)}${paidBack ? '' : '(不可退)'}`,
  );
  const coupons = quote.giftTicket?.length ?? 0;
  const facts: [string, string][] = [
    ['会员名', member.name || '无'],
    ['会员号', member.no ?? ''],
    ['手机号', member.mobile ?? ''],
    ['退款方式', ways.join(',')],
    ['退款金额', moneyText(payout)],
    ...(coupons > 0 ? [['退优惠券', `${coupons}张`] as [string, string]] : []),
    ['退款后金额', moneyText(balanceAfter(refund))],
    ['退款储值卡', book.name],
    ...(guide ? [['退款导购', `${guide.name}(${guide.no})`] as [string, string]] : []),
  ];
  const warning = kind === '2' ? { emphasis: '确认后，卡内资产将全部清零，请谨慎操作！' } : {};
  // The order of spreading matters: on a repeated refund of kind '2' the warning about emptying
  // the card replaces the emphasis from `carefully`, while its cancelFirst stays.
  const asked = { ...question, cancel: '返回', facts, ...carefully('退款', refund.isAnew), ...warning };
  return (await agreesTo(asked)) ? null : inLine('');
}

/**
 * Wraps the change for sending. The payment carries amounts above 0 and paysBack tells the
 * direction, while the header from refundChange has its amounts below 0.
 */
function newSent(refund: BookRefund, { account }: DocumentHolder): SentDocument {
  const { state, payout, member } = refund;
  const out = waysOut(refund);
  const ways = state.isSingle
    ? { paytype: out[0]!.way }
    : { combinationPay: true, payMoney: Object.fromEntries(out.map(({ way, money }) => [way, money])) };
  const payment = plainPayment(ways, payout, { member, header: refundChange(refund) });
  return {
    account,
    requestId: newRequestId(),
    payment: copyOf(payment),
    paysBack: true,
    saved: null,
    isStored: false,
    refused: false,
    online: newOnlineStage(),
  };
}

/**
 * Cuts off any fraction and turns the sign: 250000.7 becomes "-250000", and 0 stays "0".
 */
const inUnits = (money: Money): string => String(-Math.trunc(money));

/** All amounts are below 0. */
function refundChange(refund: BookRefund): BookChange {
  const { member, book, kind, quote, principal, gift, payout, guide, state, plan } = refund;
  const isCard = book.group === 'member';
  // Copies with the sign turned, so that the plan on the screen keeps its own amounts.
  const coupons = plan.coupons.map((paid): OriginalRechargePay => ({ ...paid, useMoney: -paid.useMoney }));
  const out = waysOut(refund);
  // Of several ways, those paid back carry their amount as text; the coupon way carries the list
  // of coupons instead.
  const paytype = state.isSingle
    ? out[0]!.way
    : Object.fromEntries(out.map(({ way, money, paidBack }) => [way, paidBack ? inUnits(money) : coupons]));
  const after = balanceAfter(refund);
  const remarks = state.remarks || null;
  // `0 - gift` keeps a gift of 0 at plain 0, where `-gift` would give -0. Each gift ticket id is
  // closed by a comma, so 5 and 8 become "5,8,". With 80 paid out and 20 by coupons,
  // rechargeAmountMod stands for -100.
  return {
    kind: 'bookRefund',
    book: book.name,
    member,
    posted: {
      memberId: member.id,
      memberNo: member.no ?? '',
      operType: 'A',
      beforeBalance: book.balance,
      afterBalance: after,
      rechargeAmount: -principal,
      giftAmount: 0 - gift,
      payType: typeof paytype === 'string' ? paytype : toJson(paytype),
      paySeq: null,
      onlinePayId: null,
      refundLogId: quote.refundLogId ?? '',
      giftTicketId: (quote.giftTicket ?? []).map(({ id }) => (id ? `${id},` : '')).join(''),
      guideId: guide?.id ?? null,
      remarks,
      acctBookId: book.configId,
      id: book.id,
      refundType: Number(kind),
      // The store counts all ways, coupons among them.
      rechargeAmountMod: -(payout + couponsIn(state)),
      combinationPay: !state.isSingle,
      ticketInfoList: toJson(coupons as never[]),
    },
    voucher: {
      ...servedBy(member, guide, state.remarks),
      title: '会员退款凭证',
      operType: '退款',
      serverName: `${isCard ? '会员卡' : book.name}退款`,
      voucherPrice: moneyText(payout),
      receivedPrice: -payout,
      balance: moneyText(after),
      paytype,
    },
    notice: {
      code: 'msBalanceRefund',
      parameters: {
        transitionAmount: `${moneyText(principal + gift)}元`,
        realRefundMoney: `${moneyText(payout)}元`,
        memberBalance: `${moneyText(after)}元`,
      },
    },
    trade: out.find(({ trade }) => trade)?.trade ?? undefined,
  };
}
