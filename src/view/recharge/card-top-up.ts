/** Money onto a gift card: what the cashier enters, and what is posted and printed of it. */
import type { GuideRecord } from '@/backend/contract/login-control';
import type { ShopPayWay } from '@/core/application';
import { setting } from '@/core/settings';
import { type Money, moneyText } from '@/services/money';
import type { PayDialog, PayScreen, Refusal } from '@/view/pay/pay-screen';
import type { Payable } from '@/view/pay/payable';
import { holderOf } from '@/view/pay/sent-document';
import { plainWays } from '@/view/pay/ways/pay-way-choice';
import type { BookChange } from './book-change';
import { servedBy } from './book-slip';
import { changeRoad } from './change-kinds';
import { agreed, guideRefusal, limitRefusal, refused, waysComplete } from './money-in-checks';

/**
 * One object for the whole top-up. The functions of the payable and of the pay screen keep hold of
 * it and read it when called, so it has to be changed in place, not replaced.
 */
interface CardTopUp {
  /** Empty: no card is there. */
  cardNo: string;
  balance: Money;
  /**
   * Empty until an amount is entered; the check for an amount refuses 0 as well.
   */
  money: Money | '';
  guide: GuideRecord | null;
  /** The change as the cashier was asked about it. */
  change: BookChange | null;
}

export const newCardTopUp = (cardNo = '', balance: Money = 0): CardTopUp => ({
  cardNo,
  balance,
  money: '',
  guide: null,
  change: null,
});

/**
 * An empty amount counts as 0: a balance of 5000 stays 5000, and with 2000 entered it becomes
 * 7000.
 */
export const balanceAfter = ({ balance, money }: CardTopUp): Money => balance + Number(money);

/** Ways that are switched off are among them, but without a key. */
const cardWays = (): ShopPayWay[] =>
  plainWays(setting('rechangeMemberPayType')).map((way) =>
    way.able === 'true' && isPlainKey(way.shortcut) ? way : { ...way, shortcut: '' },
  );

/**
 * A combination such as "Ctrl+1" fails here, as F10 does; cardWays then keeps the way but empties
 * its shortcut.
 */
const isPlainKey = (key: string): boolean => !key.includes('+') && key !== 'F10';

export const cardPayable = (form: CardTopUp): Payable => ({
  due: () => ({ exact: Number(form.money), freight: 0, freightDiscount: 0, credit: 0, gainsLoss: 0 }),
  member: () => null,
  lines: () => [],
  documentNo: () => '',
  // Filled by askAbout, the last of the checks, so it may be read only after that. changeOf later
  // takes the change from this header.
  header: () => form.change!,
});

/**
 * The holder is worked out here, once, while the checks read the form anew. A card that is read
 * later needs a new screen to be named as holder.
 */
export const cardPayScreen = (form: CardTopUp): PayScreen => ({
  ways: {
    allowed: cardWays,
    noneAllowed: null,
    single: true,
    atOpening: setting('posPayTypeDefault'),
    byCode: true,
  },
  asksForCode: '请扫描支付码',
  tooSoon: '充值中，请勿重复操作',
  settle: {
    // Agrees at once, because the cashier is asked by askAbout at the end of the checks.
    confirm: async () => true,
    checks: [
      () => (form.cardNo ? null : refused('请先读卡')),
      () => (form.money ? null : refused('请输入充值金额')),
      waysComplete,
      () => limitRefusal(Number(form.money)),
      () => guideRefusal(form.guide),
      (pay) => askAbout(form, pay),
    ],
  },
  changesAccount: true,
  road: changeRoad('cardTopUp'),
  holder: form.cardNo ? holderOf({ kind: 'cardRecharge', id: form.cardNo }) : undefined,
});

function askAbout(form: CardTopUp, { state }: PayDialog): Promise<Refusal | null> {
  const { cardNo, money, guide } = form;
  // Made before the question, so that what is posted and printed comes from the form as it was
  // when the cashier was asked. Another attempt replaces it.
  form.change = cardChange(form, state);
  return agreed([
    ['卡号', cardNo],
    ['本次充值金额', moneyText(money)],
    ['充值后余额', moneyText(balanceAfter(form))],
    ...(setting('rechangeSelectGuide') && guide
      ? [['充值导购', `${guide.name}(${guide.no})`] as [string, string]]
      : []),
  ]);
}

/**
 * Posting and slip are made from the same figures, so they can't differ. With 5000 on the card and
 * 2000 entered, both tell of 7000 afterwards.
 */
function cardChange(form: CardTopUp, { paytype, remarks }: PayDialog['state']): BookChange {
  const { cardNo, balance, guide } = form;
  const money = Number(form.money);
  const after = balanceAfter(form);
  const guideId = guide?.id ?? null;
  // The empty paySeq is filled by numbered when the change is posted, once the store has opened
  // it. On the voucher receivedPrice stays a bare number, since changeName calculates with it; the
  // other amounts are texts.
  return {
    kind: 'cardTopUp',
    book: `礼金卡 ${cardNo}`,
    member: null,
    posted: {
      cardNo,
      beforeBalance: balance,
      afterBalance: after,
      operType: '50',
      rechargeAmount: money,
      giftAmount: 0,
      payType: paytype,
      paySeq: '',
      guideId,
      remarks: remarks || null,
    },
    voucher: {
      ...servedBy(null, guide, remarks),
      title: '礼金卡充值凭证',
      operType: '充值',
      serverName: '礼金卡充值',
      cardNo,
      paytype,
      voucherPrice: moneyText(money),
      receivedPrice: money,
      balance: moneyText(after),
    },
  };
}
