/** Where the injection sites lie on the body's figure, of which their map shows the upper part. */
import { FIGURE_MID_X, FIGURE_SIZE } from '#lib/body/bodyFigure.ts';
import type { INJECTION_SITES } from '#lib/data/care/doses/injectionSites.ts';

type InjectionSite = (typeof INJECTION_SITES)[number];

/** In the figure's units, like the places below. */
export const SITE_MAP_HEIGHT = 135;

/** Those on the right; the left ones mirror them. */
const RIGHT_DOTS: Readonly<Record<InjectionSite['region'], readonly [x: number, y: number]>> = {
  deltoid: [74, 49],
  abdomen: [57, 70.5],
  loveHandle: [65, 77.5],
  ventrogluteal: [66.5, 88],
  dorsogluteal: [57.5, 93.5],
  thigh: [60, 111],
};

/** In percent of the map. */
export const siteDotPosition = ({ region, side }: Pick<InjectionSite, 'region' | 'side'>) => {
  const [x, y] = RIGHT_DOTS[region];
  return {
    left: ((side === 'right' ? x : 2 * FIGURE_MID_X - x) / FIGURE_SIZE.width) * 100,
    top: (y / SITE_MAP_HEIGHT) * 100,
  };
};
