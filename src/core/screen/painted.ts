/** Over once the screen shows what has changed: a call to the store after that keeps nobody from reading it. */
export const painted = (): Promise<void> =>
  new Promise((done) => {
    // A window that nobody sees draws nothing.
    const latest = setTimeout(done, 100);
    requestAnimationFrame(() => {
      clearTimeout(latest);
      setTimeout(done);
    });
  });
