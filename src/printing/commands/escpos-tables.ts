/** Columns of a printed table: aligned, cut to their widths and carried on in the next line. */

export interface TableCell {
  text: unknown;
  /** "LEFT", "CENTER" or "RIGHT". */
  align?: string;
  /** A share of the line, such as 0.5. */
  width?: number;
  /** A number of characters; without one a cell is as wide as the one before it. */
  cols?: number;
  style?: string;
}

interface TablePiece {
  text: string;
  style?: string;
}

/** The pieces of each line, as wide together as the line has characters. */
export function layOutCells(cells: TableCell[], characters: number): TablePiece[][] {
  const widths = cellWidths(cells, characters);
  // The first cell that isn't centred takes what the equal columns leave over.
  const spare = characters - Math.floor(characters / cells.length) * cells.length;
  const taker = cells.findIndex(({ align }) => align?.toUpperCase() !== 'CENTER');

  const lines: TablePiece[][] = [];
  let texts = cells.map(({ text }) => String(text));
  do {
    lines.push(
      cells.map(({ align, style }, place) => {
        const text = texts[place]!.slice(0, widths[place]);
        const blanks = widths[place]! - text.length + (place === taker ? spare : 0);
        return { text: aligned(text, align, blanks), ...(style && text ? { style } : {}) };
      }),
    );
    // A cell without room for a single character stays empty.
    texts = texts.map((text, place) => (widths[place]! > 0 ? text.slice(widths[place]) : ''));
  } while (texts.some(Boolean));
  return lines;
}

function cellWidths(cells: TableCell[], characters: number): number[] {
  let width = Math.floor(characters / cells.length);
  return cells.map((cell) => {
    if (cell.width) width = Math.floor(characters * cell.width);
    else if (cell.cols) width = cell.cols;
    return width;
  });
}

function aligned(text: string, align: string | undefined, blanks: number): string {
  switch (align?.toUpperCase()) {
    case 'CENTER':
      return ' '.repeat(Math.ceil(blanks / 2)) + text + ' '.repeat(Math.max(0, Math.ceil(blanks / 2 - 1)));
    case 'RIGHT':
      return ' '.repeat(blanks) + text;
    default:
      return text + ' '.repeat(blanks);
  }
}
