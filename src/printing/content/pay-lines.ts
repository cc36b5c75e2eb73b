/** What was paid, handed over and left on books and cards, as finished text. */

import { showPayName, transSysDict } from '@/services/display-filters';
import { moneyText } from '@/services/money';
import type { Figure, GoodsAccountBook, PaidPart, PayWayName, PrintedWays, SlipData } from './print-data';
import { type SlipType, slipKind } from './slip-kinds';
import type { MemberBalances, SlipLookups } from './slip-lookups';
import { lineWidth, type SlipSettings } from './slip-settings';
import { displayColumns, fitSpace, lineBreak, plainNumber, separator, spaces } from './slip-text';

type Paper = Pick<SlipSettings, 'wide'>;

/** Label to amount, in the order of printing. Money that goes back is a negative number. */
type PayLines = Record<string, Figure>;

/**
 * A row prints unless its `demandMoneyShowFlag` is exactly `false`, so rows that lack the flag
 * stay in.
 */
export function takingsLines({ demandList = [], shopPayWays = [] }: SlipData): string[] {
  return demandList
    .filter(({ demandMoneyShowFlag }) => demandMoneyShowFlag !== false)
    .map(({ payType, payName, payMoney, remarks }) => {
      // The name handed over as the third argument is the row's own, or its key where the name is
      // missing or empty. A `null` remark becomes empty text instead of the word "null".
      return `${showPayName(payType, shopPayWays, payName || payType)}   ${moneyText(payMoney)}   ${remarks ?? ''}${lineBreak}`;
    });
}

/**
 * Each card becomes one text of two printed rows: number and name above, the three amounts below.
 */
export function giftCardLines({ cardList = [] }: SlipData, settings: SlipSettings): string[] {
  const { wide } = settings;
  return cardList.map(({ cardNo, cardName, amount, giftAmount, totalAmount }) => {
    const name = `${cardNo}${spaces(wide ? 9 : 4)}${cardName}`;
    const gift = `${spaces(wide ? 3 : 1)}${moneyText(giftAmount)}`;
    const amounts = `${moneyText(amount)}${gift}  ${moneyText(totalAmount)}`;
    // Narrow paper would break a large amount in two.
    const indent = Math.min(18, lineWidth(settings) - amounts.length);
    // The amounts start at column 18 unless they would then run past the edge. On a line of 32
    // columns, amounts of 20 characters lower the indent to 32 - 20 = 12.
    return `${name}${lineBreak}${spaces(indent)}${amounts}${lineBreak}`;
  });
}

export function serviceCardLines({ serviceList = [] }: SlipData, settings: SlipSettings): string[] {
  return serviceList.map((card, place) => {
    // A missing number means one card, as in `serviceCardCount`, so the lines and the count of the
    // slip agree.
    const count = Number(card.cardNumber ?? 1);
    const price = Number(card.transactionPrice ?? 0);
    // A coupon has no list price. For a card, an empty par value or a numeric 0 gives way to
    // `price`.
    const listPrice = card.ticketId ? 0 : Number(card.parValue || card.price || 0);
    const kind = fitSpace(transSysDict(card.cardPayType, 'card_pay_type'), 5);
    const head = `${card.cardName}${lineBreak}${spaces(6)}${kind} ${fitSpace(cardContent(card), 8)} ${count}`;
    // The rule stands between cards only; none follows the last one.
    const end = place < serviceList.length - 1 ? separator(settings) : '';
    return head + prices() + end;

    // Works on the constants of the card around it. `listPrice`, `price` and `discount` are for
    // one unit, so line totals have to be multiplied by `count`.
    function prices(): string {
      const discount = listPrice - price;
      if (!settings.isPrintOriginPrice) {
        const shown = moneyText(settings.wide ? discount : discount * count);
        return `  ${moneyText(price)}${discount > 0 ? `(${shown})` : ''}`;
      }
      // With merged coupons the price prints as it is given, not multiplied by the count.
      if (card.ticketId && settings.isCouponMerge) return `   ${moneyText(price)}${lineBreak}`;
      const charged = `   ${moneyText(price * count)}${lineBreak}`;
      if (card.ticketId) return charged;
      // Two cards at 100000 with a list price of 120000 print 20.00 as charged, 24.00 as the
      // original price and 4.00 as the discount.
      return `${charged}原价:${moneyText(listPrice * count)}  优惠:${moneyText(discount * count)}`;
    }
  });
}

/**
 * Paid and given content are added after conversion, since either may come as text. A "T" card
 * with 10 and 2 shows 12 times; a type other than "M" or "T" shows a plain 0.
 */
function cardContent({ cardPayType, amount, giftAmount }: NonNullable<SlipData['serviceList']>[number]) {
  const content = Number(amount ?? 0) + Number(giftAmount ?? 0);
  if (cardPayType === 'M') return `${moneyText(content)}元`;
  return cardPayType === 'T' ? `${plainNumber(content)}次` : '0';
}

export const serviceCardCount = ({ serviceList = [] }: SlipData): number =>
  serviceList.reduce((count, { cardNumber }) => count + Number(cardNumber ?? 1), 0);

/** Whether the shop and the kind of slip let the balances of such books print. */
const canPrintBalanceOfAccBook = (type: string, tplType: SlipType, settings: SlipSettings): boolean =>
  settings.printAcctBookInfo.includes(type) && slipKind(tplType).balances.includes(type);

/**
 * True as soon as one kind of balance passes both the shop's setting and the slip's own list. It
 * lets a caller find out whether balances are worth asking for before `balanceLines` needs them.
 */
export const canPrintBalance = (tplType: SlipType, settings: SlipSettings): boolean =>
  slipKind(tplType).balances.some((type) => canPrintBalanceOfAccBook(type, tplType, settings));

/** What is left on the member's card and books; with the shop's switch, only on those that paid. */
export function balanceLines(
  { msMemberInfo, msAcctBookList = [] }: MemberBalances,
  { paytype }: SlipData,
  tplType: SlipType,
  settings: SlipSettings,
): string[] {
  // Without the member's record nothing prints, not even books that came along.
  if (!msMemberInfo) return [];
  const onlyUsed = settings.posSalesprintIsAccountBookSetUp;
  // Parts are known only when `paytype` is a record whose `memberpay` entry holds them. A single
  // pay-way key leaves this empty, so with the shop's switch on no book prints then.
  const used = typeof paytype === 'object' ? (paidParts(paytype.memberpay) ?? []) : [];
  const shows = (type: string) => canPrintBalanceOfAccBook(type, tplType, settings);

  const lines: string[] = [];
  // The card counts as having paid when member pay was the only way, or when one of the parts
  // bears either of the card's two names.
  const paidByCard =
    paytype === 'memberpay' || used.some(({ name }) => name === '会员卡' || name === '会员卡支付');
  if (shows('CMM') && (!onlyUsed || paidByCard))
    lines.push(`会员卡余额: ${total(msMemberInfo.balance, msMemberInfo.exchangeBalance)}`);
  for (const { id, name, acctType, entityType, balance, giftBalance } of msAcctBookList) {
    // Credit books and books without an entity type never print here, whatever the shop has set.
    if (acctType === 'credit' || !entityType || !shows(entityType)) continue;
    // Stored sales may know a book by its name alone.
    const hasPaid = used.some((book) => (book.id ? book.id === id : book.name === name));
    if (!onlyUsed || hasPaid) lines.push(`${name}余额: ${total(balance, giftBalance)}`);
  }
  // Each line but the last carries its own line break, so the list ends without an empty row.
  return lines.map((line, place) => (place < lines.length - 1 ? `${line}   ${lineBreak}` : line));
}

/**
 * Both sides are made numbers first: the texts "10000" and "5000" must add up to 15000, not be
 * joined.
 */
const total = (balance: unknown, gift: unknown) => moneyText(Number(balance ?? 0) + Number(gift ?? 0));

/** One line for each pay way, child pay way or member book that paid, and the name of the last pay way. */
export function payTexts(
  data: SlipData,
  tplType: SlipType,
  lookups: SlipLookups,
  paper: Paper,
): { paytype: PayLines; payway: string } {
  const lines: PayLines = {};
  let payway = '';
  const paid = paidAmounts(data);
  // An exchange gives money back only when its difference is negative; other kinds of slip are
  // marked by `moneyBack`.
  const goesBack =
    slipKind(tplType).moneyBack || (tplType === 'goodsExchange' && Number(data.exchangeDifference) < 0);
  const add = (label: string, amount: Figure) => {
    // `Math.abs` keeps an amount that is already negative from turning positive again. A signed
    // amount is a number from here on: "12.50" becomes -12.5. A numeric 0 and empty text pass
    // unchanged.
    const signed = goesBack && amount !== 0 && amount !== '' ? -Math.abs(Number(amount)) : amount;
    lines[label] = together(lines[label], signed);
  };

  // The shop's list, not the record of payments, sets the order of the lines and decides which way
  // is the last one. A key that isn't in the list adds no line here.
  for (const payWay of data.shopPayWays ?? []) {
    const amount = paid[payWay.type];
    if (amount === undefined || amount === null) continue;
    payway = payWay.name;
    // Without parts the entry is a single amount. With parts it prints either a line for each or
    // one line with their sum.
    const parts = paidParts(amount);
    if (!parts) add(payWay.name, amount as Figure);
    else if (printsParts(payWay)) {
      for (const part of parts) add(partLabel(part, payWay), moneyText(part.useMoney));
    } else if (parts.length > 0)
      add(payWay.name, moneyText(parts.reduce((sum, { useMoney }) => sum + Number(useMoney ?? 0), 0)));

    // Fen here, unlike the other amounts: 250 prints as 2.50. The note is attached to a line that
    // already exists, so it has to follow the calls of `add`.
    const promotion = Number(data.wxPromoAmount ?? 0);
    if (promotion !== 0 && /wxpay|wyeth/.test(payWay.type) && lines[payWay.name])
      lines[payWay.name] += `(优惠${(promotion / 100).toFixed(2)}元)`;
  }
  // Runs after the loop because it extends the gift card's line, which the loop creates.
  addGiftCardBalances(lines, data, tplType, lookups, paper);
  // `Object.values` reads a list and a record alike, and an empty record adds nothing.
  for (const { name, goodsMoney, refundGoodsMoney } of Object.values<GoodsAccountBook>(
    data.msAcctBookList ?? {},
  )) {
    const money = Number(goodsMoney || refundGoodsMoney || 0);
    // The amount goes past `add` and takes its sign from the line it joins, if there is one.
    if (money > 0) lines[name] = together(lines[name], moneyText(money));
  }
  if (Number(data.gwdTotalPrice) > 0) lines.购物袋 = moneyText(data.gwdTotalPrice);
  const isAccountSlip = tplType === 'voucher' || tplType === 'rechargeReturn';
  // Account slips name every label, so this must be read after the last line has been added.
  return { paytype: lines, payway: isAccountSlip ? Object.keys(lines).join('、') : payway };
}

/** Two books may have one name: their line shows what both have paid. The first says whether the money goes back. */
function together(before: Figure | undefined, amount: Figure): Figure {
  if (before === undefined) return amount;
  // `parseFloat` takes the leading number even when a note follows it, where `Number` would give
  // `NaN`.
  const first = Number.parseFloat(String(before));
  // Sizes are added and the first sign is put back: -10 joined by "5.00" gives -15, not -5.
  const sum = (first < 0 ? -1 : 1) * (Math.abs(first) + Math.abs(Number(amount)));
  // Rounding to two decimals removes the noise of binary fractions, and the result stays a number
  // or a text as the first amount was.
  return typeof before === 'number' ? Number(sum.toFixed(2)) : sum.toFixed(2);
}

type Paid = Exclude<PrintedWays, string>;

/** Pay way to the amount as it prints, or to the parts of which it consists. */
function paidAmounts({ paytype, receivedPrice, msAcctBookGoodsMoney }: SlipData): Paid {
  // A sale without a pay way counts as paid in cash.
  if (!paytype) return { cash: moneyText(receivedPrice) };
  if (typeof paytype === 'string') {
    // Books print lines of their own, so their share is taken off the single pay way. With 998000
    // received and 198000 from books, 80.00 remains. A negative share counts as none.
    const fromBooks = Math.max(0, Number(msAcctBookGoodsMoney ?? 0));
    return { [paytype]: moneyText(Number(receivedPrice ?? 0) - fromBooks) };
  }
  // Drops `null`, zeros and texts that aren't numbers; records of parts stay, even empty ones.
  const kept = Object.entries(paytype).filter(([, value]) =>
    typeof value === 'object' ? value : Number(value),
  );
  // When nothing has been paid the record goes back as it came, so `{ cash: 0 }` still prints a
  // line for cash with 0.
  if (kept.length === 0) return paytype;
  return Object.fromEntries(
    kept.map(([key, value]) => [key, typeof value === 'object' ? value : moneyText(value)]),
  );
}

const paidParts = (value: Paid[string] | undefined): PaidPart[] | undefined =>
  typeof value === 'object' && value ? Object.values<PaidPart>(value) : undefined;

const isMemberPay = ({ type }: PayWayName) => type === 'memberpay' || type === 'membercredit';

const printsParts = (payWay: PayWayName) => payWay.ext2 === 'parents' || isMemberPay(payWay);

function partLabel(part: PaidPart, payWay: PayWayName): string {
  // A member's part carries its own name. Other parts are looked up by key in the dictionary that
  // the pay way's `ext3` names.
  const name = isMemberPay(payWay) ? (part.name ?? '') : transSysDict(part.key, payWay.ext3 ?? '');
  return part.openCardOfficeName ? `${part.openCardOfficeName} ${name}` : name;
}

const giftCardPay = '礼金卡支付';

/**
 * These lines don't pass through the template's text, so their line breaks are real ones. On narrow paper a balance
 * stands below its card rather than being broken.
 */
function addGiftCardBalances(
  lines: PayLines,
  data: SlipData,
  tplType: SlipType,
  lookups: SlipLookups,
  paper: Paper,
): void {
  // Needs the gift card's own line to hang the balances on; without that line the lookup isn't
  // made.
  if (!slipKind(tplType).giftCardBalances || !lines[giftCardPay]) return;
  const paidBefore = tplType === 'orderpresales' && data.preSalesActivityType === 'pre_activity';
  // The final order of an activity presale looks for its cards under the number of the presale,
  // and falls back to its own number when that is missing.
  const cards = lookups.usedGiftCards((paidBefore && data.preSalesId) || data.salesNo || '');
  if (cards.length === 0) return;
  const balances = cards.map(({ cardNo, realTimeBalance }) => {
    const [card, balance] = [`礼金卡卡号：${cardNo}`, `余额:${moneyText(realTimeBalance)}`];
    const line = card + spaces(4) + balance;
    return `\n${displayColumns(line) > lineWidth(paper) ? `${card}\n${balance}` : line}`;
  });
  // Appending turns the amount into a text, even where it was a signed number.
  lines[giftCardPay] += `${balances.join('')}\n`;
}
