export interface GoodsTicketService {
  /** Unpaid documents in which the coupons are used; any of them refuses. */
  goodsTicketGetSalesNo(ticketIds: string, kind: 'goods' | 'service'): { salesNoList: { id: string }[] };
  /** Sends a member a notice about his coupons. */
  memberTicket(memberId: string, businessType: string, noticeType: string, parameters: string): boolean;
}
