import type { GoodsTicketService } from '@/backend/contract/goods-ticket-service';
import type { Answering } from '../answer';
import { fileRecord } from '../records/filed-records';
import type { Shop } from '../records/shop';

export const goodsTicketService = ({ db }: Shop): Answering<GoodsTicketService> => ({
  goodsTicketGetSalesNo: () => ({ salesNoList: [] }),
  memberTicket: (memberId, businessType, noticeType, parameters) =>
    fileRecord(db, 'couponNotice', JSON.stringify({ memberId, businessType, noticeType, parameters })),
});
