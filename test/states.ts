/**
 * Where a cashier can be: each screen with its dialogs and lists. Who builds a screen adds its lines. The tests that go
 * through all of them begin each at an empty cart.
 */
import type { FollowedTill } from './followed-till';

/** A key by its name, a code or a number as a scanner reads it, or something else that a hand does. */
type Step = string | ((till: FollowedTill) => Promise<unknown>);

/**
 * One row of the tables below. openState reads just open and shows; operator, parameters and does
 * have no effect there, so whoever starts the till has to take care of them. The name of a state
 * is its key in the table.
 */
export interface State {
  /**
   * The way there from an empty cart, step by step. An empty list means that the empty cart is
   * itself the state. For example ['F4', liu, rice] opens the field for members, scans a mobile
   * number into it and then scans an article into the cart.
   */
  open: Step[];
  /** What is there then: a dialog by its name, or a text. */
  shows: string;
  /** The manager, unless he may do too much. */
  operator?: string;
  /** Those of the shop. */
  parameters?: Record<string, string>;
  /** Where a habit is just what is asked for: what it does. */
  does?: Record<string, string[]>;
}

/**
 * Tells keys from codes by their shape alone. Keys are one or two capitalised words (Enter,
 * ArrowDown), F with digits (F8), or a modifier with anything after it (Alt+9, Control+PageUp).
 * Everything else is scanned: 1184, 5*6999010100029, and TH0001 too, as its second letter is a
 * capital. A code shaped like F12 would be pressed as a key, and a key of three words or a single
 * letter would be scanned; such steps have to be written as functions.
 */
const isKey = /^(?:[A-Z][a-z]+(?:[A-Z][a-z]+)?|F\d+|(?:Control|Alt|Shift)\+.+)$/;

/** Leads from an empty cart into the state. */
export async function openState(till: FollowedTill, { open, shows }: State): Promise<void> {
  // One step after the other, each awaited: most keys mean something only on the screen or in the
  // dialog that the step before has opened.
  for (const step of open) {
    // Functions come first, because the pattern can be asked about text alone.
    if (typeof step === 'function') await step(till);
    else if (isKey.test(step)) await till.press(step);
    else await till.scan(step);
    // The rest follows the last step as well, so the screen has had a moment before anybody looks
    // for what it shows.
    await till.rest(100);
  }
  // Taken after the steps, for the one look at the result.
  const { page } = till;
  // What begins with # or iframe is a selector, and anything else is a text to be found on the
  // page. '#goods_search' is looked up by its id, '共 1 件' by its words. The words may be part of a
  // longer text, so a row can name just the piece that matters, such as a number of a sale.
  const shown = /^(#|iframe)/.test(shows) ? page.locator(shows) : page.getByText(shows);
  // A text may stand in several places, and without first() the wait would fail for more than one
  // match. It waits until that first match is visible, not just present.
  await shown
    .first()
    .waitFor({ timeout: 20_000 })
    .catch(async () => {
      // Replaces the bare timeout with what the till shows instead. That usually tells which step
      // went astray, since a wrong turn early in the list comes to light no sooner than here.
      throw new Error(`${shows} isn’t there, but: ${await till.texts()}`);
    });
}

/**
 * For amounts and counts. A plain '50' in a list isn't a key by its shape and would go to
 * till.scan; this hands it to till.type, and the row adds its own Enter if it needs one.
 */
const typed = (text: string) => (till: FollowedTill) => till.type(text);
/**
 * For text that no key can write, such as 张伟. It arrives in the focused field as input alone,
 * without key presses, so an Enter has to follow as a step of its own.
 */
const written = (text: string) => (till: FollowedTill) => till.page.keyboard.insertText(text);
/** An Enter with nothing typed is one too many while the cashier can't have read what is on the screen. */
const read = (till: FollowedTill) => till.page.waitForTimeout(1000);
/** On what lies on top. */
const click = (caption: string) => (till: FollowedTill) =>
  till.page.locator('dialog, main').last().getByRole('button', { name: caption }).first().click();
/**
 * Goes to a screen by its address instead of by keys.
 */
const address = (path: string) => (till: FollowedTill) =>
  till.page.evaluate((hash) => {
    // Changing the hash doesn't load the page anew, so the login and the running program stay. The
    // path is handed over as an argument, because this function runs in the browser and can't see
    // the variables around it.
    location.hash = hash;
  }, path);

/**
 * Articles by their codes. They go to the scanner like any other code, the short 1184 too. Rows
 * choose among them by price where the sum matters: 1184 is the cheap one, for a payment that a
 * small amount covers and for an exchange that pays money out.
 */
const [rice, milk, apple, liquid] = ['6999010300016', '6999010100043', '1184', '6999020300020'] as const;

/** 陈静 has some money on her card, 刘洋 coupons of every kind, 韩雪 books and coupons of brands. */
const [chen, liu, han] = ['13900000001', '13900000002', '13900000013'] as const;

/** Where a text is asked for, whatever is typed is one. */
const typedHabits = (stored: string) => ({
  'F4, a mobile, Enter': [stored],
  'digits, Enter': [stored],
});
/** Where the label of a new card is scanned, any code is one. */
const scannedHabits = (stored: string) => ({
  'the next member is scanned, Escape': [stored],
  'an article is scanned, Enter': [stored],
});

/**
 * The cart and what opens over it. Most rows put one article in first, so that it can be seen
 * whether a dialog opens over a sale that has begun. Where only a field gets the focus, as for the
 * quantity, members or guides, the text is that of the cart itself, 共 1 件. F5 puts a sale aside
 * and F6 lists such sales; the row 'held sales beside a cart' scans another article between the
 * two, so the list opens while the cart isn't empty. The row for the manager's consent needs
 * operator 1001, from whom the till asks it.
 */
const cart: Record<string, State> = {
  'an empty cart': { open: [], shows: '共 0 件' },
  'a cart': { open: [rice], shows: '共 1 件' },
  'a member’s cart': { open: ['F4', liu, rice], shows: '刘洋' },
  'the quantity': { open: [rice, 'F2'], shows: '共 1 件' },
  'the field for members': { open: [rice, 'F4'], shows: '共 1 件' },
  'the field for guides': { open: [rice, 'F3'], shows: '共 1 件' },
  'a code that nobody knows': { open: [rice, '404404404'], shows: '没有查找到数据' },
  'goods with the same code': { open: ['6999010100050'], shows: '#goods_search' },
  'the search for goods': { open: [rice, 'F7'], shows: '#findGoodsModal' },
  'brands in the search': { open: ['F7', click('全部')], shows: '#searchGoodsBrand' },
  'codes of pieces': { open: ['6999030100047'], shows: '#base_security_code' },
  'the function menu': { open: [rice, 'F1'], shows: '#functionMenuList' },
  'the guides': { open: [rice, 'F3', 'Enter'], shows: '#guide_search' },
  'the guides of a line': { open: [rice, 'Alt+f'], shows: '#guide_search' },
  'held sales': { open: [rice, 'F5', 'F6'], shows: '#goods_search' },
  'held sales beside a cart': { open: [rice, 'F5', apple, 'F6'], shows: '#goods_search' },
  'a held sale': { open: [rice, 'F5', 'F6', 'F2'], shows: '#tempOrderDetailModal' },
  'an online order that is looked for': { open: [rice, 'Shift+F9'], shows: '#get_oto_goods' },
  'units that stay': { open: [rice, 'Control+F7'], shows: '#input_single_deposit' },
  'all that stays': {
    open: ['F4', liu, rice, 'Control+F7', typed('1'), 'Enter', 'Control+F8'],
    shows: '#deposit_detail',
  },
  'all that was sold': { open: [rice, 'Control+s'], shows: '#sales_detail_list' },
  'the balance of a gift card': { open: [rice, 'Shift+F7'], shows: '#giftCardConditionsModal' },
  'the cash drawer': { open: [rice, 'Control+PageUp'], shows: '#openCashDrwa' },
  'cash for the bank': { open: [rice, 'Control+o'], shows: '#saveCash' },
  'data fetched anew': { open: [rice, 'Alt+9'], shows: '#posDataSyn' },
  'the manager’s consent': {
    operator: '1001',
    open: [rice, 'Control+Delete'],
    shows: '#third_party_authorization',
  },
  'the locked till': { open: [rice, 'Control+ArrowUp'], shows: '#lockScreen' },
};

/**
 * What concerns a member. A row that opens something of his, such as his balances or coupons,
 * first names him with F4 and his mobile and then scans an article. A row about the search itself
 * does it the other way round, with the article already in the cart. The name 张伟 fits two members,
 * so a list opens instead of one being taken. In the question for a new mobile digits are a valid
 * answer, and typedHabits('updateMsMobile') says so: both of its habits end in that one call.
 */
const members: Record<string, State> = {
  'two members of a name': { open: [rice, 'F4', written('张伟'), 'Enter'], shows: '#goods_search' },
  'a member who isn’t found': { open: [rice, 'F4', '13712345678'], shows: '未找到会员信息' },
  'a member who owes': { open: [rice, 'F4', '13900000023'], shows: '是否处理还款' },
  'a member’s proof': { open: [rice, 'F4', '13900000006'], shows: '#input_member_auth' },
  'a new member': { open: [rice, 'F10'], shows: '#newMsMember_add' },
  'a member’s data': { open: ['F4', chen, rice, 'Control+F2'], shows: '#newMsMember_add' },
  'a member’s balances': { open: ['F4', chen, rice, 'Control+F3'], shows: '#memberBalances' },
  'a member’s new mobile': {
    open: ['F4', chen, rice, 'Control+F6'],
    shows: '#text_question',
    does: typedHabits('updateMsMobile'),
  },
  'a member’s coupons': { open: ['F4', liu, rice, 'Control+F9'], shows: '#memberTicketModal' },
  'how many coupons': {
    open: ['F4', liu, rice, 'Control+F9', 'ArrowDown', 'Enter'],
    shows: '#useMergeTicketModal',
  },
  'a member’s voucher': { open: ['F4', liu, rice, 'Control+F12'], shows: '#third-ticket-verify' },
  'a member’s baskets': { open: ['F4', chen, rice, 'Control+F1'], shows: '#smg_order_box' },
  'an activity for new customers': { open: ['F4', liu, '6999030100030'], shows: '#member_joint_qrcode' },
};

/**
 * Reductions. Promotions take two of the same article in the first row. In the second, 5* before
 * the code stands for the quantity, and the whole string is scanned as one code; Space then marks
 * the promotion whose gifts are to be chosen.
 */
const bargains: Record<string, State> = {
  promotions: { open: [rice, rice, 'F9'], shows: '#sales_promotion_box' },
  'gifts of a promotion': { open: ['F4', liu, '5*6999010100029', 'F9', 'Space'], shows: '#area_goods_box' },
  'all promotions': { open: [rice, 'Shift+F10'], shows: '#all_promotion_box' },
  'a discount of a line': { open: [rice, 'F11'], shows: '#goods_bill_discount' },
  'a discount of the bill': { open: [rice, 'F12'], shows: '#goods_bill_discount' },
};

/**
 * Sales of something else than plain goods; each begins with the combination that changes the
 * mode. Shift+F3 takes codes of services, Shift+F4 those of gift cards, Control+Home and
 * Control+End open the list of activities. The row 'the services' needs the pause of read, as its
 * Enter comes with nothing typed. Where F4 or F3 stands before F8, a member or a guide is entered
 * ahead of the payment. Orders paid in part accept a small amount, so digits and Enter settle and
 * print there.
 */
const modes: Record<string, State> = {
  'a sale of services': { open: ['Shift+F3', 'FW001'], shows: '共 1 件' },
  'the services': { open: ['Shift+F3', read, 'Enter'], shows: '#goods_search' },
  'a box of services': { open: ['Shift+F3', 'FW008', 'Control+Insert'], shows: '#service_box' },
  'a service that is paid': { open: ['Shift+F3', 'FW002', 'F4', liu, 'F8'], shows: '#payReceivedMoney' },
  'a sale of gift cards': { open: ['Shift+F4', '70000101'], shows: '共 1 件' },
  'a gift card that is paid': {
    open: ['Shift+F4', '70000101', 'F3', '2001', 'F8'],
    shows: '#payReceivedMoney',
  },
  'activities before their day': { open: ['Control+Home'], shows: '#pre_activity_list' },
  'an activity’s promotions': {
    open: ['Control+Home', 'ArrowDown', click('活动促销')],
    shows: '#pre_activity_promotions',
  },
  'an activity’s goods that are paid': {
    open: ['Control+Home', 'Enter', 'F4', liu, rice, rice, 'F8'],
    shows: '#payReceivedMoney',
  },
  'goods ordered ahead': { open: ['Control+End'], shows: '#pre_activity_list' },
  'goods ordered ahead that are paid in part': {
    open: ['Control+End', 'ArrowDown', 'Enter', 'F4', liu, '6999030100016', 'F8'],
    shows: '#payReceivedMoney',
    does: { 'digits, Enter': ['settlementPreSales', 'printRaw'] },
  },
  'an order that is fetched': { open: ['Alt+y', 'YSD0001', 'F10'], shows: '已付 100.00' },
};

/**
 * The payment and what opens from it. Rows for one path grow by a key at a time: Control+9 makes
 * it a delivery, Control+7 then opens where it goes, and F4 there the addresses. When a step on
 * such a path changes, the longer rows change with it. How much is owed matters as well: with the
 * cheap article digits and Enter settle the sale, while 5 for the rice is refused with 不合理的实收金额.
 * In the last row a parameter of the shop puts the choice of a guide before the payment, so the
 * same F8 ends in another dialog.
 */
const payment: Record<string, State> = {
  'the payment': { open: [rice, 'F8'], shows: '#payReceivedMoney' },
  'the payment of a member': { open: ['F4', liu, rice, 'F8'], shows: '#payReceivedMoney' },
  'the payment of little money': {
    open: [apple, 'F8'],
    shows: '#payReceivedMoney',
    does: { 'digits, Enter': ['settlementSales', 'printRaw'] },
  },
  'a payment by phone': { open: [rice, 'F8', 'F2'], shows: '#authcode' },
  'a payment by card': { open: [rice, 'F8', 'F4'], shows: '#submit_results_money' },
  'a payment from an account': { open: ['F4', liu, rice, 'F8', 'F5'], shows: '#submit_results_money' },
  'a payment by gift card': { open: [rice, 'F8', 'F6'], shows: '#submit_results_money' },
  'a payment in several ways': { open: [rice, 'F8', 'F11'], shows: '#submit_results_money' },
  'remarks on a payment': { open: [rice, 'F8', 'Control+2'], shows: '#submit_results_money' },
  'an amount that isn’t enough': { open: [rice, 'F8', typed('5'), 'Enter'], shows: '不合理的实收金额' },
  'a sum agreed on': { open: [rice, 'F8', 'Control+F11'], shows: '#input_zero_discount' },
  'receipts of the fixed code': { open: [rice, 'F8', 'F9'], shows: '#select_static_code_box' },
  'a receipt that is looked for': {
    open: [rice, 'F8', 'F9', click('收款查询')],
    shows: '#findStaticCodeModal',
  },
  'coupons of brands': {
    open: ['F4', han, '6999030200013', rice, 'F8', 'Control+F3'],
    shows: '#select_brand_coupon_modal',
  },
  'goods that stay are paid': { open: ['F4', liu, rice, 'Alt+0', 'F8'], shows: '#payReceivedMoney' },
  'a delivery is paid': { open: ['F4', liu, rice, 'F8', 'Control+9'], shows: '#payReceivedMoney' },
  'the delivery of a payment': {
    open: ['F4', liu, rice, 'F8', 'Control+9', 'Control+7'],
    shows: '#send_home_model',
  },
  'addresses for a delivery': {
    open: ['F4', liu, rice, 'F8', 'Control+9', 'Control+7', 'F4'],
    shows: '#souvenir_edit',
  },
  'coupons for the freight': {
    open: ['F4', liu, rice, 'F8', 'Control+9', 'Control+8'],
    shows: '#member_freight_ticket_box',
  },
  'a phone that didn’t pay': { open: [rice, 'F8', 'F2', '130000000000000091'], shows: '顾客没有被扣款' },
  'the guides, before the payment': {
    open: [rice, 'F8'],
    shows: '#guide_search',
    parameters: { 'pos.need.seller.busitype': 'goods' },
  },
};

/**
 * The way to a return with one article in it: the sale TH0001 is looked up and its milk scanned.
 * Longer rows copy these steps and add their keys. The row 'a return' holds this very list, so it
 * must not be changed in place.
 */
const returned = ['Control+F10', 'TH0001', 'Enter', milk];
/**
 * An exchange has two halves. The first F8 opens the one for what comes back, where the milk is
 * scanned, and the second F8 goes on to what is taken for it. Another F8, added by the rows, leads
 * to the money.
 */
const exchanged = ['Control+e', 'TH0001', 'F8', milk, 'F8'];
/**
 * Returns, with a slip or without, and exchanges. After Control+F10 the arrows choose the kind:
 * right for all of the sale, left for no slip, each confirmed with Enter. The three ends of an
 * exchange come from what is scanned in its halves: rice for milk leaves something to pay, an
 * apple for two milks gives money back, and milk for milk is even. The even one ends in the same
 * dialog as the one that pays out.
 */
const returns: Record<string, State> = {
  'a sale that comes back': { open: [rice, 'Control+F10'], shows: '#return_goods' },
  'a sale that has won a prize': { open: ['Control+F10', 'TH0030', 'Enter'], shows: '是否继续退货' },
  'a return': { open: returned, shows: '共 1 件' },
  'units that come back': { open: [...returned, 'F2'], shows: '#return_goods_info' },
  'codes that come back': {
    open: ['Control+F10', 'TH0027', 'Enter', '6999030100047'],
    shows: '#base_security_code',
  },
  'a return of all': { open: ['Control+F10', 'TH0001', 'ArrowRight', 'Enter'], shows: '全部商品已列入' },
  'a return without a slip': { open: ['Control+F10', 'ArrowLeft', 'Enter', rice], shows: '共 1 件' },
  'a refund': { open: [...returned, 'F8'], shows: '#refund_results_money' },
  'a refund without a slip': {
    open: ['Control+F10', 'ArrowLeft', 'Enter', rice, 'F8'],
    shows: '#refund_results_money',
  },
  'a refund that is confirmed': { open: [...returned, 'F8', 'Enter'], shows: '是否确认退货' },
  'an exchange: what comes back': { open: ['Control+e', 'TH0001', 'F8', milk], shows: '共 1 件' },
  'an exchange: what is taken for it': { open: [...exchanged, liquid], shows: '共 1 件' },
  'an exchange that is paid': { open: [...exchanged, rice, 'F8'], shows: '#payReceivedMoney' },
  'an exchange that pays money out': {
    open: ['Control+e', 'TH0001', 'F8', milk, milk, 'F8', apple, 'F8'],
    shows: '#submit_refund_money',
  },
  'an even exchange': { open: [...exchanged, milk, 'F8'], shows: '#submit_refund_money' },
};

/** The example shop remembers its past when somebody looks for a sale to exchange. */
const recorded = ['Control+e', 'Escape', 'Control+d', 'F5'];
/**
 * A phone payment that fails, with the sale then handed over to the records by the button in the
 * dialog. It starts from the cart and doesn't need the steps of recorded, because the sale it
 * looks at is its own.
 */
const unpaid = [rice, 'F8', 'F2', '130000000000000091', click('转销售记录处理')];
/**
 * Looking at sales that are over. Rows built on recorded name a sale by its number, which the
 * example shop has to know: TH0001 for returns and refunds, TH0006 for a delivery. The part after
 * a colon tells what is opened from the screen named before it. The exchange of goods for goods
 * goes deepest: one Enter opens the lines of the sale, the next the substitutes, and the confirmed
 * row scans a substitute before it is asked for the last time.
 */
const records: Record<string, State> = {
  'sales records': { open: [...recorded, 'TH0001'], shows: '销售单 TH0001' },
  'sales records: a return': { open: [...recorded, 'TH0001', 'F11'], shows: '#staged_return' },
  'sales records: a refund': {
    open: [...recorded, 'TH0001', 'F11', click('全部商品'), 'F8'],
    shows: '#refund_results_money',
  },
  'sales records: a delivery': {
    open: [...recorded, 'TH0006', 'Control+F7'],
    shows: '#change_delivery_money',
  },
  'sales records: unpaid': { open: unpaid, shows: '继续收款' },
  'sales records: whether a phone has paid': { open: [...unpaid, 'F8'], shows: '请确认客户是否支付成功' },
  'sales that customers pay themselves': { open: ['Alt+i', 'F5'], shows: 'ZF0001' },
  'sales paid at the door': { open: ['Alt+w'], shows: '送达收款' },
  'what the driver brings': { open: ['Alt+w', 'F8'], shows: '#submit_results_money' },
  'sales for an exchange': { open: ['Control+e'], shows: '全部换货' },
  'records of exchanges': { open: ['Control+g'], shows: '退换货单' },
  'an exchange that was left': { open: ['Control+g', 'F6', 'TH0016', 'F8'], shows: '请确认客户是否支付成功' },
  'goods for goods': { open: ['Alt+h', 'TH0027'], shows: '销售单 TH0027' },
  'goods for goods: lines': { open: ['Alt+h', 'TH0027', 'Enter'], shows: '#goods_exchange' },
  'goods for goods: substitutes': {
    open: ['Alt+h', 'TH0027', 'Enter', 'Enter'],
    shows: '#goods_exchange_panel',
  },
  'goods for goods: confirmed': {
    open: ['Alt+h', 'TH0026', 'Enter', 'Enter', '6999030200020', 'Enter', 'F6', 'Enter', 'F1'],
    shows: '请确认需要进行换货',
  },
  'goods for goods: records': { open: ['Alt+6'], shows: '换货小票' },
};

/**
 * Goods that stay in the shop or are sent home. Some rows scan a number to get at one record;
 * others, such as the remarks or the guides, press their key on the screen as it opens. F2 after
 * Alt+q goes to a member's goods, and F2 again to the records. A text such as 可取 13 counts what
 * the example shop holds for that member, so it has to follow when those goods change.
 */
const kept: Record<string, State> = {
  'goods to be left': { open: ['Alt+j', 'TH0006'], shows: '寄存：销售单' },
  'goods to be left: where they are fetched': { open: ['Alt+j', 'F3'], shows: '#pickUpShops' },
  'goods to be left: confirmed': {
    open: ['Alt+j', 'TH0006', click('全部寄存'), 'F8'],
    shows: '是否确认寄存',
  },
  'goods to be fetched': { open: ['Alt+q', 'JTH0019'], shows: '寄存单 JTH0019' },
  'goods to be fetched: confirmed': { open: ['Alt+q', 'JTH0019', 'F8'], shows: '是否确认取货' },
  'goods to be fetched: guides': { open: ['Alt+q', 'F3'], shows: '#guide_search' },
  'goods to be fetched: given back': { open: ['Alt+q', 'Control+Delete'], shows: '#refuse_sales_modal' },
  'a member’s goods': { open: ['Alt+q', 'F2', '13912345678'], shows: '可取 13' },
  'a member’s goods: confirmed': {
    open: ['Alt+q', 'F2', '13912345678', click('全部'), 'F8'],
    shows: '#base_pick_modal',
  },
  'records of goods that were fetched': { open: ['Alt+q', 'F2', 'F2'], shows: '取货记录' },
  'sales to be sent home': { open: ['Control+b'], shows: '转为送货上门' },
  'sales to be sent home: where to': {
    open: ['Control+b', 'TH0001', 'Space', 'Control+F5'],
    shows: '#send_home_model',
  },
  deliveries: { open: ['Control+l'], shows: '提取单 TQ0014' },
  'deliveries: whether a phone has paid': {
    open: ['Control+l', 'TQ0001', 'F8'],
    shows: '请确认客户是否支付成功',
  },
  'deliveries: given up': { open: ['Control+l', 'TQ0006', 'Control+F8'], shows: '#refund_results_money' },
  'deliveries: what each sender brings': { open: ['Control+l', 'Control+F6'], shows: '#showSendGoodsModal' },
  'deliveries: their goods': { open: ['Control+l', 'F11'], shows: '#findSendHomeGoodsModal' },
  'what each sender brings': { open: ['Control+k'], shows: '派送单 STQ0014' },
  'what each sender brings: to whom': { open: ['Control+k', 'F4'], shows: '#souvenir_edit' },
  'what each sender brings: given up': { open: ['Control+k', 'Control+F8'], shows: '确定取消送货上门' },
  'what each sender brings: remarks': { open: ['Control+k', 'F10'], shows: '#input_stockUpRemarks' },
  'what each sender brings: packed': { open: ['Control+k', 'F11'], shows: '请确认是否备货完成' },
};

/**
 * Orders made ahead, online or by phone. An online order gets its guide before it goes further: F3
 * opens the guides and Enter takes one, and then F8, F2 or the button for a courier follows. The
 * row that ends at the guides is thus the first half of those. The reason for a refusal is free
 * text, so typed digits are stored as one, which typedHabits('refuseO2oRefund') allows for.
 */
const orders: Record<string, State> = {
  'orders of activities': { open: ['Alt+a', 'TQX0001'], shows: '活动提前享 TQX0001' },
  'orders of activities: a sale': { open: ['Alt+a', 'TQX0001', 'F10'], shows: '#transSales' },
  'orders of activities: a sale that stays': { open: ['Alt+a', 'TQX0001', 'F3'], shows: '#transSales' },
  'orders of activities: fetched': { open: ['Alt+a', 'TQX0001', click('取货')], shows: '#pickPreSales' },
  'orders of activities: paid back': { open: ['Alt+a', 'TQX0001', 'F11'], shows: '#refund_results_money' },
  'orders of activities: unpaid': { open: ['Alt+a', 'F6', 'TQX0008', 'F8'], shows: '请确认客户是否支付成功' },
  'orders of goods': { open: ['Alt+y', 'YSD0002'], shows: '商品预售 YSD0002' },
  'orders of goods: fetched': { open: ['Alt+y', 'YSD0002', click('取货')], shows: '#pickPreSales' },
  'orders of goods: paid back': { open: ['Alt+y', 'YSD0002', 'F11'], shows: '#refund_results_money' },
  'many orders at once': { open: ['Alt+1', 'TQP0001', 'F2'], shows: '批量出单' },
  'many orders at once: confirmed': { open: ['Alt+1', 'TQP0001', 'F2', 'F10'], shows: '#batchTransSales' },
  'records of fetched orders': { open: ['Alt+2'], shows: '提货单 TTQX0002' },
  'online orders': { open: ['Alt+o', '90010002'], shows: '线上订单 WS0002' },
  'online orders: guides': { open: ['Alt+o', '90010002', 'F3'], shows: '#guide_search' },
  'online orders: the customer’s code': {
    open: ['Alt+o', '90010001', 'F3', 'Enter', 'F8'],
    shows: '#check_pick_code',
  },
  'online orders: paid back': {
    open: ['Alt+o', '90010007', 'F11'],
    shows: '#handWordRefundShopO2OOrder_modal',
  },
  'online orders: why they aren’t paid back': {
    open: ['Alt+o', '90010007', 'F12'],
    shows: '#refuse_OTO_modal',
    does: typedHabits('refuseO2oRefund'),
  },
  'online orders: remarks': { open: ['Alt+o', '90010002', 'Control+F2'], shows: '#change_remark_modal' },
  'online orders: a courier': {
    open: ['Alt+o', '90010003', 'F3', 'Enter', click('快递')],
    shows: '#expressDelivery_modal',
  },
  'online orders: who brings them': {
    open: ['Alt+o', '90010003', 'F3', 'Enter', 'F2'],
    shows: '#selfDelivery_modal',
  },
  'an online order': { open: ['Shift+F9', '90010001'], shows: '线上订单取货 WS0001' },
  'orders by phone': { open: ['Alt+p'], shows: '电销订单 DX0001' },
  'orders by phone: paid': { open: ['Alt+p', 'DX0002', 'F8'], shows: '#payReceivedMoney' },
};

/**
 * Money and points on accounts. A top-up belongs to the member in the cart, who is therefore
 * entered before Alt+c; Control+r turns the same screen to paying back. Most other screens here
 * ask for the member or the card themselves. In the gift card's top-up the card is scanned but the
 * amount typed, as a scanned 50 would be a code. Member 13900000023 serves for credit as well as
 * for points. For credit the first Enter opens the payment and the second asks whether to repay.
 */
const accounts: Record<string, State> = {
  'a top-up': { open: ['F4', chen, 'Alt+c'], shows: '充值后余额' },
  'a top-up that is confirmed': { open: ['F4', chen, 'Alt+c', 'Enter'], shows: '请核对信息' },
  'money back from an account': { open: ['F4', liu, 'Alt+c', 'Control+r'], shows: '退给顾客' },
  'money back that is confirmed': {
    open: ['F4', liu, 'Alt+c', 'Control+r', 'Enter'],
    shows: '请核对退款信息',
  },
  'an account’s changes': { open: ['F4', liu, 'Alt+c', click('充值退款记录')], shows: '重打印凭证' },
  'top-ups that were left open': { open: ['Alt+b'], shows: '查询并完成' },
  'a gift card’s top-up': { open: ['Alt+l', '70000001'], shows: '充值后余额' },
  'a gift card’s top-up that is confirmed': {
    open: ['Alt+l', '70000001', typed('50'), 'Enter'],
    shows: '请核对信息',
  },
  'a gift card’s changes': { open: ['Alt+l', '70000001', click('礼金卡记录')], shows: '礼金卡记录' },
  'orders of gift cards': { open: ['Alt+k', 'F6'], shows: '礼金卡订单 LJK0002' },
  'credit to be repaid': { open: ['Alt+z', '13900000023'], shows: 'KD0001' },
  'credit that is repaid': { open: ['Alt+z', '13900000023', 'Enter'], shows: '#payReceivedMoney' },
  'credit that is repaid: confirmed': {
    open: ['Alt+z', '13900000023', 'Enter', 'Enter'],
    shows: '是否确认还款',
  },
  'points for goods': { open: ['Alt+d', 'F4', '13900000023'], shows: '青柠家软毛牙刷' },
  'points for goods: confirmed': { open: ['Alt+d', 'F4', '13900000023', 'F8'], shows: '是否确认兑换' },
  'points for goods: records': { open: ['Alt+d', 'F4', '13900000023', 'Control+2'], shows: '#checkLogList' },
  'goods for points': { open: ['Alt+d', 'F4', '13900000023', 'F2'], shows: 'DH0001' },
  'goods for points: confirmed': { open: ['Alt+d', 'F4', '13900000023', 'F2', 'F11'], shows: '是否确认退还' },
  'points for money': { open: ['Alt+t', chen], shows: '可提现' },
  'points for money: paid out': { open: ['Alt+t', chen, 'F8'], shows: '#point_withdraw' },
};

/**
 * Memberships sold, renewed and given back. Tab leaves the field for the mobile, after which the
 * member's name or price is shown. The paid row needs a second Tab to reach the place for the
 * guide, where 2001 is scanned, before F8 opens the payment.
 */
const memberships: Record<string, State> = {
  'a membership': { open: ['Alt+m', liu, 'Tab'], shows: '刘洋' },
  'a membership: guides': { open: ['Alt+m', liu, 'Tab', 'F8'], shows: '#guide_search' },
  'a membership: paid': { open: ['Alt+m', liu, 'Tab', 'Tab', '2001', 'F8'], shows: '#payReceivedMoney' },
  'a renewal': { open: ['Alt+n', '13912345678', 'Tab'], shows: '老会员价' },
  'memberships given back': { open: ['Alt+r', '13900000014'], shows: '唐宁' },
  'memberships given back: confirmed': { open: ['Alt+r', '13900000014', 'F11'], shows: '请确认是否退卡' },
  'sales of memberships': { open: ['Alt+4', 'CJ0007'], shows: '超级会员购买 CJ0007' },
};

/**
 * Service cards, their reservations and their sales. Nearly all rows for cards open the same one,
 * 66000002, and differ in the key that follows. The new number for a card may be typed or scanned,
 * so that row joins both sets of habits; their names differ, so none is lost, and all four lead to
 * updateServiceNo.
 */
const services: Record<string, State> = {
  'service cards': { open: ['Alt+x', '66000002'], shows: '婴儿抚触十次卡' },
  'service cards: a use': {
    open: ['Alt+x', '66000002', 'F8'],
    shows: '#service_write_off',
    // So many uses, of which the store hasn't got enough.
    does: { 'digits, Enter': ['useServiceByNo'] },
  },
  'service cards: a use taken back': { open: ['Alt+x', '66000002', 'F12'], shows: '#service_write_off' },
  'service cards: who serves': { open: ['Alt+x', '66000002', 'F8', 'F3'], shows: '#technician_search' },
  'service cards: uses': { open: ['Alt+x', '66000002', 'F9'], shows: '#show_service_log_modal' },
  'service cards: a new number': {
    open: ['Alt+x', '66000002', 'F5'],
    shows: '#text_question',
    does: { ...typedHabits('updateServiceNo'), ...scannedHabits('updateServiceNo') },
  },
  'service cards: for somebody else': {
    open: ['Alt+x', '66000002', 'F10'],
    shows: '#transfer_service_modal',
  },
  'service cards: given back': { open: ['Alt+x', '66000002', 'F11'], shows: '#refund_service_modal' },
  reservations: { open: ['Alt+u'], shows: 'YY0001' },
  'reservations: another time': { open: ['Alt+u', 'F8'], shows: '#change_preserve' },
  'sales of services': { open: ['Alt+s', 'FWD0011'], shows: '服务销售单 FWD0011' },
  'sales of services: whether a phone has paid': {
    open: ['Alt+s', 'FWD0011', 'F8'],
    shows: '请确认客户是否支付成功',
  },
};

/**
 * Vouchers of the shop and of platforms. The platform rows build on each other: the code is
 * scanned, then the member it is for, and F8 uses it. That last row ends after the deed, not at a
 * question, so it changes what the store holds.
 */
const vouchers: Record<string, State> = {
  'vouchers for goods': { open: ['Alt+v', '13900000009'], shows: '奶粉组合抵扣券' },
  'vouchers for goods: which': {
    open: ['Alt+v', '13900000009', 'Tab', 'Enter'],
    shows: '#goods_deduction_panel',
  },
  'vouchers for goods: records': { open: ['Alt+5'], shows: '抵扣单' },
  'vouchers of platforms': { open: ['Alt+g', 'DY10001'], shows: '满100减10元券' },
  'vouchers of platforms: whose': { open: ['Alt+g', 'DY10001', chen], shows: '陈静' },
  'vouchers of platforms: used': { open: ['Alt+g', 'DY10001', chen, 'F8'], shows: '核销成功' },
  'vouchers of platforms: records': { open: ['Alt+7'], shows: '核销记录' },
};

/**
 * What belongs to the shop and not to a sale. Three screens are opened by their address and the
 * others by keys. The back office is recognised by its frame: 'iframe' is taken as a selector, not
 * as a text. The labels need an article ticked before F8 asks for a printer.
 */
const shop: Record<string, State> = {
  takings: { open: ['Shift+F12'], shows: '缴款交接' },
  'takings: confirmed': { open: ['Shift+F12', 'F8'], shows: '缴款单号' },
  'takings of this shift': { open: [address('#/demand/index')], shows: '当前班次缴款' },
  'takings of accounts': { open: [address('#/demand/account/list')], shows: '刷卡机' },
  'price labels': { open: ['Control+p', rice], shows: '已勾选 1' },
  'price labels: printed': { open: ['Control+p', rice, 'F8'], shows: '#printer_choose_modal' },
  'price labels: kinds of goods': { open: ['Control+p', 'F6'], shows: '#searchGoodsKind' },
  posters: { open: ['Control+u', 'Enter'], shows: '饮料特惠月' },
  'templates of slips': { open: ['Control+f'], shows: '头部设置' },
  'keys of functions': { open: ['Alt+8'], shows: '快捷键设置' },
  'the back office': { open: [address('#/iframe/index')], shows: 'iframe' },
  'a list of accounts': { open: [address('#/account/list')], shows: '示例会员' },
};

/**
 * All groups in one table, in this order. Names have to differ across the groups as well: if two
 * groups had the same one, the later row would silently replace the earlier, and a state would go
 * untested. Prefixes such as 'sales records:' help to keep them apart.
 */
export const states: Record<string, State> = {
  ...cart,
  ...members,
  ...bargains,
  ...modes,
  ...payment,
  ...returns,
  ...records,
  ...kept,
  ...orders,
  ...accounts,
  ...memberships,
  ...services,
  ...vouchers,
  ...shop,
};
