/** The records that a document can belong to: those to choose from, and the one that a link names. */
import { liveList, type LiveList } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { PL_LEGAL_INSTITUTIONS, PL_LEGAL_PACK } from '#lib/data/transition/roadmapCatalogue.ts';
import { formatDayFull } from '#lib/kit/format/days.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { builtInTitle } from '#lib/transition/builtInTitle.ts';
import { isPlLegalPackShown, listShownSocialGoals } from '#lib/transition/roadmapView.ts';
import { linkTargetHref, orderLinkTargetSections, type LinkTargetRow } from './linkTargets.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { DocumentTarget, DocumentTargetKind } from '#lib/data/transition/documents.ts';

/**
 * The state decides what can be shown: only a found record carries a text and a link, so callers
 * have to check it before they read either.
 */
export type ResolvedDocumentTarget =
  | { readonly state: 'found'; readonly text: string; readonly href: string }
  | { readonly state: 'loading' }
  | { readonly state: 'gone' };

interface TargetRecord {
  readonly id: string;
  readonly title: string;
  /** Null where the person has none yet. */
  readonly day: EpochDay | null;
}

/**
 * `reads` are the lists that have to be readable before a missing id proves anything. `records` is
 * a function, so each call sees the rows as they are then.
 */
interface TargetSource {
  readonly reads: readonly LiveList<unknown>[];
  readonly records: () => readonly Pick<TargetRecord, 'id' | 'title'>[];
}

/** Records without a day come last. */
const latestFirst = (records: readonly TargetRecord[]): LinkTargetRow[] =>
  records
    .toSorted((a, b) => (b.day ?? Number.MIN_SAFE_INTEGER) - (a.day ?? Number.MIN_SAFE_INTEGER))
    .map(({ id, title, day }) => ({
      id,
      title,
      subtitle: day === null ? kitMessages.noDateYet : formatDayFull(day),
    }));

/**
 * The key doubles as the row's id, which is how `resolve` can hand a target's id straight to
 * `builtInTitle`. The assertion holds only for keys that have a built-in title.
 */
const builtInRow = ({ key }: { readonly key: string }) => ({ id: key, title: builtInTitle(key)! });

/** Made inside a component, and living as long as it does. */
export const createDocumentTargets = () => {
  const milestoneList = liveList((journal) => journal.milestones.getMilestones());
  const procedureList = liveList((journal) => journal.procedures.getProcedures());
  const episodeList = liveList((journal) => journal.regimen.getEpisodes());
  const goalList = liveList((journal) => journal.roadmap.getCustomGoals());
  const institutionList = liveList((journal) => journal.roadmap.getInstitutions());

  // These helpers bring differently named fields to one shape. They read `rows` at each call, so
  // nothing here keeps an old copy once a list changes.
  const milestones = () =>
    milestoneList.rows.map(({ id, name, epochDay }) => ({ id, title: name, day: epochDay }));
  const procedures = () =>
    procedureList.rows.map(({ id, name, surgeryEpochDay: day }) => ({ id, title: name, day }));
  const episodes = () =>
    episodeList.rows.map(({ id, drug, startEpochDay: day }) => ({ id, title: drug, day }));
  const ownGoals = () => goalList.rows.map(({ id, text }) => ({ id, title: text }));
  const ownInstitutions = () => institutionList.rows.map(({ id, name }) => ({ id, title: name }));

  const sources: Readonly<Record<DocumentTargetKind, TargetSource>> = {
    milestone: { reads: [milestoneList], records: milestones },
    procedure: { reads: [procedureList], records: procedures },
    episode: { reads: [episodeList], records: episodes },
    goal: {
      reads: [goalList, institutionList],
      // Two lists stand behind one kind, and a target stores only the kind and the id. Own goals
      // are searched first.
      records: () => [...ownGoals(), ...ownInstitutions()],
    },
  };
  // Each list belongs to one source only, so a failed one turns up once here and is retried once.
  const failedReads = () =>
    Object.values(sources).flatMap(({ reads }) => reads.filter(({ failed }) => failed));

  // Own institutions are offered only along with the Polish pack. `resolve` finds them regardless,
  // so an existing link keeps its name when the pack is switched off.
  const legalRows = () => [
    ...[...PL_LEGAL_PACK.goals, ...PL_LEGAL_INSTITUTIONS].map(builtInRow),
    ...ownInstitutions(),
  ];
  /** Steps that are hidden on the roadmap are there, too: a paper may belong to one of them. */
  const goalRows = () => [
    ...listShownSocialGoals(prefs.roadmapSocialStepsShown, []).map(builtInRow),
    ...(isPlLegalPackShown(prefs.roadmapPolishStepsChoice) ? legalRows() : []),
    ...ownGoals().toReversed(),
  ];

  return {
    /** To choose from. */
    sections: (current: DocumentTarget | null) =>
      orderLinkTargetSections(
        [
          { kind: 'milestone', rows: latestFirst(milestones()) },
          { kind: 'procedure', rows: latestFirst(procedures()) },
          { kind: 'episode', rows: latestFirst(episodes()) },
          { kind: 'goal', rows: goalRows() },
        ],
        current,
      ),

    /** A record is gone only when everything could be read and it wasn't there. */
    resolve(target: DocumentTarget): ResolvedDocumentTarget {
      const { reads, records } = sources[target.kind];
      // Built-in steps come first because they need no stored list: their links have a name even
      // while the lists are loading, and whatever the preferences hide. Other kinds skip this, and
      // go straight to their records.
      const text =
        (target.kind === 'goal' ? builtInTitle(target.id) : undefined) ??
        records().find(({ id }) => id === target.id)?.title;
      if (text !== undefined) return { state: 'found', text, href: linkTargetHref(target) };
      // Checked only after the search, so a record that was found counts even if another list
      // failed. For a goal both lists must have been read: an id absent from the goals might still
      // be an institution's.
      const isComplete = reads.every(({ loading, failed }) => !loading && !failed);
      return { state: isComplete ? 'gone' : 'loading' };
    },

    /** Something could not be read: what stays "loading" needs `retry`. */
    get failed() {
      // A getter, so that it's worked out afresh at each look and turns false after a successful
      // retry.
      return failedReads().length > 0;
    },
    // Lists that were read well are left alone.
    retry: () => failedReads().forEach((read) => read.retry()),
  };
};

export type DocumentTargets = ReturnType<typeof createDocumentTargets>;
