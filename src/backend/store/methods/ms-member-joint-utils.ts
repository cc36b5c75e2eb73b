import type { MsMemberJointUtils } from '@/backend/contract/ms-member-joint-utils';
import type { Answering } from '../answer';

/** The example shop takes part in no activity of a mini program. */
export const msMemberJointUtils = (): Answering<MsMemberJointUtils> => ({
  pullStoreMemberJointData: () => ({}),
  checkGoodsMemberJoint: () => null,
});
