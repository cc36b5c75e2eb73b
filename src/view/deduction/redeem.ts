/** A voucher is redeemed: checked, asked about, proved where the shop wants that, and sent once. */
import { toJson } from '@/backend/contract';
import type { DeductionGoodsLine, MadeDeduction } from '@/backend/contract/deduction-ticket-service';
import type { Member } from '@/backend/contract/member';
import { ownShopId } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { daysAgo } from '@/core/dates';
import { setting } from '@/core/settings';
import { initMemberCheckModal } from '@/global/member-proof/ask-proof';
import { proofWays } from '@/global/member-proof/proof-uses';
import type { SentOnce } from '@/services/sent-once-old';
import { codesFit } from '@/view/codes/check-codes';
import type { CodePlace } from '@/view/codes/code-faults';
import { codesToCheck } from '@/view/codes/moving-codes';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { ask, givenUp, type RunState, sendDocumentOld, settleRun } from '@/view/pay/settle-run';
import { wholeDays } from '@/view/records/record-list';
import { VOUCHERS, type VoucherOwner } from './voucher-owner';
import { codedGoods, linesToSend, useRefusal, type VoucherUse, voucherCodes } from './voucher-use';

/** Who is credited; nobody has an empty id. */
export interface CreditedGuide {
  id: string;
  no: string;
  /** As his field shows him. */
  text: string;
}

export interface SentVoucher {
  lines: DeductionGoodsLine[];
  member: Member | null;
  memberId: string;
  guide: CreditedGuide;
}

const isMine = (memberId: string, instanceNo: string): boolean | null => {
  const answer = answerTo([VOUCHERS, 'queryDeductionTickets', memberId]);
  if (answer.end !== 'done' || !answer.data) return null;
  const { goodsTicketClassifyList: usable = [], goodsTicketClassifyNotUseList: others = [] } = answer.data;
  return [...usable, ...others].some(({ ticketInstanceNo }) => ticketInstanceNo === instanceNo);
};

/** After no answer its member tells: he has the voucher, or he has the goods. */
const onceByVoucher = (instanceNo: string): SentOnce<SentVoucher, MadeDeduction> => ({
  key: `voucher ${instanceNo}`,
  send: ({ lines, guide, memberId }) =>
    answerTo([VOUCHERS, 'deductionGoodsSubmit', toJson(lines), guide.id, memberId]),
  look({ memberId }) {
    const hasVoucher = isMine(memberId, instanceNo);
    return hasVoucher === null ? null : !hasVoucher;
  },
});

/** Of what the till has found by itself the list tells the number. */
export function foundAs({ member }: SentVoucher): MadeDeduction | null {
  const today = wholeDays({ text: '', begin: daysAgo(0), end: daysAgo(0) });
  const mobile = member?.mobile ?? '';
  const answer = answerTo([VOUCHERS, 'searchDeductionOrder', ownShopId(), mobile, '', ...today]);
  const orders = (answer.end === 'done' && answer.data) || [];
  const [last] = orders.toSorted((one, other) => other.createDate.localeCompare(one.createDate));
  return mobile && last ? { salesNo: last.id, salesDate: last.createDate } : null;
}

/** He proves himself where the shop wants that. Whom nobody knows can't. */
async function proves(member: Member | null): Promise<Refusal | null> {
  if (member) return (await initMemberCheckModal('deductionTicket', member)) === 'none' ? givenUp : null;
  const isWanted = proofWays('deductionTicket', { id: '' }).length > 0;
  return isWanted ? inBox('没有会员信息，不能验证，请先查询会员', 'warning') : null;
}

interface Redemption {
  owner: VoucherOwner;
  use: VoucherUse | null;
  /** Null: he is still to be named, and the cashier knows. */
  guide(): CreditedGuide | null;
  mend(goodsId: string, at?: CodePlace): void;
  ended(sent: SentVoucher, made: MadeDeduction | null): void;
}

export function redeem(state: RunState, { owner, use, guide, mend, ended }: Redemption): Promise<boolean> {
  let credited: CreditedGuide | null;
  const codesAreGood = (taken: VoucherUse) => {
    if (!setting('isSecurityCodeFlag')) return true;
    const goods = codesToCheck(codedGoods(taken), taken.codes);
    const askStore = () =>
      answerTo([
        ...(['com.qom.pos.goods.GoodsSalesDetailExtendUtils', 'checkSalesValidBottomCode'] as const),
        ...([toJson({ goodsSalesDetailSecurityList: taken.codes }), toJson(linesToSend(taken)), ''] as const),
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
  return settleRun(state, {
    waits: '兑换中，请稍后...',
    confirm: () => true,
    checks: [
      () => {
        const refusal = useRefusal(use, [...owner.usable, ...owner.notUsable]);
        return refusal === null ? null : inBox(refusal, 'warning');
      },
      () => {
        credited = guide();
        return credited ? null : givenUp;
      },
      async () => ((await codesAreGood(use!)) ? null : givenUp),
      () =>
        ask({
          title: '抵扣券提交',
          text: '请确认需要进行抵扣!',
          kind: 'info',
          confirm: '确认',
          cancel: '取消',
        }),
      () => proves(owner.member),
    ],
    send: async () => {
      const { member, memberId } = owner;
      const sent = { lines: linesToSend(use!), member, memberId, guide: credited! };
      return sendDocumentOld(onceByVoucher(use!.voucher.ticketInstanceNo), sent, ended);
    },
  });
}
