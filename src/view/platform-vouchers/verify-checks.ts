/** What keeps a voucher from being redeemed, in the order in which the cashier sees to it. */
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import type { Member } from '@/backend/contract/member';
import { countRefusal, type Platform } from '@/services/coupons/platform-vouchers';
import { needSeller } from '@/services/people/guides';
import { type PickUp, pickUpRefusal } from '@/services/places/pick-up-shops';
import { type CodedUnits, type CodeRules, firstCodeFault } from '@/view/codes/code-faults';
import { businessTypes, type FoundVoucher } from './found-voucher';
import {
  chosenIn,
  type GoodsVoucher,
  hasChoice,
  nameOf,
  needsCodes,
  openChoices,
  shownCodes,
  takenUnits,
  units,
  type VoucherGoods,
} from './redeemed-goods';

/** Everything that was entered for a voucher. */
export interface Entry {
  platform: Platform;
  /**
   * Null until a code has been found. `firstStop` answers that case itself, so the checks below
   * can rely on a voucher.
   */
  voucher: FoundVoucher | null;
  member: Member | null;
  pickUp: PickUp;
}

export interface Stop {
  text: string;
  /** Where it is mended. */
  at: 'code' | 'member' | 'count' | 'choice' | 'guide' | 'codes' | 'place';
  /**
   * Set only by the stops for choices and codes, to name the goods where the cashier has to go on.
   */
  goods?: VoucherGoods;
}

type Check = (entry: Entry & { voucher: FoundVoucher }) => Stop | null;

const hasMember: Check = ({ member }) =>
  member ? null : { text: '请输入会员信息，并按键盘回车键确认', at: 'member' };

const isCounted: Check = ({ voucher }) => {
  const text = countRefusal(voucher.item);
  return text === null ? null : { text, at: 'count' };
};

/**
 * Only groups with a choice that are also among the voucher's goods. They are compared by
 * identity, so each `group` in `goods` has to be the very object from `subDetailList`; a copy of
 * it would silently drop its group from both choice checks.
 */
const groupsOf = ({ item, goods }: GoodsVoucher) =>
  (item.subDetailList ?? []).filter(
    (group) => hasChoice(group) && goods.some((each) => each.group === group),
  );

/**
 * Stops at a group that was begun but not finished. One in which nothing is chosen yet passes here
 * and is left to `isChosen`, after the guide.
 */
const isGoingOn: Check = ({ voucher }) => {
  const { goods } = voucher;
  const group = groupsOf(voucher).find((each) => chosenIn(goods, each) > 0 && openChoices(goods, each) > 0);
  return (
    (group && {
      text: `${group.name}，剩余可兑换数量${openChoices(goods, group)}，请兑换完剩余商品`,
      at: 'choice',
      goods: goods.find((each) => each.group === group),
    }) ??
    null
  );
};

/** Coupons never wait for a guide. */
const hasGuide: Check = ({ voucher: { item, canGuide, guide } }) => {
  // The type T is ruled out before `needSeller` is asked, and a voucher without `canGuide` passes
  // whatever its type.
  const isNeeded = canGuide && item.entityType !== 'T' && needSeller(businessTypes[item.entityType] ?? '');
  return isNeeded && !guide ? { text: '请选择导购', at: 'guide' } : null;
};

const isChosen: Check = ({ voucher }) => {
  const { goods } = voucher;
  // Any difference counts, so a group with too many pieces stops here too, while `isGoingOn` looks
  // only for open ones.
  const group = groupsOf(voucher).find((each) => openChoices(goods, each) !== 0);
  if (!group) return null;
  const counts = `商品可兑换数量:${group.optionalNumber}，当前兑换数量:${chosenIn(goods, group)}`;
  return {
    text: `分组：${group.name}，${counts}，请兑换完剩余商品`,
    at: 'choice',
    goods: goods.find((each) => each.group === group),
  };
};

/**
 * `every` is true of an empty list, so a voucher of type G without any goods is stopped as well.
 */
const givesGoods: Check = ({ voucher: { item, goods } }) =>
  item.entityType === 'G' && goods.every((each) => units(item, each) === 0)
    ? { text: '该团购券没有可兑换的商品', at: 'code' }
    : null;

/** Upper and lower case differ; the special code may stand on any number of pieces. */
export const voucherCodeRules: CodeRules = {
  words: {
    lacking: ({ goodsName }) => `商品[${goodsName}]的防伪码未录入`,
    repeated: ({ securityCode }) => `防伪码[${securityCode}]填写重复`,
    counted: ({ goodsName, needed }, codes) =>
      `商品[${goodsName}]的防伪码录入数量有误，需要录入${needed}个，实际录入${codes}个！`,
  },
  caseCounts: { seriesNumber: true, securityCode: true },
};

/** Only codes count here: a serial number beside them is asked for where they are entered. */
const codeAlone = (row: SecurityCodeRow): SecurityCodeRow => ({ ...row, securityCodeFlag: '2' });

/**
 * The place in `coded` serves as the `goodsId`. If the same goods stand in two groups they get '0'
 * and '1', so their codes aren't mixed up, and a fault with '1' leads back to `coded[1]`, its name
 * and its group.
 */
const haveCodes: Check = ({ voucher }) => {
  const coded = voucher.goods.filter((each) => needsCodes(voucher, each));
  const inGroup = (place: number) => {
    const group = coded[place]?.group;
    return group ? `[${group.name}]组内` : '';
  };
  const checked = coded.map(
    (each, place): CodedUnits => ({
      // Goods may stand in several groups.
      goodsId: String(place),
      goodsName: nameOf(each),
      securityCodeFlag: '2',
      rows: shownCodes(voucher, each).map((row) => ({ ...codeAlone(row), goodsId: String(place) })),
      needed: takenUnits(voucher, each),
      mayLack: 'staysHere',
    }),
  );
  const { words } = voucherCodeRules;
  // The words given here have to follow the spread ones to win. They put the group before the
  // message, and `lacking` stays as it is in `voucherCodeRules`.
  const fault = firstCodeFault(checked, {
    ...voucherCodeRules,
    words: {
      ...words,
      repeated: ({ goodsId, goodsName, securityCode }) =>
        `${inGroup(Number(goodsId))}商品[${goodsName}]的防伪码[${securityCode}]为重复防伪码，请勿重复录入`,
      counted: (goods, codes, isWhole) =>
        inGroup(Number(goods.goodsId)) + words.counted(goods, codes, isWhole),
    },
  });
  // The index belongs to `coded`, not to `voucher.goods`, from which goods without codes were
  // filtered out.
  return fault && { text: fault.text, at: 'codes', goods: coded[Number(fault.goodsId)] };
};

const lackingPlace = { 1: '请选择提货门店类型', 2: '请选择提货门店', 3: '请选择提货门店分组' };

const hasPlace: Check = ({ voucher, pickUp }) => {
  // Without a `depositType` nothing is left to be picked up elsewhere, so the entered place isn't
  // looked at.
  const text = voucher.depositType ? pickUpRefusal(pickUp, lackingPlace) : null;
  return text === null ? null : { text, at: 'place' };
};

/**
 * The first stop wins, so the order decides what the cashier reads. A begun group comes before the
 * guide and an untouched one after him; moving `isChosen` up would make `isGoingOn` pointless.
 */
const checks: Check[] = [
  hasMember,
  isCounted,
  isGoingOn,
  hasGuide,
  isChosen,
  givesGoods,
  haveCodes,
  hasPlace,
];

/** Null: it can be redeemed. */
export function firstStop(entry: Entry): Stop | null {
  const { voucher, platform } = entry;
  if (!voucher) return { text: `请输入${platform.name}团购券码，并按键盘回车键确认`, at: 'code' };
  for (const check of checks) {
    const stop = check({ ...entry, voucher });
    if (stop) return stop;
  }
  return null;
}
