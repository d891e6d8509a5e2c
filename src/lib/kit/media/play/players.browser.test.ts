/*
 * Runs the voice and video players in a real browser, with recordings that are made on the spot or
 * come from the test helpers. Each test opens a journal, puts files into its store or hands over
 * bytes, renders the players and then reads labels, clocks and positions from the page. Loading,
 * decoding and seeking take their time, so most expectations are polled. Playback is slowed down
 * before a test looks at a player that runs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { openJournal } from '../../../../../test/openJournal.ts';
import {
  blueVideo,
  firefoxVoice,
  forgetLength,
  recordVoice,
} from '../../../../../test/recordings.ts';
import VoiceNotes from './VoiceNotes.test.svelte';
import VoicePlayer from './VoicePlayer.svelte';

/**
 * Queries the page afresh at each call, so polled helpers also see elements that were replaced
 * meanwhile.
 */
const all = <Found extends HTMLElement>(selector: string) => [
  ...document.querySelectorAll<Found>(selector),
];
/** So that nothing ends before the next click. */
const playSlowly = () =>
  all<HTMLMediaElement>('audio, video').forEach((media) => (media.playbackRate = 0.1));
/**
 * The label names what a click would do, so "Pause" means that the player is running.
 */
const keys = () => all('[data-transport-toggle]').map((key) => key.ariaLabel);
const toggle = (index: number) => userEvent.click(all('[data-transport-toggle]')[index]);
const ways = () => all('[data-transport-scrub]');
const isWave = () => ways().map((way) => way.classList.contains('is-wave'));
const clocks = () => all('.clock').map((clock) => clock.innerText);

let files: Awaited<ReturnType<typeof openJournal>>['files'];

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  await page.viewport(390, 700);
  ({ files } = await openJournal());
  setActivePhotoStore(files);
});
// Restoring the mocks matters beyond the single test: one of them replaces a getter on the
// prototype that all media elements share.
afterEach(() => {
  setActivePhotoStore(undefined);
  runSessionResetHooks();
  vi.restoreAllMocks();
});

test('a voice note is recorded, kept with its entry, and played; a second one pauses it', async () => {
  const note = await recordVoice();
  const id = await journal.entries.upsertEntry({
    epochDay: 20_000,
    timestamp: 0,
    mood: 4,
    attachRecordings: [note, note],
  });
  const entry = await journal.entries.getEntry(id);
  await render(VoiceNotes, { recordings: entry!.recordings.map(({ fileName }) => fileName) });
  await expect.poll(isWave).toEqual([true, true]);
  // A waveform of equal bars would have the same class, so the heights have to differ clearly.
  const heights = all('.played rect').map((bar) => Number(bar.getAttribute('height')));
  expect(Math.max(...heights)).toBeGreaterThan(4 * Math.min(...heights));
  await expect.poll(clocks).toEqual(['0:00 / 0:01', '0:00 / 0:01']);

  // The note lasts little more than a second. At a tenth of the speed it runs for over ten, enough
  // for the clicks that follow.
  playSlowly();
  await toggle(0);
  await expect.poll(keys).toEqual(['Pause', 'Play']);
  await expect.poll(() => Number(ways()[0].ariaValueNow)).toBeGreaterThan(0.02);
  await toggle(1);
  await expect.poll(keys).toEqual(['Play', 'Pause']);
  // Pausing the second must not set the first going again.
  await toggle(1);
  await expect.poll(keys).toEqual(['Play', 'Play']);
});

test('a recording that doesn’t tell its length can be sought through all the same', async () => {
  const lengths: number[] = [];
  await render(VoiceNotes, {
    bytes: forgetLength(await recordVoice()),
    onDuration: (seconds: number) => lengths.push(seconds),
  });
  await expect.poll(clocks).toEqual(['0:00 / 0:01']);
  // Every reported value counts, so an Infinity passed on before the length is learnt would fail
  // here.
  expect(lengths.every((seconds) => seconds > 1 && seconds < 2)).toBe(true);

  const [way] = ways();
  const at = () => Number(way.ariaValueNow) / Number(way.ariaValueMax);
  way.focus();
  // One step reaches further than this short recording, so the position stops at its maximum.
  await userEvent.keyboard('{ArrowRight}');
  expect(at()).toBe(1);
  await userEvent.keyboard('{Home}');
  expect(at()).toBe(0);
  // Half of the width is half of the length. As the recording lasts over a second, the element
  // itself must then stand beyond 0.4 s.
  await userEvent.click(way, { position: { x: way.clientWidth / 2, y: 10 } });
  expect(at()).toBeCloseTo(0.5, 1);
  await expect.poll(() => document.querySelector('audio')!.currentTime).toBeGreaterThan(0.4);
});

test('what Firefox recorded plays here, too, and what can’t be played says so', async () => {
  await files.write('a.webm', firefoxVoice());
  // The letters "ftyp" at offset 4 make it look like an MP4, but no moov box follows.
  // readAudioInfo finds no length, so it isn't refused as too long and the failure comes from the
  // browser.
  await files.write('b.webm', new TextEncoder().encode('    ftypM4A and nothing else'));
  // The broken file is shown once as a voice note and once as a video, hence two messages.
  await render(VoiceNotes, { recordings: ['a.webm', 'b.webm'], videos: ['b.webm'] });
  await expect
    .poll(() => all('[role="status"]').map((line) => line.innerText))
    .toEqual(Array(2).fill('This device can’t play that file’s format.'));
  await expect.poll(() => clocks()[0]).toBe('0:00 / 0:01');
  // Firefox doesn't begin to play what is said to last longer than it does.
  expect(document.querySelector('audio')!.duration).toBe(1);
  playSlowly();
  await toggle(0);
  await expect.poll(() => Number(ways()[0].ariaValueNow)).toBeGreaterThan(0.02);
  // Jumps ahead in the element itself; the slider has to follow.
  document.querySelector('audio')!.currentTime = 0.8;
  await expect.poll(() => Number(ways()[0].ariaValueNow)).toBeGreaterThan(0.7);
});

test('a recording that can’t be sought through is played without its length', async () => {
  const note = forgetLength(await recordVoice());
  // An element without a source has an empty list of ranges. With it, learnLength gives up at once
  // and doesn't seek to the far end.
  const empty = document.createElement('audio').seekable;
  vi.spyOn(HTMLMediaElement.prototype, 'seekable', 'get').mockReturnValue(empty);
  await render(VoiceNotes, { bytes: note });
  // learnLength decides once the metadata is there, and does nothing for an element that already
  // plays. So the click waits for it.
  await expect.poll(() => document.querySelector('audio')?.readyState).toBeGreaterThan(0);
  playSlowly();
  await toggle(0);
  await expect.poll(keys).toEqual(['Pause']);
});

test('nothing far below is read, and a file that is missing leaves its player empty', async () => {
  const note = await recordVoice(300);
  for (const name of ['a.webm', 'b.webm', 'c.webm']) await files.write(name, note);
  const read = vi.spyOn(files, 'read');
  await render(VoiceNotes, { recordings: ['a.webm', 'gone.webm', 'b.webm', 'c.webm'], gap: 500 });
  // These two are a.webm and b.webm. The missing file adds no entry, and c.webm lies too far below
  // until the region is scrolled.
  await expect.poll(isWave).toEqual([true, true]);
  expect(read).not.toHaveBeenCalledWith('c.webm');
  document.querySelector('[data-app-scroll-region]')!.scrollTop = 600;
  await expect.poll(isWave).toEqual([true, true, true]);
});

test('a player drops what comes too late, and lets go of what it showed', async () => {
  const note = await recordVoice(300);
  for (const name of ['a.webm', 'b.webm']) await files.write(name, note);
  const made = vi.spyOn(URL, 'createObjectURL');
  const released = vi.spyOn(URL, 'revokeObjectURL');
  const slow = Promise.withResolvers<Uint8Array>();
  // Only the first read is held back; later ones reach the real store.
  const read = vi.spyOn(files, 'read').mockReturnValueOnce(slow.promise);

  const { rerender, unmount } = await render(VoicePlayer, { fileName: 'a.webm' });
  // The read of the first file must have begun before the name changes, or the second file would
  // get the slow answer.
  await expect.poll(() => read.mock.calls.length).toBeGreaterThan(0);
  await rerender({ fileName: 'b.webm' });
  await expect.poll(isWave).toEqual([true]);
  // The first file's bytes arrive when the second is already shown. They must not get an address
  // any more.
  slow.resolve(note);
  await slow.promise;
  await unmount();
  expect(made).toHaveBeenCalledTimes(1);
  // The one address that was made is released exactly once, at the latest when the player goes.
  expect(released.mock.calls).toEqual([[made.mock.results[0].value]]);
});

test('another recording in the place of one that plays begins at its start, with its own length', async () => {
  const note = forgetLength(await recordVoice());
  const { rerender } = await render(VoicePlayer, { bytes: note });
  await expect.poll(clocks).toEqual(['0:00 / 0:01']);
  playSlowly();
  await toggle(0);
  await expect.poll(keys).toEqual(['Pause']);
  // The copy has the same content but is another array, so the player has to take it for a new
  // recording.
  await rerender({ bytes: note.slice() });
  await expect.poll(() => [keys(), clocks()]).toEqual([['Play'], ['0:00 / 0:01']]);
  // Loading a new source sets the playback rate back to its default, so it is slowed down again.
  playSlowly();
  await toggle(0);
  await expect.poll(() => Number(ways()[0].ariaValueNow)).toBeGreaterThan(0.02);
  expect(keys()).toEqual(['Pause']);
});

test('a video note plays by a tap on its picture, and one that can’t be read says so', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await files.write('a.webm', blueVideo());
  const { unmount } = await render(VoiceNotes, { videos: ['a.webm', 'gone.webm'] });
  await expect.element(page.getByText('That video couldn’t be read.')).toBeVisible();
  const video = () => document.querySelector('video')!;
  // Being in the page isn't enough: with this option, a picture at opacity 0 counts as hidden.
  await expect.poll(() => video()?.checkVisibility({ opacityProperty: true })).toBe(true);
  playSlowly();
  // The first tap lands near a corner and the next in the middle; both have to work.
  await userEvent.click(video(), { position: { x: 20, y: 20 } });
  await expect.poll(keys).toEqual(['Pause', 'Play']);
  await userEvent.click(video());
  await expect.poll(keys).toEqual(['Play', 'Play']);

  const fullScreen = () => all('[data-video-full]')[0];
  await userEvent.click(fullScreen());
  await expect.poll(() => fullScreen().ariaLabel).toBe('Leave full screen');
  // Leaves full screen without the player's own button, as the Escape key would. The label must
  // follow the browser's state, not the last click.
  await document.exitFullscreen();
  await expect.poll(() => fullScreen().ariaLabel).toBe('Full screen');

  // Beside it there may be the button that deletes it.
  const player = all('.video-note')[0];
  // In so narrow a player, the button for full screen still has to stay within the right edge.
  player.style.width = '220px';
  expect(fullScreen().getBoundingClientRect().right).toBeLessThanOrEqual(
    player.getBoundingClientRect().right,
  );

  // Nothing is left that the play key of a headset could start again behind a lock.
  const shown = video();
  await unmount();
  // Reaching this state takes more than leaving the page: the source has to be removed and the
  // element loaded again, as closeSound does. The state settles a moment later, hence the poll.
  await expect.poll(() => shown.networkState).toBe(shown.NETWORK_EMPTY);
});
