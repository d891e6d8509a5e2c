/*
 * Runs the live analysis in a real browser, with an oscillator in place of the microphone. Before
 * each test the fake stream is set up and AudioContext is replaced by a class that remembers its
 * instances. The tests then finish, discard, interrupt or break a take, and check that the track
 * has ended and the remembered contexts are closed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { median } from '#lib/data/voice/track.ts';
import { trackPitch } from '../analysis/pitch.ts';
import { PRACTICE_PROFILE } from '../analysis/quality.ts';
import { LIVE_SAMPLE_RATE, startLiveAnalysis, type LiveAnalysis } from './liveAnalysis.ts';

/** A microphone that hears a tone of 220 Hz. */
const hearTone = () => {
  const context = new AudioContext();
  const microphone = context.createMediaStreamDestination();
  const voice = new OscillatorNode(context, { frequency: 220 });
  // Half the full level stays well below the clipping limit of 0.98, so the tone passes the
  // practice checks.
  voice.connect(new GainNode(context, { gain: 0.5 })).connect(microphone);
  voice.start();
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(microphone.stream);
  // The same track that the analysis is given, so a test can end it or see that it was stopped.
  return microphone.stream.getTracks()[0];
};

/** The states of all that analyse from now on. */
const watchContexts = () => {
  const contexts: AudioContext[] = [];
  const Original = AudioContext;
  vi.stubGlobal(
    'AudioContext',
    class extends Original {
      constructor(options?: AudioContextOptions) {
        super(options);
        contexts.push(this);
      }
    },
  );
  return contexts;
};

let track: MediaStreamTrack;
let contexts: AudioContext[];
/**
 * With no context remembered this checks the track alone.
 */
const expectReleased = () =>
  expect([track.readyState, ...contexts.map(({ state }) => state)]).toEqual([
    'ended',
    ...contexts.map(() => 'closed'),
  ]);

/** A busy machine drops samples now and then, which bends the frames around them. */
const expectTone = (live: LiveAnalysis) =>
  expect(median(live.recentFrames(50).map(({ hz }) => hz ?? 0))).toBeCloseTo(220, 0);

beforeEach(async () => {
  // Browsers keep a page silent until somebody touches it.
  await userEvent.click(document.body);
  track = hearTone();
  // Has to come after hearTone: the context of the fake microphone would otherwise be in the list,
  // and nobody closes that one.
  contexts = watchContexts();
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('a voice is followed while it speaks, and handed over as a recording', async () => {
  // A start may also give null or 'denied'; the cast leaves that out, and the next use would fail.
  const live = (await startLiveAnalysis(PRACTICE_PROFILE)) as LiveAnalysis;
  expect(live.captureChain).toMatch(/ec=/);
  // The method is handed over without its object, so it must work without `this`.
  await expect.poll(live.secondsCaptured).toBeGreaterThan(1);
  // Frames without a pitch count as 0 in this median, so a voice lost for most of the time fails
  // too.
  expectTone(live);
  expect(live.read().failed).toEqual([]);

  const take = await live.finish();
  expectReleased();
  expect(take!.bytes.length).toBeGreaterThan(100);
  expect(trackPitch(take!.samples, LIVE_SAMPLE_RATE).stats!.medianHz).toBeCloseTo(220, 0);

  const captured = live.secondsCaptured();
  // Discarding after finishing must do no harm, and the count has to stand still afterwards.
  await live.discard();
  await new Promise((resolve) => setTimeout(resolve, 250));
  expect(live.secondsCaptured()).toBe(captured);
});

test('a take knows that its microphone has gone, and keeps what it heard', async () => {
  const live = (await startLiveAnalysis(PRACTICE_PROFILE)) as LiveAnalysis;
  await expect.poll(live.secondsCaptured).toBeGreaterThan(0.5);
  expect(live.isCut()).toBe(false);
  // Calling stop() fires no ended event, so isCut can't rely on that event alone.
  track.stop();
  await expect.poll(live.isCut).toBe(true);
  expect((await live.finish())!.samples.length).toBeGreaterThan(1600);
  expectReleased();
});

test('a voice is followed again after a phone call', async () => {
  const live = (await startLiveAnalysis(PRACTICE_PROFILE)) as LiveAnalysis;
  // Stands in for the call. The test never resumes the context, so the analysis has to do it.
  await contexts[0].suspend();
  const before = live.secondsCaptured();
  await expect.poll(live.secondsCaptured).toBeGreaterThan(before + 0.5);
  await live.discard();
  expectReleased();
});

test('a microphone that keeps to its own rate is followed all the same', async () => {
  // Taken before the spy is set, or the replacement would call itself. It is a plain function, not
  // an arrow, because it needs the context as `this`.
  const join = AudioContext.prototype.createMediaStreamSource;
  vi.spyOn(AudioContext.prototype, 'createMediaStreamSource').mockImplementation(function (
    this: AudioContext,
    stream,
  ) {
    if (this.sampleRate === LIVE_SAMPLE_RATE) throw new DOMException('no', 'NotSupportedError');
    return join.call(this, stream);
  });
  const live = (await startLiveAnalysis(PRACTICE_PROFILE)) as LiveAnalysis;
  await expect.poll(live.secondsCaptured).toBeGreaterThan(1);
  // The first context has the live rate and is refused; the second runs faster. Both must be
  // closed at the end.
  expect(contexts.map(({ sampleRate }) => sampleRate > LIVE_SAMPLE_RATE)).toEqual([false, true]);
  expectTone(live);
  await live.discard();
  expectReleased();
});

test('a page that stood still goes on with what the analyser still holds', async () => {
  const live = (await startLiveAnalysis(PRACTICE_PROFILE)) as LiveAnalysis;
  const now = contexts[0].currentTime;
  const before = live.secondsCaptured();
  // The clock jumps by 3 seconds and then stands still, so the count moves on once. Only 2.048
  // seconds are added, and the rest of the gap is lost.
  const clock = vi.spyOn(contexts[0], 'currentTime', 'get').mockReturnValue(now + 3);
  await expect.poll(live.secondsCaptured).toBeGreaterThan(before);
  expect(live.secondsCaptured() - before).toBeCloseTo(2.048);
  clock.mockRestore();
  await live.discard();
  expectReleased();
});

test('nobody is listened to after they gave up', async () => {
  const givingUp = new AbortController();
  // Not awaited yet, so that the abort arrives while the start is still under way.
  const asked = startLiveAnalysis(PRACTICE_PROFILE, givingUp.signal);
  givingUp.abort();
  expect(await asked).toBeNull();
  expectReleased();
});

test('nobody is listened to behind a lock', async () => {
  const asked = startLiveAnalysis(PRACTICE_PROFILE);
  // Called while the start is pending: the reset has to reach a take that nobody holds yet.
  runSessionResetHooks();
  expect(await asked).toBeNull();
  expectReleased();
});

test('a start that fails halfway leaves nothing open', async () => {
  // Recording fails when the stream and a context are already open, so both have to be released
  // before the error is passed on.
  vi.spyOn(MediaRecorder.prototype, 'start').mockImplementation(() => {
    throw new Error('no encoder');
  });
  await expect(startLiveAnalysis(PRACTICE_PROFILE)).rejects.toThrow('no encoder');
  // Without this, an empty list would let the check for closed contexts pass.
  expect(contexts).toHaveLength(1);
  expectReleased();
});

test('a refused microphone is told apart', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // hearTone has already put a spy here, and this only changes its answer. A refusal comes back as
  // a value instead of an error.
  vi.mocked(navigator.mediaDevices.getUserMedia).mockRejectedValue(
    new DOMException('no', 'NotAllowedError'),
  );
  expect(await startLiveAnalysis(PRACTICE_PROFILE)).toBe('denied');
});
