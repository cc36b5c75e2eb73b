/** How the example shop's slips look, on either paper. Cells (`row`) stand two to a line. */

const plain = (name: string) => ({ name, as: '', mark: '' });
/**
 * Builds on `plain`, so `as` and `mark` are there as empty strings and only the alignment is
 * added. Each call makes a new object, so a `size`, `line` or `type` spread over one entry touches
 * no other.
 */
const centred = (name: string) => ({ ...plain(name), align: 'ct' });

/**
 * Spread at the top of most headers. `serviceCard` has its own pair because it puts the phone
 * beside the shop's name, and `withdraw` reads `{{shopName}}` with a capital N, so this one can't
 * stand in for either.
 */
const head = [
  { ...centred('{{title}}'), size: '2' },
  { ...centred('{{shopname}}'), line: 'ln' },
];
/**
 * Without a caption here, under the head of the slips for exchanges, orders and credit.
 * `groupVerify` reads the same placeholder with the caption 平台, so it can't take this entry.
 */
const printName = centred('{{printName}}');
/**
 * This and the next few entries are shared by reference between the templates: whoever changed a
 * field of one at run time would change it on all slips that list it. For another caption, copy it
 * first, as `groupVerify` does with `{ ...salesNo, as: '核销单号' }`.
 */
const salesNo = { name: '{{salesNo}}', as: '单号' };
/**
 * `demand` reads the same placeholder as the end of its period, under 结束, and so writes its own
 * entry.
 */
const date = { name: '{{date}}', as: '日期' };
/**
 * Reads `{{cashier}}`, not `{{user}}`. What `{{user}}` holds goes by the slip: 导购 on
 * `deductionTicket`, 收银员 in `accountChange`, 技师 in `useOfCard` and 缴款人 on `demand`.
 */
const cashier = { name: '{{cashier}}', as: '收银员' };
/**
 * Kept out of `document` because `goodsExchange` and `card` print the document's lines without a
 * member. The others add it themselves.
 */
const member = { name: '{{memberNo}}', as: '会员' };
/**
 * For slips that name the cashier. Those that don't, such as `deposit` and `sendhome`, list
 * `salesNo` and `date` singly.
 */
const document = [salesNo, date, cashier];
/** Here the shop's own word for the cashier names the guide. */
const accountChange = [
  { name: '{{paySeq}}', as: '单号' },
  date,
  { name: '{{user}}', as: '收银员' },
  { name: '{{guider}}', as: '导购' },
];

/** Goods lines begin with a line break, so what stands over them shares their item. */
const goods = plain('编码  品名  数量  单价  金额{{goodsList}}');

/**
 * Takes a whole line as it stands, which `service` needs, since its footer has no number of pieces
 * to set beside it. `counts` copies it and adds `row`, so this one stays without.
 */
const rounded = { name: '{{lessM}}', as: '抹零' };
/**
 * Two cells, and so exactly one line. Keep them together and even in number: with one taken out,
 * the other would pair with whatever cell comes next, or with none.
 */
const counts = [
  { name: '{{numbers}}', as: '件数', row: true },
  { ...rounded, row: true },
];
/**
 * The same `{{realM}}` is money to give back on `returnsales` and `refundpresales`. They write
 * their own entry with 应退, so a new slip for refunds must not take this one.
 */
const due = { name: '{{realM}}', as: '应收', size: '2' };
/**
 * Received, way of payment, change, in that order, mostly right after `due`. Slips for refunds and
 * top-ups take `{{paytype}}` alone, because they show neither money received nor change.
 */
const paid = [{ name: '{{total}}', as: '实收' }, { name: '{{paytype}}' }, { name: '{{dibsM}}', as: '找零' }];
/**
 * Another pair of cells for one line: what this sale earned, and what the member has after it. It
 * is on sales, their reprints and returns.
 */
const points = [
  { name: '{{memberPoint}}', as: '本次积分', row: true },
  { name: '{{memberPointTotal}}', as: '积分余额', row: true },
];
/**
 * Without a caption, so whatever the placeholder is filled with has to explain itself.
 */
const depositInfo = plain('{{depositInfo}}');
/**
 * Stands apart from `remarks` for the slips that want this line without the printed remarks and
 * the QR code, such as `deposit`, `prepick` and `credit`.
 */
const remark = plain('{{remark}}');
/**
 * Ends each footer that spreads it, with the QR code as the last thing on the slip. `type` marks
 * that entry as a code; no other entry in the templates has a `type`, so its text is the content
 * of the code and not a line to read.
 */
const remarks = [
  { name: '{{printRemarks}}', as: '备注' },
  remark,
  { ...centred('{{qrCodeImage}}'), type: 'qrcode' },
];
/**
 * The money part that `sales` and `reSales` have in common, so that a reprint can't drift from its
 * first slip. The pair of cells comes first and fills its line before `due` begins.
 */
const sale = [...counts, due, ...paid];

/** Who used a card of services, and what is left on it. */
const serviceCard = [
  { ...centred('{{title}}'), size: '2' },
  { ...centred('{{shopname}}{{shopphone}}'), line: 'ln' },
  date,
  { name: '{{machineCode}}', as: '收银机' },
  cashier,
  member,
  { name: '{{memberName}}', as: '姓名' },
  { name: '{{serviceNo}}', as: '卡号' },
  { name: '{{serviceName}}', as: '服务卡' },
  { name: '{{serviceType}}', as: '类型' },
];
/**
 * What is left on the card and how long it is valid. It follows the amount both on the slips of
 * `useOfCard` and on `servicerefundcard`.
 */
const afterUse = [
  { name: '{{serviceAmountBalance}}', as: '剩余' },
  { name: '{{serviceExpireTime}}', as: '有效期至' },
];
/**
 * Makes the slips for using a card and for taking that use back, which differ in the caption of
 * the amount alone: 本次使用 or 本次撤销. `servicerefundcard` shares the header and `afterUse` but not
 * this function, because it shows a way of payment and neither 技师 nor 序号. The header is one array
 * in all three, so an entry added to `serviceCard` appears on each of them.
 */
const useOfCard = (amount: string) => ({
  header: serviceCard,
  body: [
    { name: '{{serviceAmount}}', as: amount, size: '2' },
    ...afterUse,
    { name: '{{user}} {{userName}}', as: '技师' },
    { name: '{{serviceSeqNo}}', as: '序号' },
  ],
  footer: [{ name: '{{printRemarks}}', as: '备注' }, plain('顾客签名：')],
});

/** The delivery on receipts; most sales have none, and leave these lines empty. */
const sentTo = ['sendHomeTime', 'receivePersonName', 'receivePersonMoblie', 'wholeAdress'].map((name) =>
  plain(`{{${name}}}`),
);
/**
 * The same four placeholders as `sentTo`, in the same order, but with captions, for slips whose
 * purpose is the delivery. `sentTo` has none, so that no bare caption is left on a sale without a
 * delivery. The time must stay first: `o2osales` drops it with `slice(1)` and keeps 收货人, 电话 and
 * 地址.
 */
const delivered = [
  { name: '{{sendHomeTime}}', as: '送货时间' },
  { name: '{{receivePersonName}}', as: '收货人' },
  { name: '{{receivePersonMoblie}}', as: '电话' },
  { name: '{{wholeAdress}}', as: '地址' },
];

/**
 * Entries are put together once, when the module loads, so the shared constants above have to be
 * complete by then. The type asks for all three parts, which is why `prepick` and `ticket` give an
 * empty footer. It sees the entries as mere objects, though: a mistyped `as`, `size` or
 * placeholder compiles without complaint. Where a list follows its column titles, both stand in
 * one `name`. `{{goodsList}}` brings its own line break, while `{{cardList}}`, `{{serviceList}}`,
 * `{{demandList}}` and `{{goodsNumberList}}` have a `\n` written before them; mixing the two ways
 * up would give an empty line or none.
 */
export const SLIP_TEMPLATES: Record<string, Record<'header' | 'body' | 'footer', object[]>> = {
  sales: {
    header: [...head, ...document, member],
    body: [goods],
    footer: [...sale, ...points, depositInfo, ...sentTo, ...remarks],
  },
  reSales: {
    header: [...head, centred('{{reprintRemark}}'), ...document, member],
    body: [goods],
    footer: [...sale, ...points, depositInfo, ...sentTo, ...remarks],
  },
  returnsales: {
    header: [...head, ...document, member],
    body: [goods],
    footer: [{ name: '{{realM}}', as: '应退', size: '2' }, { name: '{{paytype}}' }, ...points, ...remarks],
  },
  goodsExchange: {
    header: [...head, printName, ...document, { name: '{{oriSalesNo}}', as: '原单号' }],
    body: [goods],
    footer: [
      { name: '{{refundAmount}}', as: '退货', row: true },
      { name: '{{salesAmount}}', as: '购货', row: true },
      // The difference is a cell beside the change, and stands alone when the customer gets money back.
      { name: '{{dibsM}}', as: '找零', row: true },
      { name: '{{exchangeDifference}}' },
      { name: '{{paytype}}' },
      depositInfo,
      ...remarks,
    ],
  },
  deductionTicket: {
    header: [...head, ...document, member, { name: '{{user}}', as: '导购' }],
    body: [goods],
    footer: [{ name: '{{numbers}}', as: '件数' }, remark],
  },
  exchangesales: {
    header: [
      ...head,
      { name: '{{exchangeNo}}', as: '换货单号' },
      { name: '{{salesNo}}', as: '原单号' },
      date,
      member,
      { name: '{{memberName}}', as: '姓名' },
      { name: '{{user}}', as: '导购' },
    ],
    body: [goods],
    footer: [{ name: '{{exchangeNum}}', as: '换货件数', size: '2' }, remark],
  },
  presales: {
    header: [...head, printName, ...document, member],
    body: [goods],
    footer: [
      due,
      { name: '{{payMoney}}', as: '已付' },
      { name: '{{preBalance}}', as: '待付' },
      ...paid,
      ...remarks,
    ],
  },
  orderpresales: {
    header: [...head, printName, ...document, { name: '{{preSalesId}}', as: '预售单号' }, member],
    body: [plain('品名  数量  单价  金额  提货{{goodsList}}')],
    footer: [
      due,
      { name: '{{payMoney}}', as: '已付定金' },
      { name: '{{payBalance}}', as: '本次实收' },
      ...paid,
      depositInfo,
      ...remarks,
    ],
  },
  prepick: {
    header: [...head, printName, salesNo, { name: '{{preSalesId}}', as: '订单号' }, date, member],
    body: [plain('品名  购买  本次提货  待提{{pickGoodsList}}'), remark],
    footer: [],
  },
  deposit: {
    header: [...head, salesNo, date, member],
    body: [plain('编码  品名  寄存  购买\n{{goodsNumberList}}')],
    footer: [depositInfo, remark],
  },
  depositPick: {
    header: [...head, salesNo, date, member, { name: '{{user}}', as: '导购' }],
    body: [plain('编码  品名  寄存  本次提取  剩余\n{{goodsNumberList}}')],
    footer: [remark],
  },
  groupVerify: {
    header: [
      ...head,
      { ...salesNo, as: '核销单号' },
      date,
      member,
      { name: '{{memberName}}', as: '姓名' },
      { name: '{{printName}}', as: '平台' },
      { name: '{{exchangeNo}}', as: '券码' },
      { name: '{{exchangeEntity}}', as: '兑换' },
      { name: '{{exchangeNumber}}', as: '数量' },
      { name: '{{exchangeGuideName}}', as: '导购' },
    ],
    body: [plain('编码  品名  兑换  带走  留店\n{{goodsNumberList}}')],
    footer: [remark],
  },
  refundpresales: {
    header: [...head, ...document, member],
    body: [goods],
    footer: [
      { name: '{{realM}}', as: '应退', size: '2' },
      { name: '{{goodsMoney}}', as: '商品金额' },
      { name: '{{payMoney}}', as: '已付定金' },
      { name: '{{paytype}}' },
      ...remarks,
    ],
  },
  sendhome: {
    header: [...head, salesNo, date, member],
    body: [plain('编码  品名  数量{{goodsList}}')],
    footer: [
      { name: '{{deliveryModeName}}', as: '配送方式' },
      ...delivered,
      { name: '{{logisticsCompany}}', as: '物流公司' },
      { name: '{{logisticsBill}}', as: '物流单号' },
      { name: '{{stockUpRemarks}}', as: '备货' },
      ...remarks,
    ],
  },
  o2osales: {
    header: [
      ...head,
      salesNo,
      { name: '{{pickSalesNo}}', as: '取货单' },
      date,
      { name: '{{user}}', as: '导购' },
      member,
    ],
    body: [goods],
    footer: [
      { name: '{{numbers}}', as: '件数' },
      due,
      { name: '{{deliveryTypeName}}', as: '配送' },
      { name: '{{deliveryOperator}}', as: '配送人' },
      { name: '{{logisticsCompany}}', as: '快递' },
      { name: '{{logisticsBill}}', as: '快递单号' },
      ...delivered.slice(1),
      remark,
    ],
  },
  takeout: {
    header: [...head, salesNo, date, member],
    body: [plain('编码  品名  数量{{goodsList}}')],
    footer: [due, ...paid, ...delivered, ...remarks],
  },
  ticket: {
    header: [...head, date],
    body: [
      { name: '{{ticketMoney}}', as: '面值', size: '2' },
      { name: '{{ticketId}}', as: '券号' },
      { name: '{{ticketTime}}', as: '有效期' },
      { name: '{{ticketInfo}}', as: '使用规则' },
      member,
      remark,
    ],
    footer: [],
  },
  card: {
    header: [...head, ...document],
    body: [plain('卡号  卡名  本金  赠送  合计\n{{cardList}}')],
    footer: [due, ...paid, ...remarks],
  },
  voucher: {
    header: [...head, ...accountChange],
    body: [
      member,
      { name: '{{memberName}}', as: '姓名' },
      { name: '{{mobile}}', as: '手机' },
      { name: '{{serverName}}', as: '账户' },
      // The name of a credit card that is opened is a cell, which needs a second one; otherwise this one stays out.
      { name: '{{operType}}', as: '业务', row: true },
      { name: '{{voucherPrice}}', as: '金额', size: '2' },
      { name: '{{balance}}', as: '余额', size: '2' },
    ],
    footer: [{ name: '{{paytype}}' }, ...remarks],
  },
  voucherCard: {
    header: [...head, ...accountChange],
    body: [
      { name: '{{cardNo}}', as: '卡号' },
      { name: '{{voucherPrice}}', as: '充值', size: '2' },
      { name: '{{balance}}', as: '余额', size: '2' },
    ],
    footer: [{ name: '{{paytype}}' }, ...remarks],
  },
  credit: {
    header: [...head, printName, { name: '{{paySeq}}', as: '单号' }, date, cashier],
    body: [
      member,
      { name: '{{memberName}}', as: '姓名' },
      { name: '{{creditName}}', as: '账本' },
      { name: '{{repaymentBillId}}', as: '赊账单' },
      { name: '{{repaymentMoney}}', as: '还款', size: '2' },
      { name: '{{remainingMoney}}', as: '仍欠', size: '2' },
      { name: '{{balance}}', as: '额度' },
    ],
    footer: [
      { name: '{{paytype}}' },
      { name: '{{repaymentGuideName}}', as: '导购' },
      { name: '{{repaymentShopName}}', as: '门店' },
      { name: '{{repaymentRemarks}}', as: '备注' },
      remark,
    ],
  },
  pointExchange: {
    header: [
      { ...centred('{{title}}'), size: '2' },
      { ...centred('{{shopname}}'), line: 'ln' },
      date,
      cashier,
      member,
      { name: '{{memberName}}', as: '姓名' },
    ],
    body: [
      { name: '{{exchangeEntity}}', as: '项目' },
      { name: '{{exchangeNumber}}', as: '数量' },
      { name: '{{exchangePoint}}', as: '积分', size: '2' },
      plain('{{pointExchangeValue}}'),
      plain('{{pointExchangeTime}}'),
      plain('{{ticketList}}'),
    ],
    footer: [{ name: '{{exchangeGuideName}}', as: '导购' }, remark],
  },
  withdraw: {
    header: [
      { ...centred('{{title}}'), size: '2' },
      { ...centred('{{shopName}}'), line: 'ln' },
      salesNo,
      date,
      cashier,
    ],
    body: [
      { name: '{{point}}', as: '积分' },
      { name: '{{withdrawMoney}}', as: '提现', size: '2' },
      { name: '{{payName}}', as: '方式' },
    ],
    footer: [{ name: '{{guider}}', as: '导购' }, { name: '{{info}}', as: '备注' }, plain('顾客签名：')],
  },
  demand: {
    header: [
      ...head,
      { name: '{{demandId}}', as: '缴款单号' },
      { name: '{{machineCode}}', as: '收银机' },
      { name: '{{user}}', as: '缴款人' },
      { name: '{{demandStartTime}}', as: '开始' },
      { name: '{{date}}', as: '结束' },
    ],
    body: [plain('缴款方式   金额   备注\n{{demandList}}')],
    footer: [
      { name: '{{paymentsNum}}', as: '收款' },
      { name: '{{refundsNum}}', as: '退款' },
      { name: '{{salesTotal}}', as: '销售合计' },
      { name: '{{demandTotal}}', as: '缴款合计', size: '2' },
      { name: '{{printTime}}', as: '打印时间' },
    ],
  },
  service: {
    header: [...head, ...document, member],
    body: [plain('服务卡  类型  内容  数量  金额\n{{serviceList}}')],
    footer: [due, rounded, ...paid, ...remarks],
  },
  supermember: {
    header: [...head, ...document, member, { name: '{{memberName}}', as: '姓名' }],
    body: [
      { name: '{{superMemberName}}', as: '超级会员', size: '2' },
      { name: '{{activeMode}}', as: '生效方式' },
      { name: '{{validtime}}', as: '有效期' },
      { name: '{{consumeLimit}}', as: '消费额度' },
      { name: '{{gradePrice}}', as: '价格' },
      { name: '{{disvalue}}', as: '优惠' },
      { name: '{{realpay}}', as: '实付', size: '2' },
    ],
    footer: [{ name: '{{user}}', as: '导购' }, ...remarks],
  },
  servicecard: useOfCard('本次使用'),
  servicecardRevoke: useOfCard('本次撤销'),
  servicerefundcard: {
    header: serviceCard,
    body: [{ name: '{{serviceAmount}}', as: '退款', size: '2' }, ...afterUse],
    footer: [{ name: '{{paytype}}' }, { name: '{{printRemarks}}', as: '备注' }, plain('顾客签名：')],
  },
};
