// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from 'vitest';
import { app } from '@/core/application';
import { useJointActivity } from './joint-activity';
import { openMemberService } from './member-fixture';

const flour = '6999030100030';
const water = '6999010100012';

let shop: ReturnType<typeof openMemberService>;
let activities: ReturnType<typeof useJointActivity>;
beforeEach(() => {
  shop = openMemberService();
  activities = useJointActivity(shop.cashier);
});
afterEach(() => shop.close());

/** How often the store was asked for the shop's activities, and for that of a line. */
const asked = () =>
  ['pullStoreMemberJointData', 'checkGoodsMemberJoint'].map(
    (method) => shop.calls.filter((call) => call === method).length,
  );

/** Looks at the cart as it is now, and closes the code that this opens. */
async function check(): Promise<string | undefined> {
  // Not awaited yet, because the promise ends only when an opened code is closed; close must
  // therefore come before the await below. The loop looks for a code up to 20 times, 5 ms apart,
  // so a check that opens nothing takes about 100 ms.
  const seen = activities.checkGoodsMemberJoint();
  for (let turn = 0; turn < 20 && !activities.shared.value; turn++)
    await new Promise((passed) => setTimeout(passed, 5));
  const { activity, memberJointMinApp } = activities.shared.value ?? {};
  await activities.close();
  await seen;
  // The first 23 characters are exactly the prefix 'data:image/jpeg;base64,', which the
  // placeholder picture doesn't have.
  return activity && `${activity.goodsName} ${memberJointMinApp?.slice(0, 23)}`;
}

test('the code opens for a member’s first goods of an activity, once; the shop’s activities are asked for once', async () => {
  await shop.scan(water, flour);
  expect([await check(), asked()]).toEqual([undefined, [0, 0]]);

  shop.serve('80000001');
  expect(await check()).toBe('暖阳贝贝高铁米粉225g data:image/jpeg;base64,');
  const [, line] = shop.sale.salesGoodsList;
  // Two copies that nobody has looked at: the first takes over the activity of the flour line
  // without asking the store, the second is skipped as a ticket. Hence the counts stay at 1 and 1.
  const unseen = { ...line!, activityFlag: undefined, activityDto: undefined };
  shop.sale.salesGoodsList.push({ ...unseen, dealPrice: 1 }, { ...unseen, ticketFlag: true });
  expect(await check()).toBeUndefined();
  const found = shop.sale.salesGoodsList.map(({ activityDto }) => Boolean(activityDto));
  expect(found).toEqual([false, true, true, false]);
  expect(asked()).toEqual([1, 1]);
});

test('a store that can’t tell the activities is complained of once, and not asked without network', async () => {
  shop.serve('80000001');
  await shop.scan(flour);
  // Without network the attempt isn't timed, so the next check may ask at once.
  app.netOnline = false;
  expect([await check(), asked()]).toEqual([undefined, [0, 0]]);
  app.netOnline = true;
  shop.faults.pullStoreMemberJointData = 'refused';
  // The second check falls within the second that must pass between two questions, so it neither
  // asks nor complains.
  expect([await check(), await check(), shop.told()]).toEqual([undefined, undefined, ['操作提示库存服务忙']]);
});
