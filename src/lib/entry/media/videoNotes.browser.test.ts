/*
 * Runs takeVideoNote and startVideoRecording in a real browser, with files handed to a held file
 * chooser, a simulated phone and the browser's own camera interface. Results are judged by three
 * things: the bytes that come back, the toasts shown meanwhile, and whether the camera stream is
 * still active. Toasts, spies and timers are shared by the whole page, so they are reset around
 * each test, and choose resets the toasts again for each file.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { RECORDING_MAX_BYTES } from '#lib/kit/media/import/mediaLimits.ts';
import { decodeAudioMono } from '#lib/kit/media/play/decodeAudio.ts';
import { probePlayable } from '#lib/kit/media/record/probePlayable.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { enterPhone } from '../../../../test/device.ts';
import { chooseFiles, holdFileChooser } from '../../../../test/picking.ts';
import { blueVideo, recordVideo } from '../../../../test/recordings.ts';
import { PICKER_BEHAVIOUR } from '../../../phone-shell/photoPickers.ts';
import { takeVideoNote } from './videoNotes.ts';
import { startVideoRecording, type VideoRecorder } from './videoRecorder.ts';

const messages = () => toasts().map(({ message }) => message);

beforeEach(() => {
  runSessionResetHooks();
  vi.spyOn(console, 'error').mockReturnValue();
  holdFileChooser();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const onCompressing = vi.fn();
/**
 * Shared by the tests: nothing keeps the controller, so this signal stays unaborted and no run
 * ends early because of it.
 */
const options = { signal: new AbortController().signal, onCompressing };

const choose = async (bytes: BlobPart, type = 'video/webm') => {
  runSessionResetHooks();
  onCompressing.mockClear();
  // Not awaited yet: the answer can only settle once chooseFiles has handed over the file below.
  const answer = takeVideoNote('file', options);
  await chooseFiles(new File([bytes], 'note', { type }));
  return { video: await answer, said: messages(), compressed: onCompressing.mock.calls.length };
};

/** The same video in a file as large as wanted: what is added says that it means nothing. */
const blowUp = (video: Uint8Array, size: number) => {
  const file = new Uint8Array(size);
  file.set(video);
  // Nine bytes go to the header: five set in the next line and four for the length. With a video
  // of 1000 bytes and a size of 5000, rest is 3991, and 1000 + 9 + 3991 fills the file exactly.
  const rest = size - video.length - 9;
  file.set([0xec, 0x01, 0, 0, 0], video.length);
  new DataView(file.buffer).setUint32(video.length + 5, rest);
  return file;
};

test('a video that fits is kept byte for byte; what is none is refused', async () => {
  const video = blueVideo();
  expect(await choose(video)).toEqual({ video, said: [], compressed: 0 });
  expect(await choose(video, '')).toMatchObject({ video });
  for (const [bytes, type, reason] of [
    [video, 'audio/webm', 'That file isn’t a video.'],
    ['only words', 'video/mp4', 'That file isn’t a video.'],
    ['    ftypisom and nothing else', 'video/mp4', 'This device can’t play that file’s format.'],
  ] as const) {
    expect(await choose(bytes, type)).toEqual({ video: undefined, said: [reason], compressed: 0 });
  }
});

test('a video that is too large is made smaller, with its sound, while the screen stays on', async () => {
  const release = vi.fn();
  const screenLock = { release } as unknown as WakeLockSentinel;
  vi.spyOn(navigator.wakeLock, 'request').mockResolvedValue(screenLock);
  // One byte over is the smallest size that prepareVideo sends to be encoded anew, since it
  // compares with >.
  const large = blowUp(await recordVideo(1500), RECORDING_MAX_BYTES + 1);
  const { video, said, compressed } = await choose(large);
  expect(release).toHaveBeenCalledOnce();
  expect(said).toEqual([]);
  expect(compressed).toBe(1);
  expect(video!.length).toBeLessThan(RECORDING_MAX_BYTES);
  expect(await probePlayable(new Blob([video!]), 'video')).toMatchObject({ playable: true });
  const sound = await decodeAudioMono(video!, 16_000);
  expect(Math.max(...sound)).toBeGreaterThan(0.01);

  // Without a type to record in, there is no smaller video, and prepareVideo refuses the same file
  // that passed above.
  vi.spyOn(MediaRecorder, 'isTypeSupported').mockReturnValue(false);
  expect((await choose(large)).said).toEqual([expect.stringContaining('too large')]);
});

test('a phone that refuses says why', async () => {
  const { memory } = enterPhone();
  // failureText compares the first text as a whole, looks for 'too-large' within the second, and
  // has only the general message for the third. The toasts pile up, so their order is checked too.
  for (const refusal of ['camera permission denied', 'video-too-large', 'something else']) {
    await memory.set(PICKER_BEHAVIOUR, { refusal });
    expect(await takeVideoNote('camera', options)).toBeUndefined();
  }
  expect(messages()).toEqual([
    expect.stringContaining('camera is off'),
    expect.stringContaining('too large to store'),
    'Couldn’t open the file picker.',
  ]);
});

test('a video whose recorder fails is kept up to there', async () => {
  const recorder = (await startVideoRecording(options.signal)) as VideoRecorder;
  await new Promise((resolve) => setTimeout(resolve, 1000));
  // Firefox fails in the same way when the phone is turned.
  recorder.stream.addTrack(recorder.stream.getTracks()[0].clone());
  await recorder.ended;
  expect((await recorder.stop())!.length).toBeGreaterThan(0);
  expect(recorder.stream.active).toBe(false);
});

test('the camera stops by itself after a minute, and is released', async () => {
  // Only these two are faked: the limit of a minute hangs on setTimeout, while the recorder itself
  // runs in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const recorder = (await startVideoRecording(options.signal)) as VideoRecorder;
  await vi.advanceTimersByTimeAsync(59_000);
  expect(recorder.stream.active).toBe(true);
  await vi.advanceTimersByTimeAsync(1000);
  await recorder.ended;
  await Promise.resolve();
  expect(recorder.stream.active).toBe(false);
  vi.useRealTimers();
  expect(await recorder.stop()).toBeInstanceOf(Uint8Array);

  // The two outcomes differ: giving up yields undefined without a reason, while a camera that
  // can't be opened yields 'unavailable'.
  expect(await startVideoRecording(AbortSignal.abort())).toBeUndefined();
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new Error('denied'));
  expect(await startVideoRecording(options.signal)).toBe('unavailable');
});
