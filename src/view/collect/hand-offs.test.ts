// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { app } from '@/core/application';
import { takeHandOffs } from './hand-offs';
import { openMemberService } from './member/member-fixture';

test('the member that another screen has left is served once', async () => {
  const shop = openMemberService();
  localStorage.setItem('verifyMobile', '13900000002');
  const taken = takeHandOffs(shop.cashier);
  expect(localStorage.getItem('verifyMobile')).toBeNull();
  await taken;
  expect(app.msMember?.no).toBe('80000002');

  shop.serve(null);
  await takeHandOffs(shop.cashier);
  expect(app.msMember).toBeNull();
  shop.close();
});
