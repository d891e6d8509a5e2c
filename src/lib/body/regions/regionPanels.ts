/** Which part of the body's figure belongs to which region, and where a finger finds it. */
import { FIGURE_LANDMARKS, FIGURE_MID_X, FIGURE_SIZE } from '../bodyFigure.ts';
import type { BodyRegion } from '#lib/data/body/bodyRegions.ts';

/** In the figure's units. */
export interface FigureBox {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

export interface RegionPanel {
  readonly region: string;
  /** The body inside of these is drawn as the region. */
  readonly bands: readonly FigureBox[];
  /** What selects the region. The first one is for the keyboard, too. */
  readonly boxes: readonly FigureBox[];
}

type Region = Pick<BodyRegion, 'id' | 'name'>;

const { width, height } = FIGURE_SIZE;
const { crown, chin, collar } = FIGURE_LANDMARKS;

export const WHOLE_FIGURE: FigureBox = { left: 0, top: 0, width, height };

/** Head and trunk lie in a column in the middle, the arms in a strip on each side of it. */
const COLUMN_LEFT = 30.8;
const COLUMN_RIGHT = width - COLUMN_LEFT;

const inColumn = (top: number, height: number): FigureBox => ({
  left: COLUMN_LEFT,
  top,
  width: COLUMN_RIGHT - COLUMN_LEFT,
  height,
});
const atSides = (top: number, height: number): FigureBox[] =>
  [0, COLUMN_RIGHT].map((left) => ({ left, top, width: COLUMN_LEFT, height }));
const atLegs = (top: number, height: number): FigureBox[] =>
  [COLUMN_LEFT, FIGURE_MID_X].map((left) => ({
    left,
    top,
    width: FIGURE_MID_X - COLUMN_LEFT,
    height,
  }));

const panel = (region: string, bands: FigureBox[], boxes = bands): RegionPanel => ({
  region,
  bands,
  boxes,
});

/** In the order in which they are drawn. */
export const REGION_PANELS: readonly RegionPanel[] = [
  panel('hairline', [inColumn(crown, 8)], [inColumn(0, 16)]),
  panel('face_jaw', [inColumn(16, 16)]),
  panel('voice_throat', [inColumn(chin, 16)]),
  panel('shoulders', atSides(collar, 24)),
  panel('chest', [inColumn(48, 16)]),
  panel('hips_waist', [inColumn(64, 16)]),
  panel('genitals', [inColumn(80, 16)]),
  panel(
    'hands_feet',
    [...atSides(100, 16), ...atLegs(158, 18)],
    [...atSides(96, 22), ...atLegs(156, 20)],
  ),
];

/** It lies behind all others. */
const GROUND_REGION = 'whole_body';

/** Own regions have no place on the figure: they are listed elsewhere. */
export const layoutRegions = <Shown extends Region>(regions: readonly Shown[]) => {
  const find = (id: string) => regions.find((region) => region.id === id);
  const drawn = REGION_PANELS.flatMap((panel) => {
    const region = find(panel.region);
    return region ? [{ panel, region }] : [];
  });
  const ground = find(GROUND_REGION) ?? null;
  const placed = new Set([GROUND_REGION, ...drawn.map(({ region }) => region.id)]);
  return { drawn, ground, elsewhere: regions.filter(({ id }) => !placed.has(id)) };
};

// On the screen

const percent = (part: number, whole: number) => `${((part / whole) * 100).toFixed(3)}%`;

export const boxStyle = (box: FigureBox): string =>
  [
    `left:${percent(box.left, width)}`,
    `top:${percent(box.top, height)}`,
    `width:${percent(box.width, width)}`,
    `height:${percent(box.height, height)}`,
  ].join(';');

/** In px; a thumb has to hit one region and not its neighbour. */
const MIN_HIT = 48;

const smallest = (side: 'width' | 'height') =>
  Math.min(...REGION_PANELS.flatMap(({ boxes }) => boxes.map((box) => box[side])));

const minHeight = Math.ceil((MIN_HIT * height) / smallest('height'));

/** In px: drawn smaller, some region would be too small to hit. */
export const MIN_FIGURE_SIZE = {
  width: Math.max(
    Math.ceil((MIN_HIT * width) / smallest('width')),
    Math.ceil((minHeight * width) / height),
  ),
  height: minHeight,
};
