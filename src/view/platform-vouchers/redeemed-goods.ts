/** What the goods of a voucher come to: how many its customer gets of each, takes along, and leaves in the shop. */
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import type {
  SentVoucherItem,
  VoucherChoice,
  VoucherDetail,
} from '@/backend/contract/third-platform-group-utils';
import type { VoucherItem } from '@/services/coupons/platform-vouchers';
import type { CodedGoods } from '@/view/codes/code-rows';

/** All else follows from these two and the number of vouchers. */
interface RedeemedGoods {
  /** How often it was chosen, where there is a choice. */
  chosen: number;
  /** Units that stay in the shop, while only some goods do. */
  left: number;
}

export interface VoucherGoods extends RedeemedGoods {
  readonly record: VoucherDetail | VoucherChoice;
  /** The group that it is chosen from, or comes with. */
  readonly group: VoucherDetail | null;
  /** Also those of units that aren't shown for now. */
  codes: SecurityCodeRow[];
}

/** "": the customer takes all; "1": all stays; "2": he leaves some. */
export type DepositType = '' | '1' | '2';

/** A voucher with the goods as the cashier has set them. */
export interface GoodsVoucher {
  item: VoucherItem;
  goods: VoucherGoods[];
  depositType: DepositType;
}

const fresh = (record: VoucherGoods['record'], group: VoucherDetail | null): VoucherGoods => ({
  record,
  group,
  chosen: 0,
  left: 0,
  codes: [],
});

export function goodsOf({
  entityType,
  entitySubType,
  detail,
  subDetailList = [],
}: VoucherItem): VoucherGoods[] {
  if (entityType !== 'G') return [];
  if (entitySubType === 'GC')
    return subDetailList.flatMap((group) =>
      (group.optionalDetailList ?? []).map((each) => fresh(each, group)),
    );
  const lines = entitySubType === 'GP' ? subDetailList : [detail ?? {}];
  return lines.map((line) => fresh(line, null));
}

export const hasChoice = (group: VoucherDetail | null): boolean => Boolean(group?.optionalNumber);

const isChosenOnce = ({ singleRepeatFlag }: VoucherDetail): boolean => singleRepeatFlag === '0';

/** How often the customer gets goods of a group. Where he may repeat a choice without end, he gets none. */
function timesOf({ record, group, chosen }: VoucherGoods): number {
  if (!group || hasChoice(group)) return chosen;
  return group.singleRepeatFlag === '1' ? 0 : ('exchangeNumber' in record && record.exchangeNumber) || 1;
}

export function units(item: VoucherItem, goods: VoucherGoods, vouchers = item.verifyCount): number {
  const { record, group } = goods;
  if (group) return timesOf(goods) * ((record as VoucherChoice).number ?? 0) * vouchers;
  const factor = item.entitySubType === 'G' ? (item.number ?? 1) : 1;
  return ((record as VoucherDetail).goodsCount ?? 0) * vouchers * factor;
}

export function leftUnits({ item, depositType }: GoodsVoucher, goods: VoucherGoods): number {
  const all = units(item, goods);
  if (depositType === '2') return Math.min(goods.left, all);
  return depositType === '1' ? all : 0;
}

export const takenUnits = (voucher: GoodsVoucher, goods: VoucherGoods): number =>
  units(voucher.item, goods) - leftUnits(voucher, goods);

/** Choices that are still to be made in a group; below 0 there are too many. */
export const openChoices = (goods: readonly VoucherGoods[], group: VoucherDetail): number =>
  (group.optionalNumber ?? 0) - chosenIn(goods, group);

export const chosenIn = (goods: readonly VoucherGoods[], group: VoucherDetail): number =>
  goods.reduce((sum, each) => (each.group === group ? sum + each.chosen : sum), 0);

export const nameOf = ({ record }: VoucherGoods): string =>
  ('goodsName' in record && record.goodsName) || recordOf(record).name || record.name || '';

/** Chooses goods so many times, or answers why they can't be. */
export function choose(goods: readonly VoucherGoods[], one: VoucherGoods, times: number): string | null {
  const { group, record } = one;
  if (!group || !hasChoice(group)) return null;
  const open = openChoices(goods, group) + one.chosen;
  if (times > open) return `剩余可兑换数量：${open - one.chosen}`;
  if (times > 1 && isChosenOnce(group))
    return `${('cardName' in record && record.cardName) || nameOf(one)}，只能兑换1次`;
  one.chosen = Math.max(0, times);
  return null;
}

/** For another number of vouchers, or other goods that stay, the customer chooses anew. Entered codes are kept. */
export function chooseAnew(goods: readonly VoucherGoods[]): void {
  for (const each of goods) Object.assign(each, { chosen: 0, left: 0 });
}

/** The goods' own record, where there is one: it says more than the voucher's line. */
const recordOf = (record: VoucherGoods['record']) => ('goodsBase' in record && record.goodsBase) || record;

export const barCodeOf = ({ record }: VoucherGoods): string =>
  ('goodsBarCode' in record ? record.goodsBarCode : recordOf(record).barCode) ?? '';

export function needsCodes({ item }: Pick<GoodsVoucher, 'item'>, { record }: VoucherGoods): boolean {
  const mark = record.isNeedInputSerialNumber ?? recordOf(record).isNeedInputSerialNumber ?? '';
  return Boolean(item.securityCodeFlag) && ['1', '2'].includes(mark);
}

/** The goods as the dialog for codes takes them. Where they have no mark of their own, each piece has one code. */
export function codedGoods(goods: VoucherGoods): CodedGoods {
  const { record } = goods;
  const { id = '', combinationPackageGoodsId, salesPrice = 0, securityCodeFlag, ...base } = recordOf(record);
  const { specialBottomCode, checkBottomCode, checkRegularExpression } = base;
  return {
    goodsId: combinationPackageGoodsId || id,
    goodsName: nameOf(goods),
    barCode: barCodeOf(goods),
    salesPrice,
    securityCodeFlag: securityCodeFlag === '1' ? '1' : '2',
    useSrmFlag: record.useSrmFlag ?? undefined,
    specialBottomCode,
    checkBottomCode,
    checkRegularExpression,
  };
}

/** The code rows shown: one for each unit that is taken now and, where some stay, also those with a code too many. */
export function shownCodes(voucher: GoodsVoucher, goods: VoucherGoods): SecurityCodeRow[] {
  const needed = takenUnits(voucher, goods);
  return goods.codes.filter(
    ({ securityCode }, place) => place < needed || (voucher.depositType === '2' && Boolean(securityCode)),
  );
}

/** What was entered takes the place of the rows that were seen. The others stay behind them. */
export function keepCodes(voucher: GoodsVoucher, goods: VoucherGoods, entered: SecurityCodeRow[]): void {
  const seen = shownCodes(voucher, goods);
  goods.codes = [...entered, ...goods.codes.filter((row) => !seen.includes(row))];
}

const sentUnits = (voucher: GoodsVoucher, goods: VoucherGoods) => ({
  totalVerifyNumber: units(voucher.item, goods),
  verifyNumber: takenUnits(voucher, goods),
  depositNumber: leftUnits(voucher, goods),
  goodsSalesDetailSecurityList: needsCodes(voucher, goods)
    ? shownCodes(voucher, goods).map((row) => ({
        ...row,
        securityCodeFlag: recordOf(goods.record).securityCodeFlag ?? '',
        usable: true,
      }))
    : [],
});

/** The goods as the store wants them: groups with their choices, or else lines. */
export function sentGoods(voucher: GoodsVoucher): Pick<SentVoucherItem, 'groupDefList' | 'detailList'> {
  const { item, goods } = voucher;
  const { entityType, entitySubType, detail, subDetailList = [] } = item;
  if (entityType !== 'G') return {};
  if (entitySubType === 'GC')
    return {
      groupDefList: subDetailList.map((group) => ({
        ...group,
        surplusNumber: hasChoice(group) ? openChoices(goods, group) : 0,
        optionalDetailList: goods
          .filter((each) => each.group === group)
          .map((each) => {
            const exchangeNumber = timesOf(each);
            const record = each.record as VoucherChoice;
            return { ...record, exchangeNumber, checked: exchangeNumber > 0, ...sentUnits(voucher, each) };
          }),
      })),
    };
  const lines = goods.map((each) => ({ ...each.record, ...sentUnits(voucher, each) }) as VoucherDetail);
  if (subDetailList.length > 0 && ['goods', 'optional'].includes(detail?.type ?? ''))
    return { groupDefList: entitySubType === 'GP' ? lines : subDetailList };
  return { detailList: entitySubType === 'G' ? lines.map((line) => ({ ...line, goodsId: line.id })) : lines };
}
