/*
 * Opens the customer display in further tabs beside one served till and checks that it follows
 * what the cashier does. The tabs share a browser context, so what the till writes to localStorage
 * is there for the display to read. The tests scan, hold, recall and pay at the till, then poll
 * the display's text until it has caught up. The last one feeds the display with adverts, for
 * which the browser records short videos on the spot.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { GOODS } from '@/backend/contract/classes';
import { logIn, type ServedTill, serveTill } from './served-till';

let till: ServedTill;

/** A window of its own, which shares the till's storage. */
const openDisplay = async (name: string) => {
  const display = await till.page.context().newPage();
  // Only the page name is put in, so the till's query string goes along. An address without "/?"
  // would stay unchanged and open the till a second time.
  await display.goto(till.page.url().replace('/?', `/${name}.html?`));
  return display;
};
/**
 * The text of the body leaves out what stands in input fields, which is why the member's number is
 * read with inputValue instead.
 */
const text = (display: Page) => display.locator('body').innerText();

beforeAll(async () => {
  till = await serveTill();
  // This has to be in place before the reload, so that till and displays start with it.
  writeFileSync(join(till.folder, 'config/config'), 'var funcConfig={"isCopyShowAdvert":true}');
  await till.page.reload();
  await logIn(till.page);
});
afterAll(() => till?.close());

/** Holds the cart for 陈静: when it is recalled, she comes to the till with it. */
const holdForMember = () =>
  till.page.evaluate(async (className) => {
    const { goodsalelist } = JSON.parse(localStorage.getItem('base_current_data')!);
    // Amounts count ten-thousandths of a yuan: 79600 is the 7.96 of the two apples in the cart.
    const header = { id: '', salesNo: '', memberId: 'm80000001', guideId: '', realPay: 79600 };
    // Each argument travels as JSON text of its own inside the JSON body, except the last, which
    // is a bare null.
    const args = [header, goodsalelist, null, {}].map((argument) => JSON.stringify(argument));
    const call = { className, methodName: 'salesPauseSave', args: [...args, null] };
    await fetch(`/backend${location.search}`, { method: 'POST', body: JSON.stringify(call) });
  }, GOODS);

test('the display follows cart, member and amount; beside adverts the member is masked', async () => {
  const { page } = till;
  const plain = await openDisplay('copyIndex');
  const withAdverts = await openDisplay('newCopyIndex');
  expect(await text(plain)).toContain('未加入商品');
  await till.scan('2*1184');
  await expect.poll(() => text(plain)).toMatch(/红富士苹果.*\s2\s.*¥ 7\.96.*需付金额\s+¥ 7\.96/s);

  await holdForMember();
  // The sale was held behind the page's back, so its own cart is still there and has to go before
  // F6 recalls the held one.
  await page.keyboard.press('Delete');
  await page.keyboard.press('F6');
  await page.getByText('陈静 13900000001').waitFor();
  await page.keyboard.press('Enter');
  await expect.poll(() => text(plain)).toContain('陈静');
  expect(await plain.getByPlaceholder('会员号/手机号').inputValue()).toBe('13900000001');
  // Beside adverts only the first character of the name stays, and of the number its first three
  // and last four digits: 13900000001 becomes 139****0001.
  await expect.poll(() => text(withAdverts)).toMatch(/红富士苹果.*陈\*.*需付金额\s+¥ 7\.96/s);
  expect(await withAdverts.getByPlaceholder('会员号/手机号').inputValue()).toBe('139****0001');
  expect(await page.evaluate(() => localStorage.getItem('base_current_data'))).not.toMatch(/password/i);
  await Promise.all([plain.close(), withAdverts.close()]);
});

test.each(['copyIndex', 'newCopyIndex'])(
  '%s thanks for a paid sale and is empty for the next customer',
  async (name) => {
    const { page } = till;
    const display = await openDisplay(name);
    await till.scan('1184');
    await expect.poll(() => text(display)).toContain('红富士苹果');
    await page.keyboard.press('F8');
    await page.locator('#submit_results_money').waitFor();
    await page.keyboard.press('F12');
    await page.keyboard.press('Enter');
    await display.getByText('收款成功，订单完成').waitFor();
    // This is read once, without polling: the cart must already be empty when the thanks appear.
    expect(await text(display)).toMatch(/未加入商品.*需付金额\s+¥ 0\.00/s);
    await display.close();
  },
);

/** The shortest film that the browser itself can make. */
const film = (page: Page) =>
  page.evaluate(async () => {
    const canvas = document.createElement('canvas');
    // A canvas stream yields frames only when something is painted, so the picture keeps changing
    // while it is recorded.
    const paint = setInterval(() => canvas.getContext('2d')!.fillRect(0, 0, Math.random() * 99, 9), 10);
    const recorder = new MediaRecorder(canvas.captureStream());
    const parts: Blob[] = [];
    recorder.ondataavailable = ({ data }) => {
      if (data.size === 0) return;
      parts.push(data);
      // The first chunk with data ends the recording. Stopping delivers one more chunk, and the
      // check on the state keeps that one from stopping the recorder again.
      if (recorder.state === 'recording') recorder.stop();
    };
    recorder.start(100);
    await new Promise((resolve) => {
      recorder.onstop = resolve;
    });
    clearInterval(paint);
    // Bytes leave the page as a plain array of numbers, because the result of evaluate has to be
    // serializable.
    return [...new Uint8Array(await new Blob(parts).arrayBuffer())];
  });

test('it shows the shop’s slogans and pictures, and plays its videos in turn, past one that is missing', async () => {
  const { page, folder } = till;
  const withAdverts = await openDisplay('newCopyIndex');
  await expect.poll(() => text(withAdverts)).toContain('会员日全场积分翻倍');
  const widths = () =>
    withAdverts
      .locator('img')
      .evaluateAll((images) => images.map((it) => (it as HTMLImageElement).naturalWidth > 0));
  // A width above zero means that the picture was really loaded, not just that its element exists.
  await expect.poll(widths).toEqual([true, true]);

  for (const name of ['one.webm', 'two.webm'])
    writeFileSync(join(folder, name), Buffer.from(await film(page)));
  await page.evaluate(() => {
    localStorage.setItem('muted', 'true');
    // The paths come with a slash, a backslash and neither; the one in the middle has no file.
    const videos = ['/one.webm', '\\missing.webm', 'two.webm'];
    const adverts = videos.map((advertInfo) => ({ advertType: 'video', advertInfo }));
    adverts.push({ advertType: 'logo', advertInfo: 'missing.png' });
    localStorage.setItem('base_advert_data', JSON.stringify(adverts));
  });
  const played: string[] = [];
  await withAdverts.exposeFunction('played', (address: string) =>
    played.push(new URL(address).pathname.split('/').at(-1)!),
  );
  await withAdverts.addInitScript(() => {
    const { played: tell } = window as unknown as { played: (address: string) => void };
    // The ended event doesn't bubble, so the document can hear it only in the capture phase. As an
    // init script this is in place before the reloaded page runs its own code.
    document.addEventListener('ended', ({ target }) => tell((target as HTMLVideoElement).src), true);
  });
  await withAdverts.reload();
  await expect.poll(() => withAdverts.locator('header img').isVisible()).toBe(false);
  // The third entry shows that the list starts over after its last video.
  await expect.poll(() => played.slice(0, 3)).toEqual(['one.webm', 'two.webm', 'one.webm']);
});
