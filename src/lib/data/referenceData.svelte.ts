/** The journal's small vocabulary lists, in memory: screens read them without waiting. */
import { onTablesWritten } from './live/announcements.svelte.ts';
import { journal } from './journal.ts';
import { prefs, activeMetricKey } from './prefs/prefs.svelte.ts';
import { classifiedReadGroups } from './journal/repositoryContract.ts';
import { isKindHidden, NO_AREA_STATES, type AreaStates } from './rules/areaVisibility.ts';
import type { JournalAreas } from './journal/journalRegistry.ts';
import type { RecordKind } from './rules/recordKinds.ts';
import type { BodyRegion } from './body/bodyRegions.ts';
import type { Dimension } from './entries/dimensions.ts';
import type { Presentation } from './entries/presentations.ts';
import type { TagGroup } from './entries/tags.ts';
import type { EffectCategory } from './health/effectCategories.ts';
import type { PersonalEffectType } from './health/personalEffects.ts';
import type { Milestone } from './transition/milestones.ts';

interface ReferenceLists {
  readonly dimensions: readonly Dimension[];
  readonly tagGroups: readonly TagGroup[];
  readonly milestones: readonly Milestone[];
  readonly bodyRegions: readonly BodyRegion[];
  readonly effectCategories: readonly EffectCategory[];
  readonly personalEffectTypes: readonly PersonalEffectType[];
  readonly presentations: readonly Presentation[];
  readonly areaStates: AreaStates;
}

type ListKey = keyof ReferenceLists;

/**
 * Each pair names an area and the method on it that reads the list. The same pair also finds the
 * groups of tables whose writes make the list stale, so a new list needs only its entry here and
 * an empty value below.
 */
const REFERENCE_SOURCES = {
  dimensions: ['dimensions', 'getDimensions'],
  tagGroups: ['tags', 'getTagGroups'],
  milestones: ['milestones', 'getMilestones'],
  bodyRegions: ['bodyRegions', 'getBodyRegions'],
  effectCategories: ['effectCategories', 'getEffectCategories'],
  personalEffectTypes: ['personalEffects', 'getEffectTypes'],
  presentations: ['presentations', 'getPresentations'],
  areaStates: ['areaStates', 'getAreaStates'],
} as const satisfies Record<ListKey, readonly [keyof JournalAreas, string]>;

const listKeys = Object.keys(REFERENCE_SOURCES) as ListKey[];

const emptyLists: ReferenceLists = {
  dimensions: [],
  tagGroups: [],
  milestones: [],
  bodyRegions: [],
  effectCategories: [],
  personalEffectTypes: [],
  presentations: [],
  areaStates: NO_AREA_STATES,
};

/**
 * Raw state notices only replacement, so a changed list always comes in a new object.
 */
let lists = $state.raw(emptyLists);
let ready = $state(false);
/** Raised whenever the lists are filled anew or emptied: a slower refresh then comes too late. */
let fillings = 0;
/**
 * Stays true when the lists are cleared: one subscription serves each later journal, and a second
 * would refresh everything twice.
 */
let subscribed = false;

const visible = <Item extends { readonly hidden: boolean }>(items: readonly Item[]) =>
  items.filter(({ hidden }) => !hidden);

/**
 * Several members reach others through `this`, so call `tag` on the object itself rather than
 * taking it out.
 */
export const referenceData = {
  get ready() {
    return ready;
  },
  get dimensions() {
    return lists.dimensions;
  },
  get tagGroups() {
    return lists.tagGroups;
  },
  get milestones() {
    return lists.milestones;
  },
  get bodyRegions() {
    return lists.bodyRegions;
  },
  get effectCategories() {
    return lists.effectCategories;
  },
  get personalEffectTypes() {
    return lists.personalEffectTypes;
  },
  get presentations() {
    return lists.presentations;
  },

  /** Whether the screens of other areas may name records of this kind. */
  shows: (kind: RecordKind) => !isKindHidden(kind, lists.areaStates),

  get visibleBodyRegions() {
    return visible(lists.bodyRegions);
  },
  get visiblePersonalEffectTypes() {
    // Collects the categories that are off, not those that are on: a type without a category, or
    // with one that isn't in the list, stays visible.
    const off = lists.effectCategories.filter(({ enabled }) => !enabled).map(({ key }) => key);
    return visible(lists.personalEffectTypes).filter(
      ({ categoryKey }) => categoryKey === null || !off.includes(categoryKey),
    );
  },
  get visiblePresentations() {
    return visible(lists.presentations);
  },
  get visibleTagGroups(): TagGroup[] {
    // Tags are filtered in a copy of the group, which leaves the full list intact. An enabled
    // group whose tags are all hidden drops out in the last step.
    return lists.tagGroups
      .filter(({ enabled }) => enabled)
      .map((group) => ({ ...group, tags: visible(group.tags) }))
      .filter(({ tags }) => tags.length > 0);
  },

  /** Empty for a person who hides milestones. */
  get visibleMilestones() {
    return this.shows('milestones') ? lists.milestones : [];
  },
  get journeyAnchor() {
    return this.visibleMilestones.find(({ id }) => id === prefs.journeyAnchorMilestoneId);
  },
  get activeDimensions() {
    // Follows the order of the journal's list, not that of `activeScales`; a key there without a
    // dimension is passed over.
    return lists.dimensions.filter(({ key }) => prefs.activeScales.includes(key));
  },
  get activeMetric(): string {
    // The preference may still name a scale that has been switched off or is gone. The mood then
    // stands in, and the preference itself stays as it was.
    const metric = activeMetricKey(prefs);
    return this.activeDimensions.some(({ key }) => key === metric) ? metric : 'mood';
  },
  get tags() {
    // Takes in hidden tags and those of disabled groups, so `tag` finds them too.
    return lists.tagGroups.flatMap(({ tags }) => tags);
  },
  tag(id: string) {
    return this.tags.find((tag) => tag.id === id);
  },
};

type Reads = Record<string, Record<string, () => Promise<never>>>;

const readList = (areas: object, key: ListKey) => {
  const [area, method] = REFERENCE_SOURCES[key];
  return (areas as Reads)[area][method]();
};

/** `checkpoint` throws when the open was cancelled in the meantime. */
export const loadReferenceData = async (
  areas: Pick<JournalAreas, (typeof REFERENCE_SOURCES)[ListKey][0]>,
  checkpoint: () => void = () => {},
) => {
  // Both lines come before the first read, so a refresh already under way gives up at its next
  // answer. If a read fails or `checkpoint` throws, `ready` stays false and the lists aren't
  // replaced.
  ready = false;
  fillings += 1;
  const read = await Promise.all(
    listKeys.map(async (key) => [key, await readList(areas, key)] as const),
  );
  // Has to stand after the last wait: from here to `ready` nothing else can run, so a cancelled
  // open never fills the lists.
  checkpoint();
  lists = Object.fromEntries(read) as unknown as ReferenceLists;
  ready = true;
  if (!subscribed) followWrites();
};

const followWrites = () => {
  subscribed = true;
  onTablesWritten((groups) => {
    // One write may touch several lists; a list counts as touched when any group that its method
    // reads was written.
    const touched = listKeys.filter((key) => {
      const [area, method] = REFERENCE_SOURCES[key];
      return classifiedReadGroups(area, method).some((group) => groups.includes(group));
    });
    if (touched.length > 0) void refreshReferenceData(journal, touched);
  });
};

export const refreshReferenceData = async (areas: object, keys: readonly ListKey[]) => {
  // Noted before the first wait and compared after each read. If it was 3 and a lock has raised it
  // to 4, the answer is dropped and the remaining lists aren't read.
  const filling = fillings;
  try {
    // Going through `listKeys` reads each list once, even if `keys` repeats it.
    for (const key of listKeys.filter((listKey) => keys.includes(listKey))) {
      const list = await readList(areas, key);
      if (filling !== fillings) return;
      // Spreads the lists as they are after the wait, so what another refresh has brought in
      // meanwhile is kept.
      lists = { ...lists, [key]: list };
    }
  } catch (error) {
    // Lists read before the failure stay new; the failed one and those after it keep their old
    // values.
    console.error('could not refresh mirrored reference data', error);
  }
};

export const clearReferenceData = () => {
  // Without this, a read still under way would put the old journal's list back after the lock.
  fillings += 1;
  ready = false;
  lists = emptyLists;
};
