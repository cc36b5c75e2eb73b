import type { SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';

/** An activity for new customers in the chain's mini program, for one goods. */
export interface JointActivity {
  startDate: string;
  endDate: string;
  goodsName: string;
}

export interface MsMemberJointUtils {
  /** By barcode; a tip of "0" asks for nothing at the till. */
  pullStoreMemberJointData(): Record<string, { buyTipsType?: string }>;
  /** The activity in which a line takes part, if any. */
  checkGoodsMemberJoint(memberId: string, line: JsonText<SalesGoodsLine>): JointActivity | null;
}
