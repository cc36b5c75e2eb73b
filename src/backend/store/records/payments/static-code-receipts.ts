/** What customers paid to the shop's fixed QR code, until sales have used it up. */
import type { StaticCodeReceipt } from '@/backend/contract/pay-parts';
import { all, change, type Db, first } from '../../database';

/** The latest first. A receipt of a known customer is shown for nobody else. */
export const receiptsOf = (
  db: Db,
  begin: string,
  end: string,
  memberMobile: string | null,
): StaticCodeReceipt[] =>
  all<StaticCodeReceipt>(
    db,
    `select id, channelOrderNo, receiveMoney, surplusSettlementMoney, receiveTime from staticCodeReceipt
     where receiveTime between ? and ? and (memberMobile = '' or ? in ('', memberMobile))
     order by receiveTime desc`,
    begin,
    end,
    memberMobile ?? '',
  );

export const moneyOnReceipt = (db: Db, id: string): number =>
  first<{ money: number }>(
    db,
    'select surplusSettlementMoney as money from staticCodeReceipt where id = ?',
    id,
  )?.money ?? 0;

export const takeFromReceipt = (db: Db, id: string, money: number): void => {
  change(
    db,
    'update staticCodeReceipt set surplusSettlementMoney = surplusSettlementMoney - ? where id = ?',
    money,
    id,
  );
};
