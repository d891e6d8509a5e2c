import { afterEach, expect, test, vi } from 'vitest';
import { watchPermissionStatus } from './permissionStatus.ts';

afterEach(() => vi.restoreAllMocks());

/**
 * A timer fires after the queued promise callbacks, so an answer given before it has been dealt
 * with.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));

const makeWatch = () => {
  const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  // One entry for each read, in the order in which they began.
  const answers: PromiseWithResolvers<string>[] = [];
  const applied: string[] = [];
  const watch = watchPermissionStatus<string>({
    read: () => {
      answers.push(Promise.withResolvers<string>());
      return answers.at(-1)!.promise;
    },
    unreadable: 'unreadable',
    apply: (status) => applied.push(status),
    page: page as unknown as Document,
  });
  const show = (visibilityState: string) => {
    page.visibilityState = visibilityState;
    page.dispatchEvent(new Event('visibilitychange'));
  };
  return { watch, answers, applied, show };
};

test('the status is read at once and on each return, and only the newest answer counts', async () => {
  const { answers, applied, show } = makeWatch();
  show('hidden');
  expect(answers).toHaveLength(1);
  show('visible');
  // The second read is the newest and is applied; the first, answered later, is dropped.
  answers[1].resolve('granted');
  await settle();
  answers[0].resolve('denied');
  await settle();
  expect(applied).toEqual(['granted']);
});

test('a failed read says so, and can be tried again until the watch ends', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const { watch, answers, applied, show } = makeWatch();
  answers[0].reject(new Error('no answer'));
  await settle();
  void watch.refresh();
  // The read already under way loses its answer, and neither the page nor `refresh` starts a
  // third.
  watch.stop();
  answers[1].resolve('granted');
  show('visible');
  void watch.refresh();
  await settle();
  expect([applied, answers.length]).toEqual([['unreadable'], 2]);
});
