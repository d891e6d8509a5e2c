/** A picked file on its way into the journal: it still needs a title and a day. */
import { journal } from '#lib/data/journal.ts';
import {
  epochDayFromIsoDateOrToday,
  isoDateOfEpochDay,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { recordEditor, type RecordEditor } from '#lib/kit/record/recordEditor.svelte.ts';
import type { DocumentFiles, DocumentRecord } from '#lib/data/transition/documents.ts';

export interface NewDocument {
  title: string;
  /** "YYYY-MM-DD", or empty. */
  day: string;
  /** Missing when a lock has taken the sheet away and only what was typed came back. */
  files: DocumentFiles | null;
}

export type DocumentEditor = RecordEditor<DocumentRecord, NewDocument>;

export const createDocumentEditor = (): DocumentEditor =>
  recordEditor<DocumentRecord, NewDocument>({
    findById: () => undefined,
    blank: () => ({ title: '', day: isoDateOfEpochDay(todayEpochDay()), files: null }),
    upsert: async ({ title, day, files }) =>
      files !== null &&
      journal.documents.addDocument({ title, epochDay: epochDayFromIsoDateOrToday(day) }, files),
  });
