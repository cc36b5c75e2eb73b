/** Draws the sign while the page stands still: only a thread of its own can. The page tells again and again that it is alive. */
const after = 1500;
const scale = 2;

let canvas: OffscreenCanvas | undefined;
let heardAt = Number.POSITIVE_INFINITY;
let isShown = false;

function draw(): void {
  const pen = canvas?.getContext('2d');
  if (!canvas || !pen) return;
  const { width, height } = canvas;
  pen.clearRect(0, 0, width, height);
  if (!isShown) return;
  pen.fillStyle = '#13283a';
  pen.beginPath();
  pen.roundRect(0, 0, width, height, 12 * scale);
  pen.fill();
  pen.fillStyle = '#ffffff';
  pen.font = `600 ${20 * scale}px sans-serif`;
  pen.textAlign = 'center';
  pen.textBaseline = 'middle';
  pen.fillText('正在处理，请稍候…', width / 2, height / 2);
}

function show(isStanding: boolean): void {
  if (isStanding === isShown) return;
  isShown = isStanding;
  draw();
}

/** The canvas comes first. False: nobody looks at the page, and its clock is slow. */
addEventListener('message', ({ data }: MessageEvent<OffscreenCanvas | boolean>) => {
  if (typeof data === 'object') {
    canvas = data;
    // The page has to be alive when it gets the first picture.
    draw();
  }
  heardAt = data === false ? Number.POSITIVE_INFINITY : performance.now();
  show(false);
});
setInterval(() => show(performance.now() - heardAt > after), after / 5);
