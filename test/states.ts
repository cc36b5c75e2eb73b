/**
 * Where a cashier can be: each screen with its dialogs and lists. Who builds a screen adds its lines. The tests that go
 * through all of them begin each at an empty cart.
 */
import type { FollowedTill } from './followed-till';

/** A key by its name, a code or a number as a scanner reads it, or something else that a hand does. */
type Step = string | ((till: FollowedTill) => Promise<unknown>);

export interface State {
  open: Step[];
  /** What is there then: a dialog by its name, or a text. */
  shows: string;
  /** Parameters of the shop. */
  shop?: Record<string, string>;
}

const isKey = /^(?:[A-Z][a-z]+(?:[A-Z][a-z]+)?|F\d+|(?:Control|Alt|Shift)\+.+)$/;

/** Leads from an empty cart into the state. */
export async function open(till: FollowedTill, { open, shows }: State): Promise<void> {
  for (const step of open) {
    if (typeof step === 'function') await step(till);
    else if (isKey.test(step)) await till.press(step);
    else await till.scan(step);
    await till.rest();
  }
  const { page } = till;
  const shown = shows.startsWith('#') ? page.locator(shows) : page.getByText(shows);
  await shown.first().waitFor({ timeout: 5000 });
}

const typed = (text: string) => (till: FollowedTill) => till.type(text);
const written = (text: string) => (till: FollowedTill) => till.page.keyboard.insertText(text);
const click = (caption: string) => (till: FollowedTill) =>
  till.page.getByRole('button', { name: caption }).first().click();
const address = (path: string) => (till: FollowedTill) =>
  till.page.evaluate((hash) => {
    location.hash = hash;
  }, path);

const rice = '6999010300016';
const milk = '6999010100043';
const apple = '1184';
/** 陈静 has some money, 刘洋 coupons of every kind. */
const [chen, liu] = ['13900000001', '13900000002'];

const cashier: Record<string, State> = {
  'an empty cart': { open: [], shows: '请扫描商品' },
  'a cart': { open: [rice], shows: '共 1 件' },
  'a member’s cart': { open: ['F4', liu, rice], shows: '刘洋' },
  'the quantity': { open: [rice, 'F2'], shows: '共 1 件' },
  'the field for members': { open: [rice, 'F4'], shows: '共 1 件' },
  'the field for guides': { open: [rice, 'F3'], shows: '共 1 件' },
  'a code that nobody knows': { open: [rice, '404404404'], shows: '没有查找到数据' },
  'goods with the same code': { open: ['6999010100050'], shows: '#goods_search' },
  'the search for goods': { open: [rice, 'F7'], shows: '#findGoodsModal' },
  'the brands of goods': { open: ['F7', click('全部')], shows: '#searchGoodsBrand' },
  'codes of pieces': { open: ['6999030100047'], shows: '#base_security_code' },
  'two members of a name': { open: [rice, 'F4', written('张伟'), 'Enter'], shows: '#goods_search' },
  'a member who isn’t found': { open: [rice, 'F4', '13712345678'], shows: '未找到会员信息' },
  'a member’s proof': { open: [rice, 'F4', '13900000006'], shows: '#input_member_auth' },
  'a new member': { open: [rice, 'F10'], shows: '#newMsMember_add' },
  'a member’s data': { open: ['F4', chen, rice, 'Control+F2'], shows: '#newMsMember_add' },
  'a member’s balances': { open: ['F4', chen, rice, 'Control+F3'], shows: '#memberBalances' },
  'a member’s new mobile': { open: ['F4', chen, rice, 'Control+F6'], shows: '#text_question' },
  'the guides': { open: [rice, 'F3', 'Enter'], shows: '#guide_search' },
  'the guides of a line': { open: [rice, 'Alt+f'], shows: '#guide_search' },
  'the function menu': { open: [rice, 'F1'], shows: '#functionMenuList' },
  'held sales': { open: [rice, 'F5', 'F6'], shows: '#goods_search' },
  'held sales beside a cart': { open: [rice, 'F5', apple, 'F6'], shows: '#goods_search' },
  'a held sale': { open: [rice, 'F5', 'F6', 'F2'], shows: '#tempOrderDetailModal' },
  promotions: { open: [rice, rice, 'F9'], shows: '#sales_promotion_box' },
  'gifts of a promotion': {
    open: ['F4', liu, '5*6999010100029', 'F9', 'Space'],
    shows: '#area_goods_box',
  },
  'all promotions': { open: [rice, 'Shift+F10'], shows: '#all_promotion_box' },
  'a member’s coupons': { open: ['F4', liu, rice, 'Control+F9'], shows: '#memberTicketModal' },
  'how many coupons': {
    open: ['F4', liu, rice, 'Control+F9', 'ArrowDown', 'Enter'],
    shows: '#useMergeTicketModal',
  },
  'a voucher of a platform': { open: ['F4', liu, rice, 'Control+F12'], shows: '#third-ticket-verify' },
  'a discount of a line': { open: [rice, 'F11'], shows: '#goods_bill_discount' },
  'a discount of the bill': { open: [rice, 'F12'], shows: '#goods_bill_discount' },
  'baskets of a member': { open: ['F4', chen, rice, 'Control+F1'], shows: '#smg_order_box' },
  'an online order': { open: [rice, 'Shift+F9'], shows: '#get_oto_goods' },
  'units that stay': { open: [rice, 'Control+F7'], shows: '#input_single_deposit' },
  'all that was sold': { open: [rice, 'Control+s'], shows: '#sales_detail_list' },
  'the balance of a gift card': { open: [rice, 'Shift+F7'], shows: '#giftCardConditionsModal' },
  'the cash drawer': { open: [rice, 'Control+PageUp'], shows: '#openCashDrwa' },
  'cash for the bank': { open: [rice, 'Control+o'], shows: '#saveCash' },
  'data fetched anew': { open: [rice, 'Alt+9'], shows: '#posDataSyn' },
  'the locked till': { open: [rice, 'Control+ArrowUp'], shows: '#lockScreen' },
};

const payment: Record<string, State> = {
  'the payment': { open: [rice, 'F8'], shows: '#payReceivedMoney' },
  'the payment of a member': { open: ['F4', liu, rice, 'F8'], shows: '#payReceivedMoney' },
  'a payment by phone': { open: [rice, 'F8', 'F2'], shows: '#authcode' },
  'a payment by card': { open: [rice, 'F8', 'F4'], shows: '#submit_results_money' },
  'a payment from an account': { open: ['F4', liu, rice, 'F8', 'F5'], shows: '#submit_results_money' },
  'a payment by gift card': { open: [rice, 'F8', 'F6'], shows: '#submit_results_money' },
  'a payment in several ways': { open: [rice, 'F8', 'F11'], shows: '#submit_results_money' },
  'remarks on a payment': { open: [rice, 'F8', 'Control+2'], shows: '#submit_results_money' },
  'an amount that isn’t enough': { open: [rice, 'F8', typed('5'), 'Enter'], shows: '不合理的实收金额' },
  'a sum agreed on': { open: [rice, 'F8', 'Control+F11'], shows: '#input_zero_discount' },
  'a receipt of the fixed code': {
    open: ['F4', liu, rice, 'F8', 'F9', click('选择收款单')],
    shows: '#select_static_code_box',
  },
  'a delivery that is paid': { open: ['F4', liu, rice, 'F8', 'Control+9'], shows: '#submit_results_money' },
  'the delivery of a payment': {
    open: ['F4', liu, rice, 'F8', 'Control+9', 'Control+7'],
    shows: '#send_home_model',
  },
  'the addresses of a delivery': {
    open: ['F4', liu, rice, 'F8', 'Control+9', 'Control+7', 'F4'],
    shows: '#souvenir_edit',
  },
  'coupons for the freight': {
    open: ['F4', liu, rice, 'F8', 'Control+9', 'Control+8'],
    shows: '#member_freight_ticket_box',
  },
  'a phone that didn’t pay': {
    open: [rice, 'F8', 'F2', '130000000000000091'],
    shows: '顾客没有被扣款',
  },
};

export const states: Record<string, State> = { ...cashier, ...payment };
