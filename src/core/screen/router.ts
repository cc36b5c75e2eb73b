import {
  createRouter,
  createWebHashHistory,
  loadRouteLocation,
  type RouteRecordRaw,
  type Router,
} from 'vue-router';
import { isAuthorized } from '../start/operator-session';
import { useNavigation } from './navigation';

/** Leads from screen to screen; without an operator every way ends at the login. */
export function createScreenRouter(routes: RouteRecordRaw[]): Router {
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [...routes, { path: '/:unknown(.*)*', redirect: '/collect/index' }],
  });
  router.beforeEach((to) => (to.meta.access || isAuthorized() ? true : '/login'));
  const known = new Set(routes.map(({ path }) => path));
  useNavigation(
    (address) => router.push(address),
    (address) => known.has(address.replace(/^#|\?.*/g, '')),
  );
  router.isReady().then(() => requestIdleCallback(() => fetchScreens(router, routes)));
  return router;
}

/** A screen that is still fetched when it is opened leaves the next keys, and a whole scan, to the one before. */
async function fetchScreens(router: Router, routes: RouteRecordRaw[]): Promise<void> {
  for (const { path } of routes) {
    // The host may be away for a moment: the screen is then fetched when it is opened.
    await loadRouteLocation(router.resolve(path)).catch(() => {});
  }
}
