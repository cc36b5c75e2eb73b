import type { GroupVerifyResult } from '@/backend/contract/third-platform-group-utils';
import { memberNo, type Slip } from '@/view/slips/slip';
import type { SentVoucher } from './redeem-voucher';

/** What was redeemed, and which goods the customer has or has left here. */
export const voucherSlip = (
  { platform, code, name, verifyCount, goods, member, guideName }: SentVoucher,
  { exchangeIdJoin }: Pick<GroupVerifyResult, 'exchangeIdJoin'>,
): Slip => ({
  tplType: 'groupVerify',
  data: {
    title: '团购核销小票',
    salesNo: exchangeIdJoin,
    printName: platform.name,
    exchangeNo: code,
    exchangeEntity: name,
    exchangeNumber: `${verifyCount}张`,
    exchangeGuideName: guideName || '--',
    memberNo: memberNo(member),
    memberName: member.name,
    goodsNumberList: goods.map(({ name: goodsName, barCode, taken, left }) => ({
      goodsName,
      barCode,
      salesNumber: taken + left,
      pickNumber: 0,
      pickInNumber: taken,
      dealPrice: 0,
    })),
  },
});
