/** The two slips of a conversion: one for its bill, one for the driver. All copies are alike. */
import type { Member } from '@/backend/contract/member';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import { freightOf } from '@/view/delivery/delivery';
import { deliveryNote } from '@/view/delivery/delivery-note';
import { unitsOf } from '@/view/delivery/delivery-split';
import type { SentDocument } from '@/view/pay/sent-document';
import { afterReceipt, deliverySlip } from '@/view/slips/further-slips';
import { printAlike } from '@/view/slips/print-alike';
import { receipt } from '@/view/slips/receipt';
import { buyer, type Slip } from '@/view/slips/slip';
import type { BillHeader } from './freight-sales-info';

/** What is delivered of each line. */
function sentLines({ lines, delivery }: BillHeader): PrintData['sendGoodsList'] {
  const { split } = delivery;
  if (!split) return lines;
  return split.rows.flatMap((row) => {
    const salesNumber = unitsOf(row);
    return salesNumber > 0 ? [{ ...lines[row.place]!, salesNumber }] : [];
  });
}

const takeOut = (header: BillHeader): PrintData => {
  const { freight, freightDiscount } = freightOf(header.delivery);
  return {
    title: '送货上门提取单',
    sendGoodsList: sentLines(header),
    ...deliveryNote(header.delivery),
    freightPrice: freight,
    freightDiscount,
    promotion: freightDiscount,
  };
};

/** With what was paid for the freight. */
export const paidSlip = (sent: SentDocument, header: BillHeader): Slip =>
  receipt({ ...sent, lines: [], guide: '' }, 'takeout', {
    ...takeOut(header),
    goodsList: undefined,
    printRemarks: '',
  });

interface Bill {
  salesNo: string;
  date: string;
  member: Member | null;
}

/** Nothing had to be paid. */
export function freeSlip({ salesNo, date, member }: Bill, header: BillHeader): Slip {
  const nothing = '0.00';
  const data: PrintData = {
    ...buyer(member),
    ...takeOut(header),
    dibsPrice: nothing,
    returnMemberMoney: nothing,
    receivedPrice: nothing,
    totalPrice: nothing,
    gainsLoss: nothing,
    salesNo,
    date,
    user: '',
    isReturnMemberCard: false,
  };
  return { tplType: 'takeout', data };
}

/** The customer's slip comes first; the driver's is read back from the store, which says who brings what. */
export function printConversion(slip: Slip, copies: number, bill: Bill): void {
  printAlike(slip, copies);
  afterReceipt(() => {
    const drivers = deliverySlip(bill, 'querySendGoodsOrderInfoByTakeOut');
    if (!drivers) return;
    const { data, tplType } = drivers;
    printAlike({ tplType, data: { ...data, printRemarks: '' } }, setting('posPrintNum'));
  });
}
