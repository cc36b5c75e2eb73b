/**
 * Every function that has a key: key, id, right and caption in one line, read by keys, buttons, menu and rights.
 * Most lines stand in `config/shortcut.json`, where each shop may change them; what no shop can change stands below.
 * What a function does is the operation of its id.
 */

import { shallowReactive, shallowRef } from 'vue';
import shipped from '../../../config/shortcut.json';
import { readConfigRecord } from '../config-files';
import { isRecord } from '../is-record';
import { endsWithPart } from './ends-with-part';
import { type KeyName, keyFromText } from './key-names';

/** What each screen can do by its keys, and how the editor of keys calls it. Screens may share a set. */
export const keySets = {
  collect: '收银台',
  demand: '缴款',
  paySaleData: '多个页面',
  payWebSaleData: '多个页面',
  payphoneSaleData: '电销订单',
  selfPayOrder: '自助付款订单',
  payCardList: '礼金卡订单',
  preActivityOrder: '提前享订单',
  preActivityList: '提前享批量出单',
  preActivityPick: '提前享取货记录',
  preGoodsOrder: '预售订单',
  payRechange: '储值卡充值',
  payRechargeFail: '充值异常处理',
  payHistory: '会员账户记录',
  cardRecharge: '礼金卡充值',
  cardHistory: '礼金卡记录',
  supermemberList: '超级会员退款',
  supermemberSale: '超级会员销售记录',
  supermemberRenew: '超级会员续费',
  salesExchangeForm: '退换货',
  salesExchangeRecord: '退换货记录',
  helpShortcut: '快捷键设置',
  /** For screens without keys of their own. */
  plain: '',
} as const;
export type KeySet = keyof typeof keySets;

/** The key set of the screen shown; null at the login. */
export const shownKeySet = shallowRef<KeySet | null>('collect');

export interface ShortcutEntry {
  /** What it runs: an operation of the screen shown, the opener of a dialog, or an address. */
  id: string;
  /** The function's name: its right, and what its conditions go by. */
  name: string;
  type: 'modal' | 'fun' | 'href';
  /** What menus call it; without it the entry has its key only. */
  as?: string;
  /** The heading under which menus show it. */
  group?: string;
  /** The key sets in which it works, or "all"; the cashier screen's "collect" when absent. */
  ctrl?: string | string[];
  /** The screen that has it, when several screens share its key set. */
  screen?: string;
  param?: string[];
  /** The function switch without which nobody may change its key. */
  perm?: string;
}

export interface Shortcut {
  /** Empty for a function without a key. */
  key: KeyName;
  /** The key as buttons and menus write it. */
  keyCap: string;
  entry: ShortcutEntry;
}

/** All entries with their keys, in the file's order. Whatever is no entry is left out. */
export function readShortcuts(table: Record<string, unknown>): Shortcut[] {
  return Object.entries(table).flatMap(([combination, group]) =>
    Object.values(isRecord(group) ? group : {})
      .filter(
        (entry): entry is ShortcutEntry & Record<string, unknown> => isRecord(entry) && Boolean(entry.id),
      )
      .map((entry) => ({ key: keyFromText(combination), keyCap: combination.toUpperCase(), entry })),
  );
}

const fixed = {
  f2: { showinput: { id: 'showinput', name: 'showinput', type: 'fun', as: '修改数量' } },
  f3: { focusStaff: { id: 'focusStaff', name: 'focusStaff', type: 'fun', as: '查询导购员' } },
  f4: { resetAccount: { id: 'resetAccount', name: 'resetAccount', type: 'fun', as: '会员' } },
  del: { delTr: { id: 'delTr', name: 'delGoodsList', type: 'fun', as: '删除商品' } },
  'ctrl+down': {
    printLastReceipt: { id: 'printLastReceipt', name: 'printLastReceipt', type: 'fun', as: '重打印小票' },
  },
  'ctrl+pageup': {
    openCashDrwa: { id: 'openCashDrwa', name: 'openCashDrwa', type: 'fun', as: '开启钱箱', group: '收银' },
  },
  'ctrl+pagedown': {
    finishUnbookedSale: { id: 'finishUnbookedSale', name: 'finishUnbookedSale', type: 'fun', as: '完成该单' },
  },
} satisfies Record<string, Record<string, ShortcutEntry>>;

/** Keys of the cashier screen that are the same in every shop. */
export const fixedShortcuts = readShortcuts(fixed);

export const keySetsOf = ({ entry: { ctrl } }: Pick<Shortcut, 'entry'>): string[] =>
  ctrl === 'all' ? Object.keys(keySets) : [ctrl || 'collect'].flat();
const isIn = (keySet: string) => (shortcut: Shortcut) => keySetsOf(shortcut).includes(keySet);

/** Two functions may bear one name, and one operation may do different things. No argument holds a comma. */
export const functionKey = ({ id, name, param = [] }: ShortcutEntry): string => [id, name, ...param].join();

function isSame({ entry }: Shortcut): (other: Shortcut) => boolean {
  const key = functionKey(entry);
  return (other) => functionKey(other.entry) === key;
}

/**
 * A till's own table, with the functions and key sets that have come since it was written. Each gets the key that its
 * function has in that table, or as shipped; none where something else has taken that key.
 */
export function completed(own: Shortcut[], shipped: Shortcut[]): Shortcut[] {
  const all = own.map((shortcut): Shortcut => {
    const { group, screen } = shipped.find(isSame(shortcut))?.entry ?? {};
    return { ...shortcut, entry: { group, screen, ...shortcut.entry } };
  });
  const isShipped = (shortcut: Shortcut, key: KeyName, keySet: string) =>
    shipped.some((one) => one.key === key && isIn(keySet)(one) && isSame(one)(shortcut));
  for (const shortcut of shipped) {
    const known = all.filter(isSame(shortcut));
    const { key, keyCap } = known.at(-1) ?? shortcut;
    // Functions that share a key as shipped are never offered by the same screen.
    const isTaken = (keySet: string) =>
      all
        .filter((each) => each.key === key && isIn(keySet)(each))
        .some((each) => !(isShipped(each, key, keySet) && isShipped(shortcut, key, keySet)));
    const add = (ctrl: string[], at: Pick<Shortcut, 'key' | 'keyCap'>) =>
      ctrl.length > 0 && all.push({ ...at, entry: { ...shortcut.entry, ctrl } });

    const missing = keySetsOf(shortcut).filter((keySet) => !known.some(isIn(keySet)));
    const taken = missing.filter(isTaken);
    add(
      missing.filter((keySet) => !taken.includes(keySet)),
      { key, keyCap },
    );
    add(taken, { key: '', keyCap: '' });
  }
  return all;
}

const shippedShortcuts = readShortcuts(shipped);

/** As the till's file has it now; without a readable one as shipped. */
export const readShortcutTable = (): Shortcut[] =>
  completed(readShortcuts(readConfigRecord('shortcut.json') ?? {}), shippedShortcuts);

let loaded: Shortcut[] | undefined;

/** The table as it was at the start: what has been changed since counts from the next start on. */
function shortcuts(): Shortcut[] {
  loaded ??= readShortcutTable();
  return loaded;
}

/** The functions of one key set. */
export const short = (keySet: string | null = shownKeySet.value, from = shortcuts()): Shortcut[] =>
  keySet === null ? [] : from.filter(isIn(keySet));

/** Keys by which the screen shown does something that no table names. */
const ownKeys = shallowReactive<KeyName[][]>([]);
export const isOwnKey = (key: KeyName): boolean => ownKeys.some((keys) => keys.includes(key));

/** No function is offered under these keys while the part of the screen that uses them is there. */
export function haveOwnKeys(keyCaps: string[]): void {
  const keys = keyCaps.filter(Boolean).map(keyFromText);
  ownKeys.push(keys);
  endsWithPart(() => {
    ownKeys.splice(ownKeys.indexOf(keys), 1);
  });
}

/** How menus call a function, by its name. */
export const captionOf = (name: string): string =>
  shortcuts().find(({ entry }) => entry.name === name && entry.as)?.entry.as ?? '';

type IdsIn<Table> = { [Key in keyof Table]: keyof Table[Key] }[keyof Table];
export type FunctionId = IdsIn<typeof shipped> | IdsIn<typeof fixed>;
/** Rights are called like their functions, but for these. */
export type FunctionName =
  | FunctionId
  | 'hideTempOrder'
  | 'showTempOrder'
  | 'settlementSales'
  | 'smgOrderAuth'
  | 'memberAdd'
  | 'serviceSalsesSale'
  | 'buyCard'
  | 'preActivitySale'
  | 'preGoodsSale'
  | 'clearGoodsList'
  | 'delGoodsList'
  | 'singleDeposit'
  | 'posDataSyn';

/**
 * A function of the screen shown. One that its key set lacks is a mistake in the table: the button works, but shows no
 * key, which would do nothing.
 */
export function functionOf(id: FunctionId, keySet = shownKeySet.value): Shortcut {
  const isIt = ({ entry }: Shortcut) => entry.id === id || entry.name === id;
  const here = [...(keySet === 'collect' ? fixedShortcuts : []), ...short(keySet)].filter(isIt);
  if (here.length === 0) console.error(`key set "${keySet}" lacks "${id}"`);
  return here.find(({ key }) => key) ?? here[0] ?? { ...shippedShortcuts.find(isIt)!, key: '', keyCap: '' };
}

/** How its key is written on a button: "F5", "CTRL+DEL"; nothing without a key. */
export const keyCapOf = (id: FunctionId, keySet?: KeySet): string => functionOf(id, keySet).keyCap;
