// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { app } from '@/core/application';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { offerOperations } from '@/core/screen/operations';
import { takeHandOffs } from './hand-offs';
import { openMemberService } from './member/member-fixture';

let shop: ReturnType<typeof openMemberService>;
beforeEach(() => {
  shop = openMemberService();
});
afterEach(() => shop.close());

test('the member that another screen has left is served once', async () => {
  localStorage.setItem('verifyMobile', '13900000002');
  const taken = takeHandOffs(shop.cashier);
  // Checked before the await: the number is taken before the lookup is done, so a second call
  // can't find it.
  expect(localStorage.getItem('verifyMobile')).toBeNull();
  await taken;
  expect(app.msMember?.no).toBe('80000002');

  // With nobody served and nothing left, a member here could only come from serving the old number
  // twice.
  shop.serve(null);
  await takeHandOffs(shop.cashier);
  expect(app.msMember).toBeNull();
});

test('a customer whose goods are in the cart is only replaced by a cashier who says so', async () => {
  shop.serve('80000001');
  await shop.scan('6999010300016');
  // Refusing comes first, because it keeps 80000001 and the question is asked again. After a
  // confirmed change the mobile would match the served member, and no box would open.
  for (const [answer, served] of [
    ['cancel', '80000001'],
    ['confirm', '80000002'],
  ] as const) {
    localStorage.setItem('verifyMobile', '13900000002');
    const taken = takeHandOffs(shop.cashier);
    // The box is answered before the await, as the hand-off itself waits for this answer.
    answerBox(messageBoxes[0]!.id, answer);
    await taken;
    expect(app.msMember?.no).toBe(served);
  }
});

test('services are sold at once to who wants to use a coupon for them, where the cashier may sell them', async () => {
  const salesService = vi.fn();
  const takeBack = offerOperations({ salesService });
  app.funConfig = { serviceSalsesFunc: true };
  const open = async () => {
    location.hash = '#/collect/index?model=serviceModel';
    localStorage.setItem('verifyMobile', '13900000002');
    shop.serve(null);
    await takeHandOffs(shop.cashier);
    expect([location.hash, app.msMember?.no]).toEqual(['#/collect/index', '80000002']);
    return salesService.mock.calls.length;
  };
  // A right that is merely listed as usable sells nothing; the member is served all the same.
  // Calls add up over both rounds, so 1 means that only the second one sold.
  app.usableTokenList = ['serviceSalsesSale'];
  expect(await open()).toBe(0);
  app.userToken = { serviceSalsesSale: true };
  expect(await open()).toBe(1);
  takeBack();
});
