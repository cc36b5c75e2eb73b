import type { UserController } from '@/backend/contract/user-controller';
import { type Answering, Reply } from '../answer';
import { smsAuthorisers } from '../records/operators';
import type { Shop } from '../records/shop';

export const userController = ({ db }: Shop): Answering<UserController> => ({
  posSmsCaptchaAuthUserList: () => new Reply(smsAuthorisers(db), { success: true }),
});
