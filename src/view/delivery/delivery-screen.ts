/** What one screen wants of its deliveries. Panel and dialogs are the same everywhere, and never ask which screen it is. */
import type { Member } from '@/backend/contract/member';
import type { Courier, CourierKind, DeliveryDay } from '@/backend/contract/send-home';
import type { Money } from '@/services/money';
import type { TooMany } from './delivery-split';

/** A line of what is delivered. What takes money off may be among them; it counts for no freight. */
export interface DeliverableLine {
  /** Its place in the document. */
  place: number;
  goodsId: string;
  goodsName: string;
  barCode: string;
  salesNumber: number;
  dealPrice: number;
  /** "2": nobody counts its stock. */
  manageMode?: number | string;
  /** What the warehouse has, where the lines tell it themselves. */
  wmsQuantity?: number;
}

/** What the delivery has to know of a line, whatever its document is. */
export const deliverableLine = (line: Omit<DeliverableLine, 'place'>, place: number): DeliverableLine => {
  const { goodsId, goodsName, barCode, salesNumber, dealPrice, manageMode } = line;
  return { place, goodsId, goodsName, barCode, salesNumber, dealPrice, manageMode };
};

export interface DeliveryScreen {
  /** Whose coupons lower the freight. */
  member(): Member | null;
  /** All that can be delivered, without coupons. */
  lines(): DeliverableLine[];
  /** What it cost: less than a certain amount is sent to nobody. */
  amount(): Money;
  /** The couriers of this kind. */
  couriers(kind: CourierKind): Courier[];
  /** The warehouse's stock is asked for this shop, the till's own being the empty text; null: the lines tell it. */
  stockFor: string | null;
  /** Whether the shop's rule, where it has one, has the warehouse send all that it can. */
  presetsWarehouse(rule: string): boolean;
  /** The day on which another sender comes, until an hour is agreed on; without it, the day of the delivery. */
  sendersDay?: DeliveryDay;
  /** What is told when more would be sent than there is. */
  tooMany: TooMany;
  /** The member's address book gets the district under both of its names. */
  savesArea?: true;
  /** Null: nobody pays for it. */
  freight: FreightRules | null;
}

interface FreightRules {
  /** While several senders share the goods, each step is quoted; otherwise only what was agreed on. */
  atEachStep: boolean;
  /** A courier whose kind nobody has ticked comes as an ordinary one; otherwise his freight waits for the tick. */
  untypedIsCommon: boolean;
  /** Why no coupon can be used now; the empty text says nothing about it. */
  couponRefusal?(): string | null;
}
