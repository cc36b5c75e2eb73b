/** What hands type by habit, a step ahead of the till: it is found, or stays to be typed over, but never gone. */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type FollowedTill, followTill } from './followed-till';
import { readCart, serveTill } from './served-till';

/**
 * One till serves all the tests here, so each calls begin() before anything else, with parameters
 * where the shop's rules matter.
 */
let till: FollowedTill;
beforeAll(async () => {
  till = await followTill(await serveTill());
});
afterAll(() => till?.close());

const [rice, water, card] = ['6999010300016', '6999010100012', '80000001'] as const;
/**
 * In the order of scanning, rice before water. The tests cut from it what they expect: slice(0, 1)
 * is rice alone, both[1] water alone.
 */
const both = ['禾田五常大米5kg ×1', '晨溪饮用天然水550ml ×1'];
/**
 * Without exact, getByLabel would also match longer labels that contain this word.
 */
const member = () => till.page.getByLabel('会员', { exact: true }).inputValue();
const guide = () => till.page.getByLabel('导购', { exact: true }).inputValue();
/**
 * Gives the locator without waiting, so that a test can also count the boxes and expect none.
 */
const box = () => till.page.getByRole('alertdialog');

// The reader is passed as a function because this table is built before beforeAll has set till.
// Name and card alike must end as the member's mobile, while a guide shows as number and name.
test.each<[string, string, string, () => Promise<string>, string]>([
  ['a member’s name', 'F4', '陈静', member, '13900000001'],
  ['a member’s card', 'F4', card, member, '13900000001'],
  ['a guide’s name', 'F3', '周强', guide, '[2002]周强'],
])(
  '%s without its Enter is looked for, and what is scanned behind it joins',
  async (_, key, text, read, found) => {
    const { page, begin, scan, press, rest } = till;
    await begin();
    await scan(rice);
    await press(key);
    // insertText puts the whole text in at once and sends no key events, so there is no rhythm of
    // typing that could tell a hand from a scanner.
    await page.keyboard.insertText(text);
    await scan(water);
    await rest();
    expect([await read(), await readCart(page)]).toEqual([found, both]);
  },
);

test('a mobile whose end is typed as fast as a scanner is looked for whole', async () => {
  const { begin, type, scan, press, rest } = till;
  await begin();
  await press('F4');
  // 139 by hand and 00000001 at a scanner's pace make 13900000001. The fast part has eight digits,
  // as many as the card above, yet it must not be taken for a code of its own.
  await type('139');
  await scan('00000001');
  await rest();
  expect(await member()).toBe('13900000001');
});

test('among several members of a name he is chosen first, and what was scanned waits for that', async () => {
  const { page, begin, scan, press, rest } = till;
  await begin();
  await press('F4');
  await page.keyboard.insertText('张伟');
  await scan(water);
  await page.locator('#goods_search').waitFor();
  // While the list is open the water is in neither the cart nor lost: it joins once a member has
  // been chosen.
  expect(await readCart(page)).toEqual([]);
  await press('ArrowDown', 'Enter');
  await rest();
  expect([await member(), await readCart(page)]).toEqual([expect.stringMatching(/^139/), [both[1]]]);
});

test.each<[string, string[]]>([
  ['with the key that leads to him', ['F4', '13900000001', 'Enter']],
  ['while one more article is scanned', ['1390', water, '0000001', 'Enter']],
  ['after he has read it', ['Enter', '13900000001', 'Enter']],
  ['or his card is scanned', [card, 'Enter']],
])('where only members buy, he is typed under the box that asks for him, %s', async (_, steps) => {
  const { page, begin, scan, type, press, rest } = till;
  await begin({ parameters: { isMustMemberSales: 'true' } });
  await scan(rice);
  await box().getByText('请先输入会员').waitFor();
  for (const step of steps) {
    // The order of these checks matters: the barcode and the card begin with a digit too and would
    // otherwise be typed. In the second row 1390 is typed, the water scanned and 0000001 typed,
    // which must still make 13900000001; F4 and Enter are pressed as keys.
    if (step === water || step === card) await scan(step);
    else if (/^\d/.test(step)) await type(step);
    else await press(step);
  }
  await rest();
  expect([await member(), await readCart(page)]).toEqual([
    '13900000001',
    both.slice(0, steps.includes(water) ? 2 : 1),
  ]);
});

// The last column says what is open at the end: 'pays' for the payment, an empty list for none.
test.each<[string, string[], string[]]>([
  ['Enter, Enter', ['Enter', 'Enter'], []],
  ['F8', ['F8'], ['pays']],
  ['Enter, F8', ['Enter', 'F8'], ['pays']],
])('an amount typed for a payment that a scan has closed buys nothing: 100, %s', async (_, keys, end) => {
  const { page, begin, scan, type, press, rest } = till;
  await begin();
  await scan(rice);
  await press('F8');
  const pay = page.locator('#submit_results_money');
  await pay.waitFor();
  // A scan during the payment closes it and adds the article. The 100 typed next was meant for a
  // field that is gone, so it must neither pay nor change the cart.
  await scan(water);
  await page.getByText('已加入，请再按 F8').waitFor();
  await type('100');
  await press(...keys);
  await rest();
  expect([await readCart(page), (await pay.isVisible()) ? ['pays'] : []]).toEqual([both, end]);
  // After Enter, Enter no payment is open. The other two rows go on to pay, which shows that the
  // new payment takes an amount of its own.
  if (end.length === 0) return;
  await page.waitForTimeout(1000);
  await type('100');
  await press('Enter');
  await pay.waitFor({ state: 'detached' });
  expect(await page.getByPlaceholder('扫描或输入商品条码').inputValue()).toBe('');
});

test.each([
  ['the sale is held', ['F5', 'F6', 'Enter']],
  ['another screen is looked at', ['Alt+y', 'Escape']],
])('a member’s mobile without its Enter is looked for before %s', async (_, keys) => {
  const { page, begin, scan, type, press, rest } = till;
  await begin();
  await scan(rice);
  await press('F4');
  await type('13900000001');
  // The till comes to rest after each key, so the number has to survive every step by itself. Both
  // rows end on the selling screen again, the first by fetching the held sale back.
  for (const key of keys) {
    await press(key);
    await rest();
  }
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  expect([await member(), await readCart(page)]).toEqual(['13900000001', both.slice(0, 1)]);
});

test('an article and a guide without their Enter are held with the sale that they belong to', async () => {
  const { page, begin, scan, type, press, rest } = till;
  await begin();
  await scan(rice);
  await press('F3');
  await type('2001');
  // No rest between these keys: the sale is held and fetched back at once, with the guide's number
  // still lacking its Enter.
  await press('F5', 'F6', 'Enter');
  await rest();
  expect(await guide()).toMatch(/^\[2001\]/);
  await type(water);
  await press('F5');
  await rest();
  // The typed barcode must have gone with the held sale: neither the cart nor the field keeps
  // anything for the next customer. Fetching the sale below brings back both articles and the
  // guide.
  expect([await readCart(page), await page.getByPlaceholder('扫描或输入商品条码').inputValue()]).toEqual([
    [],
    '',
  ]);
  await press('F6', 'Enter');
  await rest();
  expect([await guide(), await readCart(page)]).toEqual([expect.stringMatching(/^\[2001\]/), both]);
});

test('where only members buy, a mobile typed among the goods is no goods once he is there', async () => {
  const { page, begin, type, press, rest } = till;
  await begin({ parameters: { isMustMemberSales: 'true' } });
  await page.getByPlaceholder('扫描或输入商品条码').focus();
  await type('13900000001');
  // F4 follows at once, while the number entered among the goods may still be in work. With the
  // member found, no box about it may remain.
  await press('Enter', 'F4');
  await type('13900000001');
  await press('Enter');
  await rest();
  expect([await member(), await box().count()]).toEqual(['13900000001', 0]);
});

test('where only members buy, an exchange begins with the goods that come back', async () => {
  const { page, begin, scan, press, rest } = till;
  await begin({ parameters: { isMustMemberSales: 'true' } });
  await press('Control+e');
  await scan('TH0001');
  await press('F8');
  await rest();
  await scan('6999010100043');
  await page.getByText('共 1 件').waitFor();
  // No box may ask for a member here, although the same parameter brings one up as soon as rice is
  // scanned in an ordinary sale.
  expect(await box().count()).toBe(0);
});

// A store that leaves out the code for the customer's phone is told of first, in a box.
test.skipIf(process.env.TILL_TERSE_SHOP).each<[string, string[], string]>([
  ['the payment', [rice, 'F8', 'Control+F6', 'Enter', 'Alt+i'], 'F8'],
  ['the slip', ['Alt+2'], 'F9'],
  ['the delivery', ['Control+b', 'Space', 'Control+F5', 'Escape'], 'F8'],
])(
  'a mobile without its Enter is looked for, and %s of the customer before isn’t taken for his',
  async (_, open, key) => {
    const { page, begin, scan, type, press, rest, moved } = till;
    await begin();
    for (const step of open) {
      if (step === rice) await scan(step);
      else await press(step);
      await rest();
    }
    // The earlier customer's document has to be on the screen first; otherwise the count of 0 at
    // the end would prove nothing.
    const record = page.locator('.document h1');
    await record.waitFor();
    // moved keeps growing, so its length is noted here and only what is added after it is
    // compared.
    const before = moved.length;
    await press('F4');
    await type('13900000099');
    await press(key);
    await rest();
    expect([await record.count(), await box().count(), moved.slice(before)]).toEqual([0, 0, []]);
  },
);
