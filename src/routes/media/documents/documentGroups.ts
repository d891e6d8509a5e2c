/** The documents under the kinds of records that they belong to. */
import { shownTargetOf } from '#lib/media/linkTargets.ts';
import type { DocumentRecord, DocumentTargetKind } from '#lib/data/transition/documents.ts';

export interface DocumentGroup {
  /** Null for those that belong to nothing. */
  readonly kind: DocumentTargetKind | null;
  readonly documents: readonly DocumentRecord[];
}

const ORDER = ['milestone', 'procedure', 'episode', 'goal', null] as const;

export const groupDocumentsByTarget = (documents: readonly DocumentRecord[]): DocumentGroup[] =>
  ORDER.map((kind) => ({
    kind,
    documents: documents.filter((document) => (shownTargetOf(document)?.kind ?? null) === kind),
  })).filter((group) => group.documents.length > 0);
