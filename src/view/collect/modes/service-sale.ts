/** Services are found, join their list, and change on it. */
import { SERVICES } from '@/backend/contract/classes';
import type { ServiceRecord } from '@/backend/contract/service-line';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { runIfOffered } from '@/core/screen/operations';
import { isJustUncovered } from '@/core/screen/uncovered';
import { cleanCode } from '@/services/goods/codes';
import { choose } from '../cart/add-to-cart';
import { cleanQuantity } from '../cart/cart-lines';
import { releaseServices } from '../cart/releases';
import { type Cashier, isSecondPress } from '../cashier';
import { codeKind } from '../goods/scanned-code';
import { mayBuy, refuse } from '../refused-entry';
import type { Sale, ServiceLine } from '../sale-state';
import { isGift } from './released-services';
import { autoManageService } from './service-prices';

/** Services to choose from: those that one text has found, or a page of all that fit it. */
export interface ServiceChoice {
  hits: ServiceRecord[];
  page: { condition: string; current: number; size: number; total: number } | null;
}

const tell = (cashier: Cashier, text: string): void =>
  refuse(cashier, { title: '操作提示', text, kind: 'warning' });

/** Enter in the entry field: a single hit joins the list at once. */
export async function queryServiceBase(cashier: Cashier): Promise<void> {
  const { sale, screen } = cashier;
  screen.notice = '';
  const text = cleanCode(screen.barCode);
  if (!text && (isSecondPress(screen.memberSearch) || isJustUncovered())) return;
  if (!app.netOnline) {
    tell(cashier, '查询服务卡失败，请检查网络是否正常！');
    return;
  }
  if (!mayBuy(cashier)) return;
  if (!text) {
    queryServiceBasePage(cashier, '');
    return;
  }
  if (codeKind(text) === 'coupon') {
    await runIfOffered('selectMsMemberTicket', text);
    return;
  }
  const answer = answerTo([SERVICES, 'queryServiceByCondition', text]);
  const hits = answer.end === 'done' ? (answer.data ?? []) : [];
  if (hits.length === 0) tell(cashier, `${refusalIn(answer) ?? '没有查找到数据'}：${text}`);
  else if (hits.length === 1) await selectSalesService(cashier, hits[0]!);
  else screen.serviceChoice = { hits, page: null };
  if (hits.length > 0) sale.lastOrder = null;
}

/** Pages count from 1 here, and from 0 at the store. */
export function queryServiceBasePage(cashier: Cashier, condition: string, current = 1, size = 100): void {
  const answer = answerTo([SERVICES, 'queryServiceByConditionPage', condition, current - 1, size]);
  if (answer.end !== 'done' || !answer.data) {
    tell(cashier, refusalIn(answer) ?? '没有查找到数据');
    return;
  }
  const { count, list } = answer.data;
  cashier.screen.serviceChoice = {
    hits: list,
    page: { condition, current: count === 0 ? 1 : current, size, total: count },
  };
}

/** Adds one unit of the service. False: the cashier keeps what he has chosen for the list. */
export async function selectSalesService(cashier: Cashier, service: ServiceRecord): Promise<boolean> {
  const { sale, screen } = cashier;
  const sold = lineOf(sale, service.id);
  const pages = sold ? {} : boxPages(service);
  if (!pages) return false;
  const hasCoupon = sale.salesServiceList.some(({ ticketFlag }) => ticketFlag);
  const goes = sold?.inPromotion ? 'promotions' : (sold?.inTicketFlag || hasCoupon) && 'coupons';
  if (goes && !(await releaseServices(sale, goes, '修改服务数量'))) return false;

  const known = lineOf(sale, service.id);
  if (known) known.cardNumber += 1;
  else sale.salesServiceList.push(...autoManageService([{ ...service, ...pages }]));
  sale.lastOrder = null;
  choose(sale, known ?? sale.salesServiceList.at(-1));
  Object.assign(screen, { serviceChoice: null, barCode: '', notice: '' });
  return true;
}

/** Gifts of the same service stand on lines of their own. */
const lineOf = (sale: Sale, id: string | undefined): ServiceLine | undefined =>
  sale.salesServiceList.find((line) => line.id === id && !isGift(line));

/** Which goods the views of a box show. Null: the store doesn't say, and the box isn't sold without them. */
function boxPages({ id, type, cardName }: ServiceRecord): Partial<ServiceLine> | null {
  if (type !== 'box') return {};
  const answer = answerTo([SERVICES, 'getServiceBoxInfo', id]);
  if (answer.end === 'done') return { requiredOutWay: '1', optionalOutWay: '1', ...answer.data };
  showBox({ text: `未能查询套盒内容：${refusalIn(answer)}`, title: cardName, kind: 'error' });
  return null;
}

/** The line without the promotions or coupons that a change would make wrong; undefined: the cashier keeps them. */
async function freedLine(
  sale: Sale,
  line: ServiceLine,
  reasons: { promotion: string; coupon: string },
): Promise<ServiceLine | undefined> {
  if (!line.inPromotion && !line.inTicketFlag) return line;
  const free = line.inPromotion
    ? await releaseServices(sale, 'promotions', reasons.promotion)
    : await releaseServices(sale, 'coupons', reasons.coupon);
  return free ? lineOf(sale, line.id) : undefined;
}

/** Gifts and coupons keep the quantity with which they came. */
const mayChange = (line: ServiceLine): boolean => !isGift(line) && !line.ticketFlag;

/** Opens the typing of a quantity, or closes it. */
export async function typeServices(sale: Sale, given: ServiceLine | undefined): Promise<void> {
  if (!given || !mayChange(given)) return;
  const isOpen = given.showinput;
  const reasons = { promotion: '修改参与促销服务数量', coupon: '修改参与用券服务数量' };
  const line = isOpen ? given : await freedLine(sale, given, reasons);
  if (!line) return;
  choose(sale, line);
  Object.assign(line, { cardNumber: cleanQuantity(line.cardNumber), showinput: !isOpen });
}

/** There is always one left. */
export async function stepServices(sale: Sale, given: ServiceLine, by: 1 | -1): Promise<void> {
  if (!mayChange(given) || given.cardNumber + by < 1) return;
  const line = await freedLine(sale, given, { promotion: '变更数量', coupon: '变更数量' });
  if (!line) return;
  line.cardNumber += by;
  choose(sale, line);
}

/** A gift leaves with the promotions that brought it, a coupon with all others. */
export async function delService(sale: Sale): Promise<void> {
  const line = sale.salesServiceList.findLast(({ checked }) => checked);
  if (!line) {
    showBox({ text: '请选择需要删除的服务' });
    return;
  }
  if (isGift(line)) await releaseServices(sale, 'promotions', '删除赠送服务');
  else if (line.ticketFlag) await releaseServices(sale, 'coupons', '删除优惠券');
  else {
    const left = await freedLine(sale, line, { promotion: '删除带促销的服务', coupon: '删除服务' });
    if (!left) return;
    sale.salesServiceList = sale.salesServiceList.filter((each) => each !== left);
  }
  choose(sale, sale.salesServiceList[0]);
}
