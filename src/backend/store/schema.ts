/** Counted up with every change of the tables below. */
export const SCHEMA_VERSION = 1;

/** Amounts are whole money units, ten thousand to the yuan. Times are local, "yyyy-MM-dd HH:mm:ss". */
export const SCHEMA = `
create table parameter (
  groupName text not null,
  itemKey text not null,
  itemName text not null,
  itemValue text not null,
  more text not null default '{}',
  primary key (groupName, itemKey)
);

create table operator (
  id text primary key,
  loginName text not null unique,
  name text not null,
  no text not null,
  password text not null,
  mobile text not null,
  rights text not null
);

create table till (
  code text primary key,
  shopId text not null,
  registeredBy text not null,
  registeredAt text not null
);
`;
