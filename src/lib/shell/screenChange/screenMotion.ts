/** How two screens follow each other, and which way fits the two addresses. */
import { isChromelessTransition } from '../navigation/screenPaths.ts';
import { tabOfPath, type TabKey } from '../navigation/tabs.svelte.ts';

export type ScreenMotion = 'fade-through' | 'container' | 'shared-axis' | 'shared-axis-back';

export interface Step {
  readonly from: string | undefined;
  readonly to: string;
  /** As the router tells them. */
  readonly type: string;
  readonly delta?: number;
  /** The tab from which screens without one of their own were opened. */
  readonly origin: TabKey;
}

interface Surroundings {
  /** A start or lock screen stands before the journal. */
  readonly gateActive?: boolean;
  readonly sheetOpen?: boolean;
}

const TAB_ROOTS = ['/', '/calendar', '/stats', '/more'];
const ENTRY = /^\/entry\/\d+$/;

export const isTabRoot = (path: string | undefined) =>
  path !== undefined && TAB_ROOTS.includes(path);

const isBackward = ({ from = '', to, type, delta = 0, origin }: Step) => {
  if (type === 'popstate') return delta < 0;
  if (to === '/') return false;
  const isAbove = from.startsWith(to.endsWith('/') ? to : `${to}/`);
  return isAbove || (to === '/more' && tabOfPath(from, origin) === 'settings');
};

/** Undefined when the next screen is just there. */
export const chooseScreenMotion = (
  step: Step,
  { gateActive = false, sheetOpen = false }: Surroundings = {},
): ScreenMotion | undefined => {
  const { from, to, origin } = step;
  if (from === undefined || from === to || gateActive) return undefined;
  if (isChromelessTransition(from, to)) return undefined;
  if (isBackward(step)) {
    if (!ENTRY.test(from) || to === '/doubt') return 'shared-axis-back';
    return to === '/' ? 'fade-through' : 'container';
  }
  if (ENTRY.test(to)) {
    if (sheetOpen || from === '/') return 'fade-through';
    return from === '/doubt' ? 'shared-axis' : 'container';
  }
  if (from.startsWith('/wrapped/') && to.startsWith('/wrapped/')) return undefined;
  return tabOfPath(from, origin) === tabOfPath(to, origin) ? 'shared-axis' : 'fade-through';
};
