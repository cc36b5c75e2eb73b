/** A shop for the tests of slips: its operator, its parameters and a store that knows nothing more. */
import type { Operator } from '@/core/application';
import { app } from '@/core/application';
import type { PrintTemplate } from '../content/receipt-template';
import type { SlipLookups } from '../content/slip-lookups';

/**
 * The cast lets the tests give only these fields of an operator.
 */
export const user = {
  no: '1001',
  name: '王芳',
  shopCode: 'S001',
  shopName: '春熙路店',
  shopPhone: '028-86660000',
  shopAddress: '成都市春熙路1号',
} as Operator;

/**
 * Kept as text because varTpl takes the template in that form; satisfies still checks its shape
 * before it is serialised.
 */
export const salesTemplate = JSON.stringify({
  header: [
    { name: '{{title}}', as: '', mark: '', align: 'ct', size: '2', line: 'ln' },
    { name: '{{salesNo}}', as: '单号' },
    { name: '{{date}}', as: '日期' },
  ],
  body: [{ name: '编码  品名\n               数量  单价  金额{{goodsList}}', as: '', mark: '' }],
  footer: [
    { name: '{{numbers}}', as: '件数', row: true },
    { name: '{{realM}}', as: '应收', row: true },
    { name: '{{total}}', as: '实收' },
    { name: '{{paytype}}' },
    { name: '{{dibsM}}', as: '找零' },
    { name: '{{remark}}', as: '', mark: '' },
  ],
} satisfies PrintTemplate);

/**
 * Each lookup answers at once with nothing: undefined, an empty list or an empty text. Slips made
 * with it therefore depend only on their print data, the operator and the settings.
 */
export const noLookups: SlipLookups = {
  memberBalances: () => undefined,
  usedGiftCards: () => [],
  salePoints: () => undefined,
  exchangePoints: () => undefined,
  currentMember: () => undefined,
  member: () => undefined,
  levelName: () => '',
  logoAddress: () => '',
};

/** Texts by parameter key. */
export function useParameters(pos: Record<string, string>, print: Record<string, string> = {}): void {
  const group = (texts: Record<string, string>) =>
    Object.fromEntries(
      Object.entries(texts).map(([itemKey, itemValue]) => [itemKey, { itemKey, itemName: '', itemValue }]),
    );
  // Replaces all groups, so parameters from an earlier call are gone, and leaving out `print`
  // gives an empty group. A text '1' under key 'a' becomes the entry a: { itemKey: 'a', itemName:
  // '', itemValue: '1' }.
  app.settingGroups = { 'qom-pos.properties': group(pos), 'qom-pos.print': group(print) };
}
