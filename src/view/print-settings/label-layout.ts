/** What stands where on a label. Sizes and places are pixels of the label, from its top left corner. */
export interface LabelField {
  id: string;
  name: string;
  type: 'text';
  width: string;
}

/** A field that was put on the label. */
export interface LabelBox {
  id: string;
  name: string;
  x: number;
  y: number;
  fontFamily: string;
  fontSize: number;
  fontWeight: boolean;
  dropsize: { w: number; h: number };
}

const field = (id: string, name: string, width = '50%'): LabelField => ({ id, name, type: 'text', width });

export const fonts = { 'microsoft yahei': '微软雅黑', SimSun: '宋体' };

export const newLayout = () => ({
  sidebar: [
    field('1', '店名'),
    field('2', '品名'),
    field('3', '售价'),
    field('4', '折扣价'),
    field('5', '库存', '100%'),
  ],
  areaSize: { width: 400, height: 300 },
  /** By the field's id. */
  btnList: {} as Record<string, LabelBox>,
});

type LabelLayout = ReturnType<typeof newLayout>;

const boxHeight = 40;

export const newBox = ({ id, name }: LabelField, { areaSize }: LabelLayout): LabelBox => ({
  id,
  name,
  x: 0,
  y: 0,
  fontFamily: 'microsoft yahei',
  fontSize: 12,
  fontWeight: false,
  dropsize: { w: (areaSize.width - 30) / 2, h: boxHeight },
});

const within = (least: number, value: number, most: number) => Math.min(Math.max(least, value), most);

export function moveTo(box: LabelBox, { areaSize }: LabelLayout, x: number, y: number): void {
  box.x = within(0, x, areaSize.width - box.dropsize.w);
  box.y = within(0, y, areaSize.height - box.dropsize.h);
}

/** The borders that a press takes hold of: -1 for left or top, 1 for right or bottom, 0 for none. */
interface Grip {
  across: -1 | 0 | 1;
  down: -1 | 0 | 1;
}

const reach = 10;
const smallest = 30;

const edgeAt = (at: number, size: number) => (at < reach ? -1 : at > size - reach ? 1 : 0);

/** Null where the press is inside the box. */
export function gripAt({ dropsize }: LabelBox, x: number, y: number): Grip | null {
  const grip: Grip = { across: edgeAt(x, dropsize.w), down: edgeAt(y, dropsize.h) };
  return grip.across || grip.down ? grip : null;
}

/** Draws the borders as far as the mouse has come; the others stay where they are. */
export function resize(
  box: LabelBox,
  { areaSize }: LabelLayout,
  { across, down }: Grip,
  from: Pick<LabelBox, 'x' | 'y' | 'dropsize'>,
  by: { x: number; y: number },
): void {
  const [x, w] = stretched(across, from.x, from.dropsize.w, by.x, areaSize.width);
  const [y, h] = stretched(down, from.y, from.dropsize.h, by.y, areaSize.height);
  Object.assign(box, { x, y, dropsize: { w, h } });
}

function stretched(edge: Grip['down'], start: number, size: number, by: number, all: number) {
  const end = start + size;
  if (edge > 0) return [start, within(smallest, size + by, all - start)] as const;
  const begin = edge < 0 ? within(0, start + by, end - smallest) : start;
  return [begin, end - begin] as const;
}
