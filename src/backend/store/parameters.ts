/*
 * Reads the parameter table into one map for each group, keyed by item key. The fixed list of
 * names decides which groups there are.
 */
import type { ParameterGroup, PosEnv } from '@/backend/contract/global';
import type { Db } from './database';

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
  more: string;
}

/** All parameter groups, the empty ones too. */
export function parameterGroups(db: Db): PosEnv {
  const groups = Object.fromEntries(GROUPS.map((name): [string, ParameterGroup] => [name, {}]));
  const rows = db.prepare('select * from parameter order by rowid').all() as ParameterRow[];
  for (const { groupName, more, ...item } of rows) {
    // Rows of an unlisted group are dropped. Of two rows with the same key the later wins, hence
    // the order by rowid.
    const group = groups[groupName];
    if (group) group[item.itemKey] = { ...item, ...JSON.parse(more) };
  }
  return groups;
}
