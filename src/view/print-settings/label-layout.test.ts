/*
 * Checks how a press on a box's border becomes a stretch within the label's limits, each case
 * starting from a box of 185 by 40 pixels at 100, 100 on a label of 400 by 300.
 */
import { expect, test } from 'vitest';
import { gripAt, moveTo, newBox, newLayout, resize } from './label-layout';

const layout = newLayout();
const placed = () => Object.assign(newBox(layout.sidebar[0]!, layout), { x: 100, y: 100 });

// From the left, 500 is held at 255, since the right border at 285 stays and 30 must remain.
test.each([
  ['the right border', 184, 20, 15, 0, { x: 100, y: 100, w: 200, h: 40 }],
  ['the left one moves the box', 1, 20, -20, 0, { x: 80, y: 100, w: 205, h: 40 }],
  ['the lower left corner', 1, 39, 10, 5, { x: 110, y: 100, w: 175, h: 45 }],
  ['never smaller than can be held', 184, 20, -500, 0, { x: 100, y: 100, w: 30, h: 40 }],
  ['from the left too', 1, 20, 500, 0, { x: 255, y: 100, w: 30, h: 40 }],
  ['never out of the label', 184, 39, 900, 900, { x: 100, y: 100, w: 300, h: 200 }],
])('a field is stretched: %s', (_, atX, atY, x, y, { w, h, ...place }) => {
  const box = placed();
  resize(box, layout, gripAt(box, atX, atY)!, placed(), { x, y });
  expect(box).toMatchObject({ ...place, dropsize: { w, h } });
});

test('a press inside stretches nothing, and a moved field stays on the label', () => {
  const box = placed();
  expect(gripAt(box, 90, 20)).toBeNull();
  // 300 less the height of 40 leaves 260.
  moveTo(box, layout, -5, 290);
  expect([box.x, box.y]).toEqual([0, 260]);
});
