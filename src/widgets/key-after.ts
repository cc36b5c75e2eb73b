/** The tab or state after this one; after the last comes the first. */
export const keyAfter = <T>(tabs: readonly { key: T }[], shown: unknown): T =>
  tabs[(tabs.findIndex(({ key }) => key === shown) + 1) % tabs.length]!.key;
