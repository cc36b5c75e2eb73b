/*
 * Answers `posSmsCaptchaAuthUserList` with what `smsAuthorisers` finds in the shop's database,
 * asked anew on each call.
 */
import type { UserController } from '@/backend/contract/user-controller';
import { type Answering, Reply } from './answer';
import { smsAuthorisers } from './operators';
import type { Shop } from './shop';

export const userController = ({ db }: Shop): Answering<UserController> => ({
  posSmsCaptchaAuthUserList: () => new Reply(smsAuthorisers(db), { success: true }),
});
