import type { ShopPayWay } from '@/core/application';
import { isCouponNumber, ToCDB } from '@/services/goods/codes';
import type { PayDialog } from '../pay-screen';

/** The code on a customer's phone tells by its first digits whose wallet it is. */
const wallets = [
  { key: 'wxpay', begins: /^1[0-5]/, other: '请使用微信进行支付' },
  { key: 'alipay', begins: /^28/, other: '请使用支付宝进行支付' },
];

/** Most barcodes of goods are shorter than what phones show, and so is every amount. */
export const mayBePaymentCode = (text: string): boolean => text.length >= 16 && !isCouponNumber(ToCDB(text));

export const asksForCode = ({ screen }: PayDialog): string => screen.asksForCode ?? '请扫描授权码';

/** Why a pay way can't take this code; null when it can. */
export function codeRefusal(pay: PayDialog, way: ShopPayWay, code: string): string | null {
  if (code && !mayBePaymentCode(code)) return asksForCode(pay);
  const wallet = wallets.find(({ key }) => way.type.includes(key));
  if (!wallet) return null;
  if (!code) return asksForCode(pay);
  const takesAny = way.ext7 === 'nocheck' || pay.screen.anyCode?.(pay, way);
  return takesAny || wallet.begins.test(ToCDB(code)) ? null : wallet.other;
}
