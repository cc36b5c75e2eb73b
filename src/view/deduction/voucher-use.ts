/** One use of a member's voucher: the goods that are taken for it, and the codes of their pieces. Records in, records out. */
import type {
  DeductionGoods,
  DeductionGoodsLine,
  DeductionTicketClass,
} from '@/backend/contract/deduction-ticket-service';
import { type CodeRules, codeWords } from '@/view/codes/code-faults';
import type { CodeScreen } from '@/view/codes/code-screen';
import { type CodesByGoods, lackingCodes, type MovingGoods, movingGoods } from '@/view/codes/moving-codes';

export interface VoucherUse {
  voucher: DeductionTicketClass;
  lines: DeductionGoodsLine[];
  codes: CodesByGoods;
  /** The store has doubted these codes, and the cashier has gone on. */
  isDoubtSettled: boolean;
}

type Given = DeductionGoods & Partial<Pick<DeductionGoodsLine, 'number' | 'packageBarCode'>>;

/** A package comes whole, with the units that it holds; of single goods one piece. */
export function useDeduction(voucher: DeductionTicketClass, goods: readonly Given[]): VoucherUse {
  const { no: ticketNo, name: ticketName, ticketInstanceNo, ticketInstanceId } = voucher;
  const lines: DeductionGoodsLine[] = [];
  for (const { number = 1, ...each } of goods) {
    const same = lines.find(
      ({ barCode, packageBarCode }) => barCode === each.barCode && packageBarCode === each.packageBarCode,
    );
    if (same) {
      same.number += number;
      same.securityList = [...(same.securityList ?? []), ...(each.securityList ?? [])];
    } else lines.push({ ...each, number, ticketNo, ticketName, ticketInstanceNo, ticketInstanceId });
  }
  const codes = Object.fromEntries(lines.map(({ goodsId, securityList = [] }) => [goodsId, securityList]));
  return { voucher, lines, codes, isDoubtSettled: false };
}

/** A row for each piece that needs a code, as the store has prepared them. */
export const codedGoods = ({ lines }: Pick<VoucherUse, 'lines'>): Map<string, MovingGoods> =>
  movingGoods(
    lines.map((line) => ({ ...line, goodsName: line.name })),
    ({ securityList = [] }) => securityList.length,
  );

/** The lines as the store gets them, each with its codes, and marked where these are complete. */
export function linesToSend(use: VoucherUse): DeductionGoodsLine[] {
  const lacking = lackingCodes(codedGoods(use), use.codes);
  return use.lines.map((line) => {
    const sent = line.securityList ? { ...line, securityList: use.codes[line.goodsId] } : line;
    return lacking.get(line.goodsId) === 0 ? { ...sent, securityItemFlag: true } : sent;
  });
}

/** Why the goods can't be had for these vouchers; null when they can. */
export function useRefusal(use: VoucherUse | null, shown: readonly DeductionTicketClass[]): string | null {
  if (!use) return '没有抵扣商品信息';
  const { no } = use.voucher;
  const listed = shown.find((voucher) => voucher.no === no);
  return listed && listed.number < 1 ? `已选的抵扣商品大于可抵扣的抵扣劵【${no}】数量` : null;
}

const words = codeWords('商品', '抵扣数量');

export const voucherCodes: CodeRules = {
  words: {
    ...words,
    lacking: (_, field) =>
      field === 'securityCode' ? '存在商品防伪码填写不完整' : '存在商品识别序列号或防伪码填写不完整。',
    repeated: (row, field) => words.repeated(row, field) + (field === 'securityCode' ? '。' : ''),
  },
  caseCounts: { seriesNumber: false, securityCode: false },
};

export const voucherScreen = {
  name: 'base_security_code',
  checkType: () => '1',
  split: null,
  rules: voucherCodes,
} satisfies Partial<CodeScreen>;
