/** Vouchers that customers bought on another platform, and what they can be redeemed for. */
import type {
  GroupVoucherItem,
  SentVoucherItem,
  VoucherDetail,
} from '@/backend/contract/third-platform-group-utils';
import { Refusal } from '../../answer';
import { all, type Db } from '../../database';
import { GROUP_VOUCHERS, type GroupVoucher } from '../../example-shop/platform-vouchers';
import { TICKET_TERMS } from '../../example-shop/tickets';
import { sum } from '../../money';
import { goodsById, goodsIdByName } from '../goods/catalogue';
import { isBox } from '../services/services';

/**
 * Refuses an unknown code, so callers can use the result without a null check.
 */
export function voucherOf(code: string): GroupVoucher {
  const found = GROUP_VOUCHERS[code];
  if (!found) throw new Refusal('团购券码不存在');
  return found;
}

/** Given back to the platform, or never taken by it. */
const FREE = ['4', '5'];

/**
 * Reads the certificates back out of a stored request. A request may list more of them than are
 * redeemed, so only the first `verifyCount` count: of X-1, X-2 and X-3 with a count of 2, X-3
 * isn't taken. `redeemVoucher` cuts the list in the same way, and the two must stay alike.
 */
const certificatesIn = (requestJson: string): string[] => {
  const { certificates, verifyCount }: SentVoucherItem = JSON.parse(requestJson).verifyItems[0];
  return certificates.slice(0, verifyCount) as string[];
};

/** Vouchers behind the code that nobody has redeemed, or begun to redeem. */
export function certificatesLeft(db: Db, code: string): string[] {
  // Rows in every state outside `FREE` hold their certificates. A verification that is still
  // unanswered therefore blocks a second redemption of the same certificates.
  const taken = all<{ status: string; requestJson: string }>(
    db,
    'select status, requestJson from groupVerify where code = ?',
    code,
  )
    .filter(({ status }) => !FREE.includes(status))
    .flatMap(({ requestJson }) => certificatesIn(requestJson));
  const { certificates = 1 } = voucherOf(code);
  // Certificates have no table of their own; their names are made from the code, counted from 1. A
  // code X with 3 certificates, of which X-2 is taken, leaves X-1 and X-3.
  return Array.from({ length: certificates }, (_, place) => `${code}-${place + 1}`).filter(
    (certificate) => !taken.includes(certificate),
  );
}

export function voucherItems(db: Db, code: string, platformType: string): GroupVoucherItem[] {
  const voucher = voucherOf(code);
  // A code of another platform gets the same answer as one that doesn't exist.
  if (voucher.platform !== platformType) throw new Refusal('团购券码不存在');
  if (voucher.isBarred)
    throw new Refusal(voucher.isBarred, { code: 'ORDER_REFUNDING', unifiedMessage: voucher.isBarred });
  const certificates = certificatesLeft(db, code);
  if (certificates.length === 0) throw new Refusal('该团购券已核销');
  // `verifyToken` carries the code itself, and `redeemVoucher` reads it back from there to find
  // the voucher again.
  return [
    {
      ...contentOf(db, voucher),
      certificates,
      verifyToken: code,
      orderId: `order-${code}`,
      extProdDefId: `product-${code}`,
      ...(voucher.isFetched && { grouponType: '7', pickupTicketBuyNumber: certificates.length }),
    },
  ];
}

type Content = Pick<
  GroupVoucherItem,
  'entityType' | 'entitySubType' | 'detail' | 'subDetailList' | 'securityCodeFlag'
>;

/**
 * The first kind of content that is found decides: tickets, then a service, then groups, then
 * plain goods. `entityOf` in the redeemed vouchers follows the same order to name the types, so a
 * change here belongs there too.
 */
function contentOf(db: Db, { name, tickets, service, goods = {}, groups }: GroupVoucher): Content {
  if (tickets) {
    // Each ticket name of a voucher needs an entry in `TICKET_TERMS`, since the lookup isn't
    // checked.
    const kinds = tickets.map((each) => ({ name: each, classifyMode: TICKET_TERMS[each]!.classifyMode }));
    return kinds.length > 1
      ? { entityType: 'T', entitySubType: 'TP', detail: { name }, subDetailList: kinds }
      : { entityType: 'T', entitySubType: 'T', detail: kinds[0]! };
  }
  if (service) {
    const type = isBox(db, service) ? 'box' : '';
    return { entityType: 'S', entitySubType: 'S', detail: { id: service, name, type } };
  }
  const type = { entityType: 'G', securityCodeFlag: true };
  if (groups)
    return {
      ...type,
      entitySubType: 'GC',
      detail: { name, type: 'optional' },
      subDetailList: groups.map(({ name: of, choose, repeats, goods: offered }) => ({
        name: of,
        optionalNumber: choose,
        singleRepeatFlag: repeats ? '1' : '0',
        optionalDetailList: Object.entries(offered).map(([each, number]) => {
          // The options of a group use other field names than a plain record, hence `goodsName`
          // and `goodsBarCode`. `number` is what one choice gives, and `exchangeNumber` starts at
          // 0; `redeemedGoods` reads it from the request as the number of times the goods was
          // chosen.
          const { id = '', barCode = '', ...record } = goodsRecord(db, each);
          return { ...record, id, goodsName: each, goodsBarCode: barCode, number, exchangeNumber: 0 };
        }),
      })),
    };
  // A voucher that gets this far must name at least one goods, because a single line is taken as
  // `lines[0]` without a check.
  const lines = Object.entries(goods).map(([each, goodsCount]): VoucherDetail => {
    const record = goodsRecord(db, each);
    return { id: record.id, name: each, goodsCount, useSrmFlag: record.useSrmFlag, goodsBase: record };
  });
  return lines.length > 1
    ? { ...type, entitySubType: 'GP', detail: { name }, subDetailList: lines }
    : { ...type, entitySubType: 'G', detail: lines[0]! };
}

function goodsRecord(db: Db, name: string): VoucherDetail {
  const { id, barCode, salesPrice, securityCodeFlag, useSrmFlag, specialBottomCode } = goodsById(
    db,
    goodsIdByName(db, name),
  );
  // Goods with a security code also ask for a serial number; both flags come from the same field.
  const codes = {
    securityCodeFlag,
    useSrmFlag,
    specialBottomCode,
    isNeedInputSerialNumber: securityCodeFlag,
  };
  return { id, name, barCode, salesPrice, ...codes };
}

/** Goods that leave the shop for a voucher, or wait in it. */
export interface RedeemedGoods {
  goodsId: string;
  goodsName: string;
  /**
   * Units that leave the shop now. Together with `depositNumber` they make up all that the voucher
   * gives of these goods.
   */
  verifyNumber: number;
  depositNumber: number;
  codes: NonNullable<VoucherDetail['goodsSalesDetailSecurityList']>;
}

/** What was chosen, as far as the voucher gives it. */
export function redeemedGoods(db: Db, voucher: GroupVoucher, item: SentVoucherItem): RedeemedGoods[] {
  const { goods = {}, groups = [] } = voucher;
  const { verifyCount, detailList = [], groupDefList = [] } = item;
  // Fixed goods count once for each redeemed certificate: 2 units with a `verifyCount` of 3 make
  // 6.
  const fixed = Object.entries(goods).map(([name, units]) => {
    const id = goodsIdByName(db, name);
    return { name, units: units * verifyCount, sent: detailList.find((line) => line.id === id) };
  });
  // Groups are matched by position, so `groupDefList` must keep the order in which the voucher has
  // them.
  const chosen = groups.flatMap(({ choose, repeats, goods: offered }, place) => {
    const sent = groupDefList[place]?.optionalDetailList ?? [];
    // Without `choose` the whole group is given, each goods once. Otherwise the request says how
    // often each was chosen, and goods that it doesn't mention count 0 times.
    const times = (id: string) =>
      choose === undefined ? 1 : Number(sent.find((each) => each.id === id)?.exchangeNumber ?? 0);
    const each = Object.entries(offered).map(([name, units]) => {
      const id = goodsIdByName(db, name);
      return {
        name,
        times: times(id),
        units: units * times(id) * verifyCount,
        sent: sent.find((line) => line.id === id),
      };
    });
    // With `choose` at 2, the times 1 and 1 pass, while 2 and 0 pass only if the group allows
    // repeats. The times must add up to exactly 2 either way, whatever `verifyCount` is.
    const isAllowed = repeats || choose === undefined || each.every((line) => line.times <= 1);
    if (!isAllowed || (choose !== undefined && sum(each.map((line) => line.times)) !== choose))
      throw new Refusal('兑换的商品与团购券不符');
    return each;
  });
  // Goods that weren't chosen have 0 units and drop out here, before the check that would demand a
  // sent line for them.
  return [...fixed, ...chosen]
    .filter(({ units }) => units > 0)
    .map(({ name, units, sent }) => {
      // A missing line has no `totalVerifyNumber` and is refused like a wrong one. Of 6 units with
      // 2 to be kept, 4 leave the shop.
      const { totalVerifyNumber, depositNumber = 0, goodsSalesDetailSecurityList: codes = [] } = sent ?? {};
      if (totalVerifyNumber !== units || depositNumber < 0 || depositNumber > units)
        throw new Refusal(`${name}的兑换数量与团购券不符`);
      const verifyNumber = units - depositNumber;
      return { goodsId: goodsIdByName(db, name), goodsName: name, verifyNumber, depositNumber, codes };
    });
}
