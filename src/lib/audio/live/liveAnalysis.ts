/**
 * Records a voice and follows its pitch meanwhile. What is measured live only helps the person while
 * they speak: figures to keep come from the finished recording.
 */
import { decodeAudioMono } from '#lib/kit/media/play/decodeAudio.ts';
import { describeCaptureChain } from '#lib/kit/media/record/captureChain.ts';
import {
  openMicrophone,
  releaseMicrophone,
  startAudioRecorder,
  type MicrophoneRefusal,
} from '#lib/kit/media/record/voiceRecorder.ts';
import type { QualityProfile } from '../analysis/quality.ts';
import { createPitchStream, type PitchStream } from './pitchStream.ts';

export const LIVE_SAMPLE_RATE = 16_000;
/** The most that an analyser can look back on: two seconds, or less at a higher rate. */
const ANALYSER_SIZE = 32_768;
const LIVE_POLL_MS = 100;

export interface LiveTake {
  readonly bytes: Uint8Array<ArrayBuffer>;
  /** The recording as one channel, at `LIVE_SAMPLE_RATE`. */
  readonly samples: Float32Array;
}

/** Must be finished or discarded, whichever way the person leaves. */
export interface LiveAnalysis extends Omit<PitchStream, 'push'> {
  readonly captureChain: string;
  /** Whether the microphone has stopped by itself, as at a phone call. */
  isCut(): boolean;
  /** Null when nothing was recorded. Fails for a recording that can't be read. */
  finish(): Promise<LiveTake | null>;
  discard(): Promise<void>;
}

/** Answers null when the person gave up meanwhile, or the journal was locked. */
export const startLiveAnalysis = async (
  profile: QualityProfile,
  signal?: AbortSignal,
): Promise<LiveAnalysis | MicrophoneRefusal | null> => {
  if (signal?.aborted) return null;
  const microphone = await openMicrophone(true);
  if (typeof microphone === 'string') return microphone;

  let context: AudioContext | undefined;
  try {
    const captureChain = await describeCaptureChain(microphone);
    if (signal?.aborted || !microphone.active) {
      releaseMicrophone(microphone);
      return null;
    }
    const analyser = openAnalyser(microphone);
    context = analyser.context as AudioContext;
    const recorder = startAudioRecorder(microphone);
    const stream = createPitchStream(LIVE_SAMPLE_RATE, profile);
    const stopListening = listen(context, analyser, stream);
    let isCut = false;
    void recorder.ended.then(() => (isCut = true));

    let ending: Promise<Uint8Array<ArrayBuffer> | undefined> | undefined;
    const end = async () => {
      try {
        return await recorder.stop();
      } finally {
        await stopListening();
      }
    };
    // Whoever leaves while a take is being finished discards it as well.
    const endOnce = () => (ending ??= end());

    return {
      captureChain,
      read: stream.read,
      recentFrames: stream.recentFrames,
      secondsCaptured: stream.secondsCaptured,
      isCut: () => isCut,
      async finish() {
        const bytes = await endOnce();
        return bytes ? { bytes, samples: await decodeTakeAudio(bytes) } : null;
      },
      async discard() {
        await endOnce();
      },
    };
  } catch (error) {
    releaseMicrophone(microphone);
    await context?.close();
    throw error;
  }
};

export const decodeTakeAudio = (bytes: Uint8Array): Promise<Float32Array> =>
  decodeAudioMono(bytes, LIVE_SAMPLE_RATE);

/** Some browsers take a microphone only at its own sample rate (seen in Firefox 140). */
const openAnalyser = (microphone: MediaStream) => {
  try {
    return connectAnalyser(microphone, new AudioContext({ sampleRate: LIVE_SAMPLE_RATE }));
  } catch {
    return connectAnalyser(microphone, new AudioContext());
  }
};

const connectAnalyser = (microphone: MediaStream, context: AudioContext) => {
  try {
    const analyser = new AnalyserNode(context, { fftSize: ANALYSER_SIZE });
    let sound: AudioNode = context.createMediaStreamSource(microphone);
    if (context.sampleRate > LIVE_SAMPLE_RATE) {
      // What the lower rate can't hold would come back as other tones.
      for (const Q of [-5.3, 2.3]) {
        sound = sound.connect(new BiquadFilterNode(context, { frequency: 7000, Q }));
      }
    }
    sound.connect(analyser);
    return analyser;
  } catch (error) {
    void context.close();
    throw error;
  }
};

/** Passes on as many samples as the clock of the sound has moved by. */
const listen = (context: AudioContext, analyser: AnalyserNode, stream: PitchStream) => {
  const heard = new Float32Array(ANALYSER_SIZE);
  const step = context.sampleRate / LIVE_SAMPLE_RATE;
  const mostAtOnce = Math.floor(ANALYSER_SIZE / step);
  let heardUntil = context.currentTime;
  const timer = setInterval(() => {
    // Safari may leave it stopped after a phone call (seen in December 2026).
    if (context.state !== 'running') context.resume().catch(() => undefined);
    analyser.getFloatTimeDomainData(heard);
    const now = context.currentTime;
    const count = Math.min(mostAtOnce, Math.round((now - heardUntil) * LIVE_SAMPLE_RATE));
    heardUntil = now;
    if (count > 0) stream.push(takeNewest(heard, count, step));
  }, LIVE_POLL_MS);
  return () => {
    clearInterval(timer);
    return context.close();
  };
};

/** The last samples, each `step` of those that were heard after the one before. */
const takeNewest = (heard: Float32Array, count: number, step: number) => {
  if (step === 1) return heard.subarray(heard.length - count);
  return Float32Array.from({ length: count }, (_, index) => {
    const at = heard.length - 1 - (count - 1 - index) * step;
    const before = Math.floor(at);
    const part = at - before;
    return part === 0 ? heard[before] : heard[before] * (1 - part) + heard[before + 1] * part;
  });
};
