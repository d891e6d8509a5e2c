/** The feature areas beside the daily entry, in the order in which the hubs list them. */
import {
  areAllAreasHidden,
  isAreaHidden,
  type AreaStates,
} from '#lib/data/rules/areaVisibility.ts';
import { RULED_ELSEWHERE, type RecordArea } from '#lib/data/rules/recordKinds.ts';
import type { IconName } from '#lib/shell/icons/iconPaths.ts';
import { LAST_WRITE_SOURCES } from '#lib/data/insight/lastWrite.ts';
import type { FinishableArea } from '#lib/data/rules/finishableAreas.ts';

export const HUB_GROUPS = ['health', 'body', 'transition', 'support', 'media'] as const;

export type HomeGroup = (typeof HUB_GROUPS)[number];
export type HubGroup = HomeGroup | 'finished';

interface CatalogueRow {
  readonly key: string;
  readonly icon: IconName;
  readonly href: string;
  readonly home: HomeGroup;
  /** The data areas it writes. */
  readonly areas: readonly RecordArea[];
  /** The data areas that decide whether it shows, where these are others. */
  readonly visibilityAreas?: readonly RecordArea[];
  readonly finishes: FinishableArea | null;
  /** `read`: the status tells when it was last written. `written`: it shows its description. */
  readonly line: 'read' | 'written';
}

const catalogue = [
  {
    key: 'care',
    icon: 'pill',
    href: '/care',
    home: 'health',
    areas: [],
    visibilityAreas: [
      'regimenEpisodes',
      'doseEvents',
      'doseSchedules',
      'dosePauses',
      'medicationStock',
      'labResults',
    ],
    finishes: null,
    line: 'written',
  },
  {
    key: 'cycle-events',
    icon: 'calendar',
    href: '/health/cycle-events',
    home: 'health',
    areas: ['cycleEvents'],
    finishes: null,
    line: 'read',
  },
  {
    key: 'appointments',
    icon: 'appointment',
    href: '/health/appointments',
    home: 'health',
    areas: ['appointments'],
    finishes: null,
    line: 'read',
  },
  {
    key: 'surgery',
    icon: 'clipboard',
    href: '/health/surgery',
    home: 'health',
    areas: ['procedures'],
    finishes: null,
    line: 'read',
  },
  {
    key: 'dilation',
    icon: 'repeat',
    href: '/health/dilation',
    home: 'health',
    areas: ['taperSessions'],
    visibilityAreas: ['procedures'],
    finishes: 'dilation',
    line: 'read',
  },
  {
    key: 'progress-photos',
    icon: 'progressShot',
    href: '/transition/progress-photos',
    home: 'body',
    areas: ['progressPhotos'],
    finishes: null,
    line: 'read',
  },
  {
    key: 'effects',
    icon: 'sprout',
    href: '/care/changes',
    home: 'body',
    areas: ['personalEffects', 'sideEffects'],
    finishes: 'effects',
    line: 'read',
  },
  {
    key: 'hair-removal',
    icon: 'razor',
    href: '/body/hair-removal',
    home: 'body',
    areas: ['hairRemovalSessions'],
    finishes: 'hair-removal',
    line: 'read',
  },
  {
    key: 'wear',
    icon: 'watch',
    href: '/body/wear',
    home: 'body',
    areas: ['wearSessions'],
    finishes: 'wear',
    line: 'read',
  },
  {
    key: 'voice-benchmark',
    icon: 'waveform',
    href: '/voice',
    home: 'body',
    areas: ['voiceBenchmarks', 'voicePracticeTakes'],
    finishes: 'voice',
    line: 'read',
  },
  {
    key: 'roadmap',
    icon: 'route',
    href: '/transition/roadmap',
    home: 'transition',
    areas: ['roadmapGoals', 'roadmapCategories', 'roadmapChecks'],
    finishes: null,
    line: 'written',
  },
  {
    key: 'milestones',
    icon: 'summit',
    href: '/transition/milestones',
    home: 'transition',
    areas: ['milestones'],
    finishes: null,
    line: 'read',
  },
  {
    key: 'tryouts',
    icon: 'hanger',
    href: '/transition/tryouts',
    home: 'transition',
    areas: ['tryouts'],
    finishes: null,
    line: 'read',
  },
  {
    key: 'letters',
    icon: 'envelope',
    href: '/transition/letters',
    home: 'support',
    areas: ['letters'],
    finishes: null,
    line: 'written',
  },
  {
    key: 'doubt',
    icon: 'shelter',
    href: '/doubt',
    home: 'support',
    areas: ['comfortItems'],
    finishes: null,
    line: 'written',
  },
  {
    key: 'resources',
    icon: 'lifebuoy',
    href: '/support/resources',
    home: 'support',
    areas: [],
    finishes: null,
    line: 'written',
  },
  {
    key: 'photos',
    icon: 'image',
    href: '/media/photos',
    home: 'media',
    areas: [],
    finishes: null,
    line: 'written',
  },
  {
    key: 'recordings',
    icon: 'mic',
    href: '/media/recordings',
    home: 'media',
    areas: [],
    finishes: null,
    line: 'written',
  },
  {
    key: 'videos',
    icon: 'video',
    href: '/media/videos',
    home: 'media',
    areas: [],
    finishes: null,
    line: 'written',
  },
  {
    key: 'documents',
    icon: 'documents',
    href: '/media/documents',
    home: 'media',
    areas: ['documents'],
    finishes: null,
    line: 'read',
  },
] as const satisfies readonly CatalogueRow[];

export type AreaKey = (typeof catalogue)[number]['key'];

export interface AreaCatalogueEntry extends CatalogueRow {
  readonly key: AreaKey;
}

export const AREA_CATALOGUE: readonly AreaCatalogueEntry[] = catalogue;

const byKey = new Map(AREA_CATALOGUE.map((entry) => [entry.key, entry]));

export const getAreaEntry = (key: AreaKey): AreaCatalogueEntry => byKey.get(key)!;

export const areaIcon = (key: AreaKey) => ({ icon: getAreaEntry(key).icon });

// Data areas

export const areaVisibilityKeys = ({ areas, visibilityAreas }: AreaCatalogueEntry) =>
  visibilityAreas ?? areas.filter((area) => area !== RULED_ELSEWHERE);

/** The data areas whose last write the journal can tell. */
export const areaDataKeys = ({ areas }: AreaCatalogueEntry) =>
  areas.filter((area) => Object.hasOwn(LAST_WRITE_SOURCES, area));

/** What the person may show or hide. Dilation follows the surgeries. */
export const TOGGLEABLE_AREAS = AREA_CATALOGUE.filter(
  (entry) => entry.key !== 'dilation' && areaVisibilityKeys(entry).length > 0,
);

export const isCatalogueAreaHidden = (entry: AreaCatalogueEntry, states: AreaStates): boolean =>
  (entry.key === 'dilation' && isAreaHidden('taperSessions', states)) ||
  areAllAreasHidden(entry.visibilityAreas ?? entry.areas, states);
