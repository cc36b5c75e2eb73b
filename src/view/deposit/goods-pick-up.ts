/** Some of a member's goods are handed out, whichever of his deposits they are from. */
import { toJson } from '@/backend/contract';
import type { DepositPickUp, SentGoodsRow } from '@/backend/contract/deposit';
import type { GuideRecord } from '@/backend/contract/login-control';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { initMemberCheckModal } from '@/global/member-proof/ask-proof';
import type { SentOnce } from '@/services/sent-once-old';
import type { CodesByGoods } from '@/view/codes/moving-codes';
import { inBox } from '@/view/pay/pay-screen';
import { givenUp } from '@/view/pay/settle-run';
import { movingOf, type PickedGoods } from './deposited-goods';
import { hasGuide, type PickUp } from './pick-up';
import { shared } from './quantities';
import { DEPOSITS } from './run-steps';

export interface SentGoods {
  goods: SentGoodsRow[];
  codes: CodesByGoods;
  mobile: string;
  guideNo: string;
}

/** As the goods were found, and what is left of them then. */
const sentRow = ({ owner: _, pickInNumber, ...row }: PickedGoods): SentGoodsRow => {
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

/** After no answer the member's goods say whether so many units fewer are left. */
const onceByMember = (memberId: string): SentOnce<SentGoods, DepositPickUp> => ({
  key: `deposits of ${memberId}`,
  send: ({ goods, codes, mobile, guideNo }) =>
    answerTo([
      DEPOSITS,
      'depositPickingUp',
      toJson({ goodsSalesDetailSecurityList: codes }),
      toJson(goods),
      mobile,
      app.currentUser?.shopCode ?? '',
      guideNo,
    ]),
  look({ goods, mobile }) {
    const answer = answerTo([DEPOSITS, 'queryDepositGoodsInfo', mobile, '', null, '']);
    if (answer.end !== 'done' || !answer.data) return null;
    const now = new Map(answer.data.goodsList.map(({ goodsId, banlanceNum }) => [goodsId, banlanceNum]));
    return goods.every(({ goodsId, banlanceNum }) => (now.get(goodsId) ?? 0) <= banlanceNum);
  },
});

export function pickUpGoods(
  rows: PickedGoods[],
  guide: GuideRecord | null,
  showsAgain: (goods: SentGoodsRow[]) => Promise<boolean>,
  ended: (sent: SentGoods, made: DepositPickUp | null) => void,
): PickUp<SentGoods, DepositPickUp> {
  const { id: memberId, mobile, password, codes } = rows[0]!.owner;
  const goods = rows.filter(({ pickInNumber }) => pickInNumber > 0).map(sentRow);
  return {
    before: [
      async () =>
        (await initMemberCheckModal('pick', { id: memberId, mobile, password })) === 'none' ? givenUp : null,
      () => (goods.length > 0 ? null : inBox('请选择需要取货商品', 'warning')),
      hasGuide(guide),
    ],
    ...{ memberId, codes, ended },
    taken: goods
      .flatMap(({ depositInfoList = [] }) => depositInfoList)
      .filter(({ pickInNumber }) => pickInNumber !== undefined),
    moving: movingOf(rows),
    lines: toJson(goods),
    doubted: '是否继续',
    after: [],
    again: async () => ((await showsAgain(goods)) ? null : givenUp),
    once: onceByMember(memberId),
    sent: { goods, codes, mobile, guideNo: guide?.no ?? '' },
  };
}
