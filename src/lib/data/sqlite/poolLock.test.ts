import { expect, test } from 'vitest';
import { takePool } from './poolLock.ts';

const expectRefusal = (taking: Promise<unknown>) =>
  expect(taking).rejects.toThrow('another page has the journal open');

test('a page that is there refuses the files, and one that is gone is waited for', async () => {
  const letGo = await takePool('open');
  const refused = expectRefusal(takePool('open'));

  // As of a worker whose page was reloaded while it worked: it hears nothing any more.
  const work = new Promise((done) => setTimeout(done, 3000));
  void navigator.locks.request('tavelind-closing', () => work);
  const first = takePool('closing');
  const secondRefused = expectRefusal(takePool('closing'));
  const letGoOfOther = await first;

  await Promise.all([refused, secondRefused]);
  letGo();
  letGoOfOther();
  (await takePool('open'))();
});
