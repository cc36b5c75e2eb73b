/**
 * The change of a member's book that some till has begun over the provider, put together from what the store has of it.
 * Records in, records out.
 */
import { toJson } from '@/backend/contract';
import type { MemberOnlinePayEntry } from '@/backend/contract/account-changes';
import type { Member } from '@/backend/contract/member';
import type { ChildPayEntry } from '@/backend/contract/pay-parts';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { momentOf } from '@/core/dates';
import type { PrintedWays } from '@/printing/content/print-data';
import { inYuan, moneyText } from '@/services/money';
import { newRequestId } from '@/services/request-id';
import { onlineLine } from '@/view/pay/later/unfinished-payment';
import { newOnlineStage } from '@/view/pay/online/online-payment';
import { plainPayment } from '@/view/pay/ready-payment';
import type { SentDocument } from '@/view/pay/sent-document';
import type { BookChange, OpenedChange } from './book-change';
import { servedBy } from './book-slip';

/**
 * The provider entry gives the numbers and amounts, the lines give the ways. `lines` may be empty,
 * and both functions below then fall back on the entry or on an empty record.
 */
interface StoredChange {
  entry: MemberOnlinePayEntry;
  /** How it was to be paid. */
  lines: UnfinishedPayLine[];
  member: Member | null;
}

/**
 * Builds a document that counts as stored already, with a new requestId but the sales number, line
 * and provider id of the entry, so that the payment can be taken up where it was left. The change
 * itself comes from rebuiltChange as the payment's header.
 */
export function rebuilt(detail: StoredChange, paysBack: boolean): SentDocument {
  const { lines, member, entry } = detail;
  const { id: onlinePayId, salesNo, payId, createDate } = entry;
  // Where onlineLine finds nothing the first line stands in. Without lines this stays undefined,
  // and way and money come from the entry.
  const line = onlineLine(lines) ?? lines[0];
  const way = line?.payWay ?? entry.payWay;
  // A refund is posted with amounts below 0, while phoneMoney and the payment take the bare size:
  // -50000 becomes 50000.
  const money = Math.abs(line?.payMoney ?? entry.balance);
  const salesDate = momentOf(createDate);
  // Ties the id of each line to its way; without lines the entry's payId takes the place of a line
  // id.
  const paySeqWay = line ? Object.fromEntries(lines.map(({ id, payWay }) => [id, payWay])) : { [payId]: way };
  const saved: OpenedChange = {
    salesNo,
    salesDate,
    paySeqWay,
    payLine: payId,
    onlinePayId,
    phoneMoney: money,
  };
  return {
    requestId: newRequestId(),
    saved,
    isStored: true,
    refused: false,
    payment: {
      ...plainPayment({ paytype: way }, money, { member, header: rebuiltChange(detail, paysBack) }),
      date: salesDate,
    },
    ...(paysBack && { paysBack }),
    // Nobody here knows what became of the money.
    online: { ...newOnlineStage(1), uncertain: true, payWay: way, payId },
  };
}

/**
 * Makes the same kind of record as a change begun at this till. The balances before and after are
 * not worked out here: `posted` has 0 for both and the voucher leaves its balance blank.
 */
function rebuiltChange({ lines, member, entry }: StoredChange, paysBack: boolean): BookChange {
  const { balance: own, giftBalance: gift } = entry;
  const { memberId, remarks, guideId, guideNo, guideName, acctBookId, acctDefId, giftTicketId } = entry;
  // These defaults step in for undefined, not for null. The two amounts go into the notice alone;
  // what is posted and printed is taken from own and gift.
  const { rfCardNo = null, rfCardSeq = null, rechargeAmount = own, giftAmount = gift } = entry;
  const coupons = lines
    .filter(({ payWay }) => payWay === COUPONS)
    .map(({ info4, payMoney }): ChildPayEntry => ({ key: info4, name: '', useMoney: payMoney }));
  // A single coupon line counts as a combination too, because its coupons must travel as a list
  // and a plain way name has no room for them.
  const combinationPay = lines.length > 1 || coupons.length > 0;
  // One ordinary line gives its bare way, such as 'cash', which is posted as it is; a record of
  // several ways is posted as JSON. No lines give an empty record.
  const paytype = combinationPay ? waysOf(lines, coupons) : (lines[0]?.payWay ?? {});
  const guide = guideId ? { no: guideNo ?? '', name: guideName ?? '' } : null;
  const money = { voucherPrice: moneyText(own), receivedPrice: own, balance: '' };
  // The book's name heads the top-up voucher only if the entry points to a book by one of its two
  // ids; otherwise the general wording is printed.
  const ownName = acctBookId || acctDefId ? entry.acctBookName : '';
  return {
    kind: paysBack ? 'bookRefund' : 'topUp',
    book: entry.acctBookName || '会员卡',
    member,
    posted: {
      memberId,
      memberNo: member?.no ?? '',
      operType: paysBack ? 'A' : '7',
      beforeBalance: 0,
      afterBalance: 0,
      rechargeAmount: own,
      giftAmount: gift,
      payType: typeof paytype === 'string' ? paytype : toJson(paytype),
      paySeq: entry.salesNo,
      onlinePayId: entry.id,
      guideId,
      remarks,
      acctBookId,
      id: acctDefId,
      giftTicketId,
      combinationPay,
      ticketInfoList: toJson(coupons),
      ...(paysBack
        ? { refundLogId: entry.oriLogId ?? '', refundType: entry.payWay, rechargeAmountMod: own }
        : { rfCardNo, rfCardSeq }),
    },
    voucher: {
      ...servedBy(member, guide, remarks ?? ''),
      ...money,
      paytype: paytype as PrintedWays,
      ...(paysBack
        ? {
            title: '会员退款凭证',
            operType: '退款',
            serverName: `${entry.acctBookName || '会员'}退款`,
          }
        : { title: '会员充值凭证', operType: '充值', serverName: ownName || '会员充值' }),
    },
    notice: paysBack
      ? undefined
      : {
          code: 'msChangeBalance',
          parameters: {
            acctName: '会员卡',
            memberBalance: '0',
            pointTransactionAmount: String(inYuan(own)),
            transactionType: '充值',
            transactionNo: '',
            orderMoney: String(inYuan(rechargeAmount)),
            discountMoney: String(inYuan(giftAmount)),
            sendTicketNumber: '0张',
          },
        },
    trade: {
      payLineId: '',
      requestNo: '',
      salesId: '',
      tradeNo: entry.oriTrxid ?? '',
      channelNo: '',
      date: momentOf(entry.createDate),
      isPartOfPayment: false,
      most: Math.abs(own),
    },
  };
}

/**
 * It may stand below rebuiltChange because that reads it when called, after the module has loaded.
 * A call during loading would throw.
 */
const COUPONS = 'in_ticket_pay';

/** Ways that the shop doesn't know any more take no part. */
function waysOf(
  lines: UnfinishedPayLine[],
  coupons: ChildPayEntry[],
): Record<string, string | ChildPayEntry[]> {
  // The record can therefore hold fewer ways than there are lines, or none, while combinationPay
  // still counts all the lines.
  const known = lines.filter(({ payWay }) => app.shopPayWays.some(({ type }) => type === payWay));
  // Several coupon lines fold into one key that holds the whole list, so two coupons of 20 and 30
  // both stay in it. Other ways carry their amount as text.
  return Object.fromEntries(
    known.map(({ payWay, payMoney }) => [payWay, payWay === COUPONS ? coupons : String(payMoney)]),
  );
}
