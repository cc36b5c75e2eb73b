import type { LoginControl } from '@/backend/contract/login-control';
import { type Answering, Refusal } from '../answer';
import { dateTimeText } from '../clock';
import { first, insert } from '../database';
import { SHOP } from '../example-shop/address';
import { accountOf, guides, operatorOf, personById } from '../records/operators';
import type { Shop } from '../records/shop';

export const loginControl = (shop: Shop): Answering<LoginControl> => {
  const { db } = shop;
  const matching = (text: string | null) => guides(db, text === 'ALL_GUIDE_SHOW' ? '' : (text ?? ''));
  return {
    login: (loginName, _typed, encrypted, purpose) => {
      const operator = operatorOf(db, loginName);
      if (purpose === 'login' && operator?.password === encrypted) shop.operatorId = operator.id;
      return operator;
    },

    queryLoginFromShop: (loginName) => {
      if (!operatorOf(db, loginName)) throw new Refusal('不存在该用户或该用户禁止登录！');
      return { shopType: SHOP.shopType };
    },

    posRegister: (loginName, encrypted, type) => {
      if (operatorOf(db, loginName)?.password !== encrypted) throw new Refusal('账号或密码不正确！');
      const { tills } = first<{ tills: number }>(db, 'select count(*) as tills from till')!;
      const code = `${SHOP.shopCode}${String(tills + 1).padStart(3, '0')}`;
      insert(db, 'till', {
        ...{ code, shopId: SHOP.officeId },
        registeredBy: loginName,
        registeredAt: dateTimeText(),
      });
      return { 'pos.code': code, 'pos.shopId': SHOP.officeId, ...(type ? { 'pos.tax': type } : {}) };
    },

    loginQom: () => {
      throw new Refusal('演示门店没有后台系统');
    },

    authUser: (loginName) => accountOf(db, loginName),
    queryUser: (id) => personById(db, id),

    // The guides serve the whole shop, so every one of them may sell everything.
    queryGuider: matching,
    queryGuiderExchange: () => matching(''),
    queryGoodsGuider: (_lines, text) => matching(text),
    queryGoodsGuiderExchange: () => matching(''),
  };
};
