/** What is printed of a hand-over, from the slip that was sent or that the store holds. */
import { SHIFTS } from '@/backend/contract/classes';
import { answerTo } from '@/core/calls/backend';
import { dateTimeNow } from '@/core/dates';
import type { PrintData } from '@/printing/content/print-data';
import { printerPos } from '@/printing/print-entry';
import { moneyText } from '@/services/money';
import type { SentSlip } from './send-slip';
import { slipTotal } from './slip-totals';
import { allPaytype, takingsShop } from './takings-shop';

/**
 * Just the parts of a sent slip that reach the paper, so a caller needs neither pictures nor the
 * flags of a SentSlip.
 */
type Printed = Pick<SentSlip, 'slip' | 'rows' | 'salesTotal'>;

/** A submission bears the time of printing, everything later the end of the shift. */
export function printDemand(
  title: string,
  { slip, rows, salesTotal }: Printed,
  kind: 'submit' | 'update',
): void {
  const shop = takingsShop();
  // The total is reckoned again from the rows by slipTotal, while salesTotal is printed as it was
  // handed in. With "submit" the date key is left out altogether rather than set to undefined.
  printerPos(
    {
      title,
      ...(kind === 'update' ? { date: slip.endTime } : {}),
      user: slip.cashier,
      demandId: slip.id,
      machineCode: slip.machineId,
      demandTotal: moneyText(slipTotal(rows, shop)),
      salesTotal: moneyText(salesTotal),
      demandStartTime: slip.beginTime,
      demandList: rows,
      shopPayWays: allPaytype(shop),
      ...salesAndReturns(slip.id),
      printTime: dateTimeNow(),
    },
    'demand',
  );
}

/**
 * Asks the store at each printing. Any end but "done" gives zero counts and sums, so a missing
 * answer doesn't keep the slip from being printed.
 */
function salesAndReturns(id: string): Pick<PrintData, 'paymentsNum' | 'refundsNum'> {
  const answer = answerTo([SHIFTS, 'collectCycleChargesRefundsNum', id]);
  const counts = answer.end === 'done' ? answer.data : null;
  // The defaults stand in for undefined, which is what the optional chaining yields without
  // counts.
  const line = (count = 0, sum = 0) => `${count}单 ${moneyText(sum)}元`;
  return {
    paymentsNum: line(counts?.paymentsCount, counts?.paymentsSum),
    refundsNum: line(counts?.refundsCount, counts?.refundsSum),
  };
}
