/** What passes between the page and its database worker: lists of requests, lists of replies. */
import type { JournalFile } from './journalFile.ts';

export type DatabaseOperation = keyof JournalFile;

export interface DatabaseWorkerRequest {
  readonly id: number;
  readonly op: DatabaseOperation;
  readonly args: Record<string, unknown>;
}

/** Copying rows one by one would copy the names of their columns with each. */
export interface PackedRows {
  readonly columns: readonly string[];
  readonly values: readonly unknown[];
}

export type DatabaseWorkerReply =
  | { readonly id: number; readonly ok: true; readonly result: unknown }
  | { readonly id: number; readonly ok: true; readonly rows: PackedRows }
  | {
      readonly id: number;
      readonly ok: false;
      readonly error: string;
      readonly hasLostFiles: boolean;
    };

type Row = Record<string, unknown>;

export const packRows = (rows: readonly Row[]): PackedRows => {
  const columns = rows.length > 0 ? Object.keys(rows[0]) : [];
  const values: unknown[] = [];
  for (const row of rows) for (const column of columns) values.push(row[column]);
  return { columns, values };
};

export const unpackRows = ({ columns, values }: PackedRows): Row[] => {
  const rows: Row[] = [];
  for (let index = 0; index < values.length;) {
    const row: Row = {};
    for (const column of columns) row[column] = values[index++];
    rows.push(row);
  }
  return rows;
};
