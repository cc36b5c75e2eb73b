// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { createApp } from 'vue';
import type { SuperMemberGrade } from '@/backend/contract/ms-super-member-util';
import GradeChoice from './GradeChoice.vue';

test('a press on the grade that is chosen already chooses it anew, and so drops its coupon', () => {
  const year = { id: 'grade-1', gradeName: '悦享年卡', gradePrice: 2980000 } as SuperMemberGrade;
  const chosen: SuperMemberGrade[] = [];
  const choose = (grade: SuperMemberGrade) => chosen.push(grade);
  // The grade is handed in as chosen from the start, so the click changes no selection. The choice
  // must be reported all the same, and exactly once, or the parent would never learn of the second
  // press.
  const screen = createApp(GradeChoice, { grades: [year], chosen: year, disabled: false, onChoose: choose });
  screen.mount(document.body);
  document.querySelector('label')!.click();
  expect(chosen).toEqual([year]);
  screen.unmount();
});
