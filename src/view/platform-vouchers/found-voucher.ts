/** What was found under a code, with all that is chosen for it before it is redeemed. */
import { SERVICES } from '@/backend/contract/classes';
import type { ServiceBoxDetail } from '@/backend/contract/service-utils';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import type { VoucherItem } from '@/services/coupons/platform-vouchers';
import { douCanSeller, type GuideRecord } from '@/services/people/guides';
import { chooseAnew, type DepositType, type GoodsVoucher, goodsOf } from './redeemed-goods';

export interface FoundVoucher extends GoodsVoucher {
  code: string;
  /** A guide can be credited with it. */
  canGuide: boolean;
  guide: GuideRecord | null;
  /** What is in the box of services that the customer gets. */
  box: ServiceBoxDetail | null;
}

export const businessTypes: Record<string, string> = { G: 'goods', S: 'service', T: 'ticket' };

/** Of several items the first is redeemed, but the last says whether there may be a guide. Null: nothing was found. */
export function voucherOf(code: string, items: VoucherItem[]): FoundVoucher | null {
  const [item] = items;
  if (!item) return null;
  return {
    code,
    item,
    goods: goodsOf(item),
    depositType: '',
    guide: null,
    canGuide: douCanSeller(businessTypes[items.at(-1)!.entityType] ?? ''),
    box: item.entityType === 'S' && item.detail?.type === 'box' ? boxOf(item.detail.id) : null,
  };
}

function boxOf(id = ''): ServiceBoxDetail | null {
  const answer = answerTo([SERVICES, 'viewServiceBoxDetail', id]);
  if (answer.end !== 'done') warn(refusalIn(answer), { confirm: '确认' });
  return answer.end === 'done' ? answer.data : null;
}

/** Sets how many are redeemed. False: there aren't as many, so none is. */
export function countVouchers({ item }: GoodsVoucher, count: number): boolean {
  const isThere = count <= item.canVerifyCount;
  item.verifyCount = isThere ? count : 0;
  return isThere;
}

export function leaveGoods(voucher: GoodsVoucher, depositType: DepositType): void {
  voucher.depositType = depositType;
  chooseAnew(voucher.goods);
}
