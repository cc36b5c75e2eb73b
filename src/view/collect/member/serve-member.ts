/** Who buys. Before another customer is served, the cashier is asked about all that the cart would lose. */
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { setMsMember } from '@/services/people/current-member';
import { releaseChosen } from '../cart/releases';
import { isOfSale, type PreSalesOrder, type Sale, sellsGoods } from '../sale-state';
import { mayBecomeAnother } from '../saving/as-sent';

/** The fetched order whose customer is there: he stays, and so do the prices that were agreed on with him. */
export const servedOrder = ({ preSalesOrder }: Sale): PreSalesOrder | null =>
  preSalesOrder?.memberId && app.msMember ? preSalesOrder : null;

/** Chosen promotions and coupons hold for one member only. False: the cashier keeps them, and with them the member. */
export async function mayChangeMember(sale: Sale): Promise<boolean> {
  if (isOfSale(sale)) {
    showBox({ text: '按单退货的会员以原销售单为准，不能修改。', kind: 'warning' });
    return false;
  }
  if (sale.returned?.sale?.memberId && app.msMember) {
    showBox({ text: '换货的会员以原销售单为准，不能修改。', kind: 'warning' });
    return false;
  }
  if (!mayBecomeAnother(sale)) return false;
  const order = servedOrder(sale);
  if (order) {
    const text = `预售单${order.id}的会员不能修改。其他会员购买，请先取消出单。`;
    showBox({ text, kind: 'warning' });
    return false;
  }
  return (await releaseChosen(sale, { reason: '修改会员信息' })) !== null;
}

/** False when he stays. */
export async function takeMemberOff(sale: Sale): Promise<boolean> {
  const goes = await mayChangeMember(sale);
  if (goes) setMsMember(null);
  return goes;
}

/** Some members may not buy goods. */
export const mayBuyGoods = (sale: Sale, { exField31 }: Member): boolean =>
  exField31 !== '1' || !sellsGoods(sale) || sale.mode === 'return';

export const notSoldTo: BoxOptions = {
  title: '提示',
  text: '当前会员禁止商品销售，请联系管理员处理。',
  kind: 'error',
};

/** What was paid for a fetched order pays for nobody else's goods. */
export const orderOfOther = ({ preSalesOrder }: Sale, { id }: Member): BoxOptions | null =>
  preSalesOrder?.memberId && preSalesOrder.memberId !== id
    ? { text: `预售单${preSalesOrder.id}属于其他会员，请先取消出单。`, kind: 'warning' }
    : null;
