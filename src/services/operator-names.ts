/** How lists name the operators and guides of whom they know only the id. */
import { ask } from '@/core/calls/backend';

const userCache = new Map<string, string>();

/** "【1001】李小梅"; nothing for an id that the backend doesn't know. */
export function getIdName(id: string | undefined): string {
  if (!id) return '';
  const known = userCache.get(id);
  if (known) return known;
  const unreachable = (failure: unknown) => console.error(failure);
  const user = ask(['com.qom.pos.login.LoginControl', 'queryUser', id], { unreachable });
  if (!user?.name) return '';
  const name = `【${user.no}】${user.name}`;
  userCache.set(id, name);
  return name;
}
