/** How and where goods that stay in the shop are handed out later: fetched in one of some shops, or delivered home. */
import { DEPOSITS, LOGIN } from '@/backend/contract/classes';
import type { UseableShop } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import { app, ownShopId } from '@/core/application';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { onPosRuntimeCacheInvalidated } from '@/core/start/runtime-caches';
import { saveData } from '@/core/stored-records';

/** A rule, or one of the shop types, shops or groups that it lets choose from. */
export interface PickUpChoice {
  key: string;
  value: string;
}

export interface PickUp {
  /** "0" fetched in a shop, "1" delivered home. */
  pickType: '0' | '1';
  /** The rule: "0" only this shop, "1" shops of the chosen types, "2" one shop, "3" shops of the chosen groups. */
  desShopType: string;
  desShopValue: PickUpChoice[];
}

export const onlyHere: PickUpChoice = { key: '0', value: '限本门店' };

/** The rules that this till may choose from. */
export function pickUpRules(): PickUpChoice[] {
  const shopType = String(app.currentUser?.shopType);
  const choosePickShopFlag = setting('depositPickShopType').includes(shopType);
  if (setting('isCurrentShopDeposit') || !choosePickShopFlag) return [onlyHere];
  const rules = stored('base_desShopTypeDictList');
  return rules.length > 0 ? rules : [onlyHere];
}

/** What a rule lets choose from. Shops and groups are asked for when they are wanted first. */
export function pickUpChoices(rule: string): PickUpChoice[] {
  if (rule === '1') return shopTypes();
  if (rule === '2') return namesOf(useableShops());
  return rule === '3' ? groups() : [];
}

/** A type or group without alternatives is chosen, and stays so. */
export const isOnlyChoice = (rule: string, choices: readonly PickUpChoice[]): boolean =>
  rule !== '2' && choices.length === 1;

/** Another rule, with what is chosen under it at first. */
export function selectDesShopType(
  rule: string,
  choices = pickUpChoices(rule),
): Pick<PickUp, 'desShopType' | 'desShopValue'> {
  const takesDefault = rule === '3' && setting('sendHomeDepositDefault') === '3';
  const byDefault = takesDefault ? stored('defaultPickShopGroupArr') : [];
  return { desShopType: rule, desShopValue: isOnlyChoice(rule, choices) ? choices : byDefault };
}

/** What stands chosen before the cashier has chosen anything. */
export function initFirstDesShop(choicesOf = pickUpChoices): PickUp {
  const rules = pickUpRules();
  const { key } = rules.find((rule) => rule.key === setting('sendHomeDepositDefault')) ?? rules[0]!;
  return { pickType: '0', ...selectDesShopType(key, choicesOf(key)) };
}

/** The same for a sale whose goods all leave: the store isn't asked for what nobody is going to choose. */
export const pickUpOfNothing = (): PickUp =>
  initFirstDesShop((rule) => (rule === '1' ? shopTypes() : rule === '3' ? stored('pickShopGroupArr') : []));

/** A choice as the store keeps it. */
export interface StoredPickUp {
  pickType?: PickUp['pickType'] | null;
  desShopType?: string | null;
  /** Keys between commas. */
  desShopValue?: string | null;
}

/** Those of the choices that a stored value names. */
function namedChoices(value: StoredPickUp['desShopValue'], choices: PickUpChoice[]): PickUpChoice[] {
  const keys = (value ?? '').split(',');
  return choices.filter(({ key }) => keys.includes(key));
}

function allPlaces(rule: string): PickUpChoice[] {
  if (rule === '1')
    return Object.entries(app.mapDict.shop_type ?? {}).map(([key, value]) => ({ key, value }));
  if (rule === '2') return namesOf(allShops());
  return rule === '3' ? recordedGroups() : [];
}

/**
 * Where goods are to be fetched, in words, even if this till doesn't offer that place. Null: where they were left;
 * empty: the place has no name here.
 */
export function pickUpPlace({ desShopType, desShopValue }: StoredPickUp): string | null {
  if (!desShopType || desShopType === onlyHere.key) return null;
  const places = allPlaces(desShopType);
  if (desShopType === '2' && places.length === 0) return '指定门店';
  return namedChoices(desShopValue, places)
    .map(({ value }) => value.replace('【', '[').replace('】', ']'))
    .join(',');
}

/** A stored choice stands chosen again, as far as this till still offers it. */
export function storedPickUp({ pickType, desShopType, desShopValue }: StoredPickUp): PickUp {
  const rule = pickUpRules().find(({ key }) => key === desShopType)?.key;
  const byDefault = rule ? selectDesShopType(rule) : initFirstDesShop();
  const first: PickUp = { ...byDefault, pickType: pickType || '0' };
  const choices = rule && desShopValue ? pickUpChoices(rule) : [];
  if (!rule || choices.length === 0 || isOnlyChoice(rule, choices)) return first;
  return { ...first, desShopValue: namedChoices(desShopValue, choices) };
}

/** What the cashier reads while no type, shop or group is chosen. */
type LackingWords = Record<'1' | '2' | '3', string>;

const ofSales: LackingWords = { 1: '请选择门店类型!', 2: '请选择门店!', 3: '请选择门店分组!' };

/** The same for goods that are left in the shop after their sale. */
export const lackingInDeposit: LackingWords = {
  1: '商品寄存指定门店类型，门店类型必选',
  2: '商品寄存指定门店，门店必选',
  3: '商品寄存指定门店分组，门店分组必选',
};

/** What is still to be chosen; null for nothing. */
export const pickUpRefusal = ({ desShopType, desShopValue }: PickUp, lacking = ofSales): string | null =>
  desShopValue.length > 0 ? null : (lacking[desShopType as keyof LackingWords] ?? null);

/** The choice as the store takes it. */
export const pickUpFields = ({ pickType, desShopType, desShopValue }: PickUp) => ({
  pickType,
  desShopType,
  desShopValue: desShopValue.map(({ key }) => key).join(',') || null,
});

/** The chosen types or groups, or the shop as the store has it; null where there is nothing to choose. */
export function pickUpRecords({ desShopType, desShopValue }: PickUp): (PickUpChoice | UseableShop)[] | null {
  if (desShopType === '0') return null;
  if (desShopType !== '2') return desShopValue;
  return useableShops().filter(({ id }) => desShopValue.some(({ key }) => key === id));
}

/** The remark with which the goods travel; it takes the place of any other. */
export const pickTypeRemark = (pickType: PickUp['pickType'], member: Member | null): string =>
  pickType === '1' && member ? `送货地址：${member.address ?? ''}， 联系电话：${member.mobile ?? ''}` : '';

const shopTypes = (): PickUpChoice[] =>
  setting('depositPickShopType').map((key) => ({ key, value: app.mapDict.shop_type?.[key] ?? key }));

let shopList: UseableShop[] = [];

function allShops(): UseableShop[] {
  if (shopList.length === 0) shopList = dataOf(answerTo([LOGIN, 'getAllUseableShop'])) ?? [];
  return shopList;
}

/** The shops in which goods that are left now may be fetched. */
function useableShops(): UseableShop[] {
  const types = setting('depositPickShopType');
  return allShops().filter(({ shopType }) => types.includes(String(shopType)));
}

const namesOf = (shops: UseableShop[]): PickUpChoice[] =>
  shops.map(({ id, name }) => ({ key: id, value: name }));

/** The lists of groups stand in the browser's storage, under the names by which all screens know them. */
const groupLists = ['pickShopGroupArr', 'defaultPickShopGroupArr', 'pickShopGroupHistoryArr'] as const;

function groups(): PickUpChoice[] {
  if (!localStorage.getItem('pickShopGroupArr')) loadGroups();
  return stored('pickShopGroupArr');
}

/** Goods that were left earlier may name a group that can't be chosen any more. */
function recordedGroups(): PickUpChoice[] {
  const current = groups();
  const earlier = stored('pickShopGroupHistoryArr');
  return [...current, ...earlier.filter(({ key }) => !current.some((group) => group.key === key))];
}

function loadGroups(): void {
  const shopId = ownShopId();
  const data = dataOf(answerTo([DEPOSITS, 'queryPickShopGroupList', shopId]));
  if (!data) return;
  const choices = (list: { id: string; name: string }[]) =>
    list.map(({ id, name }): PickUpChoice => ({ key: id, value: name }));
  const { groupList, groupHistoryList } = data;
  const lists = [groupList, groupList.filter(({ defaultSelect }) => defaultSelect), groupHistoryList];
  groupLists.forEach((name, place) => {
    saveData({ type: 'localStorage', name, data: choices(lists[place]!) });
  });
}

const stored = (name: string): PickUpChoice[] => JSON.parse(localStorage.getItem(name) ?? '[]');

/** After a failure there is nothing to choose from; the cashier reads why. */
function dataOf<D>(answer: Answer<D>): D | null {
  const text = refusalIn(answer);
  if (text !== null) warn(text, { kind: 'error' });
  return answer.end === 'done' ? answer.data : null;
}

onPosRuntimeCacheInvalidated(() => {
  shopList = [];
  for (const name of groupLists) localStorage.removeItem(name);
});
