/** Papers the person keeps: a PDF or a photographed page, with a title and a day. */
import { lastDayOnOrBefore, makeUuidTable, type JournalDatabase } from '../tables/areaTable.ts';
import { nowMs, randomUuid, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged } from '../tables/sqlRows.ts';
import { removeUnclaimedFiles, withNewFiles } from '../photos/fileClaims.ts';
import { documentFileNames, documentThumbName } from '../photos/fileNames.ts';
import { storePhotoFiles, type NormalizedPhoto } from '../photos/mediaRows.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { PhotoStore } from '../photos/photoStore.ts';

/** `goal`: a step of the roadmap, or an institution. */
export const DOCUMENT_TARGET_KINDS = ['goal', 'milestone', 'procedure', 'episode'] as const;
export type DocumentTargetKind = (typeof DOCUMENT_TARGET_KINDS)[number];

export interface DocumentRecord {
  readonly id: string;
  readonly epochDay: EpochDay;
  readonly title: string;
  readonly fileName: string;
  readonly targetKind: DocumentTargetKind | null;
  readonly targetId: string | null;
}

export interface DocumentTarget {
  readonly kind: DocumentTargetKind;
  readonly id: string;
}

export const targetOfDocument = ({
  targetKind,
  targetId,
}: Pick<DocumentRecord, 'targetKind' | 'targetId'>): DocumentTarget | null =>
  targetKind !== null && targetId !== null ? { kind: targetKind, id: targetId } : null;

export type DocumentFiles =
  { readonly pdfBytes: Uint8Array; readonly thumb?: Uint8Array } | NormalizedPhoto;

export const requireDocumentTitle = (text: string): string => {
  const title = text.trim();
  if (!title) throw new Error('a document needs a title');
  return title;
};

const NEWEST_FIRST = 'ORDER BY epoch_day DESC, id DESC';

const storeDocumentFiles = async (files: PhotoStore, document: DocumentFiles) => {
  if ('full' in document) return (await storePhotoFiles(files, document)).fileName;
  const fileName = `${randomUuid()}.pdf`;
  await files.write(fileName, document.pdfBytes);
  if (document.thumb) await files.write(documentThumbName(fileName), document.thumb);
  return fileName;
};

/**
 * Whoever deletes a record first takes it off the documents that are linked to it. That is no change of
 * the document: it would count as later than what another device has written.
 */
export const unlinkDocuments = (db: JournalDatabase, kind: DocumentTargetKind, id: string) =>
  db.run(
    `UPDATE document SET target_kind = NULL, target_id = NULL
     WHERE target_kind = ? AND target_id = ?`,
    [kind, id],
  );

export const makeDocumentsArea = (db: JournalDatabase, files: PhotoStore) => {
  const table = makeUuidTable<Omit<DocumentRecord, 'id'>>(db, {
    table: 'document',
    columns: {
      epochDay: 'epoch_day',
      title: 'title',
      fileName: 'file_path',
      targetKind: 'target_kind',
      targetId: 'target_id',
    },
  });
  const getDocument = async (id: string): Promise<DocumentRecord | null> =>
    (await table.read('WHERE uuid = ?', [id]))[0] ?? null;

  return {
    getDocument,
    getDocuments: (): Promise<DocumentRecord[]> => table.read(NEWEST_FIRST),
    getDocumentsOnDay: (day: EpochDay): Promise<DocumentRecord[]> =>
      table.read('WHERE epoch_day = ? ORDER BY id', [day]),
    getDocumentsLinkedTo: (kind: DocumentTargetKind, id: string): Promise<DocumentRecord[]> =>
      table.read(`WHERE target_kind = ? AND target_id = ? ${NEWEST_FIRST}`, [kind, id]),
    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'document', day),

    async addDocument(
      { title, epochDay }: { title: string; epochDay: EpochDay },
      document: DocumentFiles,
    ): Promise<string> {
      const required = requireDocumentTitle(title);
      return withNewFiles(db, files, async (store) =>
        table.upsert({
          title: required,
          epochDay,
          fileName: await storeDocumentFiles(store, document),
          targetKind: null,
          targetId: null,
        }),
      );
    },

    async updateDocument({
      id,
      title,
      epochDay,
    }: {
      id: string;
      title: string;
      epochDay: EpochDay;
    }) {
      const result = await db.run(
        `UPDATE document SET title = ?, epoch_day = ?, ${STAMP} WHERE uuid = ?`,
        [requireDocumentTitle(title), epochDay, nowMs(), id],
      );
      assertChanged(result, `document: ${id}`);
    },

    async deleteDocument(id: string) {
      const document = await getDocument(id);
      await table.delete(id);
      if (document) await removeUnclaimedFiles(db, files, documentFileNames(document.fileName));
    },

    async setDocumentTarget(id: string, target: DocumentTarget | null) {
      const result = await db.run(
        `UPDATE document SET target_kind = ?, target_id = ?, ${STAMP} WHERE uuid = ?`,
        [target?.kind ?? null, target?.id ?? null, nowMs(), id],
      );
      assertChanged(result, `document: ${id}`);
    },
  };
};
