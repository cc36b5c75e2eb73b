export interface GoodsTicketService {
  /** Sends a member a notice about his coupons. */
  memberTicket(memberId: string, businessType: string, noticeType: string, parameters: string): boolean;
}
