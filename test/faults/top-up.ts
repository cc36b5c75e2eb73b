/**
 * Money onto a member's account. For a phone, the store opens the change first, without a request id; it posts each
 * change once for its request id. A small document that shows how anything that belongs to an account is written.
 */
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { type Answer, answerTo } from '@/core/calls/backend';
import { agreesTo } from '@/core/screen/message-boxes';
import type { Money } from '@/services/money';
import { charge, owedWay, savedPayId } from '@/view/pay/online/charge';
import { book } from '@/view/pay/online/online-booking';
import { openPayDialog } from '@/view/pay/open-pay-dialog';
import type { PayScreen, PayStep } from '@/view/pay/pay-screen';
import { payWayText } from '@/view/pay/payment-figures';
import { post, save } from '@/view/pay/save-document';
import { holderOf } from '@/view/pay/sent-document';
import { eachWay, paymentCodeFits, receivedMoneyFits, severalWays } from '@/view/pay/settle-checks';
import type { OpenDocument } from '@/view/stored-sales/open-document';

interface TopUp {
  memberId: string;
  amount: Money;
}

export interface PostedTopUp {
  requestId: string;
  ways: string;
  amount: Money;
  tradeId: string;
}

const tell = <D>(method: string, record: object) =>
  answerTo(['Books', method, JSON.stringify(record)] as never) as Answer<D>;

/** The books tell nobody what they have. */
const told = { nameOf: () => '储值卡充值', isWhole: Boolean, lacksData: '没有查找到数据' };

const phone = { payId: savedPayId, purpose: '储值卡充值订单', kind: 'recharge' } as const;
const open = save((sent) => tell('openTopUp', { ways: payWayText(sent.payment) }));
const openForPhone: PayStep = { run: (sent) => (owedWay(sent) ? open.run(sent) : null) };

const screenOf = ({ memberId, amount }: TopUp): PayScreen => ({
  ways: { allowed: () => app.shopPayWays, noneAllowed: null, atOpening: 'cash' },
  settle: {
    confirm: () => agreesTo({ text: '是否确认充值', cancel: '取消' }),
    checks: [receivedMoneyFits, eachWay(paymentCodeFits), severalWays],
  },
  road: [
    openForPhone,
    charge(phone),
    book(({ saved, payment }) => ({
      paySeqWay: saved!.paySeqWay,
      ways: payWayText(payment),
      type: 'recharge',
      purpose: 'recharge',
      documentNo: '',
    })),
    post({
      ...told,
      send({ requestId, payment, online }) {
        const tradeId = online.confirmed?.trxid ?? '';
        return tell('postTopUp', { requestId, ways: payWayText(payment), amount, tradeId });
      },
    }),
  ],
  holder: holderOf({ kind: 'recharge', id: memberId }),
});

export const payTopUp = (topUp: TopUp, paid: () => void) =>
  openPayDialog(
    screenOf(topUp),
    {
      due: () => ({ exact: topUp.amount, freight: 0, freightDiscount: 0, credit: 0, gainsLoss: 0 }),
      member: () => null,
      lines: () => [],
      documentNo: () => '',
    },
    { paid },
  );

/** A top-up as another till has left it: a phone was to pay, and nobody knows here what was sent. */
export const leftTopUp = (memberId: string, { salesNo, payId }: Left, done: () => void): OpenDocument => ({
  kind: 'recharge',
  no: salesNo,
  memberId: '',
  holder: holderOf({ kind: 'recharge', id: memberId }),
  payLines: async () => [
    { id: payId, payWay: 'wxpay', payMoney: 123456, info2: '', createDate: '' } as UnfinishedPayLine,
  ],
  booking: () => ({ type: 'recharge', purpose: 'recharge', documentNo: '' }),
  post: post({
    ...told,
    send: ({ requestId, payment, online }) =>
      tell('postTopUp', {
        requestId,
        ways: payWayText(payment),
        amount: payment.total,
        tradeId: online.confirmed!.trxid,
      }),
  }),
  mayAsk: () => null,
  asksCashier: false,
  booksAtOnce: true,
  firstMustBeOver: true,
  payAnew: null,
  cancel: null,
  paid: () => {},
  changed: { ended: done, givenUp: done },
});

interface Left {
  salesNo: string;
  payId: string;
}

/** The members' books, which count each request once and have no other way to tell two posts apart. */
export function memberBooks() {
  const posted: PostedTopUp[] = [];
  let opened = 0;
  return {
    posted,
    openTopUp(text: string) {
      const salesNo = `CZ${++opened}`;
      return { salesNo, salesDate: '', paySeqWay: { [`${salesNo}-1`]: JSON.parse(text).ways } };
    },
    updateSalesPayParam: () => true,
    postTopUp(text: string) {
      const topUp: PostedTopUp = JSON.parse(text);
      if (!posted.some(({ requestId }) => requestId === topUp.requestId)) posted.push(topUp);
      return true;
    },
  };
}
