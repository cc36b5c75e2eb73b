/** The shop's pay ways in the order in which they are offered, each with its key. */
import type { ParameterGroup, PosConfiguration, PosParamItem } from '@/backend/contract/global';
import type { ShopPayWay } from '../application';

interface PayWaySource {
  /** The pay-way table of the POS parameters. */
  table: ParameterGroup;
  mapUsableDict: PosConfiguration['mapUsableDict'];
  /** The deployment has member cards, so "memberpay" is offered. */
  withMemberCard: boolean;
  /** Offline pay ways for which the pay dialog asks more details. */
  withOtherInfo: string[];
}

type Order = (one: PosParamItem, other: PosParamItem) => number;

/** The order of the login: numbers by size, texts by length. A missing text is no number. */
export const loginOrder: Order = ({ ext9: one }, { ext9: other }) => {
  const difference = Number(one ?? Number.NaN) - Number(other ?? Number.NaN);
  return Number.isNaN(difference) ? (one ?? '').length - (other ?? '').length : difference;
};

/** The order after a change of parameters: numbers by size, texts by their letters. */
export const refreshOrder: Order = (first, second) => {
  const [one, other] = [first.ext9 ?? '', second.ext9 ?? ''];
  const difference = Number(one) - Number(other);
  return Number.isNaN(difference) ? Number(one > other) - Number(one < other) : difference;
};

export function buildShopPayWays(source: PayWaySource, order: Order): ShopPayWay[] {
  const payWays = Object.entries(source.table)
    .filter(([, item]) => (item.ext1 ?? null) !== null)
    .filter(([, item]) => item.itemKey !== 'memberpay' || source.withMemberCard)
    .sort(([, one], [, other]) => order(one, other))
    .map(([type, item]) => payWay(type, item, source));

  const keys = shortcutKeys();
  for (const enabled of payWays) {
    if (enabled.able === 'true') enabled.shortcut = keys.next().value;
  }
  return payWays;
}

function payWay(type: string, item: PosParamItem, source: PayWaySource): ShopPayWay {
  const { itemName, itemValue, ext1, ext2, ext3, ext4, ext5, ext6, ext7, ext8, ext9, ext10, ext11 } = item;
  const children = ext2 === 'parents' ? source.mapUsableDict?.[ext3 ?? ''] : undefined;
  return {
    type,
    name: itemName,
    able: itemValue,
    shortcut: '',
    onlineType: ext1,
    ext2,
    ext3,
    ext4,
    ext5,
    ext6,
    ext7,
    ext8,
    ext9,
    ext10,
    ext11,
    child: Object.entries(children ?? {}).map(([key, name]) => ({ key, name })),
    otherInfoType: ext1 === 'offOnline' && source.withOtherInfo.includes(type) ? 'other' : null,
  };
}

/** F1 to F10 without F8, which has a work of its own; then F2 to F10 with Ctrl. */
function* shortcutKeys(): Generator<string, never> {
  let label = 'F';
  for (let number = 1; ; number++) {
    if (number === 8) number = 9;
    if (number > 10) {
      number = 2;
      label = `CTRL+${label}`;
    }
    yield `${label}${number}`;
  }
}
