/*
 * Two deals in which goods leave without an ordinary payment: for a voucher, and in exchange for
 * goods sold earlier. In each, open gathers the goods and their security codes and returns null if
 * the voucher is gone or too few pieces may be exchanged. The press then runs the settlement with
 * a fresh run state, and endOf turns its boolean into a word. Both are booked in the sale table
 * and told apart there by a piece of text in linesJson.
 */
import { GOODS_EXCHANGES, VOUCHERS } from '@/backend/contract/classes';
import type { Db } from '@/backend/store/sqlite.mjs';
import { ask } from '@/core/calls/backend';
import { redeem, redeemedOnce } from '@/view/deduction/redeem';
import { ownerOf } from '@/view/deduction/voucher-owner';
import { useDeduction } from '@/view/deduction/voucher-use';
import { exchangedOnce } from '@/view/goods-exchange/exchanged-once';
import { stageExchange } from '@/view/goods-exchange/staged-exchange';
import { settleExchange } from '@/view/goods-exchange/submit-exchange';
import { newRunState } from '@/view/pay/settle-run';
import type { Deal } from './deal';

const guide = { id: 'op-2001', no: '2001', name: '孙丽', text: '', loginName: '', officeId: '' };
const nothing = () => {};
/**
 * True becomes done; false becomes read.
 */
const endOf = async (press: Promise<boolean>) => ((await press) ? 'done' : 'read');

/** The store refuses to check codes again that it has booked already. */
const withCodes = { isSecurityCodeFlag: 'true' };
/**
 * One code for each piece that goes out, two for this and one for other.
 */
const newCodes = { this: ['880000000051', '880000000052'], other: ['880000000061'] };
/** The codes of the exchanged sale. */
const soldCodes = { this: ['880000900021', '880000900022'], other: ['880000900023'] };

/** 何丽 has two of the first, which look alike, and one of the other. */
const vouchers = { this: '奶粉组合抵扣券', other: '奶粉抵扣券' };

/**
 * Looks for the text anywhere in linesJson. Callers include the JSON quotes, so that a voucher's
 * name matches only as a whole string.
 */
const booked = (db: Db, kind: string, holding: string) =>
  db
    .prepare(`select count(*) from sale where kind = ? and requestId <> salesNo and linesJson like ?`)
    .pluck()
    .get(kind, `%${holding}%`) as number;

export const deals: Record<string, Deal> = {
  'goods for a voucher': {
    once: redeemedOnce,
    method: 'deductionGoodsSubmit',
    records: 'searchDeductionOrder',
    parameters: withCodes,
    open(_, which) {
      const member = { id: 'm80000009' };
      const owner = ownerOf(member.id);
      // Sought by name, so either of two vouchers that look alike will do. Null comes only when
      // none of that name is usable.
      const voucher = owner.usable.find(({ name }) => name === vouchers[which]);
      if (!voucher) return null;
      // The first variant takes all the goods of a package, the other just one of those its
      // voucher allows.
      const goods =
        which === 'this'
          ? ask([VOUCHERS, 'queryPackageGoods', 'PAK0002', ''])!
          : ask([VOUCHERS, 'queryGoodsBase', voucher.deductionGoodsIds!, ''])!.slice(0, 1);
      const use = useDeduction(voucher, goods);
      for (const rows of Object.values(use.codes))
        for (const [at, row] of rows.entries()) row.securityCode = newCodes[which][at];
      const asked = {
        member,
        owner,
        use,
        // The questions a clerk would answer on screen have fixed answers, so the press runs
        // through without anybody there.
        guide: () => guide,
        isPrinted: () => true,
        mend: nothing,
        ended: nothing,
      };
      return () => endOf(redeem(newRunState(), asked));
    },
    booked: (db) => [
      booked(db, 'deduction', `"${vouchers.this}"`),
      booked(db, 'deduction', `"${vouchers.other}"`),
    ],
  },
  'goods for goods': {
    once: exchangedOnce,
    method: 'submitExchangeDate',
    records: 'searchExchangeGoodsOrder',
    parameters: withCodes,
    open(_, which) {
      const call = [GOODS_EXCHANGES, 'queryExchangeGoodsSalesDetailBySalesNo', 'TH0027', ''] as const;
      const { goodssales: sale, exchangeDetailList: lines } = ask(call)!;
      // This exchanges two pieces of the second line, other one piece of the first. They use
      // different lines, so one variant doesn't take up the pieces of the other.
      const [at, exNum] = which === 'this' ? [1, 2] : [0, 1];
      const { goodsId, goodsName: name, allowExchangeNum } = lines[at]!;
      if (allowExchangeNum < exNum) return null;
      const staged = stageExchange(sale!, lines);
      // Makes as many rows as pieces are exchanged, each with its own code.
      const rows = (codes: string[]) =>
        codes.slice(0, exNum).map((securityCode) => ({ goodsId, securityCodeFlag: '2', securityCode }));
      // The goods are exchanged for the same goods. The line therefore holds the codes of the
      // pieces going out, and staged.codes those coming back, under the same goodsId.
      staged.lines[at]!.substitutes = [{ newGoodsId: goodsId, name, securityCodeFlag: '2', exNum }];
      staged.lines[at]!.codes[goodsId] = rows(newCodes[which]);
      staged.codes[goodsId] = rows(soldCodes[which]);
      const asked = { chooseGuide: nothing, mendBack: nothing, mendOut: nothing, ended: nothing };
      return () => endOf(settleExchange(newRunState(), { staged, guide, ...asked }));
    },
    booked: (db) => [booked(db, 'goodsExchange', '"exNum":2'), booked(db, 'goodsExchange', '"exNum":1')],
  },
};
