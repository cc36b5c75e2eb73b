/** The shop's reference data and the operator's rights: taken in at each login and when a parameter changes. */
import { GLOBAL } from '@/backend/contract/classes';
import type { ParameterGroup, PosConfiguration } from '@/backend/contract/global';
import { app, type ShopPayWay } from '../application';
import { answerTo, nodeAjaxLater, refusalIn, silentStore } from '../calls/backend';
import { isRecord } from '../is-record';
import { isMoneyMoving } from '../screen/dialogs';
import { warn } from '../screen/message-boxes';
import { setting } from '../settings';
import { saveData } from '../stored-records';
import { invalidatePosRuntimeCache } from './runtime-caches';
import { buildShopPayWays, loginOrder, refreshOrder } from './shop-pay-ways';

/** Loads everything after a login; false when the backend gave no data, which the operator is told. */
export function initPosConfData(): boolean {
  app.userToken = {};
  const answer = answerTo([GLOBAL, 'initPosConfigure']);
  const data = answer.end === 'done' ? answer.data : null;
  if (!holdsLoginData(data)) {
    warn(refusalIn(answer) ?? silentStore, { kind: 'error' });
    return false;
  }
  storeDictionaries(data);
  store('base_msLevl', data.mapMsLevl);
  store('base_desShopTypeDictList', data.desShopTypeDictList);
  app.mapMsLevl = data.mapMsLevl;
  app.shopPayWays = shopPayWays(data, loginOrder);
  takeRights(data);
  invalidatePosRuntimeCache();
  return true;
}

/** Loads dictionaries, pay ways and rights anew while the operator works on; after a bad answer all stays as it was. */
export function reloadLoginData(stayed: () => void = () => {}): void {
  if (!app.currentUser) return;
  nodeAjaxLater([GLOBAL, 'initPosConfigure'], (reply) => {
    const data = reply?.result === 'error' ? null : reply?.data;
    // A payment may have begun since the question: its pay ways must not change. An answer without names has none.
    if (!holdsLoginData(data) || !data.mapDict.pay_type || isMoneyMoving()) return stayed();
    storeDictionaries(data);
    app.shopPayWays = shopPayWays(data, refreshOrder);
    takeRights(data);
  });
}

/** An answer without dictionaries would wipe the pay ways. */
const holdsLoginData = (data?: PosConfiguration | null): data is PosConfiguration =>
  isRecord(data) && Object.keys(data.mapDict).length > 0;

const store = (name: string, data: unknown) => saveData({ type: 'localStorage', name, data });

function storeDictionaries({ mapDict, sortedMapDict }: PosConfiguration): void {
  store('base_dict', mapDict);
  store('sorted_base_dict', sortedMapDict);
  app.mapDict = mapDict;
  app.sortedMapDict = sortedMapDict;
}

function takeRights({ mapUserToken, usableTokenList, userTokenList }: PosConfiguration): void {
  Object.assign(app, { userToken: mapUserToken ?? app.userToken, usableTokenList, userTokenList });
}

function shopPayWays(
  { mapDict, mapUsableDict }: PosConfiguration,
  order: Parameters<typeof buildShopPayWays>[1],
): ShopPayWay[] {
  const table = app.settingGroups['qom-shop.pay.type'] as ParameterGroup | undefined;
  if (!table || !mapDict.pay_type) return [];
  const withMemberCard = Boolean(app.funConfig.isNeedMemberCard);
  const withOtherInfo = setting('posOffonlineOtherinfoList');
  return buildShopPayWays({ table, mapUsableDict, withMemberCard, withOtherInfo }, order);
}
