/** A voucher is redeemed: checked, asked about, proved where the shop wants that, and sent once. */

import { toJson } from '@/backend/contract';
import { CODES, VOUCHERS } from '@/backend/contract/classes';
import type { DeductionGoodsLine, MadeDeduction } from '@/backend/contract/deduction-ticket-service';
import type { Member } from '@/backend/contract/member';
import { ownShopId } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { today } from '@/core/dates';
import { setting } from '@/core/settings';
import { addSalesGrantPermissionsRecord } from '@/global/grant-records';
import { initMemberCheckModal } from '@/global/member-proof/ask-proof';
import { proofWays } from '@/global/member-proof/proof-uses';
import { fileProof } from '@/global/member-proof/proofs';
import { isSameMove, type MovedGoods, movedText, moveKey, movesToRead } from '@/services/goods/moved-goods';
import type { SentOnce } from '@/services/sent-once';
import { codesFit } from '@/view/codes/check-codes';
import type { CodePlace } from '@/view/codes/code-faults';
import { codesToCheck } from '@/view/codes/moving-codes';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { ask, givenUp, type RunState } from '@/view/pay/settle-run';
import { settleOnce } from '@/view/submissions/settle-once';
import { printRedeemed } from './deduction-slip';
import type { VoucherOwner } from './voucher-owner';
import { codedGoods, linesToSend, useRefusal, type VoucherUse, voucherCodes } from './voucher-use';

/** The guide who is credited. An empty id: there is none. */
export interface CreditedGuide {
  id: string;
  no: string;
  /** The guide as his field shows him. */
  text: string;
}

export interface SentDeduction {
  lines: DeductionGoodsLine[];
  member: Member | null;
  memberId: string;
  guide: CreditedGuide;
  isPrinted: boolean;
}

/** Whether the member still has the voucher; null: the store doesn't tell. */
function hasVoucher({ lines: [line], memberId }: SentDeduction): boolean | null {
  const answer = answerTo([VOUCHERS, 'queryDeductionTickets', memberId]);
  if (answer.end !== 'done' || !answer.data) return null;
  const { goodsTicketClassifyList: usable, goodsTicketClassifyNotUseList: others } = answer.data;
  return [...usable, ...others].some(({ ticketInstanceNo }) => ticketInstanceNo === line?.ticketInstanceNo);
}

/** What the member has had for vouchers since then, each order with its goods. */
function redeemedBy({ member, memberId }: SentDeduction, since: string) {
  const answer = answerTo([
    VOUCHERS,
    'searchDeductionOrder',
    ownShopId(),
    member?.mobile || null,
    null,
    since,
    `${today()} 23:59:59`,
  ]);
  if (answer.end !== 'done') return null;
  return (answer.data ?? [])
    .filter((order) => order.memberId === memberId && order.createDate >= since)
    .map((order) => {
      const details = answerTo([VOUCHERS, 'searchDeductionOrderDetail', order.id]);
      const lines = (details.end === 'done' && details.data) || [];
      const goods = lines.map((line) => ({ ...line, goodsId: line.barCode, units: line.salesNumber }));
      return { order, goods };
    });
}

const goodsOf = ({ lines }: SentDeduction): MovedGoods[] =>
  lines.map(({ barCode, name, number }) => ({ goodsId: barCode, goodsName: name, units: number }));

/** A voucher that is still there wasn't redeemed; an order with its goods proves that it was. */
export const redeemedOnce: SentOnce<SentDeduction, MadeDeduction> = {
  kind: 'deductionTicket',
  screen: '/deduction/ticket',
  // Not by the single voucher: of several of a kind the store names the next one as soon as the first is used.
  keyOf: ({ lines: [line], memberId }) => `${memberId} ${line?.ticketNo ?? ''}`,
  nameOf: (sent) => {
    const { lines, member, memberId } = sent;
    return `${lines[0]?.ticketName} ${movedText(goodsOf(sent))} ${member?.name ?? memberId}`;
  },
  thingOf: (sent) => moveKey(goodsOf(sent)),
  send({ lines, guide, memberId }, named) {
    const answer = answerTo([VOUCHERS, 'deductionGoodsSubmit', asItCame(lines), guide.id, memberId], named);
    return answer.end === 'refused' ? { ...answer, info: answer.info || '抵扣失败！' } : answer;
  },
  isWhole: (made) => Boolean(made?.salesNo),
  recordIn: ({ salesNo }) => salesNo,
  look(sent, { since, others }) {
    const isUnused = hasVoucher(sent);
    const orders = redeemedBy(sent, since);
    if (isUnused === null || !orders) return null;
    const made = orders.map(({ order, goods }) => ({ no: order.id, date: order.createDate, goods }));
    const list = movesToRead('抵扣单', made, others);
    if (isUnused) return { has: false, list };
    const own = orders.find(
      ({ order, goods }) => !others.includes(order.id) && isSameMove(goods, goodsOf(sent)),
    );
    if (!own) return { has: null, list };
    const { id: salesNo, createDate: salesDate } = own.order;
    return { has: true, record: salesNo, told: { salesNo, salesDate } };
  },
  /** The rights and the proof with which it was redeemed are filed with it. */
  finish(sent, made) {
    if (!made?.salesNo) return;
    const { salesNo, salesDate } = made;
    const { member, isPrinted } = sent;
    if (isPrinted) printRedeemed(sent, made);
    // The slip comes first: the page stands still until the store has answered.
    setTimeout(() => {
      addSalesGrantPermissionsRecord('deductionTicket', salesNo);
      if (member && proofWays('deductionTicket', member).length > 0)
        fileProof(member, { businessType: 'deductionTicket', businessNo: salesNo, businessDate: salesDate });
    });
  },
};

/** The member proves himself where the shop wants that. While no member is found, nobody can. */
async function proves(member: Member | null): Promise<Refusal | null> {
  if (member) return (await initMemberCheckModal('deductionTicket', member)) === 'none' ? givenUp : null;
  const isWanted = proofWays('deductionTicket', { id: '' }).length > 0;
  return isWanted ? inBox('没有会员信息，不能验证，请先查询会员', 'warning') : null;
}

interface Redemption {
  member: Member | null;
  owner: VoucherOwner;
  use: VoucherUse | null;
  /** Null: the guide is still to be named, and the cashier was told. */
  guide(): CreditedGuide | null | Promise<CreditedGuide | null>;
  mend(goodsId: string, at?: CodePlace): void;
  isPrinted(): boolean;
  /** Without a number the customer has no slip yet. */
  ended(sent: SentDeduction, salesNo: string | undefined): void;
}

export function redeem(
  state: RunState,
  { member, owner, use, guide, mend, isPrinted, ended }: Redemption,
): Promise<boolean> {
  let credited: CreditedGuide | null;
  const codesAreGood = (taken: VoucherUse) => {
    if (!setting('isSecurityCodeFlag')) return true;
    const goods = codesToCheck(codedGoods(taken), taken.codes);
    const withRows = Object.entries(taken.codes).filter(([, rows]) => rows.length > 0);
    const askStore = () =>
      answerTo([
        CODES,
        'checkSalesValidBottomCode',
        toJson({ goodsSalesDetailSecurityList: Object.fromEntries(withRows) }),
        toJson(linesToSend(taken)),
        '',
      ]);
    const check = {
      goods,
      rules: voucherCodes,
      askStore: taken.isDoubtSettled ? null : askStore,
      doubted: '是否继续',
    };
    return codesFit(check, mend, () => {
      taken.isDoubtSettled = true;
    });
  };
  const { memberId } = owner;
  return settleOnce(state, redeemedOnce, {
    waits: '兑换中，请稍后...',
    checks: [
      () => {
        const refusal = useRefusal(use, [...owner.usable, ...owner.notUsable]);
        return refusal === null ? null : inBox(refusal, 'warning');
      },
      async () => {
        credited = await guide();
        return credited ? null : givenUp;
      },
      async () => ((await codesAreGood(use!)) ? null : givenUp),
      () =>
        ask({
          title: '抵扣券提交',
          text: '请确认需要进行抵扣!',
          facts: [
            ['会员', [member?.name || memberId, member?.mobile].filter(Boolean).join(' ')],
            ...linesToSend(use!).map(({ name, number }): [string, string] => [name, `${number} 件`]),
          ],
          kind: 'info',
          confirm: '确认',
          cancel: '取消',
        }),
      () => proves(member),
    ],
    sent: () =>
      use && { lines: linesToSend(use), member, memberId, guide: credited!, isPrinted: isPrinted() },
    ended: (stored, made) => ended(stored, made?.salesNo),
  });
}
