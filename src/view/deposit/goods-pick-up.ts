/** Some of a member's goods are handed out, whichever of his deposits they are from. */
import type { SentGoodsRow } from '@/backend/contract/deposit';
import type { GuideRecord } from '@/backend/contract/login-control';
import { asItCame } from '@/core/calls/as-it-came';
import { initMemberCheckModal } from '@/global/member-proof/ask-proof';
import { givenUp } from '@/view/pay/settle-run';
import { codesToPick, type PickedGoods, sentCodes } from './deposited-goods';
import { hasGuide, type PickUp, takesSome } from './pick-up';
import { shared } from './quantities';

/** As the goods were found, and what is left of them then. */
const sentRow = ({ owner: _, pickInNumber, ...row }: PickedGoods): SentGoodsRow => {
  // Read before they are lessened: with 5 in officePickNum and 3 taken, officePickNumInit stays 5
  // and officePickNum becomes 2. fetched-once relies on the lessened banlanceNum to see whether
  // goods have left.
  const { officePickNum, waitPickNum, banlanceNum } = row;
  return {
    ...row,
    depositInfoList: shared(row, pickInNumber),
    pickInNumber,
    pickNumber: pickInNumber,
    officePickNumInit: officePickNum,
    waitPickNumInit: waitPickNum,
    banlanceNumInit: banlanceNum,
    officePickNum: officePickNum - pickInNumber,
    waitPickNum: waitPickNum - pickInNumber,
    banlanceNum: banlanceNum - pickInNumber,
  };
};

/**
 * Needs at least one row, and rows of one owner, because the member and his proof are taken from
 * the first. The steps in before ask for proof first, then for some goods and a guide. Rows
 * without units are left out of the goods, yet codes are gathered from all rows.
 */
export function pickUpGoods(
  rows: PickedGoods[],
  guide: GuideRecord | null,
  showsAgain: (goods: SentGoodsRow[]) => Promise<boolean>,
  ended: PickUp['ended'],
): PickUp {
  const { id: memberId, name, mobile, password } = rows[0]!.owner;
  const codes = sentCodes(rows);
  const goods = rows.filter(({ pickInNumber }) => pickInNumber > 0).map(sentRow);
  return {
    before: [
      async () =>
        (await initMemberCheckModal('pick', { id: memberId, mobile, password })) === 'none' ? givenUp : null,
      takesSome(goods),
      hasGuide(guide, 'depositPickingUp'),
    ],
    memberId,
    codes,
    ended,
    taken: goods
      .flatMap(({ depositInfoList = [] }) => depositInfoList)
      .filter(({ pickInNumber }) => pickInNumber !== undefined),
    coded: codesToPick(rows),
    lines: asItCame(goods),
    doubted: '是否继续',
    after: [],
    // Shows the goods once more; whoever declines gives the pick-up up.
    again: async () => ((await showsAgain(goods)) ? null : givenUp),
    sent: { by: 'goods', owner: { id: memberId, name, mobile }, goods, codes, guideNo: guide?.no ?? '' },
  };
}
