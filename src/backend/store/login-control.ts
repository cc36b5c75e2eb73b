/*
 * Answers logins and till registrations from the shop's operators, and notes on the shared shop
 * object who has logged in.
 */
import type { LoginControl } from '@/backend/contract/login-control';
import { type Answering, Refusal } from './answer';
import { dateTimeText } from './clock';
import { SHOP } from './example-shop/address';
import { operatorOf } from './operators';
import type { Shop } from './shop';

export const loginControl = (shop: Shop): Answering<LoginControl> => {
  const { db } = shop;
  return {
    login: (loginName, _typed, encrypted, purpose) => {
      const operator = operatorOf(db, loginName);
      // Other purposes look an operator up without changing who is logged in; so does a password
      // that doesn't match.
      if (purpose === 'login' && operator?.password === encrypted) shop.loginName = loginName;
      return operator;
    },

    queryLoginFromShop: (loginName) => {
      if (!operatorOf(db, loginName)) throw new Refusal('不存在该用户或该用户禁止登录！');
      return { shopType: SHOP.shopType };
    },

    posRegister: (loginName, encrypted, type) => {
      // An unknown name gives undefined here, which differs from any text, so it gets the same
      // refusal as a wrong password.
      if (operatorOf(db, loginName)?.password !== encrypted) throw new Refusal('账号或密码不正确！');
      const { tills } = db.prepare('select count(*) as tills from till').get() as { tills: number };
      // Numbers follow the count of rows: with 4 tills the next suffix is 005. Past 999 it grows
      // to four digits, since padStart never cuts.
      const code = `${SHOP.shopCode}${String(tills + 1).padStart(3, '0')}`;
      db.prepare('insert into till (code, shopId, registeredBy, registeredAt) values (?, ?, ?, ?)').run(
        code,
        SHOP.officeId,
        loginName,
        dateTimeText(),
      );
      // Without a type the key pos.tax is left out, not sent empty.
      return { 'pos.code': code, 'pos.shopId': SHOP.officeId, ...(type ? { 'pos.tax': type } : {}) };
    },
  };
};
