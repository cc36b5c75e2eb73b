/*
 * Reads the shop's settings from the parameter table, either all at once in their groups or one
 * value by its key. A single value is looked up by itemKey alone, whatever its group. Nothing is
 * kept between calls, so a changed row shows at the next read.
 */
import type { ParameterGroup, PosEnv } from '@/backend/contract/global';
import { all, type Db, first } from '../../database';
import type { PasswordSettings } from '../../password';

const GROUPS = [
  'qom-pos.properties',
  'qom-pos.mbr-chk.properties',
  'qom-pos.print',
  'qom-shop.pay.account',
  'qom-shop.pay.type',
  'qom-pos.thridparty',
  'qom-shop.pay.param',
  'qom-pos.otherpaytype',
];

interface ParameterRow {
  groupName: string;
  itemKey: string;
  itemName: string;
  itemValue: string;
  moreJson: string;
}

/** All parameter groups, the empty ones too. */
export function parameterGroups(db: Db): PosEnv {
  const groups = Object.fromEntries(GROUPS.map((name): [string, ParameterGroup] => [name, {}]));
  for (const { groupName, moreJson, ...item } of all<ParameterRow>(
    db,
    'select * from parameter order by rowid',
  )) {
    const group = groups[groupName];
    // Rows of a group that isn't in GROUPS are skipped. Fields in moreJson win over the columns of
    // the same name.
    if (group) group[item.itemKey] = { ...item, ...JSON.parse(moreJson) };
  }
  return groups;
}

/**
 * For parameters that must exist: a missing key throws here, where parameterOr gives the caller's
 * default.
 */
export const parameterValue = (db: Db, itemKey: string): string =>
  first<{ itemValue: string }>(db, 'select itemValue from parameter where itemKey = ?', itemKey)!.itemValue;

/** For what only the store itself reads: a shop need not have it. */
export const parameterOr = (db: Db, itemKey: string, missing: string): string =>
  first<{ itemValue: string }>(db, 'select itemValue from parameter where itemKey = ?', itemKey)?.itemValue ??
  missing;

export const passwordSettings = (db: Db): PasswordSettings => ({
  salt: parameterValue(db, 'cryptos.salt'),
  iv: parameterValue(db, 'cryptos.iv'),
});
