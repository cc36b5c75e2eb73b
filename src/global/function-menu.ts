/** The menu of all functions that the screen shown has. */
import { ref } from 'vue';
import { functionKey, type Shortcut } from '@/core/screen/shortcuts';

export const functionMenuOpen = ref(false);

export function loadFunctionMenu(): void {
  functionMenuOpen.value = true;
}

/** The headings of the cashier screen, in their order. Others follow. */
const groups = [
  '收银',
  '退换货',
  '促销折扣',
  '优惠券',
  '会员',
  '超级会员',
  '礼金卡',
  '预售',
  '服务',
  '单据',
  '寄存配送',
  '门店',
];

/** The first sound of each character, as input methods take it: "hycz" for 会员充值. */
const firstOfLetter = [...'阿八嚓哒妸发旮哈讥咔垃妈拏噢妑七呥扨它穵夕丫帀'];
const letters = 'abcdefghjklmnopqrstwxyz';
const { compare } = new Intl.Collator('zh-Hans-CN-u-co-pinyin');
const initials = (text: string): string =>
  [...text.toLowerCase()]
    .map((sign) =>
      /\p{Script=Han}/u.test(sign)
        ? letters[firstOfLetter.findLastIndex((first) => compare(first, sign) <= 0)]
        : sign,
    )
    .join('');

/** Whether the typed text is a part of the name, or of the first sounds of its characters. */
export function isCalled(name: string, typed: string): boolean {
  const text = typed.trim().toLowerCase();
  return name.toLowerCase().includes(text) || initials(name).includes(text);
}

interface MenuGroup {
  name: string;
  functions: Shortcut[];
}

/** The functions under their headings, narrowed by what is typed. Each stands there once, with the key of its button. */
export function menuGroups(functions: readonly Shortcut[], typed = ''): MenuGroup[] {
  const fits = ({ entry: { id, as } }: Shortcut) => as && id !== 'loadFunctionMenu' && isCalled(as, typed);
  const once = new Map<string, Shortcut>();
  for (const each of functions.filter(fits)) {
    const key = functionKey(each.entry);
    if (!once.get(key)?.key) once.set(key, each);
  }
  const fitting = [...once.values()];
  const groupOf = ({ entry }: Shortcut) => entry.group ?? '其他';
  return [...new Set([...groups, ...fitting.map(groupOf)])]
    .map((name) => ({ name, functions: fitting.filter((each) => groupOf(each) === name) }))
    .filter((group) => group.functions.length > 0);
}

type Place = Pick<DOMRect, 'left' | 'top'>;

/**
 * Where an arrow key leads: up and down through the list, left and right to what lies closest on that side. From nowhere
 * (-1) each leads to the first.
 */
export function movedInMenu(
  places: readonly Place[],
  from: number,
  key: 'up' | 'down' | 'left' | 'right',
): number {
  const start = places[from];
  if (!start) return 0;
  if (key === 'up') return Math.max(from - 1, 0);
  if (key === 'down') return Math.min(from + 1, places.length - 1);
  const { left, top } = start;
  const way = key === 'right' ? 1 : -1;
  const [closest = from] = [...places.keys()]
    .filter((place) => (places[place]!.left - left) * way > 0)
    .sort(
      (one, other) =>
        (places[one]!.left - places[other]!.left) * way ||
        Math.abs(places[one]!.top - top) - Math.abs(places[other]!.top - top),
    );
  return closest;
}
