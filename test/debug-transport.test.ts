/*
 * Checks how the page's bridge passes backend calls to an outside HTTP service, in its synchronous
 * and its asynchronous form. A small local server stands in for that service: a test sets the
 * reply, makes the call through callBoth, and compares answers, message boxes and the requests
 * noted by the server. The last test shuts the server down, so it has to stay last.
 */
import { createServer } from 'node:http';
import { json } from 'node:stream/consumers';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { GLOBAL } from '@/backend/contract/classes';
import { listen } from '@/host/listen';
import { type BridgePage, openBridgePage } from './bridge-page';

/** An outside service that plays the store backend: it notes what it is asked, and answers what it is told. */
let reply: string;
const heard: unknown[] = [];
const service = createServer(async (request, response) => {
  // The order matters to the tests: the body comes last, at index 3.
  heard.push([request.method, request.url, request.headers['content-type'], await json(request)]);
  response.end(reply);
});

let opened: BridgePage;

beforeAll(async () => {
  const port = await listen(service);
  opened = await openBridgePage({
    'update.json': { javaDebug: true, javaDebugHost: '', javaDebugPort: port },
  });
}, 60_000);
afterAll(async () => {
  await opened?.close();
  service.close();
});
beforeEach(() => {
  // The array is emptied in place, since the server keeps writing to this same one.
  heard.length = 0;
});

/** Both forms of one call: what the page gets, and the texts of the boxes that it shows. */
const callBoth = (className: string, methodName: string, args: unknown[]) =>
  opened.page.evaluate(
    async ([owner, method, given]) => {
      // Reading the boxes also removes them, so those of the synchronous call can't turn up among
      // those of the asynchronous one.
      const boxes = () =>
        window.messageBoxes.splice(0).map(({ title, text, kind }) => [title, text, kind].join('|'));
      const answer = window.bridge().callSync(owner, method, given as never[]);
      const sync = { answer, boxes: boxes() };
      // The callback may never be called. After 500 ms the timer wins the race with "never ended",
      // so such a call gives a result to compare instead of hanging the test.
      const later = await Promise.race([
        new Promise((resolve) => {
          window
            .bridge()
            .callAsync(owner, method, given as never[], (failure, text) =>
              resolve(failure ? { failure: failure.message } : { answer: text }),
            );
        }),
        new Promise((resolve) => setTimeout(resolve, 500, 'never ended')),
      ]);
      return { sync, later, laterBoxes: boxes() };
    },
    [className, methodName, args] as const,
  );

const box = (text: string) => `操作提示|${text}|warning`;

test('the service gets class, method and arguments, and its answer text is the answer', async () => {
  const text = '{"result":"success","data":"王芳"}';
  reply = JSON.stringify({ code: 0, msg: '', data: text });
  expect(await callBoth('any.Class', 'query', ['王芳', 3, true, null, { id: 1 }])).toEqual({
    sync: { answer: text, boxes: [] },
    later: { answer: text },
    laterBoxes: [],
  });
  const call = { className: 'any.Class', methodName: 'query', args: ['王芳', 3, true, null, { id: 1 }] };
  const request = ['POST', '/posjava/call-static-method-sync', 'application/json', call];
  expect(heard).toEqual([request, request]);
});

test('the parameter load sends nothing for its first argument', async () => {
  await callBoth(GLOBAL, 'initGlobalCfg', [{ posEnv: {} }]);
  // The key 3 picks the body out of the noted request: the posEnv object given by the caller has
  // become null.
  expect(heard[0]).toMatchObject({ 3: { args: [null] } });
});

test.each([
  ['a refusal', '{"code":1,"msg":"没有此方法"}', '没有此方法'],
  ['no reply', '', '没有任何数据返回'],
  ['no record', 'null', '没有任何数据返回'],
])('%s shows its box, and the asynchronous form fails', async (_, said, reason) => {
  reply = said;
  expect(await callBoth('any.Class', 'query', [])).toEqual({
    sync: { answer: null, boxes: [box(`Web方式调用接口错误:${reason}`)] },
    later: { failure: `Web方式调用接口错误:${reason}` },
    laterBoxes: [box(`异步Web方式调用接口错误:${reason}`)],
  });
});

test('a call without a method is not sent', async () => {
  const warning = [box('Web方式调用接口错误:参数不能少于2个')];
  // The callback isn't called at all here, neither with an answer nor with a failure; the box is
  // the only sign.
  expect(await callBoth('any.Class', '', [])).toEqual({
    sync: { answer: null, boxes: warning },
    later: 'never ended',
    laterBoxes: warning,
  });
  expect(heard).toEqual([]);
});

test('a service that is gone: no answer, and the asynchronous form fails without a box', async () => {
  service.close();
  // Closing the server only stops new connections, and one kept alive could still carry the next
  // call.
  service.closeAllConnections();
  expect(await callBoth('any.Class', 'query', [])).toEqual({
    sync: { answer: null, boxes: [box('Web方式调用接口错误:没有任何数据返回')] },
    later: { failure: expect.stringContaining('ECONNREFUSED') },
    laterBoxes: [],
  });
});
