/*
 * Starts the page in one straight run as the module loads. Listeners on the window and the
 * document come first, then configuration goes into the shared app object, and only then is the
 * Vue page built, mounted and shown. One switches object, read once, serves two calls before the
 * mount and two after it.
 */
import { createApp } from 'vue';
import App from './App.vue';
import { app } from './core/application';
import { takeTimingSwitches } from './core/calls/backend-timing';
import { chooseBridge } from './core/calls/http-bridge';
import { readConfigRecord } from './core/config-files';
import { keepClicksToWhatWasSeen } from './core/screen/clicks';
import { catchEscapedExceptions, catchScreenExceptions } from './core/screen/exceptions';
import { keepFocusOnPress } from './core/screen/focus';
import { startKeys } from './core/screen/keys';
import { createScreenRouter } from './core/screen/router';
import { sendToShell } from './core/shell';
import { watchMemory } from './core/start/memory-watch';
import { cleanCache, init, reportUnreadableFiles } from './core/start/start-up';
import { readUpdateConfig } from './core/start/update-config';
import { listenToUpdater } from './core/start/upgrade-panel';
import { startGlobal } from './global/global-controller';
import { readUnanswered } from './services/sent-once';
import { offerInstallation } from './services/updates';
import { routes } from './view/routes';
import './widgets/theme.css';

catchEscapedExceptions(window);
startKeys(document);
keepFocusOnPress(document);
keepClicksToWhatWasSeen(document);

const switches = readUpdateConfig();
chooseBridge(switches);
takeTimingSwitches(switches);
cleanCache();
// A missing record or version gives an empty text; without the fallback, String would turn
// undefined into the word "undefined".
app.basePos.version = String(readConfigRecord('version')?.version ?? '');
app.funConfig = readConfigRecord('config') ?? {};
init();
readUnanswered();
const router = createScreenRouter(routes);
startGlobal();

const page = createApp(App);
catchScreenExceptions(page);
page.use(router);
page.mount('#hide_box');
// mount has returned by now, so the loading page stays up until the first render is done.
document.getElementById('loading-page')?.remove();
document.getElementById('hide_box')?.removeAttribute('hidden');

sendToShell('ready-to-show', true);
listenToUpdater(offerInstallation);
reportUnreadableFiles(switches);
watchMemory(switches);
