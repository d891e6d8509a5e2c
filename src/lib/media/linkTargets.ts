/** The kinds of records that a document can belong to, and where such a record opens. */
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import { documentTexts } from './documentTexts.ts';
import type { DocumentTarget, DocumentTargetKind } from '#lib/data/transition/documents.ts';
import type { IconName } from '#lib/shell/icons/iconPaths.ts';

interface LinkTargetKind {
  readonly label: string;
  /** Above several of them. */
  readonly heading: string;
  readonly icon: IconName;
}

const labels = documentTexts.target;

export const LINK_TARGET_KINDS: Readonly<Record<DocumentTargetKind, LinkTargetKind>> = {
  milestone: { label: labels.milestone, heading: screenNames.milestones, icon: 'summit' },
  procedure: { label: labels.procedure, heading: screenNames.surgeryJourney, icon: 'clipboard' },
  episode: { label: labels.episode, heading: screenNames.regimen, icon: 'pill' },
  goal: { label: labels.goal, heading: screenNames.transitionRoadmap, icon: 'route' },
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
  const filled = sections.filter(({ rows }) => rows.length > 0);
  if (!current) return filled;
  return withFirst(filled, ({ kind }) => kind === current.kind).map(({ kind, rows }) => ({
    kind,
    rows: kind === current.kind ? withFirst(rows, ({ id }) => id === current.id) : rows,
  }));
};
