/**
 * The one table of settings: which POS parameter each comes from, how its text is read, and what holds when
 * the shop's back office doesn't give it. Everything that a shop can set is read through `setting`.
 */
import type { ParameterGroup } from '@/backend/contract/global';
import { app } from './application';

type Group =
  | 'qom-pos.properties'
  | 'qom-pos.mbr-chk.properties'
  | 'qom-pos.print'
  | 'qom-shop.pay.account'
  | 'qom-shop.pay.type'
  | 'qom-pos.thridparty'
  | 'qom-shop.pay.param'
  | 'qom-pos.otherpaytype'
  | typeof ANY_GROUP;

/** For parameters whose group bears another name in each store. */
const ANY_GROUP = 'any';

interface Setting<T> {
  group: Group;
  key: string;
  /** The column of the parameter that holds it. */
  column?: 'ext1';
  /** Another setting that switches it on too. */
  onWith?: 'printGuideName';
  read(text: string): T;
  missing: T;
  /** A change in the back office counts from the next start on: nothing turns over under a sale. */
  untilRestart?: true;
}

/** `key` is given where the parameter bears another name than the setting. */
interface Place {
  key?: string;
  group?: Group;
}

const place = ({ key = '', group = 'qom-pos.properties' }: Place) => ({ key, group });

/** On only by "true". */
const onByTrue = (at: Place = {}): Setting<boolean> => ({
  ...place(at),
  read: (text) => text === 'true',
  missing: false,
});

/** On by everything but "false". */
const onUnlessFalse = (at: Place = {}): Setting<boolean> => ({
  ...place(at),
  read: (text) => text !== 'false',
  missing: true,
});

/** On when the parameter is absent; when present, on only by "true". */
const onWhenMissing = (at: Place = {}): Setting<boolean> => ({ ...onByTrue(at), missing: true });

const text = (missing: string, at: Place = {}): Setting<string> => ({
  ...place(at),
  read: (value) => value || missing,
  missing,
});

const wholeNumber = (missing: number, at: Place = {}): Setting<number> => ({
  ...place(at),
  read: (value) => {
    const number = Number.parseInt(value, 10);
    return Number.isNaN(number) ? missing : number;
  },
  missing,
});

/** A time or a size: nothing works with none of it. */
const positiveNumber = (missing: number, at: Place = {}): Setting<number> => {
  const { read, ...rest } = wholeNumber(missing, at);
  return { ...rest, read: (value) => (read(value) > 0 ? read(value) : missing) };
};

/** An amount in yuan or another figure that may have decimals. */
const decimal = (missing: number, at: Place = {}): Setting<number> => ({
  ...place(at),
  read: (value) => {
    const number = Number.parseFloat(value);
    return Number.isNaN(number) ? missing : number;
  },
  missing,
});

/** Entries between commas; empty ones count for nothing. */
const list = (at: Place = {}, missing: string[] = []): Setting<string[]> => ({
  ...place(at),
  read(value) {
    const entries = value.split(',').map((entry) => entry.trim());
    return entries.some(Boolean) ? entries.filter(Boolean) : missing;
  },
  missing,
});

/** On while the parameter's text holds this mark. */
const onByMark = (mark: string, at: Place): Setting<boolean> => ({
  ...place(at),
  read: (value) => value.includes(mark),
  missing: false,
});

/** A JSON list of host names or addresses; the public one answers wherever there is a network at all. */
const hosts = (at: Place): Setting<string[]> => {
  const missing = ['www.baidu.com'];
  return {
    ...place(at),
    read(value) {
      try {
        return [JSON.parse(value)].flat().map(String);
      } catch {
        return ['127.0.0.1', ...missing];
      }
    },
    missing,
  };
};

const untilRestart = <T>(setting: Setting<T>): Setting<T> => ({ ...setting, untilRestart: true });

/** Where the slips' parameters stand. */
const paper = (name: string): Place => ({ key: `pos.print.${name}`, group: 'qom-pos.print' });

const table = {
  moneyscaledigit: wholeNumber(4, { key: 'money.scale.digit' }),
  qomHomePage: text('http://', { key: 'qom.home.page' }),
  posLogLevl: text('ERROR', { key: 'pos.log.level' }),
  netCheckIntervalTime: positiveNumber(20000, { key: 'network.check.interval' }),
  /** So many seconds the till stands still for the store; then the cashier goes on without an answer. */
  storePatience: positiveNumber(30),
  checkIpList: hosts({ key: 'network.check.iplist' }),
  precisionType: wholeNumber(1, { key: 'syn.posqom.precisiontype' }),
  posSalesIsSalesMenu: untilRestart(onWhenMissing({ key: 'pos.sales.isSalesMenu' })),
  /** What the cashier sees: the summary of sales with its amounts, how a stored sale was paid, a member's baskets. */
  posSalesDetailSalesMoney: untilRestart(onWhenMissing({ key: 'pos.salesDetail.salesMoney' })),
  showPayType: untilRestart(onByTrue({ key: 'pos.show.payway' })),
  smgOrderQuery: untilRestart(onByTrue({ key: 'pos.smgOrder.query' })),
  closePos: untilRestart(onByTrue()),
  /** Compared entry by entry as it was written, so it stays one text. */
  posGwdBarcode: untilRestart(text('', { key: 'pos.gwd.barcode' })),
  isAllPayTypeGainLoss: onByTrue(),
  logPromotionAndTicket: untilRestart(onByTrue()),
  /** The chain's encryption pair: without the back office's own values no stored password matches. */
  cryptosSalt: text('', { key: 'cryptos.salt' }),
  cryptosIv: text('', { key: 'cryptos.iv' }),
  posOffonlineOtherinfoList: list(),
  autoLogin: onByTrue(),
  autoOpenCopyIndex: onByTrue(),
  showDataOperationFlag: onByTrue(),
  goodsGuideSelectLevel: text(''),
  posIdenticalPriceGoodsSupportDifferentSalesGuid: onByTrue(),
  needSellerBusinessTypes: text('', { key: 'pos.need.seller.busitype' }),
  douSellerBusinessTypes: text('', { key: 'dou.exchange.seller.busitype' }),
  returnHideModel: text(''),

  /** Paper width of the receipt printer in millimetres: "58" or "80". */
  posPrintType: text('58'),
  /** Lines fed after a slip. */
  printlnNumber: wholeNumber(1),
  /** Slips go straight to the USB receipt printer instead of through the system's printers. */
  enableNoDriverPrinter: onByTrue(),
  printSalesTitle: text(''),
  posSaleGuidGroupPrint: onByTrue(),
  isNotPrintGoodsGuide: onByTrue(),
  isAllowPromotionGoodsGuide: onByTrue(),
  isAllowTicketGoodsGuide: onByTrue(),
  shopContainer: onByTrue(),
  abbreviation: onByTrue(),
  isPrintLogo: onByTrue(),
  isPrinterCashierName: onByTrue(),
  printHideMemberName: onByTrue(),
  isNotPrinterMemberNo: onByTrue(),
  isPrinterMemberLevel: onByTrue(),
  superMsLevelPriceOpen: onByTrue(),
  /** Types of the member books whose balances slips may show. */
  printAcctBookInfo: text(''),
  printQrImg: text('', { key: 'pos.print.qrimg' }),
  /** How slips show the sales number: as text, "barcode", "NoTextBarcode" or "qrcode". */
  salesNoTypeFlag: text('salesNo', { key: 'pos.salesNo.type.flag' }),
  printTicketNumber: onByTrue(paper('isPrintTicket')),
  isCouponMerge: onByTrue(paper('isCouponMerge')),
  /** The field of a goods line that slips print as its code. */
  printGoodsCode: text('goodsCode', paper('goodscode')),
  printGoodsNameLength: wholeNumber(12, paper('goodsNameLength')),
  printDisableLine: onByTrue(paper('disableLine')),
  printDisableHeadLine: onByTrue(paper('disableHeadLine')),
  promotionGoodsName: text('(赠品)', paper('promotionGoodsName')),
  countPromotionTicket: onUnlessFalse(paper('count.promotion.ticket')),
  posSalesPrintSalesPrice: onByTrue({ key: 'pos.salesprint.salesprice', group: 'qom-pos.print' }),
  posSalesprintIsAccountBookSetUp: untilRestart(
    onByTrue({
      key: 'pos.salesprint.isAccountBookSetUp',
      group: 'qom-pos.print',
    }),
  ),
  printGuideName: onByTrue(paper('guidename')),
  printDepositOpenLine: onByTrue(paper('deposit.openLine')),
  isPrintOriginPrice: onByTrue(paper('isPrintOriginPrice')),
  printPoint: onByTrue(paper('point')),
  /** The system's name of the receipt printer. */
  posPrintName: text('XP-58', paper('name')),

  isMustMemberSales: onByTrue(),
  isInputMemberInfo: onByTrue(),
  isMustTaxSales: onByTrue(),
  /** In place of the tax kind that the till was registered with; `machineTax()` gives the one that counts. */
  machineTax: untilRestart(text('')),
  isAllowServiceGuide: onByTrue(),
  /** Serial and anti-counterfeit codes are in use. */
  isSecurityCodeFlag: onByTrue(),
  /** "nocheck": returned goods need no codes. */
  refundNeedBottomCode: text(''),
  /** Goods may be sold below stock: by any value but "false", never when the parameter is missing. */
  negativeStockFlag: { ...onUnlessFalse({ key: 'negative.stock.flag' }), missing: false },
  /** Beginnings of the kind codes whose goods may be sold below stock, and of those that may not be deposited. */
  negativeSalesLimitByKind: list(),
  posDepositLimitByKind: list(),
  /** A refused quantity falls back to 1 instead of the stock. */
  noShopStockSetOne: onByTrue(),
  /** The digits of the deposit functions in use; "3" offers a deposit when stock runs short. */
  depositFuncOpenFlag: untilRestart(text('')),

  /** A promotion's one gift is given without asking. */
  isAutoSendProGoods: onByTrue(),
  /** Before every payment the till looks for promotions that are new; with "1" one of them must be chosen. */
  isPromotionCheckFlag: onByTrue(),
  isMustPromotionCheckFlag: onByMark('1', {}),

  /** What a missing right does to a button: "true" lets another operator authorise, "false" greys it out. */
  authorization: text('false', { group: 'qom-pos.thridparty' }),
  /** The way of authorising that is offered first: "account" or "captcha". */
  posBusinessAuthDefaultWay: untilRestart(text('account')),
  /** Some operators may authorise by SMS code. */
  posSmsCaptchaAuthUser: untilRestart(onByTrue()),
  /** Sent with the account of the operator who authorises. */
  isCashier: onWhenMissing(),
  /** How often notices and adverts are asked for, in milliseconds, and how many notices. */
  getMessageTime: untilRestart(positiveNumber(60000)),
  isGetMessageNumber: wholeNumber(20),
  getAdvertTime: untilRestart(positiveNumber(600000)),
  /** An online order that a customer fetches is announced by a sound. */
  posPreSalesPlay: onByTrue(),
  /** The header offers to repair the till's database; the unlock code of the day has this letter. */
  indexShowFixKit: onByTrue(),
  fixPasswordLetter: text(''),
  nodeUrl: text(''),
  /** What the till can fetch anew from the back office. */
  posDataSyn: text(''),
  /** Where the user documentation stands. */
  documentAddress: text(''),
  /** What is paid too much by static code may go to the member card. */
  posStaticcodepayTransferMember: onByTrue(),

  /** Ways in which a member proves himself, for each use of his account. Lists name them by code: "2" password, "3" SMS, "4" dynamic code. */
  superMemberQryByPwd: untilRestart(onByTrue()),
  superMemberQryBySms: untilRestart(onByMark('3', { key: 'pos.supermemberyh.code.qry' })),
  superMemberQryByDynCode: untilRestart(onByTrue()),
  normalMemberQryByPwd: untilRestart(onByTrue()),
  normalMemberQryBySms: untilRestart(onByTrue()),
  normalMemberQryByDynCode: untilRestart(onByTrue()),
  memberPointExCheckPwd: untilRestart(onByTrue({ key: 'pos.membercard.pointExchange.checkpwd' })),
  memberPointExCheckSms: untilRestart(onByTrue({ key: 'pos.membercard.pointExchange.checksms' })),
  memberPointExCheckDynCode: untilRestart(onByTrue({ key: 'pos.membercard.pointExchange.checkdyncode' })),
  memberDepositChecks: untilRestart(list({ key: 'pos.member.deposit.checks' })),
  memberAcctReturnChecks: untilRestart(list({ key: 'pos.member.acct.return.checks' })),
  memberPrePickChecks: untilRestart(list({ key: 'pos.member.prepick.checks' })),
  memberDepositCheckPwd: untilRestart(onByMark('POS_PWD', { key: 'member.deposit.pick.check' })),
  memberDepositCheckSms: untilRestart(onByMark('POS_SMS', { key: 'member.deposit.pick.check' })),
  memberDepositCheckDynCode: untilRestart(onByMark('POS_DTM', { key: 'member.deposit.pick.check' })),
  memberUseServiceCheck: untilRestart(text('', { key: 'member.service.use.check' })),
  memberGoodsTicketsCheckPwd: untilRestart(onByTrue({ key: 'pos.ms.goodstickets.checkpwd' })),
  memberGoodsTicketsCheckSms: untilRestart(onByTrue({ key: 'pos.ms.goodstickets.checksms' })),
  memberGoodsTicketsCheckDynCode: untilRestart(onByTrue({ key: 'pos.ms.goodstickets.checkdyncode' })),
  posUseTicketNeedAuthMode: untilRestart(list({ key: 'pos.use.ticket.auth.mode' })),
  posUseTicketNeedAuth: untilRestart(onByTrue({ key: 'pos.use.ticket.need.auth' })),
  posUseGoodsAuthReturnGoods: untilRestart(list({ key: 'pos.use.goods.auth.returngoods' })),
  memberDeductionCheckPwd: onByTrue(),
  memberDeductionCheckSms: onByTrue(),
  memberDeductionCheckDynCode: onByTrue(),
  memberUpdateMobileBySms: onByTrue(),
  memberUpdateMobileByDynCode: onByTrue(),
  posPointWithdrawAuthMode: list(),
  memberPayCheckPwd: onByTrue(),
  memberPayCheckSms: onByTrue(),
  memberPayCheckDynCode: onByTrue(),
  pointPayQryByPwd: onByTrue(),
  pointPayQryBySms: onByTrue(),
  pointPayQryByDynCode: onByTrue(),
  staticCodePayQryByPwd: onByTrue(),
  staticCodePayQryBySms: onByTrue(),
  staticCodePayQryByDynCode: onByTrue(),
  /** The way chosen first at a payment: 1 password, 2 SMS, 3 dynamic code, 0 the first that is offered. */
  defaultCheckWay: wholeNumber(0),
  /** Minutes for which a proof counts; "0" asks every time. */
  msMemberVerifyTime: untilRestart(text('5', { key: 'ms.member.verify.time' })),
  /** With a value, paying with stored value asks every time. */
  posSalesMemberTime: text(''),
  /** Uses for which only a proof given for the same use counts. */
  posMemberUseReconfirm: list(),
  /** Endings of a sale after which a proof no longer counts: "sales", "hideOrder". */
  posSalesMemberCancel: list(),
  /** A paid member who is looked up can't go on as an ordinary one without his proof. */
  superMemberQryMust: untilRestart(onByTrue({ key: 'pos.membermustyh.code.qry' })),
  /** Who must prove himself when he is looked up: paid members, and members of these levels. */
  checkSuperMemberQry: untilRestart(onByTrue()),
  checkNormalMemberQry: untilRestart(onByTrue()),
  superMemberQryLevelChk: untilRestart(list({ key: 'pos.memberlevelyh.code.qry' })),
  /** The level that counts for a member of such a level who hasn't proved himself. */
  superMemberQryLevelDefault: untilRestart(text('', { key: 'pos.memberlevelydefaulth.code.qry' })),
  posSalesMemberCheck: onByTrue(),
  msFaceBindFlag: onByTrue(),
  posMemberCreditRemind: onByTrue(),
  /** A mobile that nobody has may be taken as a potential member's in a service sale. */
  potentialMember: untilRestart(onByTrue({ key: 'pos.service.potentialMember' })),
  /** The registration proves the new member's mobile by an SMS code. */
  isAddMemberSMSCheck: onByTrue(),
  isRegisterBaby: onByTrue(),
  posMemberDeleteBabyInfo: onByTrue(),
  babyShowPhysiological: onByTrue(),
  /** Youngest and oldest, in years. */
  msAgeRange: text('0,100'),
  babyAgeRange: text('0,18'),
  /** Channels that leave expired books out of a member's total; the till's is "pos". */
  expiredLedgerBalancesNotDisplayedChannels: list(),
  enableNotification: onByTrue(),

  /** Functions that a shop has or hasn't: they decide over the quick keys and the menu. */
  posCardSalesMenu: untilRestart(onByTrue()),
  isOpenSendHome: untilRestart(onByTrue()),
  /** Who may bring goods to customers: the shop, couriers, the warehouse. */
  posShop: onByTrue(),
  posLogisticsDelivery: onByTrue(),
  posWarehouse: onByTrue(),
  /** Several of them may share one delivery; "1" or "2": the warehouse sends all that it has. */
  coordinationSalesSendFlag: onByTrue(),
  coordinationSalesDefaultwms: text(''),
  /** The shop fixes how couriers come. */
  deliveryTypesReadonly: onByTrue(),
  deliveryHourly: onByTrue(),
  deliveryCommon: onByTrue(),
  /** The mobile of the last sale's member, once copied, is looked up too. */
  isCopyPhoneToSetMemberInfo: onByTrue(),
  isDeliveryOrder: untilRestart(onByTrue()),
  selfpayGoodsSales: untilRestart(onByTrue()),
  showPromotionFuncFlag: untilRestart(onByTrue()),
  deductionTicketOpen: untilRestart(onByTrue()),
  membercreditOpen: untilRestart(onByTrue()),
  posPreSalesActivity: untilRestart(onByTrue()),
  preActivityMenu: untilRestart(onByTrue()),
  posPreSalesGoods: untilRestart(onByTrue()),
  preGoodsMenu: untilRestart(onByTrue()),
  isAllowPhoneSalesNoLimit: untilRestart(onByTrue()),
  /** Online orders from these sources aren't handed out at the till. */
  posO2oNotPickUpSource: untilRestart(list({ key: 'pos.o2o.notpickup.source' }, ['mobileO2O'])),
  isNeedMemberCardRechange: untilRestart(onByTrue()),

  /** The pay way that the pay dialog opens with. */
  posPayTypeDefault: text('cash'),
  /** Without a payment code only the number keys' Enter settles a sale: scanners send the other one. */
  isCheckSalesEnter: onByTrue(),
  /** The store spreads what a member's books pay over the goods, and says what is left for points. */
  acctPayOpen: onByTrue(),
  /** Books that pay for certain goods do so in the cart; the pay dialog doesn't offer them. */
  isMsAcctUseFunc: onByTrue(),
  /** Such a book pays only when the member's card for it has been read. */
  isMemberRfCardMode: onByTrue(),
  /** Gift cards are scanned: so many characters within so many milliseconds, and what separates them. */
  isCardScan: onByTrue(),
  cardCheckScanLength: wholeNumber(8),
  cardCheckScanTime: wholeNumber(5000),
  posCardPaySplit: text(''),
  /** The fewest and the most points that pay for one sale. */
  minPointNumber: wholeNumber(1),
  maxPointNumber: wholeNumber(Number.POSITIVE_INFINITY),
  /** Yuan by which receipts of the shop's fixed QR code may miss the amount. */
  staticCodePayDiff: untilRestart(decimal(0, { key: 'static_code_pay_diff' })),
  /** Coupons that an unpaid sale holds may be used again. */
  posTicketUseBoolean: untilRestart(onByTrue({ key: 'pos.ticketUse.boolean' })),
  /** Whoever hands deposited goods out names a guide. */
  isDepositGuide: onByTrue(),
  /** Deposited goods beyond a member's credit: "2" refuses them, "0" or nothing doesn't look, anything else asks. */
  posDepositCreditBookCheck: text(''),
  /** Deposited goods that may have been fetched already stay here; otherwise the cashier is asked. */
  posDepositErrorPickFlag: onByTrue(),
  /** "2": what was sent home can't be left in the shop. */
  sendHomeDepositFlag: text(''),
  /** Deposited goods are fetched in this shop alone. */
  isCurrentShopDeposit: onByTrue(),
  /** Types of the shops that hand out each other's deposits. */
  depositPickShopType: list(),
  /** The rule for the pick-up shop that is chosen first: "0" to "3". */
  sendHomeDepositDefault: text('0'),
  /** Onto which of a member's books money can come, and from which it goes back: "member", "goods", … */
  rechargeMemberCardType: list(),
  refundMemberCardType: list(),
  /** The ways that pay for such money, and the kinds of coupons among them. */
  rechangeMemberPayType: list(),
  rechargeTicketList: list(),
  /** The most that comes onto a book at once, in yuan. */
  maxPayRecharge: decimal(5000, { key: 'max.pay.recharge' }),
  /** A guide may be credited with such money, or has to be. */
  rechangeSelectGuide: onByTrue(),
  rechangeSelectGuideMust: onByTrue(),
  /** Where money goes back to that can't go as it came, and what is chosen first. */
  posRechargeRefundPayType: list(),
  posRechargeRefundDefaultPayType: text(''),
  /** The ways by which members repay what they took on credit. */
  creditRepaymentPayType: list(),
  /** The ways by which points of sales are paid out, and for how many days back. */
  pointWithdrawPayType: list(),
  salesPointWithdrawDays: wholeNumber(7),
  /** Gift cards are put on a reader: the cursor begins at the amount. */
  isReadMsCardMode: onByTrue(),

  /** Copies of a sale's receipt. */
  posPrintNum: wholeNumber(1),
  /** Repaid credit and points paid out print by themselves only where the shop has said how many. */
  ownPrintNum: wholeNumber(0, { key: 'posPrintNum' }),
  /** Pay ways that the cashier confirms once more. */
  salesNeedRepeatEnter: list(),
  preSalesActivityPayType: list(),
  preSalesGoodsPayType: list(),
  /** "salesPrice": goods that are fetched take their list price from the advance; otherwise what they cost the customer. */
  preGoodsPickType: text(''),
  /** Goods of an unpaid self-pay sale may stay in the shop. */
  salesSelfUnpaidDeposit: onByTrue(),
  /** The cashier may type how much a use of a money card takes. */
  posServiceEditUseMoney: untilRestart(onUnlessFalse({ key: 'pos.service.edit.useMoney' })),
  /** Ways by which the price of a service card goes back; up to what was paid for it, and with remarks. */
  serviceCardRefundType: list(),
  isAllowRefundServiceMaxAmount: onByTrue(),
  isPosServicecardRefundRemarks: onByTrue(),
  isAllowUpdateServiceNo: onByTrue(),
  /** The cashier says whether a sale was closed in the shop or online. */
  posSalesDoneMode: onByTrue(),
  posSalesPointFlag: onByTrue(),
  posSalesRebateFlag: onByTrue(),
  posPrepareGoods: text(''),
  /** Above 0 the till asks once about an online payment that may still complete. */
  posRepeatTimes: wholeNumber(0),
  /** A sale may be cancelled while its phone payment is still open. */
  posOnlineCancelFlag: onByTrue(),
  /** Gift cards never pay beside a phone. */
  posCardPayAndOnlinePay: onByTrue(),
  posOnlinePayIsLoadGoodsSalesInfo: untilRestart(
    onWhenMissing({ key: 'pos.onlinePay.isLoadGoodsSalesInfo' }),
  ),
  /** After a save the till asks whether the sale is really stored. */
  posCheckSalesInfo: onByTrue(),
  /** After a sale the cursor goes to the member input, not to the scan field. */
  posSettlementCursorPositionMember: onByTrue(),
  checkSalesRepeatBottomCodeFlag: onByTrue(),
  /** Slips name the guide beside his number. */
  isPrinterGuideName: { ...onByTrue(), onWith: 'printGuideName' },
  posPrintPromotionTicket: onByTrue(),
  /** A reprinted receipt has a template of its own. */
  reSalesPrint: untilRestart(onByTrue({ key: 'pos.print.reSales' })),
  /** Members get SMS notices about their coupons. */
  enableNotificationTicket: onByTrue(),

  /** Discounts by hand: also on goods that allow none; in a return, too, only on goods that allow one. */
  isAllowDiscountNoLimit: onByTrue(),
  isAllowDiscountRefundLimit: onByTrue(),
  /** The operator's lowest discount holds for customer relations too. */
  posCustomerDiscountIsTokenImpact: untilRestart(onByTrue({ key: 'pos.customerDiscount.isTokenImpact' })),
  /** A discount needs a remark; remarks may be chosen from a list. */
  isMustDiscountRemark: onByTrue(),
  isMustDiscountRemarkSelect: onByTrue(),
  /** Goods that are given away keep the guide who recommended them. */
  posShopRecommendedGuide: onByTrue(),
  /** A sum may be agreed on at the payment: within the back office's limits, and by so many yuan at most. */
  zeroDiscountEnable: onByTrue(),
  isOpenDiscountPrice: onByTrue({ key: 'pos.discount.price' }),
  posSingleGainslossMoney: decimal(Number.POSITIVE_INFINITY),
  /** Who exchanges goods may not get money back. */
  refundExchangeMoneyFlag: onByTrue(),

  /** The takings' hand-over shows what the system knows by itself, and the totals. */
  demandMoneyShow: {
    ...place({ key: 'demand.money.show' }),
    read: (value: string) => /true/i.test(value),
    missing: true,
  },
  /** What the store knows of the takings is filled in. */
  posDemandAutocount: onByTrue({ key: 'pos.demand.autocount' }),
  /** Amounts handed over may be below 0: where more was paid back by a way than paid, nothing else is right. */
  isAllowDemandMinus: onUnlessFalse(),
  /** The most pictures that one hand-over carries. */
  demandUploadNumber: wholeNumber(5),
  /** The least and the most cash that goes to the bank at once, in yuan. */
  cashSaveLimitMoney: decimal(0),
  cashSaveMaxMoney: decimal(Number.POSITIVE_INFINITY),

  /** Posters have a layout of the shop's own, which knows portrait too. */
  popCustFlag: onByTrue({ key: 'popData.print.cust.flag', group: ANY_GROUP }),
  /** Shelf labels are printed for any shop of the chain; prices may be changed on them. */
  printAllShop: onByTrue({ key: 'priceLable.print.allShop', group: ANY_GROUP }),
  reSetPrice: onByTrue({ key: 'priceLable.print.reSetPrice', group: ANY_GROUP }),

  /** So many days, today among them, a sale can be returned. */
  posSalesRefundDays: wholeNumber(Number.POSITIVE_INFINITY),
  /** A sale whose coupons were used since can't be returned: ordinary coupons, gift cards. */
  refundSendTicketValidateFlag: onByTrue(),
  refundSendGiftTicketValidateFlag: onByTrue(),
  /** Goods that were taken for points come back on the points' own screen. */
  posExchangeReturnPoints: onByTrue(),
  /** A sale that won a prize: "1" asks before its return, "2" refuses it. */
  salesGameLotteryRefund: text(''),
  posGuideAllshop: untilRestart(onByTrue({ key: 'pos.guide.allshop' })),
  /** Only members return goods without a sale. */
  posRefundMemberCheck: onByTrue(),
  /** "1": money goes back as the sale was paid. */
  goodsRefundMode: text('1'),
  /** Ways that may take a refund beside the planned ones, and online ways that never do. */
  posSalesRefundPayType: list(),
  posForbidPaytype: list(),
  /** Where money goes that can't go back as it came: "cash" or "memberpay". */
  onlinePayRefundWay: text('cash'),
  /** Refunds may go to the member card, and money that can't go back as it came does. */
  isOpenRefundMembrPay: untilRestart(onByTrue()),
  defaultRefundMemberPay: onByTrue(),
  /** A freight that was paid one way is paid back in cash, unless the cashier chooses that way. */
  isDefaultRefundCashPayType: onByTrue(),
  /** On a later day the cashier may change the ways in which money goes back. */
  isRefundChangeMoney: onByTrue(),
  /** "3": sales with coupons or promotions come back whole or not at all. */
  posPromotionPartRefundMode: text(''),
  /** "1": who must pay back a rebate is led to his recharge. */
  posCashRefundMode: text(''),
  /** What a return must say: its reason, remarks. */
  refundReason: onByTrue(),
  refundRemarks: onByTrue(),
  /** For so many milliseconds after a return was sent, another press is told to wait. */
  checkRefundInterval: onByTrue(),
  refundIntervalMillSecond: wholeNumber(3000),
  /** A return that pays out nothing is refused. */
  isRefundMoneyZero: onByTrue(),
  /** The same goods of one sale returned twice in a row are asked about. */
  posGoodsSalesReturnRepeat: onByTrue(),
  /** Returns take back points; a member who lacks them: "1" may go on, "2" is asked, "3" can't. */
  usePosPointLimit: onByTrue(),
  returnGoodsPointCheck: text('2'),

  /** No screen reads these yet. */
  synIntervalTime: wholeNumber(20000, { key: 'syn.posqom.interval' }),
  stationName: untilRestart(text('', { key: 'sys.support.station' })),
  /** The operations for which a member needs no new proof while an earlier one is valid. */
  msMemberNotVerifyOpr: untilRestart({
    ...text('', { key: 'pos.member.time.not.verify', group: 'qom-pos.print' }),
    column: 'ext1',
  }),
} satisfies Record<string, Setting<unknown>>;

type Table = typeof table;
export type SettingName = keyof Table;
export type SettingValue<N extends SettingName> = Table[N] extends Setting<infer T> ? T : never;

/** A parameter's item; the member-verification group overrides the shop's POS properties. */
export function parameterItem(group: Group, key: string, groups = app.settingGroups) {
  if (group === ANY_GROUP)
    return Object.values(groups as Record<string, ParameterGroup>).find((items) => items?.[key])?.[key];
  const override =
    group === 'qom-pos.properties'
      ? (groups['qom-pos.mbr-chk.properties'] as ParameterGroup | undefined)?.[key]
      : undefined;
  return override ?? (groups[group] as ParameterGroup | undefined)?.[key];
}

/** A whole group, for those whose keys each shop chooses. */
export const parameterItems = (group: Group): ParameterGroup =>
  (app.settingGroups[group] as ParameterGroup | undefined) ?? {};

export function setting<N extends SettingName>(name: N): SettingValue<N> {
  const one = table[name] as Setting<unknown>;
  const { group, key, column = 'itemValue', onWith, read, missing, untilRestart } = one;
  const groups = (untilRestart && app.groupsAtStart) || app.settingGroups;
  const item = parameterItem(group, key || name, groups);
  const value = item ? read(item[column] ?? '') : missing;
  return (onWith && !value ? setting(onWith) : value) as SettingValue<N>;
}
