/** What a receipt printer makes of its bytes, so that tests read slips as a customer does. */
import { decode } from 'iconv-lite';
import { displayColumns, firstCharacters } from '../content/slip-text';

interface Paper {
  /** Lines of text as they stand on paper; pictures, cuts and drawer pulses in square brackets. */
  lines: string[];
  /** The lines in double size. */
  large: string[];
}

export function readPaper(bytes: Uint8Array, columns: number): Paper {
  const lines: string[] = [];
  const large: string[] = [];
  // State that lasts between commands: alignment (0 left, 1 centre, 2 right), double size, the
  // read position, and the bytes of the line not yet fed.
  let [align, double, place, text] = [0, false, 0, [] as number[]];

  const next = (count: number) => {
    place += count;
    return bytes.subarray(place - count, place);
  };
  // Two bytes, the low one first: 64 and 1 make 64 + 256 = 320.
  const size = () => next(2).reduce((sum, byte, at) => sum + byte * 256 ** at, 0);

  function feed(): void {
    const width = double ? columns / 2 : columns;
    let rest = decode(Uint8Array.from(text), 'gb18030');
    text = [];
    // Runs at least once, so a feed without text still gives an empty line. Text too wide for the
    // paper goes on in further lines.
    do {
      let count = rest.length;
      while (displayColumns(firstCharacters(rest, count)) > width) count--;
      const line = firstCharacters(rest, count);
      rest = rest.slice(line.length);
      const free = width - displayColumns(line);
      // With 22 columns free, a centred line moves in by 11 and a right-aligned one by 22.
      const shown = ' '.repeat(align === 0 ? 0 : Math.floor(align === 1 ? free / 2 : free)) + line;
      lines.push(shown.trimEnd());
      if (double && line) large.push(line);
    } while (rest);
  }

  // Keyed by the two command bytes in hex. Each entry must consume exactly its parameters, or the
  // rest would be read as text.
  const commands: Record<string, () => void> = {
    '1b40': () => {},
    '1b4d': () => next(1),
    '1b61': () => ([align = 0] = next(1)),
    '1b21': () => next(1),
    '1d21': () => (double = next(1)[0] !== 0),
    '1b33': () => next(1),
    '1b32': () => {},
    '1b2a': () => {
      const bytesPerColumn = next(1)[0]! < 32 ? 1 : 3;
      const width = size();
      // Also swallows the byte after the stripe, so that a line feed there adds no blank line.
      next(width * bytesPerColumn + 1);
      const stripe = `[stripes ${width}]`;
      // A picture sent as many stripes of one width shows up once.
      if (lines.at(-1) !== stripe) lines.push(stripe);
    },
    '1d76': () => {
      next(2);
      const [width, height] = [size(), size()];
      next(width * height);
      lines.push(`[picture ${width * 8}x${height}]`);
    },
    '1d56': () => lines.push(`[cut ${next(1)[0]}]`),
    '1b70': () => lines.push(`[drawer ${next(3).join(' ')}]`),
  };

  while (place < bytes.length) {
    const byte = next(1)[0]!;
    // Splitting before decoding works because no multi-byte character of GB18030 contains these
    // control bytes.
    if (byte === 0x0a) feed();
    else if (byte === 0x1b || byte === 0x1d) {
      const name = Buffer.from([byte, next(1)[0]!]).toString('hex');
      if (!commands[name]) throw new Error(`no such command: ${name} at ${place}`);
      commands[name]();
    } else text.push(byte);
  }
  return { lines, large };
}
