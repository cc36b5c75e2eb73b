/** What typed texts must look like, and what to say when they don't. */
interface Rule {
  r: RegExp;
  i: string;
}

const leapYear = '(?:\\d\\d(?:0[48]|[2468][048]|[13579][26])|(?:0[48]|[2468][048]|[13579][26])00)';
const day = '(?:0[1-9]|1\\d|2[0-8])';
const dayOfYear = `(?:(?:0[13-9]|1[0-2])(?:${day}|29|30)|(?:0[13578]|1[02])31|02${day})`;

const rules: Record<string, Rule> = {
  empty: { r: /^.+$/, i: '该项不能为空' },
  mobile: { r: /^\d{11}$/, i: '请输入有效的手机号码' },
  word: { r: /[a-zA-Z]/, i: '只能为字母' },
  money: { r: /^(?:0|[1-9]\d*)(?:\.\d{0,2})?$/, i: '金额输入不正确' },
  number_int: { r: /^\d*$/, i: '数量输入有误' },
  number_int_half: { r: /^\d*(?:\.5)?$/, i: '数量输入有误' },
  number: { r: /^\d*(?:\.\d+)?$/, i: '数量输入有误' },
  wordAndNumber: { r: /^\w*$/, i: '只能为字母或者数字' },
  birthday: { r: /^\d{4}-\d{2}-\d{2}$/, i: '请输入正确的生日格式' },
  /** A date anywhere in the text: YYYYMMDD, or a leap day with hyphens. */
  date: {
    r: new RegExp(`(?!0000)\\d{4}${dayOfYear}|${leapYear}(?:0229|-02-29)`),
    i: 'YYMMDD日期格式',
  },
  email: {
    r: /^[a-z\d]+(?:[._\\-]+[a-z\d]+)*@(?:[a-z\d][-a-z\d]*[a-z\d]\.){1,63}[a-z\d]+$/,
    i: '请输入有效的邮箱',
  },
};

/** Nothing for an unknown key. */
export const rule = (key: string): Rule | undefined => (Object.hasOwn(rules, key) ? rules[key] : undefined);

interface InputCheck {
  $error: boolean;
  $touch: false;
  $list: { ruleName: string | undefined; no: boolean; info: string | null };
}

/** Tests a value against rules in their order; the first that fails is told. */
export function testInput(value: string, keys: string[], empty?: 'noCheckEmpty'): InputCheck {
  const failed =
    empty === 'noCheckEmpty' && !value
      ? undefined
      : keys.map(rule).find((known) => known && !known.r.test(value ?? ''));
  const no = failed !== undefined;
  return { $error: no, $touch: false, $list: { ruleName: keys.at(-1), no, info: failed?.i ?? null } };
}

export const isMobile = (text: string): boolean => !testInput(text, ['mobile']).$error;
