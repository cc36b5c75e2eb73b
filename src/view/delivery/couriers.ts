/** The courier companies that bring goods. */
import { GOODS } from '@/backend/contract/classes';
import type { Courier, CourierKind } from '@/backend/contract/send-home';
import { answerTo } from '@/core/calls/backend';

/** Null when nobody has answered. `ofMall`: those with whom the online mall works. */
export function queryCouriers(kind: CourierKind | '0', ofMall: '' | 'true' = ''): Courier[] | null {
  const answer = answerTo([GOODS, 'queryExpressageCompany', ofMall, kind]);
  if (answer.end !== 'done') return null;
  return (answer.data ?? []).map(({ expressageCode, expressageName, dockingWay }) => ({
    value: expressageCode,
    name: expressageName,
    dockingWay,
  }));
}

/** Each kind is asked for once, as long as the returned function is kept; only a question that failed is put again. */
export function rememberedCouriers(): (kind: CourierKind | '0') => Courier[] {
  const known = new Map<string, Courier[]>();
  return (kind) => {
    const couriers = known.get(kind) ?? queryCouriers(kind);
    if (couriers) known.set(kind, couriers);
    return couriers ?? [];
  };
}
