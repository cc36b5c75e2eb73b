import {
  createRouter,
  createWebHashHistory,
  loadRouteLocation,
  type RouteRecordSingleView,
  type Router,
} from 'vue-router';
import { isAuthorized } from '../start/operator-session';
import { lacksNetwork } from '../start/shift-check';
import { takeAllLeft, useNavigation } from './navigation';
import { type KeySet, shownKeySet } from './shortcuts';

interface ScreenMeta {
  keySet: KeySet;
  /** It opens with the network only; a text says why not. */
  online?: true | string;
}

/** `access`: it opens without a login. */
export type ScreenRoute = RouteRecordSingleView & { meta: ScreenMeta | { access: true } };

declare module 'vue-router' {
  interface RouteMeta extends Partial<ScreenMeta> {
    access?: true;
  }
}

/** Leads from screen to screen; without an operator every way ends at the login. */
export function createScreenRouter(routes: ScreenRoute[]): Router {
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [...routes, { path: '/:unknown(.*)*', redirect: '/collect/index' }],
  });
  router.beforeEach((to) => (to.meta.access || isAuthorized() ? true : '/login'));
  router.afterEach(({ meta }, _from, isRefused) => {
    if (!isRefused) shownKeySet.value = meta.keySet ?? null;
  });
  const known = new Set(routes.map(({ path }) => path));
  useNavigation(
    (address) => {
      const { online } = router.resolve(address).meta;
      // Asked before the screen shown is left: that one may ask a question, and give up what it holds.
      if (!online || !lacksNetwork(online)) return router.push(address);
      takeAllLeft();
      return router.push('/collect/index');
    },
    (address) => known.has(address.replace(/^#|\?.*/g, '')),
  );
  router.isReady().then(() => requestIdleCallback(() => fetchScreens(router, routes)));
  return router;
}

/** Fetched ahead: a screen that is only fetched at its opening leaves the next keys, or a scan, to the one before. */
async function fetchScreens(router: Router, routes: ScreenRoute[]): Promise<void> {
  for (const { path } of routes) {
    // The host may be away for a moment: the screen is then fetched when it is opened.
    await loadRouteLocation(router.resolve(path)).catch(() => {});
  }
}
