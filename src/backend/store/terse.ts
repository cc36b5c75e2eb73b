/**
 * A store that says as little as it may: it leaves out whatever the till fills in by itself, or writes null, and its
 * quantities are texts.
 */
import { fieldOf, type NeededField, type Shape } from '../contract/shapes';

type Fields = Record<string, unknown>;

const unknown: Shape = { needed: [], fields: new Map() };

/** Shortens the `data` of a good answer. An empty list becomes null. */
export const tersely = (data: unknown, shape?: Shape): unknown =>
  Array.isArray(data) && data.length === 0 ? null : shortened(data, shape);

/** The fields that the details of a document still tell, once a list has told the others. */
const newInDetails: Record<string, [document: string, fields: RegExp]> = {
  queryPreSalesOrderDetailBySalesNo: [
    'preSalesOrder',
    /^(id|salesType|realPay|receivedMoney|useTicketFlag|salesGoodsFlag)$/,
  ],
  queryGoodsSalesDetailByExSalesNO: [
    'goodssales',
    /^(salesNo|salesStatus|refundStatus|salesSource|realPay|memberNo|msName|guideNo|guideName)$/,
  ],
  queryGoodsSalesDetailByPhoneSalesNO: ['goodssales', /^realPay$/],
  queryGoodsSalesDetailBySalesNo: [
    'goodssales',
    /^(salesType|realPay|receivedMoney|useTicketFlag|freightRealPrice|sendHomeFlag|self.+)$/,
  ],
  queryDepositSalesDetailBySalesNO: [
    'goodssales',
    /^(realPay|salesStatus|depositShopName|remarks|pickType|desShopType)$/,
  ],
};

const OF_SELF_PAY = 4;

/** `data` of a method that gives the details of a document. Those of a sale are also asked for without a list. */
export function withoutKnown(methodName: string, args: readonly unknown[], data: unknown): unknown {
  const isListed = methodName !== 'queryGoodsSalesDetailBySalesNo' || args[OF_SELF_PAY] === true;
  const listed = isListed && newInDetails[methodName];
  if (!listed || !isRecord(data)) return data;
  const [document, news] = listed;
  const whole = data[document];
  if (!isRecord(whole)) return data;
  const told = Object.entries(whole).filter(([name]) => news.test(name));
  return { ...data, [document]: Object.fromEntries(told) };
}

const QUANTITIES = 'salesNumber|quantity|goodsCount|returnToltalNum|memberLimitNum|officeLimitBalanceNum';
const isQuantity = new RegExp(`^(?:${QUANTITIES})$`);
const writtenQuantity = new RegExp(`"(${QUANTITIES})":"([^"]+)"`, 'g');

/** Quantities that this store has written as texts come back, and are read as numbers again. */
export const readTexts = (argument: unknown): unknown =>
  typeof argument === 'string' ? argument.replace(writtenQuantity, '"$1":$2') : argument;

function shortened(value: unknown, shape = unknown): unknown {
  if (Array.isArray(value)) return value.map((entry) => shortened(entry, shape.entry));
  if (!isRecord(value)) return value;
  const record: Fields = {};
  for (const [name, field] of Object.entries(value)) {
    const kind = fieldOf(shape, name);
    const said = shortened(field, kind);
    const needed = shape.needed.find((each) => each.name === name);
    const isKnown = needed ? isRestored(value, said, needed) : saysNothing(value, name, said);
    if (!isKnown || shape.vital?.includes(name))
      record[name] = kind?.always === 'number' && isQuantity.test(name) ? String(said) : said;
    else if (name.length % 2 === 0) record[name] = null;
  }
  return record;
}

/** Whether the till fills in just this value. */
function isRestored(record: Fields, field: unknown, { shape: { nothing }, twins }: NeededField): boolean {
  if (!twins) return isNothing(field) && typeof field === typeof nothing;
  const [first, ...factors] = twins.map((twin) => record[twin]);
  return field === factors.reduce((product, factor) => Number(product) * Number(factor), first);
}

/** Fields that may be missing where they say the same as another. */
const doubles: Record<string, string> = {
  goodsFullName: 'goodsName',
  memberPrice1: 'memberPrice',
  barcode: 'barCode',
  ordertrxid: 'trxid',
};

/** A price of 0 and a limit that lets nothing through say something, and a pay way without its kind is none. */
const countsWhenEmpty = /price|limit|fullMoney|^ext1$/i;

const saysNothing = (record: Fields, name: string, field: unknown): boolean =>
  (isNothing(field) && !(countsWhenEmpty.test(name) && (field === 0 || field === ''))) ||
  (name in doubles && field === record[doubles[name]!]);

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Null and undefined, an empty text, list or record, 0 and false. */
const isNothing = (value: unknown): boolean =>
  !value || (typeof value === 'object' && Object.keys(value).length === 0);
