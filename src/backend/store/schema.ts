/** Counted up with every change of the tables below. */
export const SCHEMA_VERSION = 22;

/**
 * Amounts are whole money units, ten thousand to the yuan; the payment provider counts in fen. Times are local,
 * "yyyy-MM-dd HH:mm:ss". Columns that end in "Json" hold records as they came.
 */
export const SCHEMA = `
create table parameter (
  groupName text not null,
  itemKey text not null,
  itemName text not null,
  itemValue text not null,
  moreJson text not null,
  primary key (groupName, itemKey)
);

create table till (
  code text primary key,
  shopId text not null
);

create table operator (
  id text primary key,
  loginName text not null unique,
  name text not null,
  no text not null,
  password text not null,
  mobile text not null,
  userType text not null,
  shopId text not null,
  rightsJson text not null
);

create table goods (
  id text primary key,
  no text not null,
  barCode text not null,
  goodsName text not null,
  articleNo text not null,
  brandId text not null,
  kindCode text not null,
  unitName text not null,
  spec text not null,
  salesPrice integer not null,
  memberPrice1 integer not null,
  memberPrice2 integer not null,
  memberPrice3 integer not null,
  -- Member prices of an action, by the fields of their levels, and those for holders of paid memberships.
  specialPricesJson text not null default '{}',
  gradePricesJson text not null default '[]',
  quantity integer not null,
  -- What the warehouse can send.
  warehouseQuantity integer not null default 0,
  -- 0 for goods that points can't pay for.
  pointsPay integer not null default 1,
  -- 2 for goods whose stock nobody counts.
  manageMode integer not null default 1,
  -- "1" where each piece has a serial number and a code, "2" where it has a code alone.
  securityCodeFlag text not null default '',
  -- "1" where the supplier's system knows the codes.
  useSrmFlag text not null default '0',
  -- One code that any number of pieces may carry.
  specialBottomCode text not null default '',
  -- Goods with "N" can't be discounted, or not be given away; none is sold below its lowest price.
  allowDiscount text not null default 'Y',
  allowGift text not null default 'Y',
  lowestPrice integer not null default 0,
  -- 3 for goods that a partner sells in the shop.
  mainWay integer not null default 1
);
create index goodsByNo on goods (no);
create index goodsByBarCode on goods (barCode);
create index goodsByName on goods (goodsName);
create index goodsByArticleNo on goods (articleNo);
create index goodsByBrand on goods (brandId);
create index goodsByKind on goods (kindCode);

-- Codes on boxes and cases, with the units that they hold.
create table boxCode (
  barCode text primary key,
  goodsId text not null references goods (id),
  barCodeType text not null,
  units integer not null
);

-- The codes of pieces that have left the shop.
create table soldCode (code text primary key collate nocase, salesNo text not null);

-- Goods that are sold together, by the package's own barcode, and the coupons that they earn.
create table goodsPackage (
  barCode text primary key,
  packageName text not null,
  ticketName text not null default '',
  ticketMoney integer not null default 0,
  tickets integer not null default 0
);
create table packageGoods (
  packageCode text not null references goodsPackage (barCode),
  goodsId text not null references goods (id),
  units integer not null
);

-- What cashiers choose for a cart whose goods of certain kinds cost enough. Columns stay empty where a promotion
-- doesn't do such a thing.
create table promotion (
  id text primary key,
  name text not null,
  remarks text not null,
  startDate text not null,
  endDate text not null,
  -- The beginning of the kind codes that count; empty for all goods. "service" for services.
  scope text not null default '',
  fromAmount integer not null,
  forMembers integer not null default 0,
  -- Of those with the same mark only one can be chosen.
  excludes text not null default '',
  -- How often it can still be used; null where nothing limits it.
  usesLeft integer,
  cut integer not null default 0,
  needsPaper integer not null default 0,
  -- Yuan for each of the member's points.
  pointRatio real not null default 0,
  -- Gifts: how many, and the kinds among which more can be searched for.
  giftsNum integer not null default 0,
  giftScope text not null default '',
  ticketName text not null default '',
  -- Null: worth what the sale comes to.
  ticketMoney integer,
  tickets integer not null default 0
);
create table promotionGift (
  promotionId text not null references promotion (id),
  goodsId text not null references goods (id),
  dealPrice integer not null
);
create table promotionService (
  id text primary key,
  promotionId text not null references promotion (id),
  cardName text not null,
  price integer not null,
  cardSalesType text not null
);
create table promotionBook (
  promotionId text not null references promotion (id),
  name text not null,
  amount integer not null,
  opensHere integer not null
);
-- Coupons on paper, each good for one sale.
create table paperCoupon (no text primary key, promotionId text not null references promotion (id), usedBy text not null default '');

-- Baskets that customers scanned themselves. They stay so many days old, to be tried on any day.
create table scanToBuyOrder (
  id text primary key,
  memberId text not null default '',
  shopId text not null,
  daysAgo integer not null,
  settled integer not null default 0
);
create table scanToBuyGoods (
  orderId text not null references scanToBuyOrder (id),
  goodsId text not null references goods (id),
  units integer not null,
  -- What the customer was promised; null where he pays the till's price.
  dealPrice integer,
  guideId text not null default ''
);

-- Orders of the online mall, and those that a telesales till has taken by phone.
create table outsideOrder (
  salesNo text primary key,
  origin text not null,
  -- The mall's number, or the sale that settles what was ordered by phone.
  externalSaleNo text not null default '',
  shopId text not null,
  memberId text not null default '',
  salesDate text not null,
  salesStatus text not null default '0',
  -- "chosen" where the shop chooses who brings it, "numbered" where the mall has; empty where nobody does.
  courier text not null default '',
  infoJson text not null,
  -- With the units that came back.
  linesJson text not null
);
create index outsideOrderByOther on outsideOrder (externalSaleNo);
-- What was asked for once under a request id, and the answer.
create table answeredRequest (requestId text primary key, answerJson text not null);

create table brand (id text primary key, brandName text not null);
create table goodsKind (
  kindCode text primary key,
  kindName text not null,
  -- "N" where goods aren't discounted one by one.
  lineDiscount text not null default 'Y'
);

create table autoDiscount (
  id text primary key,
  goodsId text not null unique references goods (id),
  pricesJson text not null
);

create table member (
  id text primary key,
  no text not null unique,
  name text not null,
  mobile text not null unique,
  -- Encrypted with the mobile for an account name; empty without one.
  password text not null,
  levelId text not null,
  -- The level by whose prices he buys; 0 where it is his own.
  loyaltyMultiple integer not null default 0,
  status text not null,
  -- "00": only his mobile is known.
  typeId text not null default '01',
  balance integer not null,
  exchangeBalance integer not null,
  points integer not null,
  createDate text not null,
  -- The guide who won him.
  salesmanId text not null default '',
  -- The face by which he is known, and "1" for who may not buy goods.
  exField23 text not null default '',
  exField31 text not null default '',
  profileJson text not null default '{}',
  picturesJson text not null default '[]'
);

-- Where members have goods sent.
create table sendAddress (
  id text primary key,
  memberId text not null references member (id),
  linkPerson text not null,
  linkTele text not null,
  province text not null,
  city text not null,
  area text not null,
  detailAddress text not null
);

-- A membership that begins with its first use has no dates until then.
create table membership (
  superInstanceId text primary key,
  memberId text not null references member (id),
  superMemberId text not null,
  -- The sale that it was bought with, and what was paid.
  salesNo text not null unique,
  paid integer not null,
  startDate text not null,
  endDate text not null,
  consumeLimit integer not null,
  rewardsUsed integer not null default 0,
  -- The document with which its member got his money back.
  refundedBy text not null default ''
);
create index membershipByMember on membership (memberId);

create table memberContact (
  id text primary key,
  memberId text not null references member (id),
  relation text not null,
  name text not null,
  mobile text not null,
  birthday text not null,
  birthdayType text not null,
  unique (memberId, mobile)
);

create table memberBaby (
  id text primary key,
  memberId text not null references member (id),
  seq text not null,
  babyName text,
  babySex text,
  babyBirth text,
  birthdayType text,
  feedingMethod text,
  unique (memberId, seq)
);

-- What a member's book can be, and how much credit one gives.
create table bookKind (
  id text primary key,
  name text not null,
  acctType text not null,
  entityType text not null,
  creditLimit integer not null default 0
);

-- What a top-up by this amount earns: money ("M"), or coupons ("T") by their name. Of these so many are left to give;
-- null for any number.
create table topUpReward (
  bookKindId text not null references bookKind (id),
  baseValue integer not null,
  rewardType text not null,
  rewardValue text not null,
  rewardNum integer not null default 0,
  canSendTiketNum integer
);

-- Money of a member beside his card. A credit book holds none, but what he has still to repay. A limit that is null
-- doesn't hold.
create table memberBook (
  id text primary key,
  -- Empty for a kind that nobody can open any more.
  bookKindId text not null default '',
  memberId text not null references member (id),
  name text not null,
  acctType text not null,
  entityType text not null,
  balance integer not null default 0,
  giftBalance integer not null default 0,
  creditLimit integer not null default 0,
  usedCredit integer not null default 0,
  -- The brands, kinds or goods for which it pays, between commas; "origin" has these sell at their retail price.
  goodsList text not null default '',
  -- The same of categories of services.
  serviceList text not null default '',
  usePriceMode text not null default '',
  singleLimitType text,
  singleLimitValue integer,
  singleFullMoney integer,
  entityLimitRate integer,
  entityLimitFullMoney integer,
  createDate text not null,
  openCardOfficeName text not null,
  -- Empty where nothing limits it.
  useStartTime text not null default '',
  useEndtime text not null default ''
);
create index memberBookByMember on memberBook (memberId);

-- Cards for a reader. Each pays from the book to which it is bound.
create table rfCard (
  cardNo text primary key,
  cardSeq text not null unique,
  printedNo text not null,
  bookId text references memberBook (id)
);

-- Every change of what members and gift cards hold. A member's card has no book, and a gift card no member.
create table accountLog (
  id text primary key,
  memberId text not null default '',
  bookId text not null default '',
  cardNo text not null default '',
  operType text not null,
  own integer not null,
  gift integer not null default 0,
  balance integer not null,
  salesNo text not null default '',
  remarks text not null default '',
  createDate text not null,
  -- Of a change that a till has posted.
  requestId text unique,
  -- A top-up that has gone back.
  undone integer not null default 0
);
create index accountLogByMember on accountLog (memberId);
create index accountLogByCard on accountLog (cardNo);

-- Top-ups and refunds that move money over the provider, from before it moves until they are posted or given up.
create table accountPayment (
  id text primary key,
  salesNo text not null references sale (salesNo),
  tillCode text not null,
  createDate text not null,
  recordJson text not null,
  failure text not null default '',
  ended integer not null default 0
);

-- What was repaid of a sale on credit: the document that paid, and the line of the sale that credit had paid.
create table creditRepayment (
  salesNo text primary key references sale (salesNo),
  orderId text not null,
  money integer not null,
  guideId text not null default ''
);
create index creditRepaymentByOrder on creditRepayment (orderId);

create table memberTicket (
  no text primary key,
  memberId text not null references member (id),
  name text not null,
  createDate text not null,
  money integer not null default 0,
  -- The sale that gave it.
  salesNo text not null default '',
  -- Empty where nothing limits it.
  startTime text not null default '',
  endTime text not null default '',
  -- The document that uses it; with the payment it is used up.
  usedBy text not null default '',
  used integer not null default 0
);
create index memberTicketByUse on memberTicket (usedBy);
create index memberTicketByMember on memberTicket (memberId);
create index memberTicketBySale on memberTicket (salesNo);

-- Coupons of a brand: each pays for the brand's goods in one sale.
create table brandCoupon (
  couponCode text primary key,
  memberId text not null references member (id),
  brandType text not null,
  couponName text not null,
  couponType text not null,
  brandId text not null references brand (id),
  money integer not null,
  -- The sale that it pays for.
  salesNo text not null default ''
);

-- How much may be bargained away: in one discount, and by the shop and its operators until somebody gives them more.
create table discountAccount (
  id text primary key,
  discussType text not null,
  goodsAmountLimit integer not null,
  goodsRateLimit real not null,
  orderAmountLimit integer not null,
  orderRateLimit real not null,
  balance integer not null
);
create table discountCredit (
  accountId text not null references discountAccount (id),
  operatorId text not null references operator (id),
  balance integer not null,
  primary key (accountId, operatorId)
);

create table capturedFace (uid text primary key, url text not null);

-- Goods for which new customers take part in an activity of the mini program.
create table jointActivity (
  goodsId text primary key references goods (id),
  startDate text not null,
  endDate text not null
);

-- A card is worth what it costs and what is given on top, once it is sold.
create table giftCard (
  cardNo text primary key,
  cardCert text not null unique,
  cardName text not null,
  amount integer not null,
  giftAmount integer not null default 0,
  balance integer not null default 0,
  -- The document that sells it; with the payment it is sold.
  soldBy text not null default '',
  sold integer not null default 0
);

-- Services are sold as cards, which hold money ("M") or times ("T"), or are good for a year ("Y").
create table service (
  id text primary key,
  cardName text not null,
  -- "box" for goods that their buyer fetches by and by.
  type text not null default '',
  cardTypeNo text not null,
  cardPayType text not null,
  amount integer not null,
  giftAmount integer not null default 0,
  price integer not null,
  -- Null where members pay the same.
  memberPrice integer,
  -- How many a member may buy at once at his price, how many ever, and how many the shop has; null for any number.
  memberLimitNum integer,
  memberTotal integer,
  officeTotal integer,
  limitMemberPurchase text not null default 'false',
  -- "E" for a trial, which stays with its buyer.
  cardSalesType text not null default '',
  -- The kinds that a card is good for: of a card with money what each costs.
  typesJson text not null default '[]',
  -- Empty for all shops.
  shopId text not null default '',
  -- Days for which a card is good, and most uses a day; null where nothing limits it.
  validDays integer,
  dayLimit integer,
  -- The day on which it begins to be served; empty for one that is served already.
  usableFrom text not null default ''
);
create table serviceBoxGoods (
  serviceId text not null references service (id),
  goodsId text not null references goods (id),
  -- "require", "option", or the name of a group of which only some can be had.
  part text not null,
  totalAmount integer not null,
  onceAmount integer,
  mustUse integer
);

-- The cards that were sold, one for each piece. What is left is money, or uses, also halves.
create table serviceCard (
  id text primary key,
  serviceNo text not null unique,
  serviceId text not null,
  salesNo text not null references sale (salesNo),
  memberId text not null references member (id),
  cardName text not null,
  cardTypeNo text not null,
  cardPayType text not null,
  -- What it held at first, and what of its price was paid in money.
  bought numeric not null,
  balance numeric not null,
  transactionPrice integer not null,
  ticketFee integer not null default 0,
  effTime text not null,
  expireTime text not null default '',
  transferTimes integer not null default 0,
  -- The document with which its buyer got his money back.
  refundedBy text not null default ''
);
create index serviceCardByMember on serviceCard (memberId);
create index serviceCardBySale on serviceCard (salesNo);

-- Each use of a card, and each that was taken back, which is below 0. Goods of a box are those that left it.
create table serviceUse (
  id integer primary key,
  cardId text not null references serviceCard (id),
  memberId text not null,
  amount numeric not null,
  afterBalance numeric not null,
  subTypeId text not null,
  technicianId text not null,
  preserveId text not null default '',
  shopId text not null,
  tillCode text not null,
  remarks text not null,
  createDate text not null,
  goodsJson text not null default '[]'
);
create index serviceUseByCard on serviceUse (cardId);

-- Members who are expected. Some have an amount held on a card.
create table servicePreserve (
  id text primary key,
  authCode text not null unique,
  memberId text not null references member (id),
  preserveDate text not null,
  preservePeriod text not null,
  technicianId text not null default '',
  serviceCategory text not null default '',
  serviceType text not null default '',
  serviceCardDefId text not null default '',
  holdingAmount numeric not null default 0,
  status text not null default '00'
);

-- Goods are ordered between the first two dates, and handed out between the others.
create table preSalesActivity (
  id text primary key,
  name text not null,
  activityType text not null,
  startDate text not null,
  endDate text not null,
  salesStartDate text not null,
  salesEndDate text not null
);
-- Beside these an activity allows no promotion; one that has none allows all.
create table preSalesPromotion (
  activityId text not null references preSalesActivity (id),
  promotionId text not null references promotion (id)
);

-- What was ordered ahead, once it is paid for, whole or in part. The order itself is the document of that number.
create table preSalesOrder (
  id text primary key references sale (salesNo),
  payMoney integer not null,
  -- Its member's level, by which it was priced.
  levelId text not null default '',
  -- The sale that it has become.
  soldBy text not null default ''
);
create index preSalesOrderBySale on preSalesOrder (soldBy);
-- What its customer has fetched, each time.
create table preSalesPick (
  id text primary key,
  orderId text not null references preSalesOrder (id),
  requestId text not null unique,
  createDate text not null,
  linesJson text not null
);
create index preSalesPickByOrder on preSalesPick (orderId);

-- Goods of one group may take each other's place, without money.
create table exchangeGoods (
  groupName text not null,
  goodsId text not null references goods (id),
  primary key (groupName, goodsId)
);

-- Vouchers that stand for goods, which their members get for nothing: a piece of one of these, or one of these packages.
create table deductionTicket (
  no text primary key,
  classNo text not null,
  name text not null,
  memberId text not null references member (id),
  goodsType text not null,
  idsJson text not null,
  startTime text not null,
  endTime text not null,
  -- The document with which it was redeemed.
  usedBy text not null default ''
);
create index deductionTicketByMember on deductionTicket (memberId);

-- Each time that somebody wanted to redeem a voucher of another platform, and what he got for it.
create table groupVerify (
  id text primary key,
  code text not null,
  verifyDate text not null,
  memberId text not null references member (id),
  guideId text not null,
  status text not null,
  -- How often the platform was asked.
  asked integer not null default 0,
  requestJson text not null,
  givenJson text not null default '{}'
);
create index groupVerifyByCode on groupVerify (code);

-- What customers paid to the shop's fixed QR code, with the mobile of those who are known.
create table staticCodeReceipt (
  id text primary key,
  channelOrderNo text not null,
  memberMobile text not null default '',
  receiveMoney integer not null,
  surplusSettlementMoney integer not null,
  receiveTime text not null
);

create table sale (
  salesNo text primary key,
  requestId text not null unique,
  kind text not null,
  tillCode text not null,
  cashierId text not null,
  memberId text not null,
  salesDate text not null,
  completed integer not null default 0,
  cancelled integer not null default 0,
  points integer not null default 0,
  -- The sale whose goods came back; empty for a return without one, and for what isn't a return.
  returnOf text not null default '',
  -- The request with which it was paid after all.
  repaidBy text not null default '',
  -- The shift that took the money then.
  paidIn text not null default '',
  infoJson text not null,
  linesJson text not null,
  relationsJson text not null
);
create index saleByTill on sale (tillCode, salesDate);
create index saleByReturnOf on sale (returnOf);

-- What a customer pays by himself after his sale was closed.
create table selfPayment (
  salesNo text primary key references sale (salesNo),
  -- What he still has to pay, and until when; he can't before the back office has the sale.
  duePay integer not null,
  timeOut text not null,
  canPay integer not null default 1,
  -- When his codes were first shown, and when he has paid.
  shownAt text not null default '',
  paidAt text not null default ''
);

-- Goods on their way to customers who pay at the door, and how they mean to.
create table doorOrder (
  homeId text primary key,
  salesNo text not null references sale (salesNo),
  deliveryStatus text not null,
  paysJson text not null
);

create table payLine (
  payId text primary key,
  salesNo text not null references sale (salesNo),
  payWay text not null,
  payName text not null,
  payMoney integer not null,
  info1 text not null,
  info4 text not null,
  exField1 text not null default '',
  openCardOfficeName text not null,
  paid integer not null,
  tradeId text not null default '',
  -- What was left on the gift card that paid.
  cardBalance integer,
  -- Of a member's money: what he had paid in. The rest was given to him.
  ownMoney integer not null default 0
);
create index payLineBySale on payLine (salesNo);

-- An exchange: a return, and the sale of the goods that were taken instead.
create table exchangeBill (
  exchangeNo text primary key,
  refundSalesNo text not null unique references sale (salesNo),
  goodsSalesNo text not null unique references sale (salesNo)
);

-- Paid goods that stay in the shop until somebody fetches them, and the document that they were paid with.
create table deposit (
  depositNo text primary key,
  documentNo text not null,
  memberId text not null,
  depositDate text not null,
  -- How and where they are handed out.
  pickType text not null,
  desShopType text not null,
  desShopValue text not null,
  remarks text not null,
  -- The codes of its pieces, where these had been sold with theirs.
  codesJson text not null default '{}'
);
create index depositByDocument on deposit (documentNo);
create index depositByMember on deposit (memberId);
create table depositLine (
  id text primary key,
  depositNo text not null references deposit (depositNo),
  goodsId text not null references goods (id),
  dealPrice integer not null,
  units integer not null
);
create index depositLineByDeposit on depositLine (depositNo);
-- What leaves the shop together has one number. Of a pick-up that wasn't finished nobody knows who has the goods.
create table depositPick (
  pickNo text not null,
  pickDate text not null,
  lineId text not null references depositLine (id),
  units integer not null,
  guideNo text not null default '',
  finished integer not null default 1
);
create index depositPickByLine on depositPick (lineId);

create table heldSale (
  id text primary key,
  kind text not null,
  cashierId text not null,
  memberId text not null,
  createDate text not null,
  headerJson text not null,
  linesJson text not null,
  promotionRelationsJson text not null,
  couponRelationsJson text not null,
  activityJson text
);

-- A cashier's shift at a till, and the slip with which its takings are handed over. Until then it has no rows.
create table shiftCycle (
  id text primary key,
  machineId text not null,
  cashierId text not null,
  beginTime text not null,
  endTime text not null default '',
  payTime text not null default '',
  bankId text not null default '',
  status text not null default '0',
  rowsJson text,
  picturesJson text not null default '[]'
);
create index shiftCycleByBegin on shiftCycle (beginTime);

-- Cash that went to the bank, and what stayed in the shop.
create table cashLog (
  id integer primary key,
  type text not null,
  bankId text not null,
  cashierId text not null,
  cashMoney integer not null,
  amount integer not null,
  totalBalance integer not null,
  oldCashMoney integer not null,
  beginTime text not null,
  endTime text not null
);

-- The payment provider's own book.
create table trade (
  tradeId text primary key,
  documentNo text not null,
  payId text not null,
  payWay text not null,
  amount integer not null,
  state text not null,
  -- How its refund will fare: "done", "refused", "lost", or what it goes through.
  refundCourse text not null default 'done',
  createdAt text not null
);
create index tradeByDocument on trade (documentNo, payId);
create table tradeRefund (
  refundNo text primary key,
  tradeId text not null references trade (tradeId),
  amount integer not null,
  state text not null,
  createdAt text not null
);

create table storedText (key text primary key, value text not null);

-- Records that are only kept: certifications, grants of rights, notices.
create table filedRecord (kind text not null, recordJson text not null, createdAt text not null);
`;
