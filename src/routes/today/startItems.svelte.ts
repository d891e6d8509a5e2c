/** First things worth doing besides writing, and which of them the person has seen ticked off. */
import { getAreaEntry, isCatalogueAreaHidden, type AreaKey } from '#lib/areas/areaCatalogue.ts';
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';
import type { AreaStates } from '#lib/data/rules/areaVisibility.ts';
import type { IconName } from '#lib/shell/icons/iconPaths.ts';
import { texts } from './texts.ts';

export type StartKey = 'milestones' | 'regimen' | 'letters' | 'photos' | 'more';

interface StartItem {
  readonly key: StartKey;
  /** Pinned, it is at hand already. */
  readonly area?: AreaKey;
  readonly icon: IconName;
  readonly href: string;
  readonly title: string;
  readonly subtitle?: string;
}

const ALL_ITEMS: readonly StartItem[] = [
  {
    key: 'milestones',
    area: 'milestones',
    icon: 'summit',
    href: '/transition/milestones',
    title: texts.markADate,
  },
  {
    key: 'regimen',
    area: 'care',
    icon: 'pill',
    href: '/care/regimen',
    title: texts.addRegimen,
    subtitle: texts.addRegimenHint,
  },
  {
    key: 'letters',
    area: 'letters',
    icon: 'envelope',
    href: '/transition/letters',
    title: texts.writeLetter,
    subtitle: texts.writeLetterHint,
  },
  {
    key: 'photos',
    area: 'progress-photos',
    icon: 'camera',
    href: '/transition/progress-photos',
    title: texts.startPhotos,
  },
  { key: 'more', icon: 'grid', href: '/more', title: texts.everythingElse },
];

/** A new journal hides these areas while they are empty. Other hidden areas were hidden by the person. */
const HIDDEN_AT_FIRST: readonly AreaKey[] = ['letters', 'progress-photos'];

const isUnwanted = (area: AreaKey, states: AreaStates) =>
  !HIDDEN_AT_FIRST.includes(area) && isCatalogueAreaHidden(getAreaEntry(area), states);

export const listStartItems = (pinned: readonly AreaKey[], states: AreaStates): StartItem[] =>
  ALL_ITEMS.filter(({ area }) => !area || !(pinned.includes(area) || isUnwanted(area, states)));

interface Ticks {
  readonly drawn: readonly StartKey[];
  /** Seen long enough for the list to go. */
  readonly settled: readonly StartKey[];
}

/** Outlives the screen: what was done elsewhere is ticked off when the person comes back. */
let seen = $state.raw<Ticks>();

export const seenTicks = {
  get current() {
    return seen;
  },
  set current(ticks: Ticks | undefined) {
    seen = ticks;
  },
};

onSessionReset(() => (seen = undefined));
