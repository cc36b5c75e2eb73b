/** Guides: the sales assistants who are credited with a sale, or with single lines of it. */

import { toJson } from '@/backend/contract';
import { LOGIN } from '@/backend/contract/classes';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { GuideRecord } from '@/backend/contract/login-control';
import { app } from '@/core/application';
import {
  answerTo,
  type BackendReply,
  formatErrorInfo,
  nodeAjax,
  refusalIn,
  silentStore,
} from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { onPosRuntimeCacheInvalidated } from '@/core/start/runtime-caches';
import { encrypt } from './password-encryption';

export type { GuideRecord };

/** One guide for the whole sale, the counter's guide of single lines, or the guide who recommended them. */
export type GuideType = 'shop' | 'container' | 'recommended';

export interface GuideQuery {
  type: GuideType;
  /** Number or part of the name; empty for all. */
  guideNo?: string;
  /** The goods for which the guide is wanted. */
  goodsInfoList?: readonly Pick<SalesGoodsLine, 'goodsId'>[];
  /** Tell the cashier when nothing is found. */
  alert?: boolean;
  /** Gets the reason when the store refuses or is silent; left out where the cashier goes on without a guide. */
  failed?: (reason: string) => void;
  /** All guides of the shop, or of all shops, whatever their number. */
  guiderType?: GuideRange;
}

export type GuideRange = 'shop' | 'all';

/**
 * The guides found, an empty list for none, null for an answer without a list; undefined when the question failed
 * or couldn't be asked.
 */
export function getGuide(query: GuideQuery): GuideRecord[] | null | undefined {
  const { type, guideNo = '', goodsInfoList = [], alert = false, failed, guiderType } = query;
  if (type !== 'shop' && goodsInfoList.length === 0 && !setting(differentGuides)) {
    showBox({ text: '请指定商品选择导购员' });
    return undefined;
  }
  let found: GuideRecord[] | null | undefined;
  const answer = {
    alert,
    needData: true,
    // Without `alert` an answer that never came arrives here too, as an empty text.
    success(reply: BackendReply<GuideRecord[] | null>) {
      if (reply) found = reply.data ?? null;
      else failed?.(silentStore);
    },
    callback(reply: BackendReply) {
      if (reply) found = [];
    },
    error: ({ info }: BackendReply) => {
      // With `alert` the cashier knows already.
      if (!alert) failed?.(formatErrorInfo(info) || '请求失败');
    },
    ...(failed && { unreachable: () => failed(silentStore) }),
  };
  if (type === 'container' && guidesBelongToGoods()) {
    const goods = toJson([...goodsInfoList]);
    if (guiderType) nodeAjax([LOGIN, 'queryGoodsGuiderExchange', goods, guiderType], answer);
    else nodeAjax([LOGIN, 'queryGoodsGuider', goods, guideNo], answer);
  } else if (guiderType) nodeAjax([LOGIN, 'queryGuiderExchange', guiderType], answer);
  else nodeAjax([LOGIN, 'queryGuider', guideNo], answer);
  return found;
}

/** Whether each line of a sale has a guide of its own, from those who may sell it. */
export const guidesBelongToGoods = (): boolean => setting('goodsGuideSelectLevel') === 'container';

const differentGuides = 'posIdenticalPriceGoodsSupportDifferentSalesGuid';

/** A guide as screens name him; who works in another shop is marked. */
export const nameOfGuide = ({ name, officeId }: Pick<GuideRecord, 'name' | 'officeId'>): string =>
  name + (!officeId || officeId === app.currentUser?.officeId ? '' : '(外)');

/** How long the shop's whole list stays good, in milliseconds. */
const listLifetime = 60_000;

let shopList: { guides: GuideRecord[]; takenAt: number } | null = null;
onPosRuntimeCacheInvalidated(() => {
  shopList = null;
});

/** The shop's guides by number, or all of them. */
export function getStaffList(staff = '', alert = false): GuideRecord[] {
  if (!staff && shopList && Date.now() - shopList.takenAt < listLifetime)
    return structuredClone(shopList.guides);
  const guides = getGuide({ type: 'shop', guideNo: staff, alert }) ?? [];
  if (!staff && guides.length > 0) shopList = { guides: structuredClone(guides), takenAt: Date.now() };
  return guides;
}

export const isGuideNumber = (text: string): boolean =>
  text !== '' && getStaffList().some(({ no }) => no === text);

/** The guides who may sell these goods. Where all of the shop's may, their list is at hand: no scan waits. */
export const guidesFor = (goods: Pick<SalesGoodsLine, 'goodsId'>): GuideRecord[] =>
  guidesBelongToGoods() ? (getGuide({ type: 'container', goodsInfoList: [goods] }) ?? []) : getStaffList();

/** Whether a chosen guide has to prove himself by his password. */
export const needsGuidePassword = (returnMode: boolean): boolean =>
  Boolean(app.funConfig.isCheckGuideAuth || (returnMode && app.funConfig.isCheckRefundGuideAuth));

/** Why the password is refused, or undefined when it is the guide's. */
export function guidePasswordRefusal(guide: GuideRecord, password: string): string | undefined {
  if (!password) return '请输入密码!';
  const wrong = '密码错误!';
  const answer = answerTo([LOGIN, 'authUser', guide.loginName, '']);
  if (answer.end === 'unknown') return refusalIn(answer);
  if (answer.end === 'refused' || !answer.data) return answer.info || wrong;
  return answer.data.password === encrypt(password, guide.loginName) ? undefined : wrong;
}

const contains = (types: string, businessType: string): boolean =>
  businessType !== '' && types.includes(businessType);

/** Whether a sale of this kind ("goods", "card", "service", …) needs a guide. */
export const needSeller = (businessType: string): boolean =>
  contains(setting('needSellerBusinessTypes'), businessType);

/** Whether a guide may be chosen for a verified voucher of this kind. */
export const douCanSeller = (businessType: string): boolean =>
  contains(setting('douSellerBusinessTypes'), businessType);
