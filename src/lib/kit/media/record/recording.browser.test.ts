/*
 * Runs recording, importing and probing in a real browser, with a microphone that it hands out.
 * The tests follow a stream from the request to its release and look at the state of its tracks,
 * at the messages shown and at the bytes recorded. Streams, locks and messages are shared by the
 * whole page, so the hooks of a lock run before each test, and replaced browser functions are put
 * back after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { chooseFiles, holdFileChooser } from '../../../../../test/picking.ts';
import { forgetLength, recordVoice } from '../../../../../test/recordings.ts';
import { RECORDING_MAX_BYTES } from '../import/mediaLimits.ts';
import { decodeAudioMono } from '../play/decodeAudio.ts';
import { describeCaptureChain } from './captureChain.ts';
import { importAudioFile } from './importAudioFile.ts';
import { probePlayable } from './probePlayable.ts';
import { openMicrophone, startAudioRecorder, startVoiceRecording } from './voiceRecorder.ts';

const messages = () => toasts().map(({ message }) => message);

/** Every stream that the browser hands out from now on. */
const watchStreams = () => {
  const streams: MediaStream[] = [];
  // Bound before the spy takes its place, so that the replacement reaches the real function and
  // not itself.
  const ask = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async (constraints) => {
    const stream = await ask(constraints);
    streams.push(stream);
    return stream;
  });
  // Read anew at each call, so a test sees the tracks as they are at that moment.
  return () => streams.flatMap((stream) => stream.getTracks()).map(({ readyState }) => readyState);
};

beforeEach(() => {
  // Also releases a microphone that an earlier test left on.
  runSessionResetHooks();
  vi.spyOn(console, 'error').mockReturnValue();
  holdFileChooser();
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('the microphone is released whichever way a recording ends', async () => {
  const tracks = watchStreams();
  expect((await recordVoice(300)).length).toBeGreaterThan(100);
  expect(tracks()).toEqual(['ended']);

  const givingUp = new AbortController();
  const late = startVoiceRecording(givingUp.signal);
  // The request is already under way, so the stream still arrives and has to be released. The next
  // call sees the aborted signal before it asks, which is why only two tracks are counted.
  givingUp.abort();
  expect(await late).toBeUndefined();
  expect(await startVoiceRecording(givingUp.signal)).toBeUndefined();
  expect(tracks()).toEqual(['ended', 'ended']);

  const stream = (await openMicrophone()) as MediaStream;
  vi.stubGlobal(
    'MediaRecorder',
    class {
      /**
       * Without this no recording type would be found, and the failing constructor would be met
       * under another name than the one tested.
       */
      static isTypeSupported = () => true;
      constructor() {
        throw new Error('no encoder');
      }
    },
  );
  expect(() => startAudioRecorder(stream)).toThrow('no encoder');
  expect(tracks()).toEqual(['ended', 'ended', 'ended']);
  expect(messages()).toEqual([]);
});

test('the screen stays on while somebody speaks, and no longer', async () => {
  const release = vi.fn();
  const ask = vi.spyOn(navigator.wakeLock, 'request');
  ask.mockResolvedValue({ release } as unknown as WakeLockSentinel);
  const recorder = await startVoiceRecording();
  expect(ask).toHaveBeenCalledOnce();
  expect(release).not.toHaveBeenCalled();
  await recorder!.stop();
  expect(release).toHaveBeenCalledOnce();
});

test('a lock switches the microphone off, and what was said before is still there', async () => {
  const tracks = watchStreams();
  const recorder = await startVoiceRecording();
  const ended = vi.fn();
  void recorder!.ended.then(ended);
  await new Promise((resolve) => setTimeout(resolve, 500));
  // The hook takes the stream out of the map before it stops the tracks. The recorder then stops
  // by itself, but `ended` no longer finds the stream there and stays unsettled.
  runSessionResetHooks();
  expect(tracks()).toEqual(['ended']);
  expect((await recorder!.stop())!.length).toBeGreaterThan(100);
  // Nothing is said about the microphone.
  expect(ended).not.toHaveBeenCalled();

  // The journal locks behind the browser's question.
  const asked = startVoiceRecording();
  // The count of locks rises while the request is pending, so openMicrophone releases the stream
  // as soon as it arrives. It is inactive then, and startVoiceRecording gives up without a
  // message.
  runSessionResetHooks();
  expect(await asked).toBeUndefined();
  expect([tracks(), messages()]).toEqual([['ended', 'ended'], []]);
});

test('a microphone that is unplugged ends a recording, but doesn’t lose it', async () => {
  const stream = (await openMicrophone(true)) as MediaStream;
  const recorder = startAudioRecorder(stream);
  await new Promise((resolve) => setTimeout(resolve, 500));
  // Stopped directly, not through releaseMicrophone: the stream stays in the map, as when a device
  // vanishes, and that lets `ended` settle.
  stream.getTracks().forEach((track) => track.stop());
  await recorder.ended;
  expect((await recorder.stop())!.length).toBeGreaterThan(100);
});

test.each([
  ['NotAllowedError', 'denied'],
  ['NotFoundError', 'unavailable'],
])('a microphone that fails with %s is %s, and the person is told', async (name, refusal) => {
  const failing = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  failing.mockRejectedValue(new DOMException('no', name));
  expect(await openMicrophone()).toBe(refusal);
  expect(await startVoiceRecording()).toBeUndefined();
  // Two failures but one message: openMicrophone only answers with the refusal, and
  // startVoiceRecording is what shows it.
  expect(messages()).toEqual(["Couldn't open the microphone."]);

  // Forgets the calls above, so that the last line proves the refusal came before the browser was
  // asked.
  failing.mockClear();
  vi.spyOn(MediaRecorder, 'isTypeSupported').mockReturnValue(false);
  expect(await openMicrophone()).toBe('unsupported');
  expect(failing).not.toHaveBeenCalled();
});

test('a browser that writes no WebM records what it can', async () => {
  const supports = MediaRecorder.isTypeSupported.bind(MediaRecorder);
  // Rules out the first recording type, so the search goes on to 'audio/mp4'.
  vi.spyOn(MediaRecorder, 'isTypeSupported').mockImplementation(
    (type) => !type.includes('webm') && supports(type),
  );
  const voice = await recordVoice(600);
  // An MP4 file carries this mark in bytes 4 to 7, behind the size of its first box.
  expect(new TextDecoder().decode(voice.subarray(4, 8))).toBe('ftyp');
  // 1600 samples at 16,000 Hz are a tenth of a second, well below the 600 ms asked for.
  expect((await decodeAudioMono(voice, 16_000)).length).toBeGreaterThan(1600);
});

test('the way of a voice into a measurement names device, microphone and processing', async () => {
  const stream = (await openMicrophone(true)) as MediaStream;
  const chain = await describeCaptureChain(stream);
  stream.getTracks().forEach((track) => track.stop());
  // A '|' inside a name is written as '/', so exactly two separators can be expected.
  expect(chain).toMatch(/^[^|]+ \| [^|]+ \| ec=off ns=off agc=off$/);
});

test('a chosen recording is taken if it can be played here', async () => {
  const voice = await recordVoice(600);
  const choose = async (bytes: BlobPart, type = 'audio/webm') => {
    runSessionResetHooks();
    // Not awaited yet: it waits for the file that the next line chooses.
    const answer = importAudioFile();
    await chooseFiles(new File([bytes], 'note', { type }));
    return { bytes: await answer, said: messages() };
  };
  expect(await choose(voice)).toEqual({ bytes: voice, said: [] });
  expect(await decodeAudioMono(voice, 16_000)).toBeInstanceOf(Float32Array);

  // The empty type, the size and the length are refused before the probe. The other two fail to
  // load there, and their first bytes decide: 'ftyp' after four characters is a known container in
  // an unsupported format, plain words aren't media.
  const refusals: [BlobPart, string, string][] = [
    [voice, '', 'That file isn’t audio.'],
    ['only words', 'audio/mpeg', 'That file isn’t audio.'],
    ['    ftypM4A and nothing else', 'audio/mp4', 'This device can’t play that file’s format.'],
    [
      new Uint8Array(RECORDING_MAX_BYTES + 1),
      'audio/wav',
      'That recording is too large to store. Up to 20 MB.',
    ],
    [longWav(), 'audio/wav', 'That recording is too long to open. Up to 2 hours.'],
  ];
  for (const [bytes, type, reason] of refusals) {
    expect(await choose(bytes, type)).toEqual({ bytes: undefined, said: [reason] });
  }
});

/** Says one byte a second, and holds two hours and a second of them. */
const longWav = () => {
  // A header of 44 bytes, then 7201 of sound: at one byte a second, a second more than the 7200
  // allowed.
  const bytes = new Uint8Array(44 + 7201);
  const view = new DataView(bytes.buffer);
  const write = (at: number, text: string) => bytes.set(new TextEncoder().encode(text), at);
  write(0, 'RIFF');
  write(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  view.setUint16(22, 1, true);
  // The bytes per second, from which the length follows. WAV numbers are little-endian, hence the
  // `true`.
  view.setUint32(28, 1, true);
  write(36, 'data');
  return bytes;
};

test('a length that the file doesn’t tell is found; one that loads slowly is let through', async () => {
  const voice = new Blob([forgetLength(await recordVoice(800))]);
  const verdict = await probePlayable(voice, 'audio');
  // A probe that gives up on the length also says playable, but without durationMs; a number here
  // shows that the length was found.
  expect(verdict).toEqual({ playable: true, durationMs: expect.any(Number) });

  // Must come before the probe starts, or its timeout would run on the real clock.
  vi.useFakeTimers();
  // The file never reaches the element, so neither an error nor a length is reported and only the
  // timeout of 30,000 ms can settle the probe.
  vi.spyOn(HTMLMediaElement.prototype, 'src', 'set').mockReturnValue();
  const slow = probePlayable(new Blob(['x']), 'video');
  await vi.advanceTimersByTimeAsync(30_000);
  vi.useRealTimers();
  expect(await slow).toEqual({ playable: true });
});
