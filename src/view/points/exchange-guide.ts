/** The guide who is credited: for goods one who may sell them, for cards and coupons any of the shop. */
import { type Ref, type ShallowRef, shallowRef, watch } from 'vue';
import { GOODS } from '@/backend/contract/classes';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { PointsKind } from '@/backend/contract/member-points';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import type { WantedGuide } from '@/global/guide-picker';
import { guidesBelongToGoods } from '@/services/people/guides';

/** What the shop sells under a barcode, or why nothing can be found. */
export function goodsUnder(barCode: string) {
  const answer = answerTo([GOODS, 'queryGoodsByCondition', barCode, 'true', app.superMemberId ?? '', '']);
  const found = answer.end === 'done' ? [answer.data ?? []].flat() : [];
  const goods = found
    .filter((each) => each.barCode === barCode)
    .map((each) => ({ ...each, oriSLevelMmberPrice: each.memberPrice }));
  return { goods, refusal: refusalIn(answer) ?? (goods.length > 0 ? null : '没有查找到数据') };
}

export function guideFor(kind: PointsKind | '', barCode: string): WantedGuide {
  const ofAllShops = setting('posGuideAllshop');
  if (kind !== 'G' || !guidesBelongToGoods()) return { type: 'shop', ofAllShops };
  return { type: 'container', lines: goodsUnder(barCode).goods, ofAllShops };
}

/** A guide who may sell the chosen goods may not be allowed to sell the next ones. */
export function newGuide(chosen: Ref<object | null>): ShallowRef<GuideRecord | null> {
  const guide = shallowRef<GuideRecord | null>(null);
  watch(chosen, () => {
    if (guidesBelongToGoods()) guide.value = null;
  });
  return guide;
}
