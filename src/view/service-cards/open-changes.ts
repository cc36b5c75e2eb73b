/** What is asked before a card gets another number or owner, or its buyer his money back. */
import { SERVICES } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { ServiceCard, ServiceRefundInfo } from '@/backend/contract/service-cards';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { heard } from '@/core/calls/silent-store';
import { agreesTo, type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { askText } from '@/global/ask-text';
import { getGuide } from '@/services/people/guides';
import { sendOnce } from '@/services/sent-once';
import { numberOnce } from './card-changes';
import { type CardRefund, defaultWay, refundableMoney } from './card-refund';
import { isRefused } from './card-refusals';

/**
 * Shows why something can't be done and returns null, so that a caller can refuse and leave in one
 * `return`. `more` is spread last, so its `kind` replaces the warning.
 */
const refuse = (text: string, more: BoxOptions = {}): null => {
  showBox({ text, kind: 'warning', ...more });
  return null;
};

const LONGEST_NO = 32;

interface NewNumber {
  newNo: string;
  /** What the store says about the change. */
  info: string;
}

/** Null: it keeps its number. */
export async function editServiceNo(card: ServiceCard, owner: Member): Promise<NewNumber | null> {
  // Both must allow it: the setting of the till and the card itself.
  if (!setting('isAllowUpdateServiceNo') || !card.editServiceNo)
    return refuse('', { title: '无权限操作！', kind: 'error' });
  return renumber(card, owner);
}

/**
 * Asks for a number until the store takes one, the cashier gives up or sending ends in some other
 * way. Each 'missing' end calls this again with `before`, which puts the refused number and the
 * store's reason into the next box.
 */
async function renumber(
  card: ServiceCard,
  owner: Member,
  before?: { value: string; refused: string },
): Promise<NewNumber | null> {
  const newNo = await askText({
    title: '修改卡号',
    text: `${owner.name ?? ''} ${card.cardName} ${card.serviceNo}：请输入新卡号`,
    placeholder: '请输入新卡号',
    scanned: true,
    ...before,
    check(newNo) {
      // Empty input is stopped here, so the null tested below can only mean that the cashier gave
      // up. A number of 32 characters passes, one of 33 doesn't.
      if (!newNo) return '请输入新卡号!';
      return newNo.length > LONGEST_NO ? '卡号长度最多32位!' : undefined;
    },
  });
  if (newNo === null) return null;
  const end = await sendOnce(numberOnce, { card, owner, newNo });
  if (end.end === 'done') return { newNo: end.sent.newNo, info: end.info };
  // The store hasn't changed the number, and says why: another one may do.
  if (end.end === 'missing') return renumber(card, owner, { value: newNo, refused: end.info });
  return refuse(end.info || '请求失败', { title: '操作提示' });
}

/** Why a card can't be passed on. The store is asked last, where the card itself allows it. */
function transferRefusal(card: ServiceCard): string | null {
  const { cardSalesType, limitTransferTimes, transferTimes } = card;
  if (cardSalesType === 'E') return '体验卡不支持转让';
  // A card without a limit passes. With a limit of 2, a card passed on once goes on to the store's
  // check (2 <= 1 is false), and one passed on twice is refused (2 <= 2). Missing `transferTimes`
  // count as 0.
  if (limitTransferTimes && Number(limitTransferTimes) <= Number(transferTimes ?? 0))
    return '当前服务卡转让次数已达上限';
  const answer = heard(answerTo([SERVICES, 'countIsHavePreserveNotComplete', card.serviceNo]));
  // Without a finished answer `told` is null, and neither of the two reasons below applies.
  const told = answer.end === 'done' ? answer.data : null;
  if (told?.promotionThreeA) return `当前服务卡参与了限制数量的特价促销[${told.promotionName}],不能转让`;
  return told?.havePreserveNotComplete ? '当前服务卡存在未完成的服务预约，不能转让' : null;
}

/**
 * The reason is only worded in `transferRefusal`; the box is shown here, once.
 */
export function mayTransfer(card: ServiceCard): boolean {
  const refusal = transferRefusal(card);
  if (refusal) refuse(refusal);
  return !refusal;
}

/** Null: it can't be given back, or not now, and the cashier knows why. */
export async function openCardRefund(
  card: ServiceCard,
  member: Member,
  returnsTransferred: boolean,
): Promise<CardRefund | null> {
  if (isRefused('giveBack', card)) return null;
  if (Number(card.transferTimes ?? 0) > 0 && !returnsTransferred) return refuse('转让卡不允许退卡操作！');
  const promotion = answerTo([SERVICES, 'validateServiceInPromotion', card.serviceNo]);
  // Here an unfinished answer ends the refund, because the cashier must hear of a promotion before
  // she goes on.
  if (promotion.end !== 'done') return refuse(refusalIn(promotion));
  const name = promotion.data?.servicePromotionName;
  const title = `本卡参与了(${name}）促销优惠`;
  // She is asked only where the store names a promotion. If she declines, no further box is
  // needed.
  if (name && !(await agreesTo({ title, text: '是否继续退卡操作', kind: 'warning', cancel: '取消' })))
    return null;
  const info = refundInfo(card);
  const guides = info && getGuide({ type: 'shop', failed: (reason) => refuse(reason) });
  // Null has two sources, and both have shown their box by now: `refundInfo` gave none, so
  // `getGuide` wasn't called, or `getGuide` failed. An empty list is truthy and needs its own test
  // below.
  if (!guides) return null;
  if (guides.length === 0) return refuse('当前门店没有导购员信息，请先配置导购员');
  return {
    card,
    member,
    info,
    money: refundableMoney({ info }),
    payWay: defaultWay(card),
    remarks: '',
    guide: guides.find(({ id }) => id === info.serviceCard.guideId) ?? null,
    copies: setting('posPrintNum'),
  };
}

function refundInfo({ serviceNo }: ServiceCard): ServiceRefundInfo | null {
  const answer = answerTo([SERVICES, 'refundServiceCardPayMoney', serviceNo]);
  if (answer.end !== 'done') return refuse(refusalIn(answer), { title: '操作提示', kind: 'error' });
  // Zero has to be caught before the `??` below, which replaces only null and undefined and would
  // hand 0 on as refund details.
  if (answer.data === 0) return refuse('服务可退金额为零');
  return answer.data ?? refuse('没有查找到数据');
}
