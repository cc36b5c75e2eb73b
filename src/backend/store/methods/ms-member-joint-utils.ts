/*
 * Finds joint activities for goods and members, draws the code for one and files a tip about it.
 * The check and the tip both ask activityFor, so they agree on which member and goods belong
 * together.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { MsMemberJointUtils } from '@/backend/contract/ms-member-joint-utils';
import { type Answering, Refusal } from '../answer';
import { qrPicture } from '../qr-picture';
import { activitiesByBarCode, activityFor } from '../records/members/joint-activities';
import { fileRecord } from '../records/shop/filed-records';
import type { Shop } from '../records/shop/shop';

export const msMemberJointUtils = ({ db }: Shop): Answering<MsMemberJointUtils> => ({
  pullStoreMemberJointData: () => activitiesByBarCode(db),
  checkGoodsMemberJoint: (memberId, line) => activityFor(db, memberId, fromJson(line).goodsId),
  getMemberJointQrcode: (activity, guideNo) => {
    const { goodsName, endDate } = fromJson(activity);
    // Without a guide number the text would end in a space, which trim removes.
    return { memberJointMinApp: qrPicture(`${goodsName} ${endDate} ${guideNo ?? ''}`.trim()) };
  },
  jointMemberActivityTips: (member, line) => {
    const [{ id }, { goodsId }] = [fromJson(member), fromJson(line)];
    // Checked before filing, so a pair without an activity leaves no tip behind.
    if (!activityFor(db, id, goodsId)) throw new Refusal('该商品没有会员可参与的活动');
    return fileRecord(db, 'jointActivityTip', JSON.stringify({ memberId: id, goodsId }));
  },
});
