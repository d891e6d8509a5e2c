/** Which screens can be opened. Once an area's screen is there, the compiler asks for its line here. */
import type { PageRouteId } from '$app/types';
import type { AreaKey, AreaKeyAt } from './areaCatalogue.ts';

type OpenArea = AreaKeyAt<PageRouteId>;
type ClosedArea = Exclude<AreaKey, OpenArea>;

const openAreas: Readonly<Record<OpenArea, true> & Partial<Record<ClosedArea, never>>> = {
  appointments: true,
  care: true,
  'cycle-events': true,
  dilation: true,
  documents: true,
  photos: true,
  recordings: true,
  videos: true,
  doubt: true,
  effects: true,
  roadmap: true,
  letters: true,
  milestones: true,
  'progress-photos': true,
  resources: true,
  surgery: true,
  wear: true,
  'hair-removal': true,
  tryouts: true,
  'voice-benchmark': true,
};

export const hasAreaScreen = (key: AreaKey): boolean => Object.hasOwn(openAreas, key);

/** Screens beside the areas to which others lead as soon as they are there. */
type LinkedScreen = '/settings/eras' | '/settings/export' | '/compare' | '/media/photos/export';
type OpenScreen = Extract<LinkedScreen, PageRouteId>;

const openScreens: Readonly<
  Record<OpenScreen, true> & Partial<Record<Exclude<LinkedScreen, OpenScreen>, never>>
> = {
  '/settings/eras': true,
  '/settings/export': true,
  '/compare': true,
  '/media/photos/export': true,
};

export const hasLinkedScreen = (path: LinkedScreen): boolean => Object.hasOwn(openScreens, path);
