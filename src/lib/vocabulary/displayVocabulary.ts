/**
 * The journal's vocabulary as screens show it: built-in items are named in the app's language, the
 * person's own ones, and built-in tags with a new name, as the person named them. Every member is
 * worked out when it is read, so that a screen follows the journal and the preferences.
 */
import {
  regimenTemplateDrug,
  regimenTemplateEster,
  regimenTemplateName,
  regimenTemplateRoute,
} from '#lib/vocabulary/regimenTemplates.ts';
import type { BodyRegion } from '#lib/data/body/bodyRegions.ts';
import type { Dimension } from '#lib/data/entries/dimensions.ts';
import type { Tag, TagGroup } from '#lib/data/entries/tags.ts';
import type { EffectCategory } from '#lib/data/health/effectCategories.ts';
import type { PersonalEffectType } from '#lib/data/health/personalEffects.ts';
import { referenceData } from '#lib/data/referenceData.svelte.ts';
import { MOOD_RANGE, type ValueRange } from '#lib/data/rules/scaleLevels.ts';
import {
  GUIDED_PROMPT_KEYS,
  MILESTONE_TEMPLATE_KEYS,
  REGIMEN_TEMPLATES,
  type Lean,
} from '#lib/data/schema/builtIns/templates.ts';
import {
  bodyRegionName,
  builtInDimensionNote,
  builtInTagDescription,
  builtInTagLabel,
  checkInPromptLabel,
  dimensionHighLabel,
  dimensionLowLabel,
  dimensionName,
  effectCategoryName,
  milestoneTemplateName,
  moodLabel,
  noteOfOwnScale,
  personalEffectTypeLabel,
  tagGroupName,
} from '#lib/messages/vocabularyNames.ts';

/** The name of the mood, where it stands beside the scales. */
export const msgMood = LOCALE === 'pl' ? 'Nastrój' : 'Mood';

/**
 * The description is there for built-in tags that have one; a person's own tag passes through
 * without it.
 */
export interface DisplayTag extends Tag {
  readonly description?: string;
}

/**
 * Narrows the tags of a group, so that whoever reads a group gets tags that are already named.
 */
export interface DisplayTagGroup extends TagGroup {
  readonly tags: readonly DisplayTag[];
}

// Naming

const nameScale = (scale: Dimension): Dimension =>
  scale.builtIn
    ? {
        ...scale,
        name: dimensionName(scale.key),
        low: dimensionLowLabel(scale.key),
        high: dimensionHighLabel(scale.key),
      }
    : scale;

/**
 * A person's own tag is returned as the same object. A built-in one keeps its stored label only if
 * that holds more than spaces: 'At rest' stays, while a blank label gives way to the name in the
 * app's language.
 */
const nameTag = (tag: Tag): DisplayTag => {
  if (!tag.builtIn) return tag;
  const label = tag.label.trim() ? tag.label : builtInTagLabel(tag.id);
  const description = builtInTagDescription(tag.id);
  // Spreading an empty object leaves the key out, so a check for the property tells whether there
  // is a description.
  return { ...tag, label, ...(description ? { description } : {}) };
};

/**
 * The group and its tags are named apart, because a built-in group can hold tags that the person
 * added.
 */
const nameTagGroup = (group: TagGroup): DisplayTagGroup => ({
  ...group,
  name: group.builtIn ? tagGroupName(group.key) : group.name,
  tags: group.tags.map(nameTag),
});

/**
 * There is no builtIn check here, unlike for the other kinds: each category takes its name from
 * its key, whatever name is stored.
 */
const nameCategory = (category: EffectCategory): EffectCategory => ({
  ...category,
  name: effectCategoryName(category.key),
});

const nameEffectType = (type: PersonalEffectType): PersonalEffectType =>
  type.builtIn ? { ...type, name: personalEffectTypeLabel(type.key) } : type;

/**
 * Regions are looked up by id, where scales, groups and effect types go by key.
 */
const nameRegion = (region: BodyRegion): BodyRegion =>
  region.builtIn ? { ...region, name: bodyRegionName(region.id) } : region;

// What the person's scales tell

export const leanOfScales = (keys: readonly string[]): Lean | null => {
  const femme = keys.includes('femininity');
  // Equal answers mean that both scales are followed or neither is, and then there is no lean.
  // Past this line exactly one is followed, so femme alone tells which.
  if (femme === keys.includes('masculinity')) return null;
  return femme ? 'femme' : 'masc';
};

/**
 * Two filters instead of a sort, so that each half keeps the order of the catalogue. For 'masc',
 * neutral, masc, femme becomes masc, neutral, femme. A null lean matches no template, and the
 * result is a copy in the old order.
 */
export const orderByLean = <Template extends { readonly lean: string }>(
  templates: readonly Template[],
  lean: Lean | null,
): Template[] => [
  ...templates.filter((template) => template.lean === lean),
  ...templates.filter((template) => template.lean !== lean),
];

// A metric is the mood or the key of a scale

const metricDimension = (key: string): Dimension | undefined => {
  // Searches all scales, not just the followed ones, so a scale that is no longer followed still
  // has its name and range.
  const scale = referenceData.dimensions.find((candidate) => candidate.key === key);
  return scale && nameScale(scale);
};

/**
 * Any key that is not a scale ends up as the mood, including that of a scale that is gone.
 */
const metricNameOf = (key: string): string => metricDimension(key)?.name ?? msgMood;

/**
 * Destructuring a getter takes its value at that moment, and it won't follow later changes.
 * visibleDimensions and regimenTemplates read other members through this, so they have to be read
 * from the object itself.
 */
export const displayVocabulary = {
  get ready() {
    return referenceData.ready;
  },

  get dimensions() {
    return referenceData.dimensions.map(nameScale);
  },
  /** The scales that the person follows, hidden ones too. */
  get activeDimensions() {
    return referenceData.activeDimensions.map(nameScale);
  },
  get visibleDimensions() {
    return this.dimensions.filter(({ hidden }) => !hidden);
  },
  // Uses no this, so it can be handed to map as it is. The note of a built-in scale can be null;
  // one of the person's own is put together from its two end labels.
  dimensionNote: ({ builtIn, key, low, high }: Dimension): string | null =>
    builtIn ? builtInDimensionNote(key) : noteOfOwnScale(low, high),
  // Hidden scales count too, as long as the person follows them.
  get activeLean() {
    return leanOfScales(referenceData.activeDimensions.map(({ key }) => key));
  },

  get tagGroups() {
    return referenceData.tagGroups.map(nameTagGroup);
  },
  get visibleTagGroups() {
    return referenceData.visibleTagGroups.map(nameTagGroup);
  },
  get tags() {
    return referenceData.tags.map(nameTag);
  },
  // Finds hidden tags as well, and gives undefined for an id that isn't there.
  tag(id: string): DisplayTag | undefined {
    const tag = referenceData.tag(id);
    return tag && nameTag(tag);
  },

  get effectCategories() {
    return referenceData.effectCategories.map(nameCategory);
  },
  get personalEffectTypes() {
    return referenceData.personalEffectTypes.map(nameEffectType);
  },
  get visiblePersonalEffectTypes() {
    return referenceData.visiblePersonalEffectTypes.map(nameEffectType);
  },
  // Looks through all types, hidden ones included, and falls back to the key so that there is
  // still something to show.
  personalEffectTypeName(key: string): string {
    const type = referenceData.personalEffectTypes.find((candidate) => candidate.key === key);
    return type ? nameEffectType(type).name : key;
  },

  get bodyRegions() {
    return referenceData.bodyRegions.map(nameRegion);
  },
  get visibleBodyRegions() {
    return referenceData.visibleBodyRegions.map(nameRegion);
  },

  // Milestones are passed on as they are stored, with no naming step; only their templates below
  // are named here.
  get milestones() {
    return referenceData.milestones;
  },
  get visibleMilestones() {
    return referenceData.visibleMilestones;
  },
  get journeyAnchor() {
    return referenceData.journeyAnchor;
  },
  get milestoneTemplates() {
    return MILESTONE_TEMPLATE_KEYS.map((key) => ({ key, name: milestoneTemplateName(key) }));
  },
  /** Those that fit the person's scales come first. */
  get regimenTemplates() {
    const templates = REGIMEN_TEMPLATES.map(({ key, lean }) => ({
      key,
      lean,
      name: regimenTemplateName(key),
      drug: regimenTemplateDrug(key),
      ester: regimenTemplateEster(key),
      route: regimenTemplateRoute(key),
    }));
    // The lean is worked out anew at each read, so the order changes as soon as the person follows
    // other scales.
    return orderByLean(templates, this.activeLean);
  },

  get presentations() {
    return referenceData.presentations;
  },
  get visiblePresentations() {
    return referenceData.visiblePresentations;
  },
  // Searches all presentations, so one that is hidden is still found by its id.
  presentation: (id: string) => referenceData.presentations.find((one) => one.id === id),

  get activeMetric() {
    return referenceData.activeMetric;
  },
  metricDimension,
  metricNameOf,
  get metricName() {
    return metricNameOf(referenceData.activeMetric);
  },
  // Falls back to the range of the mood, 1 to 5, for 'mood' itself and for any key without a
  // scale.
  rangeOf(key: string): ValueRange {
    const scale = metricDimension(key);
    return scale ? { min: scale.min, max: scale.max } : MOOD_RANGE;
  },
  // The mood has no end labels of its own, so the words for its lowest and highest level serve:
  // 'awful' and 'great' in English.
  get metricLegend() {
    const scale = metricDimension(referenceData.activeMetric);
    return scale
      ? { low: scale.low, high: scale.high }
      : { low: moodLabel(MOOD_RANGE.min), high: moodLabel(MOOD_RANGE.max) };
  },

  /** A question to write about. */
  randomPrompt: (random: () => number = Math.random): string =>
    checkInPromptLabel(GUIDED_PROMPT_KEYS[Math.floor(random() * GUIDED_PROMPT_KEYS.length)]),
};
