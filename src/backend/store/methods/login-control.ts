/*
 * Signs operators in, registers tills and answers questions about shops, cash logs and guides.
 * Login and registration look the operator up by login name and compare the encrypted password as
 * it was sent. Signing in changes the shared shop object, while registering writes a new till row
 * tied to the operator's shop. The remaining handlers read fixed example data or pass on to the
 * cash-log and operator records.
 */
import { randomUUID } from 'node:crypto';
import { fromJson } from '@/backend/contract/json-text';
import type { LoginControl } from '@/backend/contract/login-control';
import type { Operator, Registration } from '@/backend/contract/operator';
import { type Answering, Refusal } from '../answer';
import { type Db, first, insert } from '../database';
import { OTHER_SHOP, SHOP, SHOPS, TELESALES } from '../example-shop/address';
import { BANKS } from '../example-shop/takings';
import { addCashLog, changeCashLog, lastCashLog, lastCashOf } from '../records/shop/cash-logs';
import { accountOf, guides, operatorOf, personById } from '../records/shop/operators';
import type { Shop } from '../records/shop/shop';

/** The till belongs to the operator's shop from now on. */
function enrol(db: Db, { officeId: shopId, shopCode }: Operator): Registration {
  // Tills of all shops are counted, and before the insert, so the new one gets the next number:
  // with four tills, shop code 'S01' gives 'S01005'. From 1000 on the number simply grows longer,
  // as padStart doesn't cut.
  const { tills } = first<{ tills: number }>(db, 'select count(*) as tills from till')!;
  const code = `${shopCode}${String(tills + 1).padStart(3, '0')}`;
  insert(db, 'till', { code, shopId });
  return { 'pos.code': code, 'pos.shopId': shopId };
}

function shopOfTill({ db, tillCode }: Shop): typeof SHOP {
  const till = first<{ shopId: string }>(db, 'select shopId from till where code = ?', tillCode);
  // The till's row tells its shop; a till that is unknown or belongs to neither of these two
  // counts as one of SHOP.
  return [OTHER_SHOP, TELESALES].find(({ officeId }) => officeId === till?.shopId) ?? SHOP;
}

export const loginControl = (shop: Shop): Answering<LoginControl> => {
  const { db } = shop;
  // Null and the marker ALL_GUIDE_SHOW both become the empty text, so guides gets a string in
  // every case.
  const matching = (text: string | null) => guides(db, text === 'ALL_GUIDE_SHOW' ? '' : (text ?? ''));
  return {
    login: (loginName, _typed, encrypted, purpose) => {
      const operator = operatorOf(db, loginName);
      // Only the purpose 'login' changes the operator. The shop object is changed in place, so
      // handlers built on the same object see the new operator from then on.
      if (purpose === 'login' && operator?.password === encrypted) shop.operatorId = operator.id;
      return operator;
    },

    queryLoginFromShop: (loginName) => {
      const operator = operatorOf(db, loginName);
      if (!operator) throw new Refusal('不存在该用户或该用户禁止登录！');
      return { shopType: operator.shopType };
    },

    posRegister: (loginName, encrypted, type) => {
      const operator = operatorOf(db, loginName);
      // An unknown login name leaves the password undefined, so it ends in the same message as a
      // wrong password.
      if (operator?.password !== encrypted) throw new Refusal('账号或密码不正确！');
      // The tax entry is left out altogether when no type was sent, instead of being stored as an
      // empty value.
      return { ...enrol(db, operator), ...(type ? { 'pos.tax': type } : {}) };
    },

    // An unknown operator is no Refusal here: the code 'error' and the remark tell it, while the
    // till's present shop is still named.
    getShopByUserInfo: (loginName) => {
      const old = shopOfTill(shop);
      const operator = operatorOf(db, loginName);
      return {
        code: operator?.shopCode ?? 'error',
        name: operator?.shopName ?? '',
        remarks: operator ? `【${old.shopCode}】${old.shopName}` : '不存在该用户或该用户禁止登录！',
        oldShopCode: old.shopCode,
      };
    },
    changePos: (loginName, encrypted) => {
      const operator = operatorOf(db, loginName);
      if (operator?.password !== encrypted) throw new Refusal('账号或密码不正确！');
      // Changing the shop adds another till with a new code; the old till's row stays as it is.
      return enrol(db, operator);
    },

    loginQom: () => {
      // The parameter's mere presence decides; its value isn't used, and the token is made anew on
      // each call.
      const address = first(db, `select itemValue from parameter where itemKey = 'qom.home.page'`);
      if (!address) throw new Refusal('示例门店没有后台系统');
      return { access_token: randomUUID() };
    },

    // Franchised shops sell for themselves.
    getZyUseableShop: () => SHOPS.filter(({ shopType }) => shopType === '1'),
    getAllUseableShop: () => SHOPS,
    queryBankInfo: () => BANKS,
    getLastShopCashBalance: (kind) => lastCashOf(db, kind),
    getLastShopCashLog: () => lastCashLog(db),
    submitShopCashLog: (log) => addCashLog(db, fromJson(log)),
    editCashLog: (log) => changeCashLog(db, fromJson(log)),

    authUser: (loginName) => accountOf(db, loginName),
    queryUser: (id) => personById(db, id),

    // The guides serve the whole shop, so every one of them may sell everything.
    queryGuider: matching,
    // Here the choice is by kind alone, with no text to narrow it, unlike the handlers that use
    // matching.
    queryGuiderExchange: (kind) => guides(db, '', kind),
    queryGoodsGuider: (_lines, text) => matching(text),
    queryGoodsGuiderExchange: (_lines, kind) => guides(db, '', kind),
  };
};
