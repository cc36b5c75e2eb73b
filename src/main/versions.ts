/** Major, minor and patch as whole numbers. */
const partsOf = (version: string) =>
  [0, 1, 2].map((place) => Number.parseInt(version.split('.')[place] ?? '', 10) || 0);

/** Whether version texts such as "7.19.10" say that the first is newer. */
export function isNewer(offered: string, installed: string): boolean {
  const [theirs, ours] = [partsOf(offered), partsOf(installed)];
  const place = theirs.findIndex((part, index) => part !== ours[index]);
  return place >= 0 && theirs[place]! > ours[place]!;
}

/** Major and minor version are the same. */
export function isSameRelease(one: string, other: string): boolean {
  const [ours, theirs] = [partsOf(one), partsOf(other)];
  return ours[0] === theirs[0] && ours[1] === theirs[1];
}
