import type { UserController } from '@/backend/contract/user-controller';
import { type Answering, Reply } from './answer';
import { SHOP } from './example-shop/address';
import type { Shop } from './shop';

export const userController = ({ db }: Shop): Answering<UserController> => ({
  posSmsCaptchaAuthUserList: () => {
    const list = db.prepare('select id, loginName, password, mobile, no, name from operator').all();
    return new Reply(
      (
        list as {
          id: string;
          loginName: string;
          password: string;
          mobile: string;
          no: string;
          name: string;
        }[]
      ).map((operator) => ({ ...operator, officeId: SHOP.officeId })),
      { success: true },
    );
  },
});
