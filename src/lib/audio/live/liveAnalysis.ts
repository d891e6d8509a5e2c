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
/** The most that an analyser can look back on: two seconds. */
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
    context = new AudioContext({ sampleRate: LIVE_SAMPLE_RATE });
    const analyser = new AnalyserNode(context, { fftSize: ANALYSER_SIZE });
    context.createMediaStreamSource(microphone).connect(analyser);
    const recorder = startAudioRecorder(microphone);
    const stream = createPitchStream(LIVE_SAMPLE_RATE, profile);
    const stopListening = listen(context, analyser, stream);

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

/** Passes on as many samples as the clock of the sound has moved by. */
const listen = (context: AudioContext, analyser: AnalyserNode, stream: PitchStream) => {
  const heard = new Float32Array(ANALYSER_SIZE);
  let heardUntil = context.currentTime;
  const timer = setInterval(() => {
    analyser.getFloatTimeDomainData(heard);
    const now = context.currentTime;
    const count = Math.min(ANALYSER_SIZE, Math.round((now - heardUntil) * LIVE_SAMPLE_RATE));
    heardUntil = now;
    if (count > 0) stream.push(heard.subarray(ANALYSER_SIZE - count));
  }, LIVE_POLL_MS);
  return () => {
    clearInterval(timer);
    return context.close();
  };
};
