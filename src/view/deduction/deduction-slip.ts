/** The slip of goods that left the shop for a voucher: for the first print, and for each one after. */
import type { DeductionOrderLine } from '@/backend/contract/deduction-ticket-service';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import { printerPos } from '@/printing/print-entry';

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
    ...{ dibsPrice: 0, receivedPrice: 0, totalPrice: 0, gainsLoss: 0 },
    user: setting('isPrinterGuideName') && guideNo ? guide : guideNo,
    title: setting('printSalesTitle'),
  };
  printerPos(data, 'deductionTicket');
}
