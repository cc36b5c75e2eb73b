/*
 * Gives the example shop one bargaining account, the manager's own credit on it and a few brand
 * coupons for members. Amounts stand here in yuan and pass through units before they are stored,
 * while the rates are stored as they are.
 */
import { type Db, insert } from '../database';
import { units } from '../money';

/** The manager has credit of his own; everybody else asks him. */
const account = {
  id: 'bargains',
  discussType: 'goods,order,guest,zero',
  goodsAmountLimit: units(50),
  goodsRateLimit: 0.6,
  orderAmountLimit: units(100),
  orderRateLimit: 0.7,
  balance: units(2000),
};

/** Member, brand type, name, kind, the brand, yuan. */
const brandCoupons = [
  ['m80000013', 'daily', '青柠家满减购物券', '购物券', 'b04', 10],
  ['m80000013', 'daily', '云朵纸品购物券', '购物券', 'b06', 5],
  ['m80000013', 'baby', '暖阳贝贝新客礼券', '礼券', 'b05', 30],
  ['m80000002', 'daily', '青柠家满减购物券', '购物券', 'b04', 20],
] as const;

export function addDiscounts(db: Db): void {
  insert(db, 'discountAccount', account);
  insert(db, 'discountCredit', { accountId: account.id, operatorId: 'op-9001', balance: units(500) });
  brandCoupons.forEach(([memberId, brandType, couponName, couponType, brandId, yuan], place) => {
    // The code follows from the row's place, PPQ10001 for the first and PPQ10004 for the fourth,
    // so a row put in between renumbers those after it.
    insert(db, 'brandCoupon', {
      couponCode: `PPQ${10001 + place}`,
      memberId,
      brandType,
      couponName,
      couponType,
      brandId,
      money: units(yuan),
    });
  });
}
