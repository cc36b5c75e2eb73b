/** The shop's templates, filled with the texts of one slip. */
import type { PrintVariables } from './print-variables';
import { type SlipKind, slipKind, type TemplateRule } from './slip-kinds';

/** One line, cell or picture of a slip. */
export interface PrintTemplateItem {
  /** The content: a text, what a code encodes, or the address of the logo. */
  name: string | number;
  /** The label before it. */
  as?: string;
  /** What stands between label and content; "：" without one. */
  mark?: string | null;
  /** false leaves the label out. */
  show?: boolean;
  /** "false" leaves the whole item out. */
  isPrintStatus?: string;
  /** One cell of a line with two. */
  row?: boolean;
  /** 2 for double size. */
  size?: string | number;
  /** "lt", "ct" or "rt". */
  align?: string;
  type?: string;
  /** What follows: "hr" a rule, "ln" a line feed, "br" two on the system's printers. */
  line?: string;
}

/** Sections in the order of printing: header, body and footer. */
export type PrintTemplate = Record<string, PrintTemplateItem[]>;

/** The label with its mark. */
export function showAs({ as = '', mark, name, show }: PrintTemplateItem): string {
  if (show === false) return '';
  return as + (name === '' ? '' : (mark ?? '：'));
}

/** Expands a template's text. The system's printers have a rule of their own, `withDriver`. */
export function varTpl(text: string, slip: PrintVariables, withDriver: boolean): PrintTemplate {
  const template = readTemplate(text);
  const kind = slipKind(slip.printTplType);
  for (const item of template.header ?? [])
    if (item.name === '{{salesNo}}') Object.assign(item, salesNumberStyle(slip.salesNoType));
  applyRule(
    template,
    kind.rules.find(({ when }) => !when || when(slip)),
    withDriver,
  );
  remove(
    template,
    'footer',
    (['printRemarks', 'stockUpRemarks', 'qrCodeImage'] as const).filter((name) => !slip[name]),
  );
  template.footer = section(template, 'footer').filter((item) => !saysNothing(item, slip));
  const hidden = { show: false, isPrintStatus: 'false' };
  if (slip.posSalesPrintSalesPrice && kind.hidesTotals)
    change(template, 'footer', { total: hidden, promotion: hidden });

  const filled = readTemplate(fillIn(JSON.stringify(template), slip));
  filled.footer = section(filled, 'footer').flatMap((item) =>
    item.name === placeholder('paytype') ? payItems(slip, kind) : item,
  );
  return filled;
}

/** Variables that may be empty: a label alone would look forgotten. Cells stay, they come in pairs. */
const mayBeMissing = ['repaymentGuideName', 'repaymentShopName', 'repaymentRemarks', 'info'] as const;

const saysNothing = ({ name, row }: PrintTemplateItem, slip: PrintVariables): boolean =>
  !row && mayBeMissing.some((variable) => name === placeholder(variable) && !slip[variable]);

const withoutLineEnds = (text: string) => text.replaceAll('\r\n', '');

const readTemplate = (text: string): PrintTemplate => JSON.parse(withoutLineEnds(text));

const placeholder = (name: string) => `{{${name}}}`;

const codeStyles = ['barcode', 'NoTextBarcode', 'qrcode'];

const salesNumberStyle = (style: string): Partial<PrintTemplateItem> =>
  codeStyles.includes(style) ? { type: style, align: 'ct' } : { type: 'text', align: 'lt' };

function section(template: PrintTemplate, name: string): PrintTemplateItem[] {
  const items = template[name];
  if (!items) throw new Error(`the template has no ${name}`);
  return items;
}

function applyRule(template: PrintTemplate, rule: TemplateRule | undefined, withDriver: boolean): void {
  if (!rule) return;
  remove(template, 'footer', [...(rule.remove ?? []), ...((withDriver && rule.removeWithDriver) || [])]);
  change(template, 'footer', rule.set ?? {});
  if (rule.removeInBody) remove(template, 'body', rule.removeInBody);
  if (rule.setInBody) change(template, 'body', rule.setInBody);
}

function remove(template: PrintTemplate, name: string, variables: string[]): void {
  const removed = new Set<string | number>(variables.map(placeholder));
  template[name] = section(template, name).filter((item) => !removed.has(item.name));
}

function change(
  template: PrintTemplate,
  name: string,
  changes: Record<string, Partial<PrintTemplateItem>>,
): void {
  for (const [variable, fields] of Object.entries(changes))
    for (const item of section(template, name))
      if (item.name === placeholder(variable)) Object.assign(item, fields);
}

function fillIn(text: string, slip: PrintVariables): string {
  let filled = text;
  for (const [name, value] of Object.entries(slip)) {
    const place = placeholder(name);
    if (name !== 'paytype' && filled.includes(place))
      filled = filled.replaceAll(place, () => valueText(value));
  }
  return filled;
}

function valueText(value: unknown): string {
  if (Array.isArray(value)) return value.map(valueText).join('');
  return value === undefined || value === null || typeof value === 'object' ? '' : insideJson(String(value));
}

/**
 * A value becomes the inside of a JSON text. Escapes in it count, which is how slips break lines; whatever
 * else would end the text or break it prints as it is. Control characters go: in an address that somebody
 * typed they could open the drawer.
 */
const insideJson = (text: string): string =>
  withoutLineEnds(text).replace(/\\(?:["\\/bfnrt]|u[\da-fA-F]{4})|["\\\u0000-\u001f]/g, (found) => {
    const written = found.length > 1 ? found : JSON.stringify(found).slice(1, -1);
    return /^\\([bfr]|u00[01].)$/.test(written) ? '' : written;
  });

/** The pay lines two to a line, up to the first that carries a discount note; an odd one stands alone. */
function payItems(slip: PrintVariables, kind: SlipKind): PrintTemplateItem[] {
  const amounts = Object.entries(slip.paytype);
  const isHidden = slip.posSalesPrintSalesPrice && kind.hidesPayLines;
  const noted = amounts.findIndex(([, amount]) => String(amount).includes('(优惠'));
  const paired = (noted < 0 ? amounts.length : noted) & ~1;
  return amounts.map(([label, amount], place) => ({
    name: amount,
    as: label,
    align: 'lt',
    size: '1',
    type: 'text',
    line: '',
    row: place < paired,
    ...(isHidden ? { show: false, isPrintStatus: 'false' } : { show: true }),
  }));
}
