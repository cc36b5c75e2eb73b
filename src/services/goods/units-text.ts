/** "晨溪纯牛奶250ml ×2、云朵抽纸 ×1": what changes hands, as a cashier names it. */
export const unitsText = <Line extends { goodsName?: string | null }>(
  lines: Line[],
  unitsOf: (line: Line) => number,
): string =>
  lines
    .filter((line) => unitsOf(line) > 0)
    .map((line) => `${line.goodsName} ×${unitsOf(line)}`)
    .join('、');
