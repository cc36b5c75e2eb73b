/*
 * Answers the company logo question with fixed values, reading neither store nor network.
 */
import type { MsMemberUtils } from '@/backend/contract/ms-member-utils';
import type { Answering } from './answer';

export const msMemberUtils = (): Answering<MsMemberUtils> => ({
  getCompanyLogoUrl: () => ({ companyLogoUrl: '', netChecked: true }),
});
