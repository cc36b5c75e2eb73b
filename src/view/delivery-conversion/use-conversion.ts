/** The one conversion at hand: begun with ticked sales, changed in its dialog, and ended by its bill. */
import { reactive, ref, shallowRef } from 'vue';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { agreesTo, warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { isHandOverDue } from '@/core/start/shift-check';
import { runWithRight } from '@/global/authorisation';
import { delSalesGrantPermissionsRecord } from '@/global/grant-records';
import { type Delivery, freightOf } from '@/view/delivery/delivery';
import { quotedNow, withFreight } from '@/view/delivery/freight-quote';
import { tellRefusal } from '@/view/delivery/tell-refusal';
import { isLocked } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { leadsTo } from '@/view/records/leads-to';
import { type Conversion, missingInConversion, newConversion } from './conversion';
import type { ConversionSlips } from './conversion-slips';
import { leaveFreight, unansweredAmongSales } from './converted-once';
import type { SalesSearch } from './deliverable-sales';
import {
  conversionRefusal,
  convertedBefore,
  convertFree,
  couponRefusal,
  payFreight,
} from './submit-conversion';

const newSlips = (): ConversionSlips => ({
  isEnterPrinter: true,
  printNum: setting('posPrintNum'),
  isEnterSendPrinter: true,
  printSendNum: setting('posPrintNum'),
});

/** `ended`: the list has changed. */
export function useConversion(ended: () => void) {
  const conversion = shallowRef<Conversion | null>(null);
  /** Its dialog is open. */
  const isEdited = ref(false);
  /** The same switches before, in and after the payment. */
  const slips = reactive(newSlips());
  let isSubmitting = false;

  function take(delivery: Delivery): void {
    if (conversion.value) conversion.value = { ...conversion.value, delivery };
  }

  function begin(sales: GoodsSales[], search: SalesSearch): void {
    const begun = newConversion(sales, search);
    if ('text' in begun) {
      tellRefusal(begun.text, begun.title);
      return;
    }
    // A bill that still waits for its money is somebody else's.
    if (conversion.value?.bill.sent) leave();
    const quoted = withFreight(begun.delivery, begun.screen);
    // A freight that can't be quoted yet is quoted when the conversion is submitted.
    if (typeof quoted === 'string') tellRefusal(quoted, '操作提示');
    conversion.value = typeof quoted === 'string' ? begun : { ...begun, delivery: quoted };
    Object.assign(slips, newSlips());
    isEdited.value = true;
  }

  function end(): void {
    conversion.value = null;
    isEdited.value = false;
    ended();
  }

  /** A refusal opens the dialog, also where the conversion was submitted from the list. */
  function refuse(text: string, title?: string): void {
    isEdited.value = conversion.value !== null;
    tellRefusal(text, title);
  }

  async function submit(): Promise<void> {
    if (isSubmitting) return;
    isSubmitting = true;
    await send().finally(() => {
      isSubmitting = false;
    });
  }

  async function send(): Promise<void> {
    if (conversion.value?.bill.sent) {
      pay();
      return;
    }
    const before = conversion.value && (await convertedBefore(conversion.value, slips));
    if (before !== null) {
      if (before) end();
      return;
    }
    const missing = missingInConversion(conversion.value);
    if (missing || !conversion.value) {
      refuse(missing?.text ?? '', missing?.title);
      return;
    }
    const quoted = quotedNow(conversion.value.delivery, conversion.value.screen);
    if (typeof quoted === 'string') {
      refuse(quoted, '操作提示');
      return;
    }
    const { delivery, told } = quoted;
    take(delivery);
    const refusal = told ?? conversionRefusal(conversion.value);
    if (refusal !== null) {
      refuse(refusal, '操作提示');
      return;
    }
    const { freight, freightDiscount } = freightOf(delivery);
    if (freight > freightDiscount) runWithRight('settlementSales', pay);
    else await convert(conversion.value);
  }

  async function convert(free: Conversion): Promise<void> {
    const text = '是否确定转为送货上门单据？';
    if (!(await agreesTo({ title: '操作提示', text, kind: 'warning', cancel: '取消' }))) return;
    if (await convertFree(free, slips)) end();
  }

  /** Where nothing can be entered any more, the press finishes what was sent. */
  function pay(): void {
    const paid = conversion.value;
    if (!paid) return;
    const refusal = paid.bill.sent ? null : paymentRefusal(paid);
    if (refusal !== null) {
      refuse(refusal);
      return;
    }
    const dialog = payFreight(paid, slips, end);
    if (!dialog) return;
    isEdited.value = false;
    if (isLocked(paid.bill)) settlePayment(dialog);
  }

  /** Other sales are ticked, or the screen is left. Whoever leaves an unpaid bill reads its number. */
  function leave(): void {
    const { bill } = conversion.value ?? {};
    delSalesGrantPermissionsRecord('freight');
    conversion.value = null;
    isEdited.value = false;
    if (!bill?.sent) return;
    leaveFreight(bill.sent, slips);
    const { saved } = bill.sent;
    warn(leftText(bill.sent), saved ? leadsTo('takeOut', saved.salesNo) : {});
  }

  /** The sales were looked for anew. A bill that has gone out isn't among them, and still waits for its money. */
  function listChanged(): void {
    if (!conversion.value?.bill.sent) leave();
  }

  return { conversion, isEdited, slips, take, begin, submit, listChanged, leave };
}

/** The sales that the store has as a delivery, or may have. */
export const goneOut = ({ bill, sales }: Conversion): GoodsSales[] =>
  bill.sent ? sales : unansweredAmongSales(sales);

const paymentRefusal = (conversion: Conversion): string | null =>
  isHandOverDue() ? app.initCycleInfo : couponRefusal(conversion);

type SentBill = NonNullable<Conversion['bill']['sent']>;

/** How far a bill is that has gone out. */
export function sentBillText({ saved, online }: SentBill): string {
  if (!saved) return '提取单可能已经保存，请勿重复收款';
  const bill = `提取单${saved.salesNo}已经保存`;
  if (online.confirmed) return `${bill}，运费已收但尚未入账`;
  return online.uncertain ? `${bill}，运费的付款结果还不清楚，请勿重复收款` : `${bill}，运费尚未支付`;
}

function leftText(sent: SentBill): string {
  const { saved, online } = sent;
  if (!saved) return '没有收到保存结果，这些销售单可能已经转为送货上门。请勿重复收取运费，先核对提取单。';
  if (online.confirmed) return `${sentBillText(sent)}，请在提取单中完成。`;
  return `${sentBillText(sent)}${online.uncertain ? '' : '，请在提取单中处理'}。`;
}
