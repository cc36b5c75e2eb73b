/** The children of a member on the form: the first two have their places, three more can be added, one is expected. */
import type { BabyRecord, SentBaby } from '@/backend/contract/ms-member-utils';
import { dayOf } from '@/core/dates';
import { setting } from '@/core/settings';
import { translateNum } from '@/services/display-filters';
import { babyBirthdays, birthdayRefusal, type DayRange, lunarText } from './birthdays';

/** A child that isn't ticked doesn't exist, or is to be taken out. */
interface BabyRow extends BabyRecord {
  checked: boolean;
  /** The birthday that the store has; null for a child that it doesn't know. */
  known: string | null;
}

export interface Babies {
  /** In the order of their births. */
  born: BabyRow[];
  expected: BabyRow;
  /** The member is pregnant. */
  pregnant: boolean;
}

const newBaby = (seq: string): BabyRow => ({
  seq,
  checked: false,
  known: null,
  babyName: null,
  babySex: '1',
  babyBirth: null,
  birthdayType: 'gregorian',
  feedingMethod: null,
});

const newExpected = (): BabyRow => ({
  seq: '0',
  checked: false,
  known: null,
  babyName: null,
  babyBirth: null,
  feedingMethod: null,
});

export const newBabies = (): Babies => ({
  born: [newBaby('1'), newBaby('2')],
  expected: newExpected(),
  pregnant: false,
});

const inOrder = (one: BabyRow, other: BabyRow) => Number(one.seq) - Number(other.seq);

/** The children that the store knows. One with a birthday still to come is the expected one, and keeps its number. */
export function babiesOf(records: readonly BabyRecord[], pregnant: boolean, today: string): Babies {
  const babies: Babies = { ...newBabies(), pregnant };
  for (const record of records) {
    const day = dayOf(record.babyBirth);
    const known = { babyBirth: day || null, checked: day !== '', known: day || null };
    babies.born = babies.born.filter(({ seq }) => seq !== record.seq);
    if (day > today || record.seq === '0')
      babies.expected = { ...newExpected(), id: record.id, seq: record.seq, ...known };
    else {
      const birthdayType = record.birthdayType || 'gregorian';
      babies.born.push({ ...newBaby(record.seq), ...record, birthdayType, ...known });
    }
  }
  babies.born.sort(inOrder);
  return babies;
}

const mostBabies = 5;

/** Adds a child under the first free number. Returns why there can be no more. */
export function addBaby(babies: Babies, memberName: string): string | null {
  const taken = [...babies.born, babies.expected].map(({ seq }) => Number(seq));
  const free = [3, 4, mostBabies].find((seq) => !taken.includes(seq));
  if (!free) return '仅支持添加五个宝宝信息';
  const babyName = memberName ? `${memberName}的宝宝${free}` : null;
  babies.born.push({ ...newBaby(String(free)), checked: true, babyName });
  babies.born.sort(inOrder);
  return null;
}

/** A child whom the store knows stays, unless the shop lets him be taken out. */
export const mayBeUnticked = ({ known }: BabyRow): boolean =>
  known === null || setting('posMemberDeleteBabyInfo');

/** "一胎", "二胎", … */
export const birthOf = ({ seq }: BabyRow): string => `${translateNum(Number(seq))}胎`;

/** What is missing or can't be; null when the children may be sent. */
export function babiesRefusal({ born, expected, pregnant }: Babies, today: string): string | null {
  const days = babyBirthdays(today, pregnant);
  // A child that the store knows has grown older since; only a day that was changed must be possible.
  const dayRefusal = ({ babyBirth, known }: BabyRow, range: DayRange, whose: string) =>
    babyBirth === known ? null : birthdayRefusal(babyBirth ?? '', range, whose);

  for (const baby of born.filter(({ checked }) => checked)) {
    const birth = birthOf(baby);
    if (!baby.babyName?.trim()) return `请输入${birth}姓名`;
    if (!baby.babyBirth) return `请选择${birth}生日`;
    if (!/^[1-6]$/.test(baby.babySex ?? '')) return `请选择${birth}性别`;
    const refusal = dayRefusal(baby, days.born, birth);
    if (refusal) return refusal;
  }
  if (expected.checked) {
    if (!expected.babyBirth && !pregnant) return '请选择预产期';
    const refusal = dayRefusal(expected, days.expected, '宝宝预计');
    if (refusal) return refusal;
  }
  // A row that was added counts, ticked or not.
  const isTold = pregnant || expected.checked || born.length > 2 || born.some(({ checked }) => checked);
  return setting('isRegisterBaby') && !isTold ? '请填写宝宝信息' : null;
}

/** The children as they are sent: of a new member those ticked; else the others too, so that they are taken out. */
export function sentBabies({ born, expected }: Babies, editing: boolean): SentBaby[] {
  const isSent = ({ checked, babyBirth, seq }: BabyRow) =>
    editing ? Boolean(babyBirth) || Number(seq) > 2 : checked;
  return [...born, expected].filter(isSent).map((row) => {
    const { known, ...baby } = row;
    const babyBirthCalendar = lunarText(baby.babyBirth);
    return { ...baby, babyBirthCalendar, ...(row === expected && row.checked ? { mabyBaby: true } : {}) };
  });
}
