/** Major, minor and patch as whole numbers. */
const partsOf = (version: string) =>
  [0, 1, 2].map((place) => Number.parseInt(version.split('.')[place] ?? '', 10) || 0);

/** Whether version texts such as "7.19.10" say that the first is newer. */
export function isNewer(offered: string, installed: string): boolean {
  const [there, here] = [partsOf(offered), partsOf(installed)];
  const place = there.findIndex((part, index) => part !== here[index]);
  return place >= 0 && there[place]! > here[place]!;
}

/** Major and minor version are the same. */
export function isSameRelease(one: string, other: string): boolean {
  const [major, minor] = partsOf(one);
  const [otherMajor, otherMinor] = partsOf(other);
  return major === otherMajor && minor === otherMinor;
}
