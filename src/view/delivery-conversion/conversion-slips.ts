/** The two slips of a conversion: one for its bill, one for the driver. All copies are alike. */
import type { Member } from '@/backend/contract/member';
import type { DeliveredLine } from '@/backend/contract/send-home';
import { freightOf } from '@/view/delivery/delivery';
import { deliveryNote } from '@/view/delivery/delivery-note';
import { unitsOf } from '@/view/delivery/delivery-split';
import type { PayDialogState } from '@/view/pay/pay-dialog-state';
import { driverCopies, printDrivers } from '@/view/slips/further-slips';
import { printAlike } from '@/view/slips/print-alike';
import { type PaidFreight, takeOutSlip } from '@/view/slips/take-out-slip';
import type { BillHeader } from './freight-sales-info';

/** What is delivered of each line. */
export function sentLines({ lines, delivery }: BillHeader): DeliveredLine[] {
  const { split } = delivery;
  if (!split) return lines;
  return split.rows.flatMap((row) => {
    const salesNumber = unitsOf(row);
    return salesNumber > 0 ? [{ ...lines[row.place]!, salesNumber }] : [];
  });
}

/** The slips of a conversion, as the cashier wants them. */
export type ConversionSlips = Pick<
  PayDialogState,
  'isEnterPrinter' | 'printNum' | 'isEnterSendPrinter' | 'printSendNum'
>;

interface Bill {
  salesNo: string;
  date: string;
  member: Member | null;
}

/** The customer's slip comes first; the driver's is read back from the store, which says who brings what. */
export function printConversion(
  bill: Bill,
  header: BillHeader,
  paid: PaidFreight,
  slips: ConversionSlips,
): void {
  if (slips.isEnterPrinter) {
    const { delivery } = header;
    const note = deliveryNote(delivery);
    const slip = takeOutSlip({ ...bill, ...freightOf(delivery), goods: sentLines(header), note, paid });
    printAlike(slip, slips.printNum);
  }
  printDrivers(bill, driverCopies(slips), { printRemarks: '' });
}
