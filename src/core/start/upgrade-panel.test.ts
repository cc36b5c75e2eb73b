/*
 * Feeds `upgradePanel` with updater messages and with states of the installer download, and reads
 * its fields after each step. The panel is one object shared by the module, so before each test it
 * gets back the values copied at load. Fake timers step through the 500 ms pauses and polls.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { app, type Operator } from '@/core/application';
import type { HostApi, InstallerDownload } from '@/host/host-api';
import { useHost } from '../host';
import type { UpdaterMessage } from '../shell';
import { initUpdateExe, takeUpdaterMessage, upgradePanel } from './upgrade-panel';

const tillShell = vi.fn();
const fresh = { ...upgradePanel };
const offerLater = vi.fn();
/**
 * Without `percent` the message carries no `pro`, and a 'loading' of that kind changes nothing.
 */
const hear = (code: UpdaterMessage['code'], percent?: number) =>
  takeUpdaterMessage({ text: '', code, ...(percent === undefined ? {} : { pro: { percent } }) }, offerLater);

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', { tillShell });
  vi.stubGlobal('localStorage', { setItem() {} });
  vi.spyOn(console, 'error').mockReturnValue();
  Object.assign(upgradePanel, fresh);
});
afterEach(() => vi.useRealTimers());

test('nobody logs in while an update downloads; then the page agrees to the installation, once', () => {
  hear('valid');
  hear('loading');
  expect(upgradePanel).toMatchObject({ shown: true, blocksLogin: true, percent: 0, manual: false });
  hear('loading', 41.6);
  expect(upgradePanel).toMatchObject({ percent: 42, manual: true });
  hear('install');
  vi.advanceTimersByTime(499);
  expect(tillShell).not.toHaveBeenCalled();
  // This runs past the 6 s after which the box closes, and still a single message has gone out.
  vi.advanceTimersByTime(10_000);
  expect(tillShell.mock.calls).toEqual([['install-pos', true]]);
});

test('an installer that comes while somebody works waits until he agrees', () => {
  // The test before has left its call in this mock, and `beforeEach` doesn't clear it.
  tillShell.mockClear();
  app.currentUser = { id: '1001' } as Operator;
  hear('valid');
  hear('install');
  vi.advanceTimersByTime(60_000);
  expect(tillShell.mock.calls).toEqual([['install-pos', false]]);
  expect(offerLater).toHaveBeenCalledOnce();
  expect(upgradePanel).toMatchObject({ blocksLogin: false, installerWaits: true });
  // `app` outlives the test: an operator left here would make a later 'install' wait.
  app.currentUser = null;
});

test('a download that breaks off leaves the cashier alone', () => {
  hear('valid');
  hear('error');
  // No download by hand is running and no installer lies ready, so the box disappears as well.
  expect(upgradePanel).toMatchObject({ shown: false, blocksLogin: false });
});

test('the installer fetched by hand: a failure can be read and tried again, the end says where it lies', () => {
  // The host returns this same object at each poll, so changing it plays the progress: 1048576 of
  // 4194304 bytes are 25.00%, or 1.00MB of 4.00MB.
  const state: InstallerDownload = {
    received: 1048576,
    total: 4194304,
    address: 'http://feed.example/setup.exe',
    file: null,
    failure: null,
  };
  const start = vi.fn();
  useHost({ startInstallerDownload: start, installerDownload: () => state } as unknown as HostApi);
  initUpdateExe();
  vi.advanceTimersByTime(500);
  expect(upgradePanel).toMatchObject({
    status: '已下载：25.00% 1.00MB\r. 文件总共:4.00MB',
    manual: false,
    manualBusy: true,
  });
  state.failure = 'silent for 30000 ms';
  vi.advanceTimersByTime(500);
  expect(upgradePanel).toMatchObject({ status: '下载升级包文件失败！', manual: true, manualBusy: false });

  Object.assign(state, { failure: null, file: { folder: '/till', file: 'setup.exe' } });
  initUpdateExe();
  expect(upgradePanel.status).toBe('升级包正在下载中');
  vi.advanceTimersByTime(500);
  expect(upgradePanel).toMatchObject({ installer: state.file, manualBusy: false });
  // A start that throws is reported at once; the timers needn't advance to a poll.
  start.mockImplementation(() => {
    throw new Error('no feed');
  });
  initUpdateExe();
  expect(upgradePanel.status).toBe('下载升级包文件失败！');
});
