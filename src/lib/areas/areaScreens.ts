/** Which areas can be opened. Once an area's screen is there, the compiler asks for its line here. */
import type { PageRouteId } from '$app/types';
import type { AreaKey, AreaKeyAt } from './areaCatalogue.ts';

type OpenArea = AreaKeyAt<PageRouteId>;
type ClosedArea = Exclude<AreaKey, OpenArea>;

const openAreas: Readonly<Record<OpenArea, true> & Partial<Record<ClosedArea, never>>> = {
  care: true,
};

export const hasAreaScreen = (key: AreaKey): boolean => Object.hasOwn(openAreas, key);
