import type { NoticeMessage, SynTable } from '@/backend/contract/global';

/** The newest first: an order that a customer fetches, a price change, and a plain word. */
export const NOTICES: NoticeMessage[] = [
  { id: '3', message: '您有新的线上提货订单，请及时处理', createTime: '2026-01-03 09:00:00' },
  {
    id: '2',
    message: '调价单 TJ0001 今日生效，请更换价签',
    createTime: '2026-01-02 18:00:00',
    messageParam: 'ChgPriceNotice|7|TJ0001|2',
  },
  { id: '1', message: '本周六全店盘点，请提前整理货架', createTime: '2026-01-02 09:00:00' },
];

const remarks = {
  goods: '商品资料',
  member: '会员资料',
  operator: '操作员',
  parameter: '系统参数',
  sale: '销售单',
  payLine: '销售付款',
};

/** Tables of the store's file. */
export const TABLES: SynTable[] = Object.entries(remarks).map(([tableName, text], place) => ({
  id: String(place + 1),
  tableName,
  remarks: text,
}));
