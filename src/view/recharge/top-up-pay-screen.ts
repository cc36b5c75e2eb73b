/** What a top-up wants of its payment: the ways, what is asked before, and the question as the last of the checks. */
import dayjs from 'dayjs';
import { app, type ShopPayWay } from '@/core/application';
import type { BoxOptions } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { fen, inYuan } from '@/services/money';
import {
  inLine,
  type PayDialog,
  type PayScreen,
  type Refusal,
  type SettleCheck,
} from '@/view/pay/pay-screen';
import type { Payable } from '@/view/pay/payable';
import { receivedMoney } from '@/view/pay/received-money';
import { holderOf } from '@/view/pay/sent-document';
import { memberProved } from '@/view/pay/settle-checks';
import { plainly } from '@/view/pay/ways/pay-way-choice';
import { shopTolerance } from '@/view/pay/ways/static-code-receipts';
import { changeRoad } from './change-kinds';
import { agreed, carefully, guideRefusal, limitRefusal, refused, waysComplete } from './money-in-checks';
import { giftsOf, moneyOf } from './top-up-amounts';
import { moneyOn, topUpChange, topUpFacts } from './top-up-change';
import { promisedFor, type TopUpForm } from './top-up-form';

/** Coupons of the kinds that the shop allows, receipts, and any other way as one amount. Gift cards would pay with nothing. */
export function topUpWays(): ShopPayWay[] {
  const allowed = setting('rechangeMemberPayType');
  const coupons = setting('rechargeTicketList');
  // The order matters: the coupon way is first narrowed to the kinds set for top-ups, and only
  // then can the last filter see that none is left and drop the way.
  return app.shopPayWays
    .filter(({ type, able }) => able === 'true' && allowed.includes(type) && type !== 'card_pay')
    .map((way) => {
      if (way.type === 'static_code_pay') return way;
      if (way.type !== 'in_ticket_pay') return plainly(way);
      // A copy, because `app.shopPayWays` is shared and other readers still need all the coupon
      // kinds.
      return { ...way, child: way.child.filter(({ key }) => coupons.includes(key)) };
    })
    .filter(({ type, child }) => type !== 'in_ticket_pay' || child.length > 0);
}

/**
 * Everything that can change is a function, so the payment reads the form as it stands at that
 * moment. `header` counts on `form.change`, which is null until askAbout has run; nothing may call
 * it earlier.
 */
export const topUpPayable = (form: TopUpForm): Payable => ({
  due: () => ({ exact: moneyOn(form), freight: 0, freightDiscount: 0, credit: 0, gainsLoss: 0 }),
  member: () => form.member,
  lines: () => [],
  documentNo: () => '',
  header: () => form.change!,
});

/**
 * The order of the checks carries meaning: askAbout uses the book without testing it, so
 * bookRefusal must come before, and the question has to see the final amount and ways.
 */
export const topUpPayScreen = (form: TopUpForm): PayScreen => ({
  ways: {
    allowed: topUpWays,
    noneAllowed: null,
    atOpening: setting('posPayTypeDefault'),
    byCode: true,
    tooMuch: '支付金额大于需充值金额',
    childrenTooMuch: '支付总金额不能大于充值金额',
    // A credit book lacks no money here, so its ways aren't held back for an amount.
    tooEarly: () => (form.book ? lackingMoney(form) : '请先选择要充值的储值卡'),
  },
  receipts: { tolerance: shopTolerance(), exactly: true },
  asksForCode: '请扫描支付码',
  tooSoon: '充值中，请勿重复操作',
  proofs: ['staticCodePay'],
  settle: {
    // Agrees at once, since askAbout puts the question to the cashier; asking here too would ask
    // twice.
    confirm: async () => true,
    checks: [
      () => bookRefusal(form),
      () => amountRefusal(form),
      // Nobody pays for a book that is only opened for credit.
      (pay) => (form.book?.credit ? null : (waysComplete(pay) ?? waysComeTo(pay))),
      memberProved,
      () => limitRefusal(moneyOn(form)),
      () => cardRefusal(form),
      // The guide who opens a book for a member is credited with it.
      () => guideRefusal(form.guide, !form.group?.isAlone && !form.book?.id),
      (pay) => askAbout(form, pay),
    ],
  },
  changesAccount: true,
  road: changeRoad('topUp'),
  holder: holderOf({ kind: 'recharge', id: form.member.id }),
});

/**
 * A credit book passes only while it has no id, that is, when this top-up opens it. The end date
 * is checked for any book that gets past that.
 */
function bookRefusal({ group, book }: TopUpForm): Refusal | null {
  if (!group) return refused('请选择充值的储值卡类型');
  if (!book) return refused('请选择充值的储值卡');
  // What is owed on it is repaid elsewhere, and the form says so.
  if (book.credit && book.id) return inLine('');
  const isOver = book.useEndTime !== '' && dayjs(book.useEndTime).isBefore(new Date());
  return isOver ? refused('当前储值卡使用结束时间已过') : null;
}

/**
 * Gives the bare text, which the ways show as it is and amountRefusal turns into a refusal. An
 * amount not yet entered and an entered 0 both fail, with different messages.
 */
function lackingMoney(form: TopUpForm): string | null {
  const money = moneyOf(form);
  if (form.book?.credit || Number(money) > 0) return null;
  return money === '' ? '请输入充值金额' : '充值金额不能为0';
}

function amountRefusal(form: TopUpForm): Refusal | null {
  const { member, tier } = form;
  const chosen = tier ? `选择金额类型充值：${inYuan(tier.money)}` : '自定义金额充值';
  // Written before the check, so attempts that are refused leave a line too. For a tier it names
  // the amount for one time, without the multiplier.
  console.log(`会员(${member.mobile})${chosen}`);
  const lacking = lackingMoney(form);
  return lacking === null ? null : refused(lacking);
}

/**
 * Too much is refused like too little; only a difference below one fen passes, which leaves room
 * for fractions of a fen.
 */
const waysComeTo: SettleCheck = (pay) =>
  Math.abs(receivedMoney(pay) - pay.payable.due(null).exact) >= fen
    ? refused('充值金额和支付方式总金额不一致')
    : null;

/**
 * Asked only in card mode, and never for a group that stands alone.
 */
function cardRefusal(form: TopUpForm): Refusal | null {
  const { group, card, cardNo } = form;
  if (!setting('isMemberRfCardMode') || group?.isAlone) return null;
  // A card counts as read when the form's number, the card's number and its sequence are all
  // there. The number in the form must then equal the one read, or the refusal asks for a new
  // reading.
  const isRead = Boolean(cardNo && card?.cardNo && card.cardSeq);
  if (isRead && card!.cardNo === cardNo) return null;
  // Runs later, if at all: the refusal only carries it along, and it sets the flag by which the
  // form knows that the card is wanted.
  const opens = () => {
    form.asksCard = true;
  };
  return { ...refused(isRead ? '卡号与读卡信息不一致，请重新读卡' : '请读取实体卡信息'), opens };
}

async function askAbout(form: TopUpForm, pay: PayDialog): Promise<Refusal | null> {
  // The store is asked only about a typed amount in a group that stands alone; a tier brings its
  // own gift with it.
  const asksStore = form.group?.isAlone && form.tier === null;
  const promised = asksStore ? promisedFor(form, moneyOn(form)) : null;
  // When the store wasn't asked, the missing gift falls back to 0. With a tier the second argument
  // isn't used at all.
  const gifts = giftsOf(form, promised?.gift);
  // Kept before the question is put, so that the facts shown and the header come from one record.
  // Each new attempt replaces it.
  form.change = topUpChange(form, pay, gifts);
  // An Enter isn't one too many when an amount was typed or a customer's code scanned since.
  const isPressedOn = form.isAnew && !form.typed && !pay.state.authcode;
  // If the store gave no answer the gift is 0, and the cashier is told so with cancel offered
  // first, since going on means a top-up without a gift.
  const care: BoxOptions = promised?.unknown
    ? { cancelFirst: true, emphasis: `${promised.unknown}。现在充值没有赠送` }
    : carefully('充值', isPressedOn);
  return agreed(topUpFacts(form, gifts, form.change), care);
}
