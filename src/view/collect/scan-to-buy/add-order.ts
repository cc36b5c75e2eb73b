/**
 * What a customer has scanned himself joins the cart with his name, his guide and the prices that he was promised. All
 * is checked and loaded, then the cashier is asked, and only then the sale changes.
 */

import { GOODS } from '@/backend/contract/classes';
import type { ScanToBuyOrderLine } from '@/backend/contract/goods-base-utils';
import type { Member } from '@/backend/contract/member';
import { app, ownShopId } from '@/core/application';
import { answerTo, refusalIn, silentStore } from '@/core/calls/backend';
import { today } from '@/core/dates';
import { agreesTo, showBox, warn } from '@/core/screen/message-boxes';
import { queryMsMemberById, setMsMember } from '@/services/people/current-member';
import { releaseChosen } from '../cart/releases';
import type { Cashier } from '../cashier';
import { addSeveral, findSeveral, tellWhatIsMissing } from '../goods/several-goods';
import { mayReplaceCart, replaceCart } from '../held-sales/replace-cart';
import { mayBuyGoods, notSoldTo, orderOfOther } from '../member/serve-member';
import { mayAddGoods } from '../modes/given-up-order';
import { copySale } from '../sale-copy';
import type { Sale } from '../sale-state';
import { mayBecomeAnother } from '../saving/as-sent';
import { isFromElsewhere, orderRefusal } from './order-checks';
import { takeOrderGuides } from './order-guides';
import { ordersInCart } from './orders-in-cart';

const refuse = (text: string) => warn(text, { kind: 'error' });

/** The order's customer, and whether he is another one than the customer who is served. */
interface Customer {
  isOther: boolean;
  member: Member | null;
}

export async function addSmgGoods(cashier: Cashier, code: string): Promise<void> {
  const { screen } = cashier;
  screen.notice = '';
  if (!(await joins(cashier, code))) screen.notice = `未全部加入购物车：${code}`;
}

/** False: some of the order stays out, and the cashier knows. */
async function joins(cashier: Cashier, code: string): Promise<boolean> {
  const { sale } = cashier;
  // A scan-to-buy order isn't paid yet: nothing of it can come back.
  if (sale.mode === 'return') {
    refuse('扫码购订单不能退货，请扫描要退的商品');
    return false;
  }
  const answer = answerTo([GOODS, 'querySmgGoodInfo', code]);
  if (answer.end !== 'done') {
    refuse(`未能查询扫码购订单：${refusalIn(answer)}`);
    return false;
  }
  const order = answer.data ?? [];
  const shopId = ownShopId();
  const context = {
    shopId,
    today: today(),
    inCart: ordersInCart(sale.salesGoodsList),
  };
  const refusal = orderRefusal(order, context);
  if (refusal) {
    showBox(refusal);
    return false;
  }
  const customer = customerOf(sale, order);
  if (!customer) return false;
  if (isFromElsewhere(order, shopId) && !(await takesFromElsewhere())) return false;
  const putBack = copySale(sale);
  return (await makeRoom(cashier, customer)) && addOrder(cashier, code, order, putBack);
}

function customerOf(sale: Sale, [first]: ScanToBuyOrderLine[]): Customer | null {
  const memberId = first?.memberId ?? '';
  if (memberId === (app.msMember?.id ?? '')) return { isOther: false, member: app.msMember };
  if (!memberId) return { isOther: true, member: null };
  const member = queryMsMemberById(memberId);
  if (!member) refuse('未能读取该订单的会员，订单未添加');
  else if (!mayBuyGoods(sale, member)) showBox(notSoldTo);
  else return { isOther: true, member };
  return null;
}

async function takesFromElsewhere(): Promise<boolean> {
  const text = '非在本门店扫码添加的商品，是否切换到本门店后继续添加';
  return agreesTo({ title: '操作提示', text, kind: 'warning', cancel: '取消' });
}

/** Goods of another customer leave the cart with him; goods of nobody become those of the order's customer. */
async function makeRoom(cashier: Cashier, { isOther, member }: Customer): Promise<boolean> {
  const { sale } = cashier;
  if (isOther && app.msMember) {
    const text = '该扫码购订单属于其他顾客，购物车中现有的商品将被清除，需要保留时请先挂单。';
    if (!(await mayReplaceCart(sale, text))) return false;
    replaceCart(sale);
  } else if (isOther && !mayBecomeAnother(sale)) return false;
  else {
    if (!(await mayAddGoods(cashier))) return false;
    const refusal = member && orderOfOther(sale, member);
    if (refusal) showBox(refusal);
    if (refusal || !(await releaseChosen(sale, { reason: '添加扫码购商品' }))) return false;
  }
  // A fetched order that the cashier has just given up took its customer along.
  if (app.msMember?.id !== member?.id) setMsMember(member, { proved: true });
  return true;
}

async function addOrder(
  cashier: Cashier,
  code: string,
  order: ScanToBuyOrderLine[],
  putBack: () => void,
): Promise<boolean> {
  const wanted = order.flatMap(({ goodsBarCode, ...line }) =>
    goodsBarCode ? [{ condition: goodsBarCode, count: line.salesNumber, source: { order: line } }] : [],
  );
  const looked = await findSeveral(cashier, wanted);
  const outcome = looked.isSilent ? looked : await addSeveral(cashier, looked.found);
  if (outcome.isSilent) {
    putBack();
    refuse(`${silentStore}，扫码购订单未添加，购物车与添加前相同。请重新扫码。`);
    return false;
  }
  const refusals = [...looked.refusals, ...outcome.refusals];
  if (refusals.length === wanted.length) putBack();
  else {
    takeOrderGuides(cashier.sale, order);
    const told = answerTo([GOODS, 'updateSmgGoodInfo', code]);
    if (told.end === 'refused') refuse(refusalIn(told));
  }
  tellWhatIsMissing(refusals);
  return refusals.length === 0;
}
