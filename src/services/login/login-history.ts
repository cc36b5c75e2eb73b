/** Who has logged in at this till, the latest first. The list outlives a restart. */
const key = 'base_login_userlist';

export function loginHistory(): string[] {
  try {
    const names = JSON.parse(localStorage.getItem(key) ?? '[]');
    return Array.isArray(names) ? names : [];
  } catch {
    return [];
  }
}

const others = (name: string) => loginHistory().filter((known) => known && known !== name);

const store = (names: string[]) => localStorage.setItem(key, JSON.stringify(names));

export const rememberLogin = (name: string): void => store([name, ...others(name)]);

/** After a move to another shop, the till knows only the operator who moved it. */
export const rememberOnly = (name: string): void => store([name]);

/** Answers the names that are left. */
export function forgetLogin(name: string): string[] {
  store(others(name));
  return loginHistory();
}
