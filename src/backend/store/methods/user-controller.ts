/*
 * Looks up the account of the shop's operator anew on each call, and lists the people who can
 * authorise by SMS in a Reply marked as successful.
 */
import type { UserController } from '@/backend/contract/user-controller';
import { type Answering, Reply } from '../answer';
import { accountById, smsAuthorisers } from '../records/shop/operators';
import type { Shop } from '../records/shop/shop';

export const userController = (shop: Shop): Answering<UserController> => ({
  currentUser: () => accountById(shop.db, shop.operatorId),
  posSmsCaptchaAuthUserList: () => new Reply(smsAuthorisers(shop.db), { success: true }),
});
