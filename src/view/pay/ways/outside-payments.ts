/** Payments made outside the till: each has an amount, and the text by which the other side knows it. */
import type { ShopPayWay } from '@/core/application';
import type { PayDialog } from '../pay-screen';
import { restToPay } from '../received-money';
import { enterPart, type PayPart } from './pay-parts';

/** One more payment over the way, which brings what is left. */
export function addPayOtherinfo(pay: PayDialog, way: ShopPayWay): void {
  const numbers = (pay.state.parts[way.type] ?? []).map(({ key }) => Number(key));
  const key = String(Math.max(0, ...numbers) + 1);
  const record = { payInformation: '' };
  enterPart(pay.state, way, { key, name: way.name, useMoney: restToPay(pay), most: null, record });
}

export const enterReference = ({ state }: PayDialog, way: ShopPayWay, part: PayPart, text: string): void =>
  enterPart(state, way, { ...part, record: { payInformation: text } });
