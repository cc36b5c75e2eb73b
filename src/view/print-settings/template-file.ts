/** The files that hold a slip's template each: sections with items, whose fields nobody interprets here. */
import { readConfigRecord, writeConfigRecord } from '@/core/config-files';
import { isRecord } from '@/core/is-record';
import { type SlipType, slipTypes } from '@/printing/content/slip-kinds';

export type Template = Record<string, unknown>;
export type Item = Record<string, unknown>;

const fileOf = (name: string) => `printTpl_${name}.json`;

export const readTemplate = (name: string): Template | null => readConfigRecord(fileOf(name));

export const saveTemplate = (name: string, template: Template): void =>
  writeConfigRecord(fileOf(name), template);

/** The kinds of slip that have a file. */
export const templateNames = (): SlipType[] => slipTypes.filter((name) => readTemplate(name) !== null);

export const itemsOf = (section: unknown): Item[] =>
  typeof section === 'object' && section !== null ? Object.values(section).filter(isRecord) : [];

/** All fields that any item of a section has, in the order in which they come up. */
export const fieldsOf = (section: unknown): string[] => [
  ...new Set(itemsOf(section).flatMap((item) => Object.keys(item))),
];

/** What the fields of a line on paper are for. */
export const fieldTexts: Record<string, string> = {
  name: '内容',
  as: '标签',
  mark: '标签后的符号',
  show: '显示标签',
  isPrintStatus: '打印',
  row: '与下一项同行',
  size: '字号',
  align: '对齐',
  type: '类型',
  line: '换行',
};

/** On or off in every item that has it. */
export const isSwitch = (section: unknown, field: string): boolean => {
  const values = itemsOf(section).flatMap((item) => (Object.hasOwn(item, field) ? [item[field]] : []));
  return values.length > 0 && values.every((value) => typeof value === 'boolean');
};

/** Why a field can't get the name; null when it can. */
export function nameRefusal(section: unknown, from: string, to: string): string | null {
  if (!to) return '字段名不能为空';
  const isTaken = itemsOf(section).some((item) => Object.hasOwn(item, from) && Object.hasOwn(item, to));
  return isTaken && to !== from ? `字段“${to}”已经存在` : null;
}

/** Each item keeps the order of its fields. */
export function renameField(section: unknown, from: string, to: string): void {
  if (to === from) return;
  for (const item of itemsOf(section))
    for (const [name, value] of Object.entries(item)) {
      delete item[name];
      item[name === from ? to : name] = value;
    }
}

/** A typed text stays what the field held before: a number or a text. */
export const typedValue = (text: string, before: unknown): unknown =>
  typeof before === 'number' && text.trim() !== '' && !Number.isNaN(Number(text)) ? Number(text) : text;
