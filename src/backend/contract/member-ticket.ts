/** Coupons of members: as the store lists them, and what they do on a sale. Amounts are whole money units. */

/** "giftCoupons" are only shown; "merchant" ones come from other businesses. */
export type TicketKind = 'goods' | 'service' | 'super' | 'freight' | 'giftCoupons' | 'merchant';

export interface MemberTicket {
  id: string;
  /** The number that the customer holds and the till scans. */
  no: string;
  name: string;
  money: number;
  info: string;
  classifyMode: TicketKind | '';
  /** "yyyy-MM-dd HH:mm:ss", or empty. */
  startTime: string;
  endTime: string;
  /** "0": it can be used now. */
  ticketStatus: string;
  /** How many equal coupons this entry stands for, and which. */
  ticketCount?: number;
  ticketList?: MemberTicket[];
  /** An unpaid document holds it. */
  noPaySalesUse?: boolean;
  useSalesId?: string;
  /** Of a freight coupon: "-1" covers the whole freight. */
  moneyMode?: string;
}

/** What one line bears of a coupon. */
export interface TicketShare {
  ticketId: string;
  ticketNo: string;
  ticketName?: string;
  ticketShareMoney: number;
  classId?: string;
  /** As on the coupon's own line. */
  salesNumber?: number;
  dealPrice?: number;
}

/** A line that a coupon covers, by its line id. */
export interface TicketRelation {
  id: string;
  cardName?: string;
  ticketPojoList?: TicketShare[];
}

/** The lines that each coupon of a sale covers, by the coupon's id. */
export type TicketRelations = Record<string, TicketRelation[]>;
