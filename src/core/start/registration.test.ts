/*
 * Takes the node's registration from the confirmed question to its two effects: the config file
 * written and the message sent to the shell. Host, bridge and shell are replaced by recorders, so
 * nothing is really written or started again.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { HostApi } from '@/host/host-api';
import { useBridge } from '../calls/bridge';
import { useHost } from '../host';
import { answerBox, messageBoxes } from '../screen/message-boxes';
import { loadCenterData } from './registration';

let written: string[];
let sent: string[];

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  messageBoxes.length = 0;
  written = [];
  sent = [];
  vi.stubGlobal('window', { tillShell: (channel: string) => sent.push(channel) });
  useHost({
    program: () => ({ folder: '/till', version: '1.0.0' }),
    writeConfigFile: (name: string, text: string) => written.push(`${name}: ${text}`),
  } as unknown as HostApi);
});

test.each([
  [
    'a record of switches is written as data',
    '{ "isO2OFunc": true }',
    ['config: var funcConfig={"isO2OFunc":true}'],
    ['relaunch-main-window'],
  ],
  ['no switches change nothing', undefined, [], ['relaunch-main-window']],
  ['a script is refused', 'alert(1)//{}', [], []],
  ['a list is refused', '[{}]', [], []],
])('the node registers with the service centre: %s', async (_, config, files, channels) => {
  useBridge({
    callSync: () => JSON.stringify({ result: 'success', data: { node: 'north', config } }),
    callAsync: () => {},
  });
  const registration = loadCenterData('key', 'secret');
  // The registration waits for this answer, so it has to be given before the promise is awaited.
  answerBox(messageBoxes[0]!.id, 'confirm');
  await registration;
  // Missing switches write nothing yet still relaunch. Text that isn't JSON, or is a list, stops
  // both.
  expect([written, sent]).toEqual([files, channels]);
});
