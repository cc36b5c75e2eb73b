/** Where a member has goods sent, and whether he may. */
import dayjs from 'dayjs';
import type { MemberDeliveries, SaveSendParams, SendAddress } from '@/backend/contract/send-home';
import { Refusal, Reply } from '../../answer';
import { all, change, type Db, insert } from '../../database';
import { AREAS } from '../../example-shop/areas';
import {
  DELIVERY_HOURS,
  LEAST_AMOUNT,
  LEVELS_WITH_HOURS,
  NOT_DELIVERED_TO,
} from '../../example-shop/deliveries';
import { units, YUAN } from '../../money';
import { memberById } from './members';

const LONGEST_STREET = 200;

/**
 * An unknown code gives an empty name. addressesOf then leaves that part out of the whole address,
 * and saveAddress refuses such a district.
 */
const nameOf = (code: string) => AREAS.find(({ id }) => id === code)?.name ?? '';

/**
 * Only the codes of the areas are stored. Their names are put together on reading, so a renamed
 * area shows in old addresses too. The newest address comes first.
 */
const addressesOf = (db: Db, memberId: string): SendAddress[] =>
  all<Omit<SendAddress, 'wholeAdress'>>(
    db,
    `select id, linkPerson, linkTele, province, city, area, detailAddress from sendAddress
     where memberId = ? order by rowid desc`,
    memberId,
  ).map((address) => ({
    ...address,
    wholeAdress: [address.province, address.city, address.area].map(nameOf).join('') + address.detailAddress,
  }));

/** Nobody starts so late that he comes after the end of the hours. */
const leftToday = () => DELIVERY_HOURS.filter((hours) => dayjs().format('HH:mm') < hours.slice(0, 5));

export function deliveriesFor(
  db: Db,
  memberId: string,
  yuan: string,
): MemberDeliveries | Reply<MemberDeliveries> {
  // A refusal here is an answer and not an exception: the till still gets the least amount, and
  // the reason as info.
  const refused = (info: string) =>
    new Reply<MemberDeliveries>({ isSendHomeFlag: false, minSendHomeMoney: LEAST_AMOUNT }, { info });
  if (memberId === NOT_DELIVERED_TO) return refused('该会员多次拒收商品，暂停送货上门');
  // Both sides are in the units of money, not in yuan. An order of exactly the least amount is
  // delivered.
  if (units(Number(yuan)) < LEAST_AMOUNT) return refused(`商品满${LEAST_AMOUNT / YUAN}元才能送货上门`);
  const choosesHours = LEVELS_WITH_HOURS.includes(memberById(db, memberId).levelId ?? '');
  // Hours are offered only to the levels that may choose them; others get empty lists. For today
  // an hour must begin later than now: at 14:00 one that starts at 14:00 is gone already.
  return {
    isSendHomeFlag: true,
    minSendHomeMoney: LEAST_AMOUNT,
    msSendGoodsAddressList: addressesOf(db, memberId),
    msSendGoodsTimesList: choosesHours ? DELIVERY_HOURS : [],
    msSendGoodsTodayTimesList: choosesHours ? leftToday() : [],
  };
}

/**
 * Without a sendAddressId a new address is added, otherwise the one named is overwritten. The
 * checks come first and hold for both.
 */
export function saveAddress(db: Db, sent: SaveSendParams): void {
  const { memberId, sendAddressId, linkPerson, linkTele, province, city, district, detailAddress } = sent;
  if (!memberId) throw new Refusal('没有会员，不能保存地址');
  if (!linkPerson || !linkTele || !nameOf(district) || !detailAddress) throw new Refusal('收货地址不完整');
  if (detailAddress.length > LONGEST_STREET) throw new Refusal('详细地址过长');
  const address = { memberId, linkPerson, linkTele, province, city, area: district, detailAddress };
  if (!sendAddressId) {
    const { length } = all(db, 'select id from sendAddress');
    insert(db, 'sendAddress', { id: `address-${length + 1}`, ...address });
    return;
  }
  // The memberId in the condition keeps a member from changing an address that belongs to another.
  const changed = change(
    db,
    `update sendAddress set linkPerson = ?, linkTele = ?, province = ?, city = ?, area = ?, detailAddress = ?
     where id = ? and memberId = ?`,
    linkPerson,
    linkTele,
    province,
    city,
    district,
    detailAddress,
    sendAddressId,
    memberId,
  );
  // No row changed means that the id is gone or isn't this member's. Without this check the till
  // would take the address for saved.
  if (changed === 0) throw new Refusal('地址已删除，请重新选择');
}
