/** The operators and guides of whom a document knows only the id. */
import { LOGIN } from '@/backend/contract/classes';
import { ask } from '@/core/calls/backend';

const userCache = new Map<string, string>();

/** Undefined without an id, and for one that the backend doesn't know. */
export const findUser = (id: string | null | undefined) =>
  id ? ask([LOGIN, 'queryUser', id], { unreachable: console.error }) : undefined;

/** How lists name an operator: "【1001】李小梅"; nothing for an id that the backend doesn't know. */
export function getIdName(id: string | undefined): string {
  if (!id) return '';
  const known = userCache.get(id);
  if (known) return known;
  const user = findUser(id);
  if (!user?.name) return '';
  const name = `【${user.no}】${user.name}`;
  userCache.set(id, name);
  return name;
}
