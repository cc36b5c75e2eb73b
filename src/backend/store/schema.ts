/** Counted up with every change of the tables below. */
export const SCHEMA_VERSION = 4;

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
  shopId text not null,
  registeredBy text not null,
  registeredAt text not null
);

create table operator (
  id text primary key,
  loginName text not null unique,
  name text not null,
  no text not null,
  password text not null,
  mobile text not null,
  userType text not null,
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
  quantity integer not null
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

create table brand (id text primary key, brandName text not null);
create table goodsKind (kindCode text primary key, kindName text not null);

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
  password text not null,
  levelId text not null,
  status text not null,
  balance integer not null,
  exchangeBalance integer not null,
  points integer not null,
  createDate text not null
);

create table giftCard (
  cardNo text primary key,
  cardName text not null,
  amount integer not null,
  balance integer not null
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
  failedPayments integer not null default 0,
  points integer not null default 0,
  infoJson text not null,
  linesJson text not null,
  relationsJson text not null
);
create index saleByTill on sale (tillCode);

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
  cardBalance integer
);
create index payLineBySale on payLine (salesNo);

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

-- The payment provider's own book.
create table trade (
  tradeId text primary key,
  documentNo text not null,
  payId text not null,
  payWay text not null,
  amount integer not null,
  state text not null,
  createdAt text not null
);
create index tradeByDocument on trade (documentNo, payId);
create table tradeRefund (
  refundNo text primary key,
  tradeId text not null references trade (tradeId),
  amount integer not null,
  createdAt text not null
);

create table storedText (key text primary key, value text not null);

-- Records that are only kept: certifications, grants of rights, notices.
create table filedRecord (kind text not null, recordJson text not null, createdAt text not null);
`;
