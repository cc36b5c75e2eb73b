/** After what can't be undone each step fails for itself: none holds up the next, and the log says which it was. */
export function attempt<T>(what: string, step: () => T): T | undefined {
  try {
    return step();
  } catch (failure) {
    console.error(`完成后的步骤失败：${what}`, failure);
    return undefined;
  }
}
