/*
 * Asks the store which coupons the goods in the cart would earn and prints them as slips; the sale
 * is only read, and an answer other than done prints nothing.
 */
import { toJson } from '@/backend/contract';
import { COUPONS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { couponSlips } from '@/view/slips/further-slips';
import { printSlips } from '@/view/slips/print-slips';
import { memberNo } from '@/view/slips/slip';
import type { Sale } from '../sale-state';

/** Prints slips of the coupons that this cart would earn. */
export function testPrintTicket({ salesGoodsList }: Sale): void {
  // Without a member the id goes out as null, so the question can be put for any cart.
  const answer = answerTo([
    COUPONS,
    'testSendTicketsByGoods',
    app.msMember?.id ?? null,
    toJson(salesGoodsList),
  ]);
  if (answer.end !== 'done') return;
  const sendTicketList = answer.data?.testSendTicketList ?? [];
  if (sendTicketList.length === 0) showBox({ text: '券信息不存在', kind: 'warning' });
  printSlips(couponSlips({ sendTicketList }, memberNo(app.msMember ?? {}, hiddenMilldeMobile)));
}
