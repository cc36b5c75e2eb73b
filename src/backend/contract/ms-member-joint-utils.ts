import type { SalesGoodsLine } from './goods-record';
import type { JsonBack, JsonText } from './json-text';
import type { Member } from './member';

/** An activity for new customers in the chain's mini program, for one goods. */
export interface JointActivity {
  startDate: string;
  endDate: string;
  goodsName: string;
}

export interface MsMemberJointUtils {
  /** The code by which a customer takes part, as Base64 text of a JPEG; the guide who shares it, if any. */
  getMemberJointQrcode(
    activity: JsonBack<JointActivity>,
    guideNo: string | null,
    guideId: string | null,
  ): { memberJointMinApp?: string };
  /** Sends the activity to the customer's mini program. */
  jointMemberActivityTips(member: JsonText<Member>, line: JsonText<SalesGoodsLine>): unknown;
  /** By barcode; a tip of "0" asks for nothing at the till. */
  pullStoreMemberJointData(): Record<string, { buyTipsType?: string }>;
  /** The activity in which a line takes part, if any. */
  checkGoodsMemberJoint(memberId: string, line: JsonText<SalesGoodsLine>): JointActivity | null;
}
