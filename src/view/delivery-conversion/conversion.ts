/** Finished sales become one delivery: all that belongs to it, from the ticks to its bill. */

import { shallowReactive } from 'vue';
import { SEND_HOME } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { DeliveredLine } from '@/backend/contract/send-home';
import { ownShopId } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo, refusalIn } from '@/core/calls/backend';
import type { Money } from '@/services/money';
import { deliveriesOfPaidGoods, memberOfSale } from '@/view/delivery/address-book';
import { rememberedCouriers } from '@/view/delivery/couriers';
import { type Delivery, newDelivery } from '@/view/delivery/delivery';
import {
  courierChosen,
  courierKindTicked,
  type DeliveryCheck,
  goodsShared,
  missingIn,
  receiverKnown,
  senderChosen,
  sendersComplete,
  timeChosen,
} from '@/view/delivery/delivery-checks';
import { type DeliveryScreen, deliverableLine } from '@/view/delivery/delivery-screen';
import { moreThanDeliverable, splitRefusal, toTheGram } from '@/view/delivery/delivery-split';
import { withSplit } from '@/view/delivery/open-split';
import { severalSenders } from '@/view/delivery/senders';
import type { DocumentHolder } from '@/view/pay/sent-document';
import type { SalesSearch } from './deliverable-sales';

/**
 * newConversion builds it whole or hands back a Missing instead. The functions in screen read the
 * same sales, lines and member, so the panel and the bill speak of the same goods.
 */
export interface Conversion {
  /** In the order of the list. */
  readonly sales: GoodsSales[];
  /**
   * A copy made by newConversion. The list's query writes a new first day into its own search
   * object, and this one must keep the day its lines were asked with, because isLeft puts the same
   * question to the store again.
   */
  readonly search: SalesSearch;
  /** What of them can still be delivered. */
  readonly lines: DeliveredLine[];
  /** The member of the last sale. */
  readonly member: Member | null;
  readonly screen: DeliveryScreen;
  readonly delivery: Delivery;
  /** What has gone out for its freight; it outlives the dialog. */
  readonly bill: DocumentHolder;
}

/**
 * Number() comes before the addition so that an amount held as text is added and not joined on. An
 * empty list gives 0.
 */
const paidFor = (sales: GoodsSales[]): Money => sales.reduce((sum, { realPay }) => sum + Number(realPay), 0);

/** What the shared panel and dialogs are to know of it. */
function deliveryScreen(sales: GoodsSales[], lines: DeliveredLine[], member: Member | null): DeliveryScreen {
  return {
    member: () => member,
    // The place is counted before lines with a ticketId drop out, so it still points into the full
    // list, where sentLines looks up lines[row.place]. With a ticket line first and rice second,
    // only rice is shown, at place 1; filtering beforehand would make that 0.
    lines: () =>
      lines.flatMap((line, place) =>
        line.ticketId ? [] : { ...deliverableLine(line, place), wmsQuantity: line.wmsQuantity },
      ),
    amount: () => paidFor(sales),
    couriers: rememberedCouriers(),
    stockFor: null,
    presetsWarehouse: (rule) => ['1', '2'].includes(rule),
    tooMany: moreThanDeliverable,
    freight: { atEachStep: true, untypedIsCommon: true },
  };
}

const namedSales = 3;

/** Which sales it is made of, and how much of them can be sent. */
export function sentText({ sales, screen }: Conversion): string {
  const numbers = sales.slice(0, namedSales).map(({ id }) => id);
  // Five sales with the ids a to e read as a、b、c等5张; up to three are named in full, without this
  // ending.
  const others = sales.length > namedSales ? `等${sales.length}张` : '';
  // Counted from the screen's lines, so lines with a ticketId add nothing to the total.
  const units = screen.lines().reduce((sum, { salesNumber }) => sum + salesNumber, 0);
  return `销售单 ${numbers.join('、')}${others}，共 ${toTheGram(units)} 件`;
}

/** What speaks against a conversion, and what stands above it. */
interface Missing {
  text: string;
  title?: string;
}

const titled = (text: string): Missing => ({ text, title: '操作提示' });

/**
 * An empty answer becomes a Missing here, so a Conversion has at least one line.
 */
function deliverableLines(sales: GoodsSales[], { from }: SalesSearch): DeliveredLine[] | Missing {
  const answer = answerTo([
    SEND_HOME,
    'queryGoodsSalesSendHomeDetailInfo',
    ownShopId(),
    asItCame(sales),
    from,
  ]);
  if (answer.end !== 'done') return titled(refusalIn(answer));
  const lines = answer.data?.goodsSalesDetail ?? [];
  return lines.length > 0 ? lines : titled('没有查到满足条件的商品');
}

/** A delivery to the member of the last sale, or why there can't be one. */
export function newConversion(sales: GoodsSales[], search: SalesSearch): Conversion | Missing {
  if (sales.length === 0) return { text: '请先选择销售单' };
  const lines = deliverableLines(sales, search);
  // An array has no text property, which is how a refusal is told from the lines.
  if ('text' in lines) return lines;
  // Sales count in the order of the list. A last sale without a member gives an empty id, which is
  // looked up like any other.
  const memberId = sales.at(-1)?.memberId ?? '';
  const found = memberOfSale(memberId);
  if (typeof found === 'string') return { text: found };
  const terms = deliveriesOfPaidGoods(memberId, paidFor(sales));
  if (typeof terms === 'string') return { text: terms };
  const { member } = found;
  const screen = deliveryScreen(sales, lines, member);
  const begun = newDelivery(member, terms);
  // Only with several senders are the goods split among them, and that can fail with a text of its
  // own. Without a split, sentLines takes the lines as they are.
  const delivery = severalSenders() ? withSplit(begun, screen) : begun;
  if (typeof delivery === 'string') return titled(delivery);
  // The bill starts with nothing sent. payFreight uses it as the holder of its pay dialog, so a
  // dialog opened again for this conversion finds what went out before. Being shallow, it tracks
  // only the replacing of sent, not changes inside the document.
  return {
    sales,
    search: { ...search },
    lines,
    member,
    screen,
    delivery,
    bill: shallowReactive({ sent: null }),
  };
}

const nothingToSend = '送货上门数量必须大于0，请检查数据';

const isAnythingSent = (lines: DeliveredLine[]) => lines.some(({ salesNumber }) => salesNumber > 0);

/**
 * For goods that go out whole; goodsShared and sendersComplete are asked only in missingInShares.
 */
const oneSender: DeliveryCheck[] = [
  courierKindTicked,
  courierChosen,
  receiverKnown,
  senderChosen,
  timeChosen,
];

/** What is still missing before anything is sent. */
export function missingInConversion(conversion: Conversion | null): Missing | null {
  const missing = severalSenders() ? missingInShares(conversion) : missingInWhole(conversion);
  // A bare string gets no title. Null passes through unchanged and means that nothing is missing.
  return typeof missing === 'string' ? { text: missing } : missing;
}

function missingInWhole(conversion: Conversion | null): Missing | string | null {
  if (!conversion || !isAnythingSent(conversion.lines)) return titled(nothingToSend);
  return missingIn(conversion.delivery, oneSender);
}

function missingInShares(conversion: Conversion | null): Missing | string | null {
  if (!conversion) return '请先获取收货人姓名';
  const { delivery, screen } = conversion;
  // The receiver and the sharing of the goods come first; the amounts in the split are judged only
  // once these hold.
  const nobody = missingIn(delivery, [receiverKnown, goodsShared]);
  if (nobody) return nobody;
  // The split is taken to be there, since newConversion runs the delivery through withSplit when
  // there are several senders.
  const unfit = splitRefusal(delivery.split!, screen.tooMany);
  return unfit ? titled(unfit) : missingIn(delivery, [sendersComplete(true)]);
}
