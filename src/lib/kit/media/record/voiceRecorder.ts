/** Records a voice from the microphone, which is released whichever way a recording ends. */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { keepScreenOn } from './keepScreenOn.ts';
import { recordTexts } from './texts.ts';

/** The best first. Older versions of Safari write nothing but MP4. */
const RECORDING_TYPES = ['audio/webm;codecs=opus', 'audio/mp4'];

/** For measuring a voice: as the microphone hears it. */
const RAW_SOUND: MediaTrackConstraints = {
  echoCancellation: false,
  noiseSuppression: false,
  autoGainControl: false,
};

export type MicrophoneRefusal = 'unsupported' | 'denied' | 'unavailable';

export interface RecorderHandle {
  /**
   * Answers with the recording, or undefined when nothing was recorded. Must be called in any case.
   * A lock ends the recording by itself, but what was said until then can still be had.
   */
  stop(): Promise<Uint8Array<ArrayBuffer> | undefined>;
  /** Settles when the microphone has gone by itself, and nothing more is recorded. */
  readonly ended: Promise<void>;
}

/** The microphones that are on, each with the function that lets the screen go dark again. */
const microphones = new Map<MediaStream, () => void>();
let locks = 0;

export const releaseMicrophone = (stream: MediaStream) => {
  microphones.get(stream)?.();
  microphones.delete(stream);
  stream.getTracks().forEach((track) => track.stop());
};

// Nobody is listened to behind a lock screen, whatever the screen before it has forgotten.
onSessionReset(() => {
  locks += 1;
  [...microphones.keys()].forEach(releaseMicrophone);
});

/** The recorder is found on the page, or given up for, before the person is asked for anything. */
const findRecordingType = () =>
  typeof MediaRecorder === 'undefined'
    ? undefined
    : RECORDING_TYPES.find((type) => MediaRecorder.isTypeSupported(type));

export const openMicrophone = async (raw = false): Promise<MediaStream | MicrophoneRefusal> => {
  if (!findRecordingType()) return 'unsupported';
  const locksBefore = locks;
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: raw ? RAW_SOUND : true });
    microphones.set(stream, keepScreenOn());
    if (locks > locksBefore) releaseMicrophone(stream);
    return stream;
  } catch (error) {
    console.error('the microphone could not be opened', error);
    return (error as Error).name === 'NotAllowedError' ? 'denied' : 'unavailable';
  }
};

export const startAudioRecorder = (stream: MediaStream): RecorderHandle => {
  const pieces: Blob[] = [];
  const begin = () => {
    const recorder = new MediaRecorder(stream, { mimeType: findRecordingType() });
    recorder.addEventListener('dataavailable', ({ data }) => {
      if (data.size > 0) pieces.push(data);
    });
    // Listened for from the start: the recorder also stops by itself, when the microphone is unplugged.
    const stopped = new Promise((resolve) => recorder.addEventListener('stop', resolve));
    recorder.start();
    return { recorder, stopped };
  };

  try {
    const { recorder, stopped } = begin();
    return {
      // A stop by the person, or by a lock, releases the microphone first.
      ended: new Promise((resolve) => {
        void stopped.then(() => microphones.has(stream) && resolve());
      }),
      async stop() {
        try {
          if (recorder.state !== 'inactive') recorder.stop();
        } finally {
          releaseMicrophone(stream);
        }
        await stopped;
        if (pieces.length === 0) return undefined;
        return new Uint8Array(await new Blob(pieces).arrayBuffer());
      },
    };
  } catch (error) {
    releaseMicrophone(stream);
    throw error;
  }
};

const REFUSALS: Readonly<Record<MicrophoneRefusal, string>> = {
  unsupported: recordTexts.recordingUnsupported,
  denied: recordTexts.microphoneFailed,
  unavailable: recordTexts.microphoneFailed,
};

/** Answers undefined when the person gave up meanwhile, or was told why it can't be done. */
export const startVoiceRecording = async (
  signal?: AbortSignal,
): Promise<RecorderHandle | undefined> => {
  if (signal?.aborted) return undefined;
  const opened = await openMicrophone();
  const refused = typeof opened === 'string';
  const isLocked = !refused && !opened.active;
  if (signal?.aborted || isLocked) {
    if (!refused) releaseMicrophone(opened);
    return undefined;
  }
  if (!refused) return startAudioRecorder(opened);
  showToast(REFUSALS[opened], { kind: 'failed' });
  return undefined;
};
