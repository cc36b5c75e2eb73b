import type { SendHomeBill } from '@/backend/contract/take-out';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { deliverySlip } from '@/view/slips/further-slips';
import { printSlips } from '@/view/slips/print-slips';
import { memberNo } from '@/view/slips/slip';

/** Once more for the driver. Member and remarks are those of the list, the rest as the store has it now. */
export function printNote(bill: SendHomeBill): void {
  const { memberId: id, memberNo: no, msName: name, msMobile: mobile, remarks, stockUpRemarks } = bill;
  const member = id ? { id, no, name, mobile } : null;
  const slip = deliverySlip({ salesNo: bill.sendHomeId, member }, 'querySendGoodsOrderInfoBySendDefId', {
    memberNo: memberNo({ mobile, no }, hiddenMilldeMobile),
    printRemarks: remarks,
    stockUpRemarks,
  });
  if (slip) printSlips([slip]);
}
