/*
 * Sends `boot-failed` events to the boot state and checks what `BootFailureNotice` makes of them:
 * the kind, the sentence and the ways out. Further tests follow single ways: copying the details,
 * putting back the earlier journal, and deleting everything. The boot state outlives a test, so
 * each test dispatches a failure of its own. The effects provider does nothing, so no event here
 * starts a real boot.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { liveRegions } from '#lib/shell/toasts/announcer.svelte.ts';
import { dispatchBootEvent, provideBootEffects } from '../../start/boot.svelte.ts';
import BootFailureNotice from './BootFailureNotice.svelte';
import { texts } from '../texts.ts';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * The kind normally follows from the message. With `windowCannotKeep` set, the same 'odd' that is
 * 'unknown' otherwise becomes 'private-window'.
 */
const fail = (message: string, windowCannotKeep = false) =>
  dispatchBootEvent({ type: 'boot-failed', message, windowCannotKeep });

provideBootEffects(() => {});
afterEach(() => vi.restoreAllMocks());

test('each kind of failure shows its sentence and only the ways out that can help', async () => {
  const { startFailures } = accessMessages;
  const both = ['data-retry-boot', 'data-copy-boot-details'];
  const choice = ['data-open-archive-recovery', 'data-open-device-reset'];
  // Message, kind, sentence, ways out. The ways are in the order in which `ways` looks for them,
  // retry and copy before the two for starting over.
  const cases: [string, string, string, string[]][] = [
    ['file is not a database', 'unreadable', startFailures.unreadable, [...both, ...choice]],
    ['disk image is malformed', 'unreadable', startFailures.unreadable, [...both, ...choice]],
    [
      "older than this build's baseline",
      'below-baseline',
      startFailures['below-baseline']('tavelind'),
      [both[1], ...choice],
    ],
    [
      'getDirectory is not a function',
      'engine-too-old',
      startFailures['engine-too-old-web'],
      [both[1]],
    ],
    ['SQLITE_FULL', 'storage-full', startFailures['storage-full'], both],
    [
      'UnknownError: Unknown failure',
      'files-out-of-reach',
      startFailures['files-out-of-reach'],
      both,
    ],
    ['odd', 'unknown', startFailures.unknown, both],
    ['odd', 'private-window', startFailures['private-window'], []],
  ];
  // Rendered once for all cases: the notice has to follow each new failure while it stays mounted.
  await render(BootFailureNotice);
  // 'data-restore-previous' is looked for although no case expects it, so offering it without a
  // usable copy would fail the comparison.
  const ways = () =>
    [...both, ...choice, 'data-restore-previous'].filter((handle) => find(`[${handle}]`));
  for (const [message, kind, sentence, expected] of cases) {
    fail(message, kind === 'private-window');
    await expect.poll(() => find('[data-boot-failure]')?.dataset.bootFailure).toBe(kind);
    expect(find('[data-boot-failure-sentence]')!.textContent).toBe(sentence);
    await expect.poll(ways).toEqual(expected);
  }
});

test('a window that saves nothing at all is no private one: a setting is in the way', async () => {
  // Reading `localStorage` throws, as it does where the browser blocks a site's data. The event
  // below equals the private-window case of the table; only this getter turns its sentence into
  // the other one.
  vi.spyOn(window, 'localStorage', 'get').mockImplementation(() => {
    throw new DOMException('denied', 'SecurityError');
  });
  fail('odd', true);
  await render(BootFailureNotice);
  const sentence = accessMessages.startFailures['site-data-blocked'];
  expect(find('[data-boot-failure-sentence]')!.textContent).toBe(sentence);
});

test('the details are for copying, by hand if need be', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Refuses the first copy only. The notice then has to show the details as text; the second click
  // meets a clipboard that works and is announced instead.
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(new Error('no'));
  fail('the odd thing');
  await render(BootFailureNotice);
  await userEvent.click(find('[data-copy-boot-details]')!);
  // The pattern is bound only to the end, the kind followed by the raw message, and leaves open
  // what stands before them.
  await expect
    .poll(() => find('[data-boot-details]')?.textContent)
    .toMatch(/ · unknown\nthe odd thing$/);
  write.mockResolvedValueOnce();
  await userEvent.click(find('[data-copy-boot-details]')!);
  await expect.poll(() => liveRegions.polite).toBe(accessMessages.detailsCopied);
});

test('the journal from before an update is put back, or stays where it is', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  fail('the odd thing');
  // A usable copy is what brings up the restore button, which none of the cases in the first test
  // shows.
  dispatchBootEvent({ type: 'pre-migration-copy-checked', usable: true });
  await render(BootFailureNotice);
  // Here no open has failed, so there is nothing to put back.
  await userEvent.click(find('[data-restore-previous]')!);
  await expect.element(page.getByText(accessMessages.restoreFailed)).toBeVisible();
  // The failed attempt must also take its progress display away, or the notice would seem to be
  // still at work.
  expect(find('[data-progress]')).toBeNull();
});

test('deleting everything is confirmed first, in the words of what comes after', async () => {
  // This message counts as 'unreadable', one of the kinds that offer to start over; an unknown
  // failure would have no such button to press.
  fail('file is not a database');
  await render(BootFailureNotice);
  await userEvent.click(page.getByText(texts.restoreFromBackup));
  // Undefined when no sheet is open, which is how the last line knows that it has closed.
  const sheet = () => find('[data-sheet]')?.textContent;
  await expect.poll(sheet).toContain(texts.deletingIsFinal);
  await expect.element(page.getByText(texts.deleteLocalData)).toBeVisible();
  await userEvent.click(page.getByText(accessMessages.keepTrying));
  await expect.poll(sheet).toBeUndefined();
});
