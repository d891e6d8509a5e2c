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
  } as unknown as JournalFile;

  const replies = await new Promise<readonly DatabaseWorkerReply[]>((resolve) => {
    const ops = ['BEGIN', 'one', 'COMMIT', 'ROLLBACK', 'two'];
    makeRequestHandler(
      file,
      resolve,
    )(ops.map((sql, id) => ({ id, op: /^[A-Z]/.test(sql) ? 'exec' : 'run', args: { sql } })));
  });
  expect(replies.map(({ ok }) => ok)).toEqual([false, false, false, true, true]);
  expect(written).toEqual(['two']);
});
