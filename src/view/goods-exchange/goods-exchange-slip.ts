/** The slip of goods that were exchanged for others: for the first print, and for each one after. */
import type { ExchangeToPrint } from '@/backend/contract/goods-exchange-utils';
import type { Member } from '@/backend/contract/member';
import { type Answer, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { printerPos } from '@/printing/print-entry';
import type { GuideRecord } from '@/services/people/guides';
import { memberNo } from '@/view/slips/slip';

interface Exchanged {
  exchangeNo: string;
  member: Pick<Member, 'mobile' | 'no' | 'name'> | null;
  guide: Pick<GuideRecord, 'id' | 'no' | 'name'> | null;
  isReprint?: true;
}

/** `answer` is what the store has to print. False: nothing; the cashier was told. */
export function printGoodsExchange(
  answer: Answer<ExchangeToPrint>,
  { exchangeNo, member, guide, isReprint }: Exchanged,
): boolean {
  if (answer.end !== 'done' || !answer.data) {
    warn(['打印失败！', refusalIn(answer)].join('\n').trim(), { kind: 'error' });
    return false;
  }
  const { goodsSaleList, salesNo, salesDate: date, exNum: exchangeNum } = answer.data;
  const credited = guide && { guideId: guide.id, guideNo: guide.no, guideName: guide.name };
  const names = setting('isPrinterGuideName');
  printerPos(
    {
      title: '商品换货小票',
      date,
      salesNo,
      exchangeNo,
      exchangeNum,
      isReprint,
      goodsList: goodsSaleList.map((line) => ({ ...line, ...credited })),
      // For a member without a mobile only later prints tell his number.
      memberNo: isReprint && member && !member.mobile ? `(${member.no ?? ''})` : memberNo(member ?? {}),
      memberName: member?.name ?? '',
      user: guide ? (names ? `[${guide.no}]${guide.name}` : guide.no) : '',
    },
    'exchangesales',
  );
  return true;
}
