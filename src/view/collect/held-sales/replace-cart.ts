import { agreesTo, showBox } from '@/core/screen/message-boxes';
import type { Sale } from '../sale-state';
import { paymentBegun } from './held-sale';

/** Another sale wants the place of the one at hand. The text says what becomes of its goods; false: they stay. */
export async function mayReplaceCart({ salesGoodsList, stage }: Sale, text: string): Promise<boolean> {
  if (salesGoodsList.length === 0) return true;
  if (stage) {
    showBox({ text: paymentBegun, kind: 'warning' });
    return false;
  }
  return agreesTo({ title: '操作提示', text, kind: 'warning', confirm: '继续', cancel: '取消' });
}
