/** What prints after a paid sale, in this order. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { slipTime } from '@/core/dates';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import { lineBreak } from '@/printing/content/slip-text';
import { preSaleModel, preSaleModels } from '@/services/goods/pre-sale-models';
import { deliveryNote } from '@/view/delivery/delivery-note';
import { ofBothHalves } from '@/view/exchange/both-halves';
import { unitsBack } from '@/view/refund/refund-slip';
import { depositNote } from '@/view/slips/deposit-note';
import { couponSlips, deliverySlips, driverCopies, pickUpSlips } from '@/view/slips/further-slips';
import type { UnitsLeft } from '@/view/slips/picked-and-deposited';
import {
  exchangeReceipt,
  type PaidDocument,
  preSaleReceipt,
  receipt,
  releasedOrderReceipt,
  serviceReceipt,
} from '@/view/slips/receipt';
import { buyer, copiesOf, type Slip } from '@/view/slips/slip';
import { isAnyDeposit, isPartDeposit, type Sale, type SaleGuide, saleGuide } from '../sale-state';
import type { SaleStage } from './sale-stage';

interface SaleSlips {
  /** Kept for a reprint, also when the customer wanted none. */
  receipt: Slip;
  toPrint: Slip[];
}

export function saleSlips(stage: SaleStage): SaleSlips {
  const { isEnterPrinter, printNum } = stage.document.payment.entered;
  const receipt = saleReceipt(stage);
  return { receipt, toPrint: copiesOf(receipt, isEnterPrinter ? printNum : 0) };
}

/** The template of the kind of sale, and what only this kind prints. */
function saleReceipt({ document, sale, request: { type } }: SaleStage): Slip {
  const { returned, preSalesOrder, handOver } = sale;
  const handedBack = returned?.exchange?.handedBack;
  const paid: PaidDocument = {
    ...document,
    payment: handedBack ? ofBothHalves(document.payment) : document.payment,
    lines: withGuide(document.payment.lines, sale),
    guide: guideText(sale.guide),
    returned: handedBack ? unitsBack(handedBack.refund) : [],
    goodsCards: sale.storedValue,
  };
  if (type === 'card')
    return receipt(paid, 'card', { cardList: sale.cardGoodsList as unknown as PrintData['cardList'] });
  if (type === 'service')
    return serviceReceipt(paid, sale.salesServiceList as unknown as PrintData['serviceList']);
  const model = preSaleModel(sale.mode);
  if (model) return preSaleReceipt(paid, model);
  const stays = (slip: Slip) =>
    isAnyDeposit(sale) && type !== 'phone' ? withDeposit(slip, sale, document.saved!.salesDate) : slip;
  if (handedBack) {
    const { sale: earlier, guide } = handedBack.refund;
    const from = { salesNo: earlier?.salesNo ?? '', guide: guide ? guideText(saleGuide(guide)) : '' };
    return stays(exchangeReceipt(paid, from));
  }
  if (preSalesOrder) return stays(releasedOrderReceipt(paid, preSalesOrder, unitsLeft(sale)));
  if (handOver.delivery) {
    const salesRemarks = document.payment.entered.remarks;
    return receipt(paid, 'sales', { ...deliveryNote(handOver.delivery), salesRemarks });
  }
  return stays(receipt(paid, 'sales'));
}

/** The customer reads what stays in the shop, and until when he has to fetch it. */
function withDeposit({ tplType, data }: Slip, sale: Sale, soldAt: string): Slip {
  const { title, printName } = data;
  const heading = printName ? { printName: `${printName}(寄存)` } : { title: `${title}(寄存)` };
  const notes = [leftInShop(sale), depositNote(soldAt)];
  return { tplType, data: { ...data, ...heading, depositInfo: notes.filter(Boolean).join(lineBreak) } };
}

const unitsLeft = ({ handOver, salesGoodsList }: Sale): UnitsLeft[] =>
  handOver.isDeposit
    ? salesGoodsList.map(({ goodsId }) => ({ goodsId, depositNumber: Number.POSITIVE_INFINITY }))
    : handOver.depositList;

/** Where only some goods stay, the customer reads which. */
function leftInShop(sale: Sale): string {
  if (!isPartDeposit(sale)) return '';
  const goods = sale.handOver.depositList.map(
    ({ goodsName, depositNumber }) => `${goodsName}×${depositNumber}`,
  );
  return `寄存商品：${goods.join('，')}`;
}

const guideText = ({ inputStaff, staffNo }: SaleGuide) =>
  setting('isPrinterGuideName') ? inputStaff : staffNo;

/** The guide of the whole sale stands on each line, unless the lines have their own. */
function withGuide(
  lines: SalesGoodsLine[],
  { guide: { salesmanId, staffNo, staffName } }: Sale,
): SalesGoodsLine[] {
  if (!salesmanId || setting('shopContainer')) return lines;
  const guide = { guideId: salesmanId, guideNo: staffNo, guideName: staffName };
  return lines.map((line) => ({ ...line, ...guide }));
}

/** What follows the receipt; the store fills most of it. */
export function furtherSlips({ document: { payment, saved }, sale: { handOver } }: SaleStage): Slip[] {
  const { salesNo, prePickId = '' } = saved!;
  const sold = { salesNo, date: slipTime(payment.date), member: payment.member };
  const { isEnterPickPrinter, printPickNum } = payment.entered;
  return [
    ...(handOver.delivery ? deliverySlips(sold, driverCopies(payment.entered)) : []),
    ...(handOver.isSalesPick && isEnterPickPrinter
      ? pickUpSlips(sold, prePickId, preSaleModels.pre_activity, printPickNum)
      : []),
    ...couponSlips(saved!, buyer(payment.member).memberNo),
  ];
}
