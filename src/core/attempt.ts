/** For steps after what can't be undone: one that fails doesn't hold up the next, and the log names it. */
export function attempt<T>(what: string, step: () => T): T | undefined {
  try {
    return step();
  } catch (failure) {
    console.error(`完成后的步骤失败：${what}`, failure);
    return undefined;
  }
}
