/** One service of a service sale. Amounts are whole money units. */
export interface ServiceLine {
  id?: string;
  cardName?: string;
  price: number;
  discountPrice: number;
  transactionPrice: number;
  cardNumber: number;
  /** The line stands for a coupon. */
  ticketId?: string;
  /** A coupon took something off it. */
  inTicketFlag?: boolean;
  /** "1": a promotion gives it. */
  ispromotion?: string;
  checked?: boolean;
  guideId?: string;
  [key: string]: unknown;
}
