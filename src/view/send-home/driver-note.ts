import type { SendHomeBill } from '@/backend/contract/take-out';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { deliverySlip } from '@/view/slips/further-slips';
import { memberOf } from '@/view/slips/print-again';
import { printSlips } from '@/view/slips/print-slips';
import { memberNo } from '@/view/slips/slip';

/** Prints the driver's note. Member and remarks are those of the list, the rest as the store has it now. */
export function printNote(bill: SendHomeBill): void {
  const { sendHomeId: salesNo, remarks: printRemarks, stockUpRemarks } = bill;
  const member = memberOf(bill);
  const slip = deliverySlip({ salesNo, member }, 'querySendGoodsOrderInfoBySendDefId', {
    memberNo: memberNo(member, hiddenMilldeMobile),
    printRemarks,
    stockUpRemarks,
  });
  if (slip) printSlips([slip]);
}
