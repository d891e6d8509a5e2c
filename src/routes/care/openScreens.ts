/** Which of the screens behind this one can be opened. Once one is there, the compiler asks for its line here. */
import type { PageRouteId } from '$app/types';

type ScreenBehind = '/care/labs' | '/health/clinician-summary';
type OpenScreen = Extract<ScreenBehind, PageRouteId>;
type ClosedScreen = Exclude<ScreenBehind, OpenScreen>;

const openScreens: Readonly<Record<OpenScreen, true> & Partial<Record<ClosedScreen, never>>> = {
  '/care/labs': true,
  '/health/clinician-summary': true,
};

export const hasScreen = (path: ScreenBehind): boolean => Object.hasOwn(openScreens, path);
