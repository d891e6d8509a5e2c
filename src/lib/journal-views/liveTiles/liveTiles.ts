/** The small cards on Today about what is going on or due right now: which there are, in what order. */
import type { AreaKey } from '#lib/areas/areaCatalogue.ts';
import type { ComponentProps } from 'svelte';
import type { SurfaceKey } from '../notices/noticeKinds.ts';
import type Tile from '../tiles/Tile.svelte';

/** `today` stands above the question for the mood, the others below it; a `notice` never folds. */
const TIERS = ['today', 'notice', 'moment'] as const;
export type LiveTileTier = (typeof TIERS)[number];

/** In the order in which they are shown and can be switched off, each with the area it tells of. */
export const LIVE_TILES = [
  { key: 'wear-timer', area: 'wear' },
  { key: 'safe-space-nudge', area: 'doubt' },
  { key: 'dose-panel', area: 'care' },
  { key: 'surgery-countdown', area: 'surgery' },
  { key: 'ready-letter', area: 'letters' },
] as const satisfies readonly { readonly key: SurfaceKey; readonly area: AreaKey }[];

export type LiveTileKey = (typeof LIVE_TILES)[number]['key'];

/** Of the notices, these are switched on and off where Today is arranged. */
export const isLiveTileKey = (notice: string): boolean =>
  LIVE_TILES.some(({ key }) => key === notice);

type TileProps = ComponentProps<typeof Tile>;

export interface LiveTile extends Pick<
  TileProps,
  'title' | 'value' | 'note' | 'href' | 'action' | 'dismiss'
> {
  readonly key: LiveTileKey;
  readonly tier: LiveTileTier;
  readonly attrs: Readonly<Record<`data-${string}`, unknown>>;
}

const SHOWN_BESIDE_NOTICES = 3;

const place = ({ key }: LiveTile) => LIVE_TILES.findIndex((tile) => tile.key === key);

export const sortLiveTiles = (tiles: readonly LiveTile[]): LiveTile[] =>
  tiles.toSorted((a, b) => TIERS.indexOf(a.tier) - TIERS.indexOf(b.tier) || place(a) - place(b));

/** Takes them sorted. */
export const foldLiveTiles = (tiles: readonly LiveTile[]) => {
  const others = tiles.filter(({ tier }) => tier !== 'notice');
  const folded = others.slice(SHOWN_BESIDE_NOTICES);
  return { shown: tiles.filter((tile) => !folded.includes(tile)), folded };
};
