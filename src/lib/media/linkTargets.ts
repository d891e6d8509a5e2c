/** The kinds of records that a document can belong to, and where such a record opens. */
import { referenceData } from '#lib/data/referenceData.svelte.ts';
import {
  targetOfDocument,
  type DocumentRecord,
  type DocumentTarget,
  type DocumentTargetKind,
} from '#lib/data/transition/documents.ts';
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import { documentTexts } from './documentTexts.ts';
import type { RecordKind } from '#lib/data/rules/recordKinds.ts';
import type { IconName } from '#lib/shell/icons/iconPaths.ts';

interface LinkTargetKind {
  readonly records: RecordKind;
  readonly label: string;
  /** Above several of them. */
  readonly heading: string;
  readonly icon: IconName;
}

const labels = documentTexts.target;

export const LINK_TARGET_KINDS: Readonly<Record<DocumentTargetKind, LinkTargetKind>> = {
  milestone: {
    records: 'milestones',
    label: labels.milestone,
    heading: screenNames.milestones,
    icon: 'summit',
  },
  procedure: {
    records: 'procedures',
    label: labels.procedure,
    heading: screenNames.surgeryJourney,
    icon: 'clipboard',
  },
  episode: {
    records: 'regimenEpisodes',
    label: labels.episode,
    heading: screenNames.regimen,
    icon: 'pill',
  },
  goal: {
    records: 'roadmapGoals',
    label: labels.goal,
    heading: screenNames.transitionRoadmap,
    icon: 'route',
  },
};

const isShown = (kind: DocumentTargetKind) => referenceData.shows(LINK_TARGET_KINDS[kind].records);

/** Null where a document belongs to nothing, or to a record of an area that the person hides. */
export const shownTargetOf = (
  document: Pick<DocumentRecord, 'targetKind' | 'targetId'>,
): DocumentTarget | null => {
  const target = targetOfDocument(document);
  return target && isShown(target.kind) ? target : null;
};

export const linkTargetHref = ({ kind, id: plainId }: DocumentTarget): string => {
  const id = encodeURIComponent(plainId);
  switch (kind) {
    case 'milestone':
      return `/transition/milestones?edit=${id}`;
    case 'procedure':
      return `/health/surgery/${id}`;
    case 'episode':
      return `/care/regimen?episode=${id}#${id}`;
    case 'goal':
      return `/transition/roadmap?goal=${id}`;
  }
};

export interface LinkTargetRow {
  readonly id: string;
  readonly title: string;
  readonly subtitle?: string;
}

export interface LinkTargetSection {
  readonly kind: DocumentTargetKind;
  readonly rows: readonly LinkTargetRow[];
}

const withFirst = <Item>(items: readonly Item[], isFirst: (item: Item) => boolean) => [
  ...items.filter(isFirst),
  ...items.filter((item) => !isFirst(item)),
];

/** What the document belongs to now comes first, and so does its kind. */
export const orderLinkTargetSections = (
  sections: readonly LinkTargetSection[],
  current: DocumentTarget | null,
): LinkTargetSection[] => {
  const filled = sections.filter(({ kind, rows }) => rows.length > 0 && isShown(kind));
  if (!current) return filled;
  return withFirst(filled, ({ kind }) => kind === current.kind).map(({ kind, rows }) => ({
    kind,
    rows: kind === current.kind ? withFirst(rows, ({ id }) => id === current.id) : rows,
  }));
};
