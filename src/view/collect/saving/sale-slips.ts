/** What prints after a paid sale, in this order. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { slipTime } from '@/core/dates';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import { lineBreak } from '@/printing/content/slip-text';
import { preSaleModel, preSaleModels } from '@/services/goods/pre-sale-models';
import { deliveryNote } from '@/view/delivery/delivery-note';
import { ofBothHalves } from '@/view/exchange/both-halves';
import { linesBack } from '@/view/refund/refund-slip';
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
import { isAnyDeposit, isPartDeposit, isPreSale, type Sale, type SaleGuide, saleGuide } from '../sale-state';
import type { SaleStage } from './sale-stage';

interface SaleSlips {
  /** Kept for a reprint, also when the customer wanted none. */
  receipt: Slip;
  /**
   * Copies of the receipt alone; what furtherSlips returns has to be added by the caller.
   */
  toPrint: Slip[];
}

/**
 * Builds the receipt even when no copy is wanted, because the caller gets it for a reprint.
 * Switching the printer off counts as 0 copies, whatever printNum says.
 */
export function saleSlips(stage: SaleStage): SaleSlips {
  const { isEnterPrinter, printNum } = stage.document.payment.entered;
  const receipt = saleReceipt(stage);
  return { receipt, toPrint: copiesOf(receipt, isEnterPrinter ? printNum : 0) };
}

/** The template of the kind of sale, and what only this kind prints. */
function saleReceipt({ document, sale, request: { type } }: SaleStage): Slip {
  // Set only for an exchange whose return is worked out; it decides below whether the payment
  // covers both halves and whether returned lines are printed.
  const handedBack = sale.returned?.exchange?.handedBack;
  const paid: PaidDocument = {
    ...document,
    payment: handedBack ? ofBothHalves(document.payment) : document.payment,
    lines: withGuide(document.payment.lines, sale),
    guide: guideText(sale.guide),
    returned: handedBack ? linesBack(handedBack.refund) : [],
    goodsCards: sale.storedValue,
  };
  // Cards and services leave here, so neither the deposit note nor the delivery details below can
  // reach their receipts.
  if (type === 'card')
    return receipt(paid, 'card', { cardList: sale.cardGoodsList as unknown as PrintData['cardList'] });
  if (type === 'service')
    return serviceReceipt(paid, sale.salesServiceList as unknown as PrintData['serviceList']);
  const slip = goodsReceipt(paid, sale);
  // Pre-sales and phone sales get no deposit note, even if goods are marked as staying.
  const staysHere = isAnyDeposit(sale) && !isPreSale(sale) && type !== 'phone';
  // The sale must be saved by now: the deposit note is reckoned from the store's sales date.
  const { tplType, data } = staysHere ? withDeposit(slip, sale, document.saved!.salesDate) : slip;
  const { delivery } = sale.handOver;
  // The remarks go along as salesRemarks only with a delivery. Without one, nothing is spread into
  // the data.
  const sentHome = delivery && { ...deliveryNote(delivery), salesRemarks: document.payment.entered.remarks };
  return { tplType, data: { ...data, ...sentHome } };
}

/**
 * The first match wins: pre-sale, exchange, released order, then plain sale. A sale that is both
 * an exchange and a released order therefore prints as an exchange.
 */
function goodsReceipt(paid: PaidDocument, sale: Sale): Slip {
  const model = preSaleModel(sale.mode);
  if (model) return preSaleReceipt(paid, model);
  const handedBack = sale.returned?.exchange?.handedBack;
  if (handedBack) {
    const { sale: earlier, guide } = handedBack.refund;
    // The earlier sale and its guide may both be absent; the receipt then carries empty texts.
    const from = { salesNo: earlier?.salesNo ?? '', guide: guide ? guideText(saleGuide(guide)) : '' };
    return exchangeReceipt(paid, from);
  }
  const { preSalesOrder } = sale;
  return preSalesOrder ? releasedOrderReceipt(paid, preSalesOrder, unitsLeft(sale)) : receipt(paid, 'sales');
}

/** The customer reads what stays in the shop, and until when he has to fetch it. */
function withDeposit({ tplType, data }: Slip, sale: Sale, soldAt: string): Slip {
  const { title, printName } = data;
  // Marks the one heading that names the slip: '商品预售出单' becomes '商品预售出单(寄存)', and a slip without
  // printName gets the mark on its title.
  const heading = printName ? { printName: `${printName}(寄存)` } : { title: `${title}(寄存)` };
  // The first note is empty when the whole sale stays, and is filtered out so that no blank line
  // precedes the date.
  const notes = [leftInShop(sale), depositNote(soldAt)];
  return { tplType, data: { ...data, ...heading, depositInfo: notes.filter(Boolean).join(lineBreak) } };
}

/**
 * When the whole sale stays, an infinite number stands for "as many as the line has": a line of 3
 * ends up with 3 deposited.
 */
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
  // Without a guide for the sale, or with this setting on, the lines keep what they carry.
  // Otherwise the guide overwrites theirs, on copies, so the payment's own lines stay as they are.
  if (!salesmanId || setting('shopContainer')) return lines;
  const guide = { guideId: salesmanId, guideNo: staffNo, guideName: staffName };
  return lines.map((line) => ({ ...line, ...guide }));
}

/** What follows the receipt; the store fills most of it. */
export function furtherSlips({ document: { payment, saved }, sale: { handOver } }: SaleStage): Slip[] {
  // Needs a saved document, as saleReceipt does.
  const { salesNo, prePickId = '' } = saved!;
  const sold = { salesNo, date: slipTime(payment.date), member: payment.member };
  const { isEnterPickPrinter, printPickNum } = payment.entered;
  // The receipt's printer switch has no say here: pick-up slips have their own, and coupons follow
  // whether or not a receipt was printed.
  return [
    ...(handOver.delivery ? deliverySlips(sold, driverCopies(payment.entered)) : []),
    ...(handOver.isSalesPick && isEnterPickPrinter
      ? pickUpSlips(sold, prePickId, preSaleModels.pre_activity, printPickNum)
      : []),
    ...couponSlips(saved!, buyer(payment.member).memberNo),
  ];
}
