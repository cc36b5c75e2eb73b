/** Who is credited with an exchange: of goods whoever may sell them, of cards and coupons anybody of the shop. */
import { GOODS } from '@/backend/contract/classes';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { PointsKind } from '@/backend/contract/member-points';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { pickGuide } from '@/global/guide-picker';
import { guidesBelongToGoods } from '@/services/people/guides';

/** What the shop sells under a barcode, or why nothing can be found. */
export function goodsUnder(barCode: string) {
  const answer = answerTo([
    GOODS,
    'queryGoodsByCondition',
    ...([barCode, 'true', app.superMemberId ?? '', ''] as const),
  ]);
  const found = answer.end === 'done' ? [answer.data ?? []].flat() : [];
  const goods = found
    .filter((each) => each.barCode === barCode)
    .map((each) => ({ ...each, oriSLevelMmberPrice: each.memberPrice }));
  return { goods, refusal: refusalIn(answer) ?? (goods.length > 0 ? null : '没有查找到数据') };
}

/** Null: nobody was found, or chosen. */
export function guideFor(kind: PointsKind | '', barCode: string): Promise<GuideRecord | null> {
  const ofAllShops = setting('posGuideAllshop') || undefined;
  if (kind !== 'G' || !guidesBelongToGoods()) return pickGuide({ type: 'shop', ofAllShops });
  return pickGuide({ type: 'container', lines: goodsUnder(barCode).goods, ofAllShops });
}
