/** How goods come back at the cashier screen: the lines of the cart become a refund. */

import type { GuideRecord } from '@/backend/contract/login-control';
import type { ReturnLine } from '@/backend/contract/returns';
import { app } from '@/core/application';
import { showBox, warn } from '@/core/screen/message-boxes';
import { runIfOffered, runOperation } from '@/core/screen/operations';
import { painted } from '@/core/screen/painted';
import { tellInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { needSeller } from '@/services/people/guides';
import { givenUp } from '@/view/pay/settle-run';
import { finishReturn } from '@/view/refund/finish-return';
import { openRefund } from '@/view/refund/open-refund';
import { type Refund, type RefundCheck, type RefundScreen, returnedLines } from '@/view/refund/refund';
import { goodsReturn, type ReturnedCodes, withGiftCards } from '@/view/returns/goods-return';
import type { Cashier } from '../cashier';
import { guideMissing } from '../checkout/cart-check';
import { askForCodes, codesToCheck } from '../codes/sale-codes';
import { selectGoodsGuideModal } from '../guides/guide-choice';
import { saleInfo } from '../sale-info';
import type { Sale } from '../sale-state';
import { lastReturn } from './last-return';
import { endReturn } from './return-mode';

/** The settle key in a return. What was sent before goes on from where it stands. */
export function settleReturn(cashier: Cashier): Promise<void> {
  cashier.sale.collectContinue = false;
  return openRefund(refundOf(cashier.sale), screenOf(cashier));
}

export function refundOf(cart: Sale): Refund {
  const { salesGoodsList, returned, codes, guide } = cart;
  const { sale, scale, giftCards } = returned!;
  const { salesmanId: id, staffNo: no, staffName: name } = guide;
  return withGiftCards(giftCards, {
    sale,
    ...(sale ? {} : { context: saleInfo(cart) }),
    scale,
    codes: codes.salesGoodsDetailExtendListData,
    // In an exchange the new goods may have brought a member to a sale that had none.
    member: sale && !sale.memberId ? null : app.msMember,
    lines: (salesGoodsList as ReturnLine[]).map((line) => ({
      ...line,
      // Without a sale nobody knows how many there were.
      salesNumber: sale ? line.salesNumber : line.salesReturnNo,
    })),
    guide: id ? ({ id, no, name } as GuideRecord) : null,
  });
}

export const hasGuide =
  (cashier: Cashier): RefundCheck =>
  async (refund) => {
    if (!needSeller('goods')) return null;
    const { sale } = cashier;
    if (setting('shopContainer')) {
      const lacking = returnedLines(refund).findLast(
        ({ ispromotion, ticketId, guideId, guideNo }) => !ispromotion && !ticketId && !(guideId && guideNo),
      );
      if (!lacking) return null;
      creditLine(cashier, lacking);
      return givenUp;
    }
    const stop = guideMissing(sale, 'goods');
    if (!stop) return null;
    if (stop.box && (await showBox(stop.box).answer) !== 'confirm') return givenUp;
    // Once a guide is chosen, the refund goes on.
    Object.assign(sale, { guide: { ...sale.guide, inputStaff: '' }, collectContinue: true });
    runOperation('selectStaff');
    return givenUp;
  };

/** The refund goes on with the guide of this line. */
async function creditLine(cashier: Cashier, line: ReturnLine): Promise<void> {
  await warn(`请选择商品:${line.goodsName}所属销售导购！`, { title: '' });
  if (await selectGoodsGuideModal(cashier, line, 'container', true)) runOperation('settlementModal', false);
}

export const codesOf = (cashier: Cashier): ReturnedCodes => ({
  units: () => codesToCheck(cashier.sale),
  ask: (goodsId, at) => askForCodes(cashier, goodsId, at),
});

const screenOf = (cashier: Cashier): RefundScreen =>
  goodsReturn({
    returned: cashier.sale.returned!,
    hasGuide: hasGuide(cashier),
    codes: codesOf(cashier),
    done(sent) {
      finishReturn(sent);
      endReturn(cashier.sale, lastReturn(sent));
      tellInPassing('退货成功！');
      if (setting('posSettlementCursorPositionMember')) painted().then(() => runIfOffered('resetAccount'));
    },
  });
