import type { SendHomeBill } from '@/backend/contract/take-out';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { deliverySlip } from '@/view/slips/further-slips';
import { printSlips } from '@/view/slips/print-slips';

/** Once more for the driver. Member and remarks are those of the list, the rest as the store has it now. */
export function printNote(bill: SendHomeBill): void {
  const { sendHomeId, memberId, memberNo, msName, msMobile, remarks, stockUpRemarks } = bill;
  const slip = deliverySlip({ salesNo: sendHomeId, member: null }, 'querySendGoodsOrderInfoBySendDefId', {
    memberId: memberId || false,
    memberNo: msMobile ? `${hiddenMilldeMobile(msMobile)}(${memberNo})` : '----',
    memberName: msName || '----',
    printRemarks: remarks,
    stockUpRemarks,
  });
  if (slip) printSlips([slip]);
}
