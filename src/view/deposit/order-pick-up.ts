/** Goods of one deposit are handed out. */

import dayjs from 'dayjs';
import { DEPOSITS, MEMBER_PROPERTIES } from '@/backend/contract/classes';
import type { DepositOrder } from '@/backend/contract/deposit';
import type { GuideRecord } from '@/backend/contract/login-control';
import { ownShopId } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { heard } from '@/core/calls/silent-store';
import { warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { codesToCheck, movingGoods } from '@/view/codes/moving-codes';
import { inBox } from '@/view/pay/pay-screen';
import { ask } from '@/view/pay/settle-run';
import type { SentByOrder } from './fetched-once';
import type { OrderPick } from './order-records';
import { hasGuide, type PickUp } from './pick-up';
import { sum, wholeFlag } from './quantities';
import { agreed, proves, type Step } from './run-steps';

/**
 * As with the other steps here, null lets the run go on and anything else is the reason to stop.
 */
const notFrozen =
  ({ memberStatus }: DepositOrder): Step =>
  () =>
    memberStatus === '0' ? inBox('该会员已经冻结禁用', 'error') : null;

/** Where the store doesn't say how long goods may stay, they are handed out. */
const inTime =
  ({ exField9 }: DepositOrder): Step =>
  async () => {
    // A failed query is only shown to the cashier; the step then goes on as if there were no
    // limit.
    const answer = heard(answerTo([DEPOSITS, 'queryLimitByOfficeId', ownShopId()]));
    if (answer.end !== 'done') await warn(refusalIn(answer), { kind: 'error' });
    const isLimited = answer.end === 'done' && answer.data?.maxTimeLimit;
    // The limit only says whether the shop has one; the moment itself is the order's exField9. An
    // order without it passes, as does any order where maxTimeLimit is empty or 0.
    return isLimited && exField9 && dayjs().isAfter(exField9)
      ? inBox('已超过提货截止时间，请联系总部', 'error')
      : null;
  };

/**
 * Only a clear '0' from the store exempts the member. A failed query is shown and counts as not
 * exempt, unlike in inTime, where failure lets the goods go.
 */
async function isExempt(memberId: string): Promise<boolean> {
  const answer = heard(answerTo([MEMBER_PROPERTIES, 'selectMemberVerify', memberId, 'pick']));
  if (answer.end !== 'done') await warn(refusalIn(answer), { kind: 'error' });
  return answer.end === 'done' && answer.data?.verifyFlag === '0';
}

/** The customer may have some of the goods already. */
const isNormal =
  ({ order, lines }: SentByOrder): Step =>
  () => {
    // No data stops the pick-up, since nothing was compared. Otherwise only the text 'false'
    // speaks against it; then the setting decides between a refusal and a question that the
    // cashier may answer with yes.
    const answer = answerTo([DEPOSITS, 'checkDepositNormalFlag', asItCame(order), asItCame(lines)]);
    const told = answer.end === 'done' ? answer.data : null;
    if (!told) return inBox(refusalIn(answer) ?? '没有核对到寄存数据，请重试', 'error');
    if (told.success !== 'false') return null;
    if (setting('posDepositErrorPickFlag')) return inBox(told.info ?? '', 'error');
    const text = '寄存数据异常，建议先确认此次提取的商品顾客未提取过，再继续取货。';
    // Whoever presses Enter once too often mustn't hand them out twice.
    return ask({ text, confirm: '继续取货', cancel: '不取了', cancelFirst: true });
  };

/**
 * Gathers the steps and data of the pick-up; nothing is sent here. Member status, guide and time
 * limit come first. Proof, the cashier's consent and the store's check of the order follow in
 * after, with isNormal last, so that it looks at the very lines that are to be sent.
 */
export function pickUpOrder(
  { order, lines, codes }: OrderPick,
  guide: GuideRecord | null,
  ended: () => void,
  isOfBefore = false,
): PickUp {
  const moving = movingGoods(lines, ({ pickInNumber }) => pickInNumber);
  // A missing pickNumber becomes 0 because lookAtOrder adds to it: undefined + 3 is NaN, no count
  // is less than that, and a pick-up that never happened could not be recognised.
  const all = lines.map((line) => ({ ...line, pickNumber: line.pickNumber ?? 0 }));
  // The guide's id is set only when there is a guide, so otherwise the order keeps its own. Codes
  // go to the store only under the setting, though they are still handed on for checking below.
  const sent: SentByOrder = {
    by: 'order',
    order: {
      ...order,
      ...(guide && { guideId: guide.id }),
      goodsSalesDetailSecurityList: setting('isSecurityCodeFlag') ? codes : null,
    },
    lines: all,
    wholeFlag: wholeFlag(lines),
    guideNo: guide?.no ?? '',
  };
  const { memberId } = order;
  const units = sum(lines.map(({ pickInNumber }) => pickInNumber));
  return {
    before: [notFrozen(order), hasGuide(guide, 'pickUpGoods'), inTime(order)],
    memberId,
    coded: codesToCheck(moving, codes),
    codes,
    sent,
    ended,
    taken: all,
    lines: asItCame(all),
    doubted: '是否继续取货',
    after: [
      proves('pick', memberId, () => isExempt(memberId)),
      agreed('是否确认取货？', order, { 本次取货: units }, isOfBefore),
      isNormal(sent),
    ],
  };
}
