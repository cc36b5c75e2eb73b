import { createRouter, createWebHashHistory, type RouteRecordRaw, type Router } from 'vue-router';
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
  return router;
}
