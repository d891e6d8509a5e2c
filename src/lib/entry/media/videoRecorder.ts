/** Records a video note from the camera, in a browser. */
import { RECORDING_MAX_BYTES } from '#lib/kit/media/import/mediaLimits.ts';
import { keepScreenOn } from '#lib/kit/media/record/keepScreenOn.ts';
import {
  VIDEO_NOTE_MAX_MS,
  VIDEO_NOTE_RECORDER_BITRATES,
  videoNoteConstraints,
} from '#lib/kit/media/record/videoNoteSize.ts';
import { findVideoType, recordStream, releaseStream } from './recordStream.ts';
import { reencodeVideo } from './reencodeVideo.ts';

export type CameraRefusal = 'unsupported' | 'unavailable';

export interface VideoRecorder {
  /** What the camera sees. */
  readonly stream: MediaStream;
  /** Settles when the recording is over: after a minute by itself. */
  readonly ended: Promise<unknown>;
  /** Answers with the video, or undefined when nothing was recorded. Must be called in any case. */
  stop(): Promise<Uint8Array | undefined>;
}

/** Answers undefined when the person gave up meanwhile. */
export const startVideoRecording = async (
  signal: AbortSignal,
): Promise<VideoRecorder | CameraRefusal | undefined> => {
  const mimeType = findVideoType();
  if (!mimeType || !navigator.mediaDevices) return 'unsupported';
  const stream = await openCamera();
  if (signal.aborted) {
    if (stream) releaseStream(stream);
    return undefined;
  }
  return stream ? recordCamera(stream, mimeType) : 'unavailable';
};

const openCamera = async () => {
  try {
    return await navigator.mediaDevices.getUserMedia(videoNoteConstraints());
  } catch (error) {
    console.error('the camera could not be opened', error);
    return undefined;
  }
};

const recordCamera = (stream: MediaStream, mimeType: string): VideoRecorder => {
  const begin = () => {
    try {
      return recordStream(stream, { mimeType, ...VIDEO_NOTE_RECORDER_BITRATES });
    } catch (error) {
      releaseStream(stream);
      throw error;
    }
  };
  const recording = begin();
  const startedAt = performance.now();
  const timer = setTimeout(recording.stop, VIDEO_NOTE_MAX_MS);
  const letGoDark = keepScreenOn();
  const release = () => {
    letGoDark();
    clearTimeout(timer);
    releaseStream(stream);
  };
  recording.ended.then(release, release);

  return {
    stream,
    ended: recording.ended,
    async stop() {
      const durationMs = performance.now() - startedAt;
      recording.stop();
      const video = await fitIntoJournal(await recording.ended, durationMs);
      return video.size > 0 ? new Uint8Array(await video.arrayBuffer()) : undefined;
    },
  };
};

/** A camera may record more than it was asked for. What was lived once is kept in any case. */
const fitIntoJournal = async (video: Blob, durationMs: number) => {
  if (video.size <= RECORDING_MAX_BYTES) return video;
  const smaller = await reencodeVideo(video, { durationMs });
  return smaller && smaller.size < video.size ? smaller : video;
};
