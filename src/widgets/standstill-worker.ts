/** Draws what the page shows while it stands still: only a thread of its own can. The page tells again and again that it is alive. */
const after = 1500;
/** Only when a screen takes longer than this to open is the one before covered. */
const opensWithin = 150;
/** After it a new screen has surely been drawn. */
const drawnWithin = 300;
const scale = 2;

export interface Told {
  /** The sign, and the sheet that covers the screen before. They come first. */
  canvases?: OffscreenCanvas[];
  /** Of the sign and of the sheet, as the screens have them. */
  colours?: [string, string];
  /** False: nobody looks at the page, and its clock is slow. */
  isSeen?: boolean;
  /** The name of the screen that opens; null once it is open, and the sheet put away. */
  opening?: string | null;
}

let pens: (OffscreenCanvasRenderingContext2D | null)[] = [];
let [signColour, sheetColour] = ['', ''];
let heardAt = Number.POSITIVE_INFINITY;
let shown = '';
let changesSheet: ReturnType<typeof setTimeout>;

function drawSign(): void {
  const pen = pens[0];
  if (!pen) return;
  const { width, height } = pen.canvas;
  pen.clearRect(0, 0, width, height);
  if (!shown) return;
  pen.fillStyle = signColour;
  pen.beginPath();
  pen.roundRect(0, 0, width, height, 12 * scale);
  pen.fill();
  pen.fillStyle = '#ffffff';
  pen.font = `600 ${20 * scale}px sans-serif`;
  pen.textAlign = 'center';
  pen.textBaseline = 'middle';
  pen.fillText(shown, width / 2, height / 2, width - 32 * scale);
}

function drawSheet(colour?: string): void {
  const pen = pens[1];
  if (!pen) return;
  pen.clearRect(0, 0, 1, 1);
  if (!colour) return;
  pen.fillStyle = colour;
  pen.fillRect(0, 0, 1, 1);
}

function show(text: string): void {
  if (text === shown) return;
  shown = text;
  drawSign();
}

function cover(name: string): void {
  drawSheet(sheetColour);
  show(`正在打开${name}…`);
}

function clearSheet(): void {
  drawSheet();
  // Until then the page would still lay the old picture over the new screen.
  changesSheet = setTimeout(() => postMessage('clear'), 100);
}

addEventListener('message', ({ data: { canvases, colours, isSeen, opening } }: MessageEvent<Told>) => {
  if (colours) [signColour, sheetColour] = colours;
  if (canvases) {
    pens = canvases.map((canvas) => canvas.getContext('2d'));
    // The page has to be alive when it gets the first pictures.
    drawSign();
    drawSheet();
  }
  if (opening !== undefined) {
    clearTimeout(changesSheet);
    changesSheet =
      opening === null ? setTimeout(clearSheet, drawnWithin) : setTimeout(() => cover(opening), opensWithin);
  }
  heardAt = isSeen === false ? Number.POSITIVE_INFINITY : performance.now();
  show('');
});
setInterval(() => {
  if (!shown && performance.now() - heardAt > after) show('正在处理，请稍候…');
}, after / 5);
