/*
 * Follows the choice of a pick-up place from its first default through storing and showing it
 * again to the words and records made of it. The bridge answers for shops and groups, while rules,
 * types and defaults come from the stubbed storage, the settings and app. Shops are kept in the
 * module and groups in the storage, so both are dropped before each test. Settings have to be in
 * place before a choice is made, since they decide what is offered.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { messageBoxes } from '@/core/screen/message-boxes';
import { invalidatePosRuntimeCache } from '@/core/start/runtime-caches';
import {
  initFirstDesShop,
  pickUpChoices,
  pickUpFields,
  pickUpPlace,
  pickUpRecords,
  pickUpRefusal,
  type StoredPickUp,
  selectDesShopType,
  storedPickUp,
} from './pick-up-shops';

const rules = ['0', '1', '2', '3'].map((key) => ({ key, value: `规则${key}` }));
const city = { id: 'g1', name: '市区', defaultSelect: true };
const river = { id: 'g2', name: '江南', defaultSelect: false };
let groupList: (typeof city)[];
let isDown: boolean;
const calls: string[] = [];

beforeEach(() => {
  // pickUpRules reads its rules from this entry and would offer only "0" without it. Invalidating
  // the caches removes the group lists but not this one.
  const kept = new Map([['base_desShopTypeDictList', JSON.stringify(rules)]]);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => kept.set(key, text),
    removeItem: (key: string) => kept.delete(key),
  });
  calls.length = messageBoxes.length = 0;
  isDown = false;
  groupList = [city, river];
  // Type 7 isn't among the types "1,2" that setParameters allows by default, so s7 has a name but
  // can't be chosen. Its brackets are there for the replacement in pickUpPlace.
  const shops = ['1', '2', '7'].map((shopType) => ({
    id: `s${shopType}`,
    name: shopType === '7' ? '【7】' : shopType,
    shopType,
  }));
  useBridge({
    callSync: (_, method) => {
      calls.push(method);
      if (isDown) return '';
      const data = method === 'getAllUseableShop' ? shops : { groupList, groupHistoryList: groupList };
      return JSON.stringify({ result: 'success', data });
    },
    callAsync: () => {},
  });
  Object.assign(app, newApplication(), { currentUser: { officeId: 's1', shopType: '1' } });
  // The storage has to be stubbed by now, because invalidating removes the group lists from it.
  invalidatePosRuntimeCache();
});
afterEach(() => vi.unstubAllGlobals());

function setParameters(values: Record<string, string>): void {
  // The later entry wins, so a test can replace the types "1,2" with its own.
  const items = Object.entries({ depositPickShopType: '1,2', ...values });
  app.settingGroups = {
    'qom-pos.properties': Object.fromEntries(
      items.map(([itemKey, itemValue]) => [itemKey, { itemKey, itemName: '', itemValue }]),
    ),
  };
}

// A default rule that isn't offered gives way to the first rule. A single type or group is chosen
// even if it isn't marked as default, as g2 shows; of two groups only the marked g1 is chosen, and
// of two types none, which the fields give as null.
test.each<[string, Record<string, string>, (typeof city)[], string, string | null]>([
  ['as the shop’s list begins', {}, [city], '0', null],
  ['limited to this shop', { sendHomeDepositDefault: '3', isCurrentShopDeposit: 'true' }, [city], '0', null],
  [
    'a shop that may not choose',
    { sendHomeDepositDefault: '3', depositPickShopType: '2' },
    [city],
    '0',
    null,
  ],
  ['a default that isn’t offered', { sendHomeDepositDefault: '9' }, [city], '0', null],
  ['the only type', { sendHomeDepositDefault: '1', depositPickShopType: '1' }, [city], '1', '1'],
  ['one of two types', { sendHomeDepositDefault: '1' }, [city], '1', null],
  ['the only group', { sendHomeDepositDefault: '3' }, [river], '3', 'g2'],
  ['the default group of two', { sendHomeDepositDefault: '3' }, [city, river], '3', 'g1'],
])('chosen at first: %s', (_, parameters, groups, desShopType, desShopValue) => {
  setParameters(parameters);
  // The bridge reads this variable when it is asked, so it must be set before the first choice.
  groupList = groups;
  expect(pickUpFields(initFirstDesShop())).toEqual({ pickType: '0', desShopType, desShopValue });
});

test('each rule that names shops wants a choice; the store is asked once for what it offers', () => {
  setParameters({});
  // Under rule "3" the marked group g1 isn't taken here, because sendHomeDepositDefault isn't "3";
  // hence the refusal.
  const refusals = ['0', '1', '2', '3'].map((rule) =>
    pickUpRefusal({ pickType: '0', ...selectDesShopType(rule) }),
  );
  expect(refusals).toEqual([null, '请选择门店类型!', '请选择门店!', '请选择门店分组!']);
  expect(pickUpChoices('2').map(({ key }) => key)).toEqual(['s1', 's2']);
  expect(pickUpChoices('3')).toHaveLength(2);
  // Rule "1" takes its types from the settings and rule "0" has no choices, so neither asks the
  // store.
  expect(calls).toEqual(['getAllUseableShop', 'queryPickShopGroupList']);
});

// Stored keys are compared whole and shown in the order of the offer: "11,2" becomes "2,11" and
// doesn't select type 1. Where only one type is offered, it replaces the stored one.
test.each<[string, Record<string, string>, StoredPickUp, string, string | null]>([
  [
    'whole entries',
    { depositPickShopType: '1,2,11' },
    { desShopType: '1', desShopValue: '11,2' },
    '1',
    '2,11',
  ],
  ['one shop', {}, { desShopType: '2', desShopValue: 's2' }, '2', 's2'],
  ['a shop that is closed by now', {}, { desShopType: '2', desShopValue: 's9' }, '2', null],
  ['the only type', { depositPickShopType: '1' }, { desShopType: '1', desShopValue: '2' }, '1', '1'],
  [
    'a rule that isn’t offered here',
    { isCurrentShopDeposit: 'true' },
    { desShopType: '2', desShopValue: 's2' },
    '0',
    null,
  ],
  ['nothing', { sendHomeDepositDefault: '3' }, {}, '3', 'g1'],
])('a stored choice is shown again: %s', (_, parameters, stored, desShopType, desShopValue) => {
  setParameters(parameters);
  const shown = storedPickUp({ ...stored, pickType: '1' });
  expect(pickUpFields(shown)).toEqual({ pickType: '1', desShopType, desShopValue });
});

// Names are looked up among all shops and types, not just those offered here. Null means that the
// goods stay in this shop; an empty text means that the place is unknown.
test.each<[string, StoredPickUp, string | null]>([
  ['this shop', { desShopType: '0' }, null],
  ['a shop of a type that can’t be chosen here', { desShopType: '2', desShopValue: 's7' }, '[7]'],
  ['a shop that is closed by now', { desShopType: '2', desShopValue: 's9' }, ''],
  ['types, of which one can’t be chosen here', { desShopType: '1', desShopValue: '1,7' }, '直营店,仓库'],
])('where goods wait is named as far as it is known: %s', (_, stored, place) => {
  setParameters({});
  app.mapDict = { shop_type: { 1: '直营店', 2: '加盟店', 7: '仓库' } };
  expect(pickUpPlace(stored)).toBe(place);
});

test('some screens send whole records', () => {
  setParameters({});
  // Rule "2" gives the shop's record with its type, the others just key and value.
  const records = (desShopType: string, desShopValue: string) =>
    pickUpRecords(storedPickUp({ desShopType, desShopValue }));
  expect(records('2', 's2')).toEqual([{ id: 's2', name: '2', shopType: '2' }]);
  expect(records('3', 'g2')).toEqual([{ key: 'g2', value: '江南' }]);
  expect(records('0', '')).toBeNull();
});

test('a store that falls silent is asked again, and its groups never stand there twice', () => {
  setParameters({});
  isDown = true;
  // A failed question stores no list, so the next call asks again instead of keeping an empty
  // answer.
  expect([pickUpChoices('3'), messageBoxes.length]).toEqual([[], 1]);
  isDown = false;
  groupList = [river];
  expect(pickUpChoices('3')).toHaveLength(1);
  invalidatePosRuntimeCache();
  // The lists are gone after invalidating and are loaded anew; the saved list replaces the old
  // one, so the single group is there once and chosen as the only one.
  expect(selectDesShopType('3').desShopValue).toEqual([{ key: 'g2', value: '江南' }]);
});
