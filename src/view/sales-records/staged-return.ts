/** Goods of a stored sale are put together to come back; the refund then reads a copy of them. */

import { reactive } from 'vue';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import type { ReturnLine, SaleToReturn } from '@/backend/contract/returns';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { queryMsMemberById } from '@/services/people/current-member';
import { findUser } from '@/services/people/operator-names';
import { donePlace } from '@/services/sent-once';
import { fieldsOf } from '@/view/codes/code-rows';
import type { ReadGoods } from '@/view/refund/not-left-open';
import type { Refund, RefundHolder } from '@/view/refund/refund';
import { withGiftCards } from '@/view/returns/goods-return';
import { loadPastSale } from '@/view/returns/load-past-sale';
import { returnable, setUnits } from '@/view/returns/return-lines';

export interface StagedReturn extends RefundHolder, ReadGoods {
  readonly found: SaleToReturn;
  readonly member: Member | null;
  readonly guide: GuideRecord | null;
  /** All lines of the sale; those that stay with the customer have 0 units. */
  lines: ReturnLine[];
  /** The codes of single pieces, by goods id. */
  codes: Record<string, SecurityCodeRow[]>;
  warnedOf: string;
}

/** Null: the sale can't come back, and the cashier knows why. */
export async function beginReturn(salesNo: string): Promise<StagedReturn | null> {
  const found = await loadPastSale(salesNo, 'some');
  if (!found) return null;
  const { memberId, guideId } = found.goodssales;
  const member = memberId ? queryMsMemberById(memberId) : null;
  if (memberId && !member) {
    showBox({ text: '会员信息有误,请核对订单！', kind: 'warning' });
    return null;
  }
  return reactive({
    found,
    member: member ?? null,
    codes: {},
    warnedOf: '',
    readAt: donePlace(),
    sent: null,
    guide: (findUser(guideId) as GuideRecord | undefined) ?? null,
    lines: found.goodssalesDetail.map((line) => ({
      ...line,
      salesReturnNo: 0,
      zOriDealPrice: line.dealPrice,
      oriSalesPrice: line.oriSalesPrice ?? line.salesPrice,
    })),
  });
}

/** Coupons and cuts are lines too, and nobody brings them back. */
export const isGoods = ({ ticketFlag, goodsId, inPromotionId }: ReturnLine): boolean =>
  !ticketFlag && goodsId !== inPromotionId;

/** Why so many units can't come back; undefined when they can. */
export function unitsRefusal(line: ReturnLine, typed: string): string | undefined {
  const units = Number(typed);
  if (!typed.trim() || !Number.isInteger(units) || units < 1) return '请输入需要退货的数量!';
  return units > returnable(line) ? '超过规定的最大数量!' : undefined;
}

/** Takes the place of what was staged of the line before. What lies on the counter comes before what is left in the shop. */
export function stage(line: ReturnLine, units: number): void {
  const picked = Math.min(units, line.depositPojo?.pickNumber ?? units);
  setUnits(line, { picked: String(picked), inShop: String(units - picked) });
}

const comesWhole = ({ lines }: StagedReturn): boolean =>
  lines.filter(isGoods).every(({ salesReturnNo, salesNumber }) => salesReturnNo === salesNumber);

export const scaleOf = (staged: StagedReturn): 'FULL' | 'PART' => (comesWhole(staged) ? 'FULL' : 'PART');

/** With the last goods the coupons of the sale come back too. */
export function refundOf(staged: StagedReturn): Refund {
  const { found, member, guide, lines, codes } = staged;
  const { goodssales, isDepoistOrderReturnFlag, giftCouponsMap = {} } = found;
  const scale = scaleOf(staged);
  return withGiftCards(giftCouponsMap, {
    sale: { ...goodssales, memberNo: member?.no, hasDepoist: Boolean(isDepoistOrderReturnFlag) },
    lines: lines.map((line) =>
      scale === 'PART' || isGoods(line) ? line : { ...line, salesReturnNo: returnable(line) },
    ),
    scale,
    codes,
    member,
    guide,
  });
}

/** The units of goods that come back, where each piece may have a code. */
export function codedUnits({ lines }: StagedReturn): Map<string, { line: ReturnLine; units: number }> {
  const goods = new Map<string, { line: ReturnLine; units: number }>();
  if (!setting('isSecurityCodeFlag') || setting('refundNeedBottomCode') === 'nocheck') return goods;
  for (const line of lines) {
    if (line.salesReturnNo === 0 || fieldsOf(line).length === 0) continue;
    const known = goods.get(line.goodsId);
    goods.set(line.goodsId, {
      line: known?.line ?? line,
      units: (known?.units ?? 0) + line.salesReturnNo,
    });
  }
  return goods;
}
