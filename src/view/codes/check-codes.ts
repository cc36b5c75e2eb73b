/** Before a document is sent, its codes are looked at, and the store is asked about them. */
import { type Answer, refusalIn } from '@/core/calls/backend';
import { agreesTo, type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { type CodedUnits, type CodePlace, type CodeRules, firstCodeFault } from './code-faults';

export interface CodeCheck {
  goods: readonly CodedUnits[];
  rules: CodeRules;
  /** Null where there is nothing to ask: the cashier may have gone on after the store's doubt. */
  askStore: (() => Answer<unknown>) | null;
  /** Stands above the store's doubt: "是否继续". */
  doubted: string;
}

interface CodeStop {
  box: BoxOptions;
  /** The store only has doubts: the cashier may go on. */
  isDoubt?: true;
  /** Where the cashier mends it. */
  at?: { goodsId: string; at?: CodePlace };
}

const told = (text: string): BoxOptions => ({ title: '操作提示', text, kind: 'error' });

/** What is wrong with the codes; null for nothing. */
export function codeStop({ goods, rules, askStore, doubted }: CodeCheck): CodeStop | null {
  const fault = firstCodeFault(goods, rules);
  if (fault) return { box: told(fault.text), at: fault };
  const answer = askStore?.();
  if (!answer) return null;
  if (answer.end === 'unknown') return { box: told('商品编码没有核对成功，请稍后再试') };
  if (answer.end === 'refused') return { box: told(refusalIn(answer)), at: codeNamedIn(answer.info, goods) };
  if (answer.data !== 'WEAK') return null;
  const question = { title: doubted, text: answer.info, confirm: '继续', cancel: '取消' };
  return { isDoubt: true, box: { ...question, kind: 'warning' } };
}

/** The row whose code the store speaks of. */
function codeNamedIn(text: string, goods: readonly CodedUnits[]): CodeStop['at'] {
  for (const { goodsId, rows } of goods) {
    const place = rows.findIndex(({ securityCode, inputCode, newSecurityCode }) =>
      [securityCode, inputCode, newSecurityCode].some((code) => code && text.includes(code)),
    );
    if (place >= 0) return { goodsId, at: { place, field: 'securityCode' } };
  }
  return undefined;
}

/**
 * False: the cashier was told why, and `mend` has opened the codes where he can see to them. `goesOn` is called when he
 * goes on though the store doubts them.
 */
export async function codesFit(
  check: CodeCheck,
  mend: (goodsId: string, at?: CodePlace) => void,
  goesOn = () => {},
): Promise<boolean> {
  const stop = codeStop(check);
  if (!stop) return true;
  if (stop.isDoubt) {
    const agrees = await agreesTo(stop.box);
    if (agrees) goesOn();
    return agrees;
  }
  await showBox(stop.box).answer;
  if (stop.at) mend(stop.at.goodsId, stop.at.at);
  return false;
}
