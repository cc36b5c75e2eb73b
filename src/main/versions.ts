/** Whether version texts such as "7.19.10" say that the first is newer; parts compare as whole numbers. */
export function isNewer(offered: string, installed: string): boolean {
  const parts = (version: string) =>
    [0, 1, 2].map((place) => Number.parseInt(version.split('.')[place] ?? '', 10) || 0);
  const [ours, theirs] = [parts(installed), parts(offered)];
  const place = theirs.findIndex((part, index) => part !== ours[index]);
  return place >= 0 && theirs[place]! > ours[place]!;
}
