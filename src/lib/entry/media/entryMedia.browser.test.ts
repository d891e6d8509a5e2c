/*
 * Drives the real entry editor in a browser, from picking or recording media to the saved entry
 * and the files behind it. Before each test a journal is opened, and its file store becomes the
 * active photo store, so a test can compare what the page shows with what is stored. A lock is
 * played by a failed boot event followed by an unmount; rendering an editor for the same day again
 * then shows what came back. Media work runs on its own time, so the helpers poll the page before
 * they act or judge.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page as screen } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { setLockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { clearPendingPhotos } from '#lib/data/photos/pendingPhotos.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { RECORDING_MAX_BYTES } from '#lib/kit/media/import/mediaLimits.ts';
import { stepBack } from '#lib/kit/record/route.test.svelte.ts';
import { currentBoot, dispatchBootEvent } from '#lib/lock/start/boot.svelte.ts';
import { sessionLock } from '#lib/lock/session/openJournal.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { enterPhone } from '../../../../test/device.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser } from '../../../../test/picking.ts';
import { drawPicture } from '../../../../test/pictures.ts';
import { blueVideo, recordVoice } from '../../../../test/recordings.ts';
import { PICKER_BEHAVIOUR, type PickerBehaviour } from '../../../phone-shell/photoPickers.ts';
import EntryEditor from '../EntryEditor.svelte';
import CameraPreview from './CameraPreview.svelte';
import { takeHeldMedia } from './heldMedia.ts';

// Both route modules resolve to the same test module that `stepBack` comes from, so a step back in
// a test reaches the navigation that the editor uses.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Waits until the element exists and is neither disabled nor aria-disabled. A missing element
 * gives undefined, which isn't true, so the poll goes on and doesn't throw.
 */
const press = async (selector: string) => {
  const isReady = () => find(selector)?.matches(':not(:disabled, [aria-disabled="true"])');
  await expect.poll(isReady).toBe(true);
  find(selector)!.click();
};
const pressNamed = (name: string) => screen.getByRole('button', { name }).first().click();
/**
 * Undefined when the chip has no badge, so checks for "nothing there" compare with undefined and
 * not with '0'.
 */
const badge = (section: string) => find(`[data-section-chip="${section}"] b`)?.textContent;

let files: Awaited<ReturnType<typeof openJournal>>['files'];

beforeEach(async () => {
  runSessionResetHooks();
  localStorage.clear();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  holdFileChooser();
  const opened = await openJournal();
  ({ files } = opened);
  setActivePhotoStore(files);
  // Another journal's: what the test before has left to a lock can't be opened.
  sessionLock.adopt(crypto.getRandomValues(new Uint8Array(32)), opened.db);
  // Sent only from the booting state; a boot that has already moved on is left as it is.
  if (currentBoot().status === 'booting') dispatchBootEvent({ type: 'journal-opened', journal });
});
afterEach(() => {
  setActivePhotoStore(undefined);
  // The last test sets this flag and clears it halfway through; clearing it here too keeps a
  // failure in between from reaching the next test.
  setLockedSinceLeave(false);
  clearPendingPhotos();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const open = (section: string) => press(`[data-section-chip="${section}"]`);
/**
 * Same day at each call, which is how a second editor finds what the first one left. The seeded
 * mood matters as well, since a draft without a mood isn't saved, and 'photos' belongs to the
 * writing step, where the media chips are.
 */
const writeEntry = () =>
  render(EntryEditor, { epochDay: today - 1, seedMood: 4, openSection: 'photos' });
const save = async () => {
  await press('[data-save]');
  await expect.poll(() => find('[data-entry-saved]')).not.toBeNull();
};

test('a photo, a voice note and a video note are saved, shown again, and removed with their files', async () => {
  const editor = await writeEntry();
  await press('[data-add-photo]');
  await chooseFiles(await drawPicture(60, 80), await drawPicture(80, 60));
  // Nothing is saved before each photo has its day.
  await press('[data-photo-day-save]');
  // Two photos were chosen and one has its day, so the question about the second still holds back
  // the save.
  expect(find('[data-save]')).toHaveProperty('disabled', true);
  // Skipping declines the day and not the photo: both are counted afterwards.
  await press('[data-photo-day-skip]');
  await expect.poll(() => badge('photos')).toBe('2');

  for (const section of ['voice', 'video']) {
    await open(section);
    await press('[data-record="idle"]');
    await expect.poll(() => find('[data-record="running"]')).not.toBeNull();
    // A plain wait, as the page shows nothing to poll for: the recording needs some length before
    // it is ended.
    await new Promise((resolve) => setTimeout(resolve, 400));
    expect(find('[data-save]')).toHaveProperty('disabled', true);
    // Whoever opens another section has finished.
    await (section === 'voice' ? press('[data-record="running"]') : open('photos'));
    await expect.poll(() => badge(section)).toBe('1');
  }
  // Nor does a chooser that is given up hold back the save.
  await open('voice');
  await press('[data-add-recording-file]');
  // Called without files, this is the chooser that was closed with nothing picked.
  await chooseFiles();
  // Nor does a microphone that was asked for, and neither allowed nor refused.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValueOnce(new Promise(() => {}));
  // This one request gets a promise that never settles. Opening another section must be enough to
  // free the save, or `save` below would wait until it times out.
  await press('[data-record="idle"]');
  await open('photos');
  await save();
  await editor.unmount();
  expect(files.names()).toHaveLength(6);

  const [entry] = await journal.entries.entriesForDay(today - 1);
  // Empty objects match whatever fields there are, but the array lengths must agree: two photos,
  // one recording, one video.
  expect(entry).toMatchObject({ photos: [{}, {}], recordings: [{}], videos: [{}] });
  await render(EntryEditor, { entryId: entry.id });
  await open('photos');
  await pressNamed('Star photo');
  // Asks the journal and not the page: the star is stored at once, before the entry is saved
  // again.
  await expect.poll(async () => (await journal.photos.inJournal())[0].starred).toBe(true);
  await pressNamed('Remove photo');
  await pressNamed('Remove photo');
  // The newest toast belongs to the second removal. Its action brings that photo back, so the
  // count goes from none to '1' before the photo is removed for good.
  toasts().at(-1)!.onAction!();
  await expect.poll(() => badge('photos')).toBe('1');
  await pressNamed('Remove photo');
  await open('voice');
  await expect.poll(() => find('[data-voice-player] audio')).not.toBeNull();
  await pressNamed('Remove recording');
  await open('video');
  await expect.poll(() => find('.video-note video')).not.toBeNull();
  await pressNamed('Remove video note');
  await save();
  // Once the save has gone through, no toast may still offer to bring back something whose file is
  // being deleted.
  expect(toasts().filter(({ actionLabel }) => actionLabel)).toEqual([]);
  await expect.poll(() => files.names()).toEqual([]);
});

test('what the camera sees comes into view, however long its first picture takes', async () => {
  const region = document.createElement('main');
  region.dataset.appScrollRegion = '';
  region.style.cssText = 'height: 500px; overflow-y: auto';
  // The section ends at about 340 of the region's 500 pixels, so it is in view at first. A picture
  // that adds more than the remaining 160 or so pushes its end out of sight, and then only
  // scrolling can satisfy the last check.
  region.innerHTML = `<div style="height: 300px"></div>
    <section data-editor-section><p data-video-actions style="height: 40px"></p></section>
    <div style="height: 500px"></div>`;
  document.body.append(region);
  const target = region.querySelector('section')!;
  // Without a track the video has no size yet; the track follows after 300 ms, as from a slow
  // camera.
  const stream = new MediaStream();
  await render(CameraPreview, { target, props: { stream, compressing: false } });

  await new Promise((resolve) => setTimeout(resolve, 300));
  const canvas = Object.assign(document.createElement('canvas'), { width: 300, height: 400 });
  stream.addTrack(canvas.captureStream().getVideoTracks()[0]);
  // A canvas stream takes a frame when the canvas changes, so the drawing comes after the track
  // was added.
  canvas.getContext('2d')!.fillRect(0, 0, 300, 400);
  await expect.poll(() => find('.preview video')).toHaveProperty('videoHeight', 400);
  const bottomOf = (element: Element) => element.getBoundingClientRect().bottom;
  await expect.poll(() => bottomOf(region) - bottomOf(target)).toBeGreaterThan(0);
  region.remove();
});

test('a voice note ends with its microphone, and says so until the next, which hears no other', async () => {
  // Without a replacement the spy calls through to the real microphone; it is here for its
  // recorded result, the stream whose track is stopped below.
  const microphone = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  await writeEntry();
  await open('voice');
  await press('[data-record="idle"]');
  await expect.poll(() => find('[data-record="running"]')).not.toBeNull();
  await new Promise((resolve) => setTimeout(resolve, 400));
  (await microphone.mock.results[0].value).getTracks()[0].stop();
  await expect.poll(() => badge('voice')).toBe('1');
  await expect.element(screen.getByText(/^The microphone stopped/)).toBeVisible();

  // It can be played once its length is known.
  await expect
    .poll(() => Number(find('[data-transport-scrub]')?.ariaValueMax))
    .toBeGreaterThan(0.1);
  const note = find('audio') as HTMLAudioElement;
  // The note lasts less than a second and would pause by itself at its end. Looped, it can be
  // found paused only because the new recording stopped it.
  note.loop = true;
  await pressNamed('Play');
  await expect.poll(() => find('[data-transport-toggle]')?.ariaLabel).toBe('Pause');
  await press('[data-record="idle"]');
  expect(note.paused).toBe(true);
  await press('[data-record="running"]');
  // The notice about the lost microphone goes with the next recording.
  expect(find('[data-microphone-gone]')).toBeNull();
  await save();
});

test('a lock takes no new photo or recording, and leaving asks before it does', async () => {
  const locked = await writeEntry();
  await press('[data-add-photo]');
  await chooseFiles(await drawPicture(60, 80));
  await press('[data-photo-day-save]');
  await open('voice');
  await press('[data-record="idle"]');
  await expect.poll(() => find('[data-record="running"]')).not.toBeNull();
  // The editor holds the step back while a recording runs: it goes from writing to body and stays
  // open, and the resumed draft is expected on that step below.
  expect(stepBack()).toBe(false);
  await new Promise((resolve) => setTimeout(resolve, 400));
  dispatchBootEvent({ type: 'boot-failed', message: 'the journal has locked' });
  await locked.unmount();

  const otherDay = await render(EntryEditor, { epochDay: today, openSection: 'photos' });
  // An enabled save shows that this editor has finished looking for earlier work; before that, a
  // missing badge would prove nothing.
  await expect.poll(() => find('[data-save]:enabled')).not.toBeNull();
  expect(badge('photos')).toBeUndefined();
  await otherDay.unmount();
  await writeEntry();
  // Back on the step to which the person had gone.
  await expect.poll(() => find('[data-entry-step="body"]')).not.toBeNull();
  // From body on to writing, where photos and voice have their chips.
  await press('[data-entry-continue]');
  await expect.poll(() => [badge('photos'), badge('voice')]).toEqual(['1', '1']);
  await save();
  const [{ photos }] = await journal.entries.entriesForDay(today - 1);
  // The photo that came back is stored once, not doubled by the lock.
  expect(photos).toHaveLength(1);
});

test('photos that a lock finds half ready come back to their entry, and are asked for their day', async () => {
  const locked = await writeEntry();
  await press('[data-add-photo]');
  await chooseFiles(await drawPicture(60, 80), await drawPicture(80, 60));
  dispatchBootEvent({ type: 'boot-failed', message: 'the journal has locked' });
  await locked.unmount();

  const writeOther = () =>
    render(EntryEditor, { epochDay: today, seedMood: 2, openSection: 'photos' });
  const other = await writeOther();
  await press('[data-add-photo]');
  await chooseFiles(await drawPicture(40, 40));
  await other.unmount();
  const otherAgain = await writeOther();
  await press('[data-photo-day-skip]');
  // One answer is enough and the count is '1', not '3': the two photos waiting for the day before
  // haven't mixed in.
  await expect.poll(() => badge('photos')).toBe('1');
  await otherAgain.unmount();

  await writeEntry();
  // Neither photo had its day when the lock came, so both questions are asked again, one after the
  // other.
  await press('[data-photo-day-save]');
  await press('[data-photo-day-skip]');
  await expect.poll(() => badge('photos')).toBe('2');
});

/**
 * The lock comes first and the unmount after it, as when the lock screen takes the editor's place.
 */
const lockUnder = async (editor: { unmount(): Promise<void> }) => {
  dispatchBootEvent({ type: 'boot-failed', message: 'the journal has locked' });
  await editor.unmount();
};

test('an entry that comes back without the photo that ended with the app says so, once', async () => {
  const ended = await writeEntry();
  await press('[data-add-photo]');
  await chooseFiles(await drawPicture(60, 80));
  await press('[data-photo-day-save]');
  await expect.poll(() => badge('photos')).toBe('1');
  await lockUnder(ended);
  const entry = { id: undefined, epochDay: today - 1 };
  // Takes the held media out before the editor returns. The kept draft still knows of a photo, but
  // the photo itself is gone, as after the end of the app.
  await takeHeldMedia(entry, new Uint8Array(32), () => true);

  const told = () => toasts().filter(({ message }) => message.includes('photos and recordings'));
  const again = await writeEntry();
  await expect.poll(told).toHaveLength(1);
  await lockUnder(again);
  await writeEntry();
  // Waits until the second return has settled, so that a repeated notice would have had its chance
  // to appear.
  await expect.poll(() => find('[data-save]:enabled')).not.toBeNull();
  expect(told()).toHaveLength(1);
});

// Each row names the section, the buttons to press in order, and what makes the file. For photos
// the first button asks for the camera, which is refused below, and the second opens the file
// chooser instead.
test.each([
  [
    'voice',
    ['[data-add-recording-file]'],
    async () => new File([await recordVoice(400)], '', { type: 'audio/webm' }),
  ],
  ['video', ['[data-add-video-file]'], blueVideo],
  ['photos', ['[data-capture-photo]', '[data-progress-file]'], () => drawPicture(60, 80)],
])(
  'a file that is chosen while the journal locks comes back: %s',
  async (section, way, makeFile) => {
    const file = await makeFile();
    vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new Error('no camera'));
    const locked = await writeEntry();
    if (section !== 'photos') await open(section);
    for (const button of way) await press(button);
    await lockUnder(locked);
    // The chooser was opened by an editor that has gone by now, so the file arrives with no editor
    // on the page to take it.
    await chooseFiles(file);

    await writeEntry();
    if (section === 'photos') await press('[data-photo-day-save]');
    await expect.poll(() => badge(section)).toBe('1');
  },
);

test('a video that the lock finds half ready is made smaller after the unlock', async () => {
  const large = new Uint8Array(RECORDING_MAX_BYTES + 1);
  // One byte over the limit makes the video too large to keep as it is. The real video stands at
  // the start and zeros fill the rest.
  large.set(blueVideo());
  const locked = await writeEntry();
  await open('video');
  await press('[data-add-video-file]');
  await chooseFiles(large);
  const compressing = () => expect.element(screen.getByText('Compressing…')).toBeVisible();
  await compressing();
  await lockUnder(locked);
  await writeEntry();
  // Seen a second time, the message shows that the work is taken up again after the unlock and not
  // lost with the first editor.
  await compressing();
  await expect.poll(() => badge('video')).toBe('1');
});

test('a video that the phone’s camera brings back to a lock screen waits for its entry', async () => {
  const { memory } = enterPhone();
  const video = blueVideo();
  const behaviour: PickerBehaviour = { files: [new Blob([video])], trimmed: true };
  await memory.set(PICKER_BEHAVIOUR, behaviour);
  const before = await writeEntry();
  await open('video');
  setLockedSinceLeave(true);
  await press('[data-capture-video]');
  // Waits for the end of the capture; only then does the missing badge show that the video was
  // held back.
  await expect.poll(() => find('[data-capture-video][aria-busy="false"]')).not.toBeNull();
  expect(badge('video')).toBeUndefined();
  await before.unmount();

  setLockedSinceLeave(false);
  await writeEntry();
  await expect.poll(() => badge('video')).toBe('1');
  // The editor was asked to open photos, yet the section of the returned video is open.
  expect(find('#editor-section-video')).not.toBeNull();
  await press('[data-capture-video]');
  await expect.poll(() => badge('video')).toBe('2');
  // The whole list in order: the first capture tells of its return, the second, made while
  // unlocked, of its trimming, and neither message comes twice.
  expect(toasts().map(({ message }) => message)).toEqual([
    'That came back while the app was locked. It’s ready here.',
    'Video shortened to its first minute.',
  ]);
});
