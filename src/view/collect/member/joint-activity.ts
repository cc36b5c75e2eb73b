/**
 * New customers of certain goods are sent to an activity in the chain's mini program: by a code that they scan, or by
 * a notice.
 */

import { toJson } from '@/backend/contract';
import { JOINT_ACTIVITIES } from '@/backend/contract/classes';
import type { JointActivity } from '@/backend/contract/ms-member-joint-utils';
import { app } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { atRest } from '@/core/screen/at-rest';
import { showBox, warn } from '@/core/screen/message-boxes';
import { painted } from '@/core/screen/painted';
import { setting } from '@/core/settings';
import { frameDialog } from '@/global/frame-dialog';
import { pickGuide } from '@/global/guide-picker';
import { isTelesales } from '@/services/places/shop-type';
import type { Cashier } from '../cashier';
import { type Sale, type SalesGoodsLine, sellsGoods } from '../sale-state';

declare module '@/core/screen/operations' {
  interface Operations {
    /** Looks among the lines of the cart for those that nobody has looked at yet. Over when the cashier has seen the code. */
    checkGoodsMemberJoint(): Promise<void>;
    /** Shows the code of the line's activity once more. */
    showMemberJointQrcode(line: SalesGoodsLine): Promise<void>;
  }
}

type ShareGuide = Pick<SalesGoodsLine, 'guideId' | 'guideNo' | 'guideName'>;

/** What the customer is shown. */
export interface SharedActivity {
  line: SalesGoodsLine;
  activity: JointActivity;
  /** Who is credited with the new customer. */
  guide: ShareGuide;
  /** The code, as a picture. */
  memberJointMinApp: string;
}

/** Says that there is no code. */
const DEFAULF_QR_CODE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200"><rect width="200" height="200" fill="#eef2f5"/>' +
    '<text x="100" y="106" font-size="18" text-anchor="middle" fill="#526072">暂无二维码</text></svg>',
)}`;

/** Between two questions for the shop's activities, in milliseconds, while there is no answer. */
const MEMBER_JOINT_EMPTY_RETRY_INTERVAL = 1000;

/** Lives as long as the screen: the shop's activities are asked for once, after a member has come. */
export function useJointActivity({ sale }: Cashier) {
  const visit = {
    activities: null as Record<string, { buyTipsType?: string }> | null,
    askedAt: Number.NEGATIVE_INFINITY,
    hasComplained: false,
  };
  const { asked: shared, ask: show, end: close } = frameDialog<SharedActivity, void>(undefined);

  /** One box for each visit: the next scans must not stumble over the same trouble. */
  function complain(text: string | null): void {
    if (visit.hasComplained) console.error('会员联合活动', text);
    else warn(text ?? '', { kind: 'error' });
    visit.hasComplained = true;
  }

  function pullStoreMemberJointDataOnce(): void {
    const isTooEarly = performance.now() - visit.askedAt < MEMBER_JOINT_EMPTY_RETRY_INTERVAL;
    if (visit.activities || !app.netOnline || isTooEarly) return;
    const answer = answerTo([JOINT_ACTIVITIES, 'pullStoreMemberJointData']);
    visit.askedAt = performance.now();
    if (answer.end === 'done') visit.activities = answer.data ?? {};
    else complain(refusalIn(answer));
  }

  /** A scan waits for nothing here. Of several goods that came together only the first opens its code. */
  async function checkGoodsMemberJoint(): Promise<void> {
    if (!app.msMember || !sellsGoods(sale) || sale.mode === 'return' || hasNone(visit.activities)) return;
    await painted();
    pullStoreMemberJointDataOnce();
    const { activities } = visit;
    if (!activities || hasNone(activities)) return;
    let first: SalesGoodsLine | null = null;
    for (const line of sale.salesGoodsList) {
      if (line.activityFlag || isNoPurchase(line)) continue;
      const same = sale.salesGoodsList.find((other) => other.activityFlag && other.goodsId === line.goodsId);
      line.activityFlag = '1';
      line.activityDto = same ? same.activityDto : activityOf(line, activities[line.barCode]?.buyTipsType);
      if (line.activityDto && !same) first ??= line;
    }
    if (!first) return;
    const { id } = app.msMember;
    const { goodsId } = first;
    await atRest();
    if (app.msMember?.id !== id || !sale.salesGoodsList.some((line) => line.goodsId === goodsId)) return;
    await showMemberJointQrcode(first);
  }

  async function showMemberJointQrcode(line: SalesGoodsLine): Promise<void> {
    const code = codeOf(line, guideOfSale(sale, line));
    if (code) await show(code);
  }

  /** Where no tip is wanted the store isn't asked. */
  function activityOf(line: SalesGoodsLine, tip = '0'): JointActivity | undefined {
    if (!tip || tip === '0') return undefined;
    const answer = answerTo([
      JOINT_ACTIVITIES,
      'checkGoodsMemberJoint',
      app.msMember?.id ?? '',
      toJson(line),
    ]);
    if (answer.end === 'done') return answer.data ?? undefined;
    complain(refusalIn(answer));
    return undefined;
  }

  function codeOf(line: SalesGoodsLine, guide: ShareGuide): SharedActivity | null {
    const activity = line.activityDto as JointActivity;
    const { guideNo, guideId } = guide;
    const wanted = [asItCame(activity), guideNo || null, guideId || null] as const;
    const answer = answerTo([JOINT_ACTIVITIES, 'getMemberJointQrcode', ...wanted]);
    if (answer.end !== 'done') {
      complain(refusalIn(answer));
      return null;
    }
    const picture = answer.data?.memberJointMinApp;
    const memberJointMinApp = picture ? `data:image/jpeg;base64,${picture}` : DEFAULF_QR_CODE;
    return { line, activity, guide, memberJointMinApp };
  }

  /** The code names the guide who was found last; without a text it names none. */
  async function getShareGuideCondition(text: string): Promise<void> {
    const line = shared.value?.line;
    if (!line) return;
    const type = setting('shopContainer') ? 'container' : 'shop';
    const guide = text ? await pickGuide({ type, lines: [line], text }) : null;
    if (!guide && text) return;
    const { id: guideId, no: guideNo, name: guideName } = guide ?? {};
    shared.value = codeOf(line, { guideId, guideNo, guideName }) ?? shared.value;
  }

  async function jointMemberActivityTips(): Promise<void> {
    if (!shared.value || !app.msMember) return;
    const line = toJson({ ...shared.value.line, ...shared.value.guide });
    const answer = answerTo([JOINT_ACTIVITIES, 'jointMemberActivityTips', toJson(app.msMember), line]);
    if (answer.end !== 'done') {
      warn(refusalIn(answer), { kind: 'error' });
      return;
    }
    await close();
    const text = '已发送小程序消息通知，请提醒顾客登录小程序，查看消息通知参与活动。';
    showBox({ text, kind: 'success' });
  }

  return {
    shared,
    checkGoodsMemberJoint,
    showMemberJointQrcode,
    getShareGuideCondition,
    jointMemberActivityTips,
    close,
  };
}

const hasNone = (activities: object | null): boolean =>
  activities !== null && Object.keys(activities).length === 0;

export type JointActivities = ReturnType<typeof useJointActivity>;

const isNoPurchase = ({ ticketFlag, ticketId, dealPrice }: SalesGoodsLine): boolean =>
  Boolean(ticketFlag || ticketId) || dealPrice < 0;

/** Who is credited with the new customer: the line's own guide where each has one, else that of the sale, if any. */
function guideOfSale({ guide }: Sale, { guideId, guideNo, guideName }: SalesGoodsLine): ShareGuide {
  const isPerLine = setting('shopContainer') && !isTelesales();
  if (isPerLine || !guide.inputStaff) return { guideId, guideNo, guideName };
  return { guideId: guide.salesmanId, guideNo: guide.staffNo, guideName: guide.staffName };
}
