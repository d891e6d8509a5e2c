/** What passes between the page and its database worker: lists of requests, lists of replies. */
import type { JournalFile } from './journalFile.ts';

export type DatabaseOperation = keyof JournalFile;

export interface DatabaseWorkerRequest {
  readonly id: number;
  readonly op: DatabaseOperation;
  readonly args: Record<string, unknown>;
}

export type DatabaseWorkerReply =
  | { readonly id: number; readonly ok: true; readonly result: unknown }
  | { readonly id: number; readonly ok: false; readonly error: string };
