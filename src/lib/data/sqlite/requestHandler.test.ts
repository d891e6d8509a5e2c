/*
 * Hands five requests to the handler as one batch, over a stub file that throws at BEGIN and notes
 * each statement that reaches its run method. The replies are gathered in the order in which they
 * are sent, and are compared only once all have come.
 */
import { expect, test } from 'vitest';
import { makeRequestHandler } from './requestHandler.ts';
import type { JournalFile } from './journalFile.ts';
import type { DatabaseWorkerReply } from './workerProtocol.ts';

test('after a transaction that can’t begin, nothing is written outside it', async () => {
  const written: unknown[] = [];
  const file = {
    async exec({ sql }: { readonly sql: string }) {
      if (sql === 'BEGIN') throw new Error('no memory');
    },
    run: async ({ sql }: { readonly sql: string }) => written.push(sql),
    hasLostFiles: async () => false,
  } as unknown as JournalFile;

  const replies: DatabaseWorkerReply[] = [];
  const handle = makeRequestHandler(file, (some) => replies.push(...some));
  const ops = ['BEGIN', 'one', 'COMMIT', 'ROLLBACK', 'two'];
  // The position becomes the id, and a capital first letter chooses the operation: BEGIN is an
  // exec with id 0, "one" a run with id 1.
  handle(ops.map((sql, id) => ({ id, op: /^[A-Z]/.test(sql) ? 'exec' : 'run', args: { sql } })));
  // On a busy machine they don't come all at once.
  await expect.poll(() => replies.length).toBe(ops.length);
  expect(replies.map(({ ok }) => ok)).toEqual([false, false, false, true, true]);
  expect(written).toEqual(['two']);
});
