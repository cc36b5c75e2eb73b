/** Vouchers that stand for goods: each is redeemed once, and the goods leave the shelf without money. */
import type {
  DeductionGoods,
  DeductionGoodsLine,
  DeductionOrder,
  DeductionOrderLine,
  DeductionTicketClass,
  MadeDeduction,
} from '@/backend/contract/deduction-ticket-service';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, change, type Db, first } from '../../database';
import { holds } from '../../search';
import { goodsById, stockOf } from '../goods/catalogue';
import { packageLines } from '../goods/packages';
import { useUpCodes } from '../goods/security-codes';
import { DEDUCTION, type StoredRow, withPeople } from '../sales/sales-records';
import { insertSale, moveGoods } from '../sales/settlement';
import type { Shop } from '../shop/shop';

/**
 * Exchanges vouchers for goods and reads back the documents this makes. voucherClasses,
 * deductionGoods and checkStock work on what is on offer; redeem checks the voucher, its term, the
 * goods and the stock, and then stores a sale of kind DEDUCTION with nothing to pay. A voucher is
 * open while its usedBy is empty. redeem writes the sale's number there in the same transaction
 * that moves the goods, so both happen or neither does. The order queries at the end read sales of
 * that kind only.
 */
interface VoucherRow {
  no: string;
  classNo: string;
  name: string;
  goodsType: string;
  idsJson: string;
  startTime: string;
  endTime: string;
}

/**
 * Both ends of the term count. The times are compared as text, so they must be written in the
 * format of dateTimeText. An empty end time sorts before any moment and makes the voucher
 * unusable.
 */
const isUsable = ({ startTime, endTime }: VoucherRow): boolean => {
  const now = dateTimeText();
  return startTime <= now && now <= endTime;
};

const vouchersOf = (db: Db, memberId: string) =>
  all<VoucherRow>(
    db,
    `select * from deductionTicket where memberId = ? and usedBy = '' order by classNo, no`,
    memberId,
  );

/** Vouchers of one kind share an entry. */
export function voucherClasses(db: Db, memberId: string, usable: boolean): DeductionTicketClass[] {
  // With usable set to false this lists vouchers that have ended and also those that haven't
  // begun; used ones are in neither list.
  const vouchers = vouchersOf(db, memberId).filter((voucher) => isUsable(voucher) === usable);
  const classes = [...new Set(vouchers.map(({ classNo }) => classNo))];
  return classes.map((no) => {
    const alike = vouchers.filter(({ classNo }) => classNo === no);
    // The first voucher speaks for its whole class: its terms and goods are shown for all of them,
    // and its number is the one to redeem. There is a first one, since the class numbers were
    // taken from this same list.
    const { no: instance, name, goodsType, idsJson, startTime, endTime } = alike[0]!;
    return {
      no,
      name,
      number: alike.length,
      startTime,
      endTime,
      ticketInstanceNo: instance,
      ticketInstanceId: instance,
      deductionGoodsType: goodsType,
      [goodsType === 'item' ? 'deductionGoodsIds' : 'deductionPackGoodsIds']: JSON.parse(idsJson),
    };
  });
}

/** With a row for each piece that needs a code. */
export function deductionGoods(db: Db, goodsId: string, number = 1): DeductionGoods {
  const { goodsName: name, ...goods } = goodsById(db, goodsId);
  const { barCode, salesPrice, securityCodeFlag, useSrmFlag, specialBottomCode } = goods;
  // The list below repeats this one object, so 3 pieces are three references to it, and a change
  // to one would show in all.
  const row = { goodsId, goodsName: name, securityCodeFlag, useSrmFlag, specialBottomCode };
  return {
    goodsId,
    barCode,
    name,
    salesPrice,
    securityCodeFlag,
    useSrmFlag,
    securityList: securityCodeFlag ? Array.from({ length: number }, () => row) : undefined,
  };
}

export function checkStock(db: Db, { goodsId, number }: { goodsId: string; number: number }): void {
  const goods = goodsById(db, goodsId);
  // Goods with manage mode 2 pass whatever the stock. For others the exact amount is enough: 3 on
  // the shelf cover 3, but not 4.
  if (Number(goods.manageMode) !== 2 && stockOf(db, goodsId) < number)
    throw new Refusal(`${goods.goodsName}库存不足`);
}

/** What one use of the voucher gives, in each of its ways. */
function offersOf(db: Db, { goodsType, idsJson }: VoucherRow): string[] {
  // For items each id is a choice of one piece, so ids a and b give "a*1" and "b*1". Otherwise
  // each id is a package that is given whole: 2 of a with 1 of b become "a*2,b*1".
  const ids: string[] = JSON.parse(idsJson);
  return goodsType === 'item'
    ? ids.map((goodsId) => textOf([{ goodsId, number: 1 }]))
    : ids.map((code) =>
        textOf(packageLines(db, code).map(({ goodsId, goodsCount: number }) => ({ goodsId, number }))),
      );
}

/**
 * Turns a set of goods into a text that can be compared. Sorting makes the order of the lines
 * irrelevant, but lines aren't merged: two lines of one piece give "a*1,a*1", which isn't "a*2".
 */
const textOf = (goods: { goodsId: string; number: number }[]): string =>
  goods
    .map(({ goodsId, number }) => `${goodsId}*${number}`)
    .sort()
    .join();

export function redeem(
  shop: Shop,
  lines: DeductionGoodsLine[],
  { guideId, memberId }: { guideId: string; memberId: string },
): MadeDeduction {
  const { db } = shop;
  // A refusal at any step rolls back everything before it. The lock is taken at the start, so two
  // tills can't both find the voucher unused.
  return db
    .transaction(() => {
      const numbers = new Set(lines.map(({ ticketInstanceNo }) => ticketInstanceNo));
      const voucher = vouchersOf(db, memberId).find(({ no }) => numbers.has(no));
      // All lines must name the same voucher. An empty request has no number and ends here too, as
      // does a voucher that is used or belongs to another member.
      if (!voucher || numbers.size !== 1) throw new Refusal('抵扣券不存在或已使用');
      if (!isUsable(voucher)) throw new Refusal('抵扣券不在有效期内');
      // The lines must equal one of the offers as a whole; part of a package is refused, and so is
      // a package with something added.
      if (!offersOf(db, voucher).includes(textOf(lines))) throw new Refusal('商品不在抵扣券的抵扣范围内');
      for (const line of lines) checkStock(db, line);
      const codes = Object.fromEntries(
        lines.map(({ goodsId, securityList = [] }) => [goodsId, securityList]),
      );
      // The sale comes first because the steps after it need its number. Its lines carry no goods
      // id and serve for display, while goodsOut says which units leave.
      const sale = insertSale(shop, {
        kind: DEDUCTION,
        requestId: `${DEDUCTION}-${voucher.no}`,
        info: { memberId, guideId, realPay: 0, goodsSalesDetailSecurityList: codes },
        lines: lines.map(
          ({
            barCode,
            name: goodsName,
            salesPrice,
            number,
            ticketNo,
            ticketName,
          }): Omit<DeductionOrderLine, 'salesId'> => ({
            barCode,
            goodsName,
            salesPrice,
            salesNumber: number,
            ticketId: voucher.no,
            ticketNo,
            ticketName,
          }),
        ),
        goodsOut: lines.map(({ goodsId, number }) => ({ goodsId, units: number })),
        payWay: '',
        combinationPay: false,
      });
      moveGoods(db, sale, 1);
      useUpCodes(db, sale.salesNo, codes);
      // From here on vouchersOf no longer finds the voucher.
      change(db, 'update deductionTicket set usedBy = ? where no = ?', sale.salesNo, voucher.no);
      // No payment follows, so the sale is completed at once. It also gets its own number as
      // goodsSalesNo, which deductionOrders reads from the info.
      change(
        db,
        `update sale set completed = 1, infoJson = json_set(infoJson, '$.goodsSalesNo', salesNo) where salesNo = ?`,
        sale.salesNo,
      );
      return { salesNo: sale.salesNo, salesDate: sale.salesDate };
    })
    .immediate();
}

interface Search {
  mobile: string;
  id: string;
  begin: string;
  end: string;
}

export function deductionOrders(db: Db, { mobile, id, begin, end }: Search): DeductionOrder[] {
  // The "~" sorts after digits, blanks and colons, so an end given as a bare day still includes
  // the times of that day. An empty end sets no limit, and an empty id matches every number
  // because instr then returns 1.
  return all<StoredRow>(
    db,
    `${withPeople} where kind = '${DEDUCTION}' and salesDate >= ? and (? = '' or salesDate <= ? || '~')
       and instr(salesNo, ?) > 0 order by salesDate desc, sale.rowid desc`,
    begin,
    end,
    end,
    id,
  )
    .filter((row) => !mobile || holds(mobile, row.memberMobile))
    .map((row) => ({
      id: row.salesNo,
      goodsSalesNo: JSON.parse(row.infoJson).goodsSalesNo,
      memberId: row.memberId,
      memberNo: row.memberNo ?? undefined,
      memberName: row.memberName ?? undefined,
      currentMemberPoint: row.memberPoints ?? undefined,
      guideNo: row.guideNo ?? undefined,
      guideName: row.guideName ?? undefined,
      createDate: row.salesDate,
    }));
}

export function deductionOrderLines(db: Db, id: string): DeductionOrderLine[] {
  const row = first<{ linesJson: string }>(
    db,
    `select linesJson from sale where kind = '${DEDUCTION}' and salesNo = ?`,
    id,
  );
  // An unknown number gives an empty list instead of an error.
  const lines: DeductionOrderLine[] = JSON.parse(row?.linesJson ?? '[]');
  return lines.map((line) => ({ ...line, salesId: id }));
}
