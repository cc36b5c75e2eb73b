/** What all measurements need. */

export const median = (times) => times.sort((one, other) => one - other)[Math.floor(times.length / 2)];

/**
 * Runs in the page: waits for the next key of that name, and for the first picture after it in which the wanted
 * element is there with its text. The message that an animation frame sends comes when that frame has been painted.
 */
export const timeNext = (key, wanted = 'body') => {
  window.shownAfter = new Promise((resolve) => {
    const timed = (event) => {
      if (event.key !== key) return;
      removeEventListener('keydown', timed, true);
      const look = () =>
        requestAnimationFrame(() => {
          const element = document.querySelector(wanted);
          if (!element || element.value === '') return look();
          const painted = new MessageChannel();
          painted.port1.onmessage = () => resolve(performance.now() - event.timeStamp);
          painted.port2.postMessage(null);
        });
      look();
    };
    addEventListener('keydown', timed, true);
  });
};
