/** What other screens leave for the cashier screen before they open it. */
import { app } from '@/core/application';
import { agreesTo } from '@/core/screen/message-boxes';
import { type Left, takeLeft } from '@/core/screen/navigation';
import { functionOf } from '@/core/screen/shortcuts';
import { uncovered } from '@/core/screen/uncovered';
import { shortFun } from '@/global/quick-keys';
import type { Cashier } from './cashier';
import { queryMsMember } from './member/member-lookup';
import { releaseOrder } from './modes/released-order';
import { beginExchange } from './returns/exchange';

interface HandOff {
  /** Takes away what was left; empty when there was nothing. */
  take(): string;
  start(cashier: Cashier, left: string): unknown;
}

const fromStorage = (key: keyof Left) => () => takeLeft(key);

/** What was left in the address of the screen, behind the question mark. */
const fromAddress = (name: string) => () => {
  const [path = '', query] = location.hash.split('?');
  const left = new URLSearchParams(query).get(name) ?? '';
  if (left) history.replaceState(history.state, '', path);
  return left;
};

/** Asks for the right, as the function's own key does. */
async function sellServices(_: Cashier, model: string): Promise<void> {
  if (model !== 'serviceModel') return;
  shortFun(functionOf('salesService').entry);
  await uncovered();
}

/** The member wants to use now what he got for his voucher. The goods in the cart may be another customer's. */
async function serveVoucherMember(cashier: Cashier, mobile: string): Promise<void> {
  const served = app.msMember;
  const isOther = served && served.mobile !== mobile && cashier.sale.salesGoodsList.length > 0;
  const question = {
    title: `购物车中是会员${served?.name}的商品`,
    text: `是否换成会员 ${mobile}？换成后，商品按新会员的价格计算。`,
    kind: 'warning',
    confirm: '更换会员',
    cancel: '不更换',
    cancelFirst: true,
  } as const;
  if (!isOther || (await agreesTo(question))) await queryMsMember(cashier, mobile);
}

/** The exchange form leaves the number of the sale, and beside it whether all of it comes back; else a part does. */
async function exchangeSale(cashier: Cashier, salesNo: string): Promise<void> {
  const comesWhole = takeLeft('exchangeSalesType') === 'all';
  await beginExchange(cashier, salesNo, comesWhole ? 'all' : 'some');
}

/** In the order in which they are taken up. */
const handOffs: HandOff[] = [
  // A customer fetches goods that he has ordered ahead.
  { take: fromStorage('preGoodsSalesId'), start: releaseOrder },
  { take: fromAddress('model'), start: sellServices },
  { take: fromStorage('verifyMobile'), start: serveVoucherMember },
  { take: fromStorage('exchangeSalesId'), start: exchangeSale },
];

/** What was left is taken before its work starts, so that nothing is done twice. The next waits until that is done. */
export async function takeHandOffs(cashier: Cashier): Promise<void> {
  for (const { take, start } of handOffs) {
    const left = take();
    if (left) await start(cashier, left);
  }
}
