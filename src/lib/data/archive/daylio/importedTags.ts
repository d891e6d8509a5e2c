/** Finds the journal's own tags for what another diary calls activities, and makes those it lacks. */
import { tagNames } from '#lib/messages/vocabulary/tags.ts';
import { foldText } from '../../rules/foldText.ts';
import { nameBasedUuid } from '../../tables/recordIdentity.ts';
import type { BuiltInTagKey } from '../../schema/builtIns/tags.ts';
import type { ArchiveJournal } from '../archiveSections.ts';
import type { JournalHere } from './journalHere.ts';

type TagGroup = ArchiveJournal['tagGroups'][number];
type Tag = NonNullable<TagGroup['tags']>[number];

/** What built-in tags are called in both languages: the diary needn't speak that of the app. */
const NAMES_ELSEWHERE: Partial<Record<BuiltInTagKey, readonly string[]>> = {
  'g-soc-dys': ['social dysphoria', 'dysforia społeczna'],
  'g-body-dys': ['body dysphoria', 'dysforia cielesna'],
  'g-soc-eu': ['social euphoria', 'euforia społeczna'],
  'g-body-eu': ['body euphoria', 'euforia cielesna'],
  'g-euphoria': ['euphoria', 'euforia'],
  'g-transphobia': ['experienced transphobia', 'doświadczona transfobia'],
  'g-gendered-ok': ['correctly gendered', 'dobre zaimki', 'gendered correctly', 'właściwe formy'],
  'g-misgendered': ['misgendered', 'misgenderowanie', 'niewłaściwe formy'],
  'e-happy': ['happy', 'radość'],
  'e-calm': ['calm', 'spokój'],
  'e-anxious': ['anxious', 'lęk'],
  'e-sad': ['sad', 'smutek'],
  'e-hopeful': ['hopeful', 'nadzieja'],
  'e-tired': ['tired', 'zmęczenie'],
  'a-work': ['work', 'praca'],
  'a-friends': ['friends', 'znajomi'],
  'a-family': ['family', 'rodzina'],
  'a-exercise': ['exercise', 'ruch'],
  'a-therapy': ['therapy', 'terapia'],
  'a-shopping': ['shopping', 'zakupy'],
  'a-selfcare': ['self-care', 'dbanie o siebie'],
  'dt-physical': ['physical', 'cielesna'],
  'dt-biochemical': ['biochemical', 'biochemiczna'],
  'dt-social': ['social', 'społeczna'],
  'dt-societal': ['societal', 'systemowa'],
  'dt-sexual': ['sexual', 'seksualna'],
  'dt-presentational': ['presentational', 'prezentacyjna'],
  'dt-existential': ['existential', 'egzystencjalna'],
};

const namesOf = ({ id, label, builtIn }: Tag): string[] => {
  if (!builtIn) return [label];
  const key = id as BuiltInTagKey;
  return [...(NAMES_ELSEWHERE[key] ?? []), tagNames.tags[key] ?? key, label];
};

/** The group that every journal keeps for tags from elsewhere. */
const IMPORTED_GROUP = 'imported';

export const makeTagImport = (here: JournalHere) => {
  const known = new Map<string, string>();
  for (const tag of here.tagGroups.flatMap(({ tags = [] }) => tags)) {
    for (const name of namesOf(tag).filter((one) => one.trim() !== '')) {
      const folded = foldText(name);
      if (!known.has(folded)) known.set(folded, tag.id);
    }
  }

  // Those that are here stand first, so that new ones come behind them.
  const groups = new Map<string, TagGroup & { readonly tags: Tag[] }>(
    here.tagGroups.map((group) => [group.key, { ...group, tags: [] }]),
  );
  const resolved = new Map<string, string | undefined>();
  let matchedCount = 0;
  let newCount = 0;

  const findOrAddGroup = async (name = '') => {
    const key = name ? await nameBasedUuid(['daylio-tag-group', foldText(name)]) : IMPORTED_GROUP;
    const group = groups.get(key) ?? { key, name, enabled: true, builtIn: false, tags: [] };
    groups.set(key, group);
    return group;
  };

  const resolve = async (name: string, findGroupName?: () => string | undefined) => {
    const folded = foldText(name);
    // The same on every device, so that two that import the same file agree.
    const ownId = await nameBasedUuid(['daylio-tag', folded]);
    const idHere = known.get(folded) ?? (here.has('tag', ownId) ? ownId : undefined);
    if (idHere) {
      matchedCount += 1;
      return idHere;
    }
    if (here.wasDeleted('tag', ownId)) return undefined;
    const { tags } = await findOrAddGroup(findGroupName?.());
    tags.push({ id: ownId, label: name, builtIn: false, hidden: false });
    newCount += 1;
    return ownId;
  };

  return {
    /** Nothing for a tag that the person has deleted. Only a new one needs its group. */
    async idFor(
      name: string,
      findGroupName?: () => string | undefined,
    ): Promise<string | undefined> {
      const folded = foldText(name);
      if (!resolved.has(folded)) resolved.set(folded, await resolve(name, findGroupName));
      return resolved.get(folded);
    },
    /** With all groups of the journal, and in them only the new tags. */
    groups: () => [...groups.values()],
    counts: () => ({ matchedTagCount: matchedCount, newTagCount: newCount }),
  };
};
