/** Owns the journal's database on the web; the page reaches it by numbered requests. */
import { makeJournalFile } from '#lib/data/sqlite/journalFile.ts';
import { makeRequestHandler } from '#lib/data/sqlite/requestHandler.ts';
import type { DatabaseWorkerRequest } from '#lib/data/sqlite/workerProtocol.ts';

const handle = makeRequestHandler(makeJournalFile(), (replies) => postMessage(replies));

addEventListener('message', ({ data }: MessageEvent<unknown>) => {
  if (Array.isArray(data)) handle(data as DatabaseWorkerRequest[]);
});
