/** What screens and services keep between two uses: all of it is dropped when the shop's data has changed. */
const drops = new Set<() => void>();

/** Runs at each invalidation until the returned function is called. */
export function onPosRuntimeCacheInvalidated(drop: () => void): () => void {
  drops.add(drop);
  return () => drops.delete(drop);
}

export function invalidatePosRuntimeCache(): void {
  for (const drop of [...drops]) drop();
}
