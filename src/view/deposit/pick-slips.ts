/** The slips of goods that stay in the shop, and of those that were fetched. */
import { DEPOSITS } from '@/backend/contract/classes';
import type {
  DepositOrder,
  DepositOrderLine,
  LineForDeposit,
  MadeDeposit,
  SaleForDeposit,
} from '@/backend/contract/deposit';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import type { DepositLine, PrintData } from '@/printing/content/print-data';
import { printerPos } from '@/printing/print-entry';
import { memberNo } from '@/view/slips/slip';

export const staying = (lines: LineForDeposit[]) =>
  lines.flatMap(({ depositNumber = 0, ...line }) => (depositNumber > 0 ? { ...line, depositNumber } : []));

const tell = (text: string) => warn(text, { kind: 'error' });

/** Where the store's answer was lost, the slip has the goods as they were sent. Without lines there is nothing to print. */
export function printDeposit(
  { salesNo, msName, msMobile: mobile, memberNo: no, remarks }: SaleForDeposit,
  sent: LineForDeposit[],
  made: MadeDeposit | null,
): void {
  const { printPickDate, salesDepositDetailList } = made ?? { salesDepositDetailList: staying(sent) };
  if (!salesDepositDetailList) return;
  const data: PrintData = {
    title: '寄存小票',
    goodsNumberList: salesDepositDetailList,
    memberNo: memberNo({ mobile, no }),
    memberName: msName,
    salesNo,
    remark: remarks,
    printRemarks: remarks,
    depositInfo: printPickDate ? `寄存商品请在${printPickDate}前提走` : '',
  };
  printerPos(data, 'deposit');
}

const pickSlip = (data: PrintData): void =>
  printerPos({ title: '寄存取货小票', depositInfo: ' ', ...data }, 'depositPick');

type PickedNow = DepositOrderLine & { pickInNumber: number };

/** What was just fetched of an order, or once more what was fetched last. Its guide is the one who is chosen now. */
export function printOrderPick(
  order: DepositOrder,
  lines: PickedNow[],
  { date, guideNo = '', isReprint }: { date?: string; guideNo?: string; isReprint: boolean },
): void {
  const taken = lines.filter(({ pickInNumber }) => pickInNumber > 0);
  if (taken.length === 0) {
    tell('该寄存单还未取货，不支持打印小票');
    return;
  }
  const { salesNo, msName, msMobile: mobile, memberNo: no, remarks } = order;
  pickSlip({
    date,
    type: isReprint ? 'reprint' : '',
    goodsNumberList: taken,
    memberNo: memberNo({ mobile, no }),
    memberName: msName,
    salesNo,
    user: guideNo,
    remark: remarks,
    isReprint,
  });
}

export function reprintOrderPick(order: DepositOrder, lines: DepositOrderLine[], guideNo?: string): void {
  const answer = answerTo([DEPOSITS, 'queryLastPickSalesDetailBySalesNo', order.salesNo]);
  if (answer.end !== 'done') {
    tell(refusalIn(answer));
    return;
  }
  const picks = (answer.data?.goodsSalesPick ?? []).filter(({ salesDetailId }) =>
    lines.some(({ id }) => id === salesDetailId),
  );
  const last = lines.map((line) => ({
    ...line,
    pickInNumber: picks.findLast(({ salesDetailId }) => salesDetailId === line.id)?.pickNumber ?? 0,
  }));
  printOrderPick(order, last, { date: picks.at(-1)?.createDate, guideNo, isReprint: true });
}

/** What left the shop together, as the store has it. */
export function printPickRecord(takeOutId: string, pickDate: string, isReprint: boolean): void {
  if (!takeOutId) {
    tell('请选择要打印的单据');
    return;
  }
  const answer = answerTo([DEPOSITS, 'findDepositPickLogPrintDetail', takeOutId, pickDate]);
  if (answer.end !== 'done') {
    tell(refusalIn(answer));
    return;
  }
  const { billGoodsList = [], billData = [] } = answer.data ?? {};
  const [bill] = billData;
  if (!bill) return;
  const goodsNumberList = billGoodsList.map(
    (line): DepositLine => ({
      ...line,
      // Whatever it cost, it was fetched.
      dealPrice: 1,
      pickInNumber: line.pickNumber,
      pickNumber: line.salesNumber - line.banlanceNumber,
    }),
  );
  pickSlip({
    date: bill.pickDate,
    type: 'reprint',
    goodsNumberList,
    memberNo: memberNo({ mobile: bill.mobile, no: bill.memberNo }),
    memberName: bill.memberName,
    salesNo: bill.takeOutId,
    user: bill.guideNo,
    remark: bill.remarks,
    isReprint,
  });
}
