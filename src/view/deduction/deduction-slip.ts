/** The slip of goods that left the shop for a voucher: for the first print, and for each one after. */
import type { DeductionOrderLine, MadeDeduction } from '@/backend/contract/deduction-ticket-service';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import { printerPos } from '@/printing/print-entry';
import type { SentDeduction } from './redeem';

type SlipLine = Pick<
  DeductionOrderLine,
  'barCode' | 'goodsName' | 'salesPrice' | 'salesNumber' | 'ticketNo' | 'ticketName'
>;

interface Redeemed
  extends Pick<
    PrintData,
    'date' | 'salesNo' | 'memberId' | 'memberNo' | 'memberName' | 'currentMemberPoint' | 'isReprint'
  > {
  lines: SlipLine[];
  guideNo?: string;
  /** How the guide is written where slips name him. */
  guide?: string;
}

export function printDeduction({ lines, guideNo = '', guide, ...document }: Redeemed): void {
  const data: PrintData = {
    ...document,
    goodsList: lines.map((line) => ({
      ...line,
      dealPrice: line.salesPrice,
      goodsCode: line.barCode,
      guideNo,
      // Lines that a coupon has brought aren't counted everywhere.
      ticketId: null,
    })),
    dibsPrice: 0,
    receivedPrice: 0,
    totalPrice: 0,
    gainsLoss: 0,
    user: setting('isPrinterGuideName') && guideNo ? guide : guideNo,
    title: setting('printSalesTitle'),
  };
  printerPos(data, 'deductionTicket');
}

/** Prints the slip right after the store has booked it, with the name that the store gives the voucher, if any. */
export function printRedeemed(
  { lines, member, guide }: SentDeduction,
  { salesNo, salesDate: date, useTicketNo, useTicketName }: MadeDeduction,
): void {
  printDeduction({
    date,
    salesNo,
    guideNo: guide.no,
    guide: guide.text,
    memberId: member?.id,
    memberNo: member?.no,
    memberName: member?.name,
    currentMemberPoint: member?.totalPointAmount,
    lines: lines.map(({ name: goodsName, number: salesNumber, ticketNo, ticketName, ...line }) => ({
      ...line,
      goodsName,
      salesNumber,
      ticketNo: useTicketNo || ticketNo,
      ticketName: useTicketName || ticketName,
    })),
  });
}
