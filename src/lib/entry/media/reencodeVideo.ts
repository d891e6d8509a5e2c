/**
 * Makes a video smaller, and cuts it after a minute: it is played unseen and recorded anew. That
 * takes as long as the video lasts.
 */
import { assertPicturesComeOut } from '#lib/kit/media/drawingSurface.ts';
import { keepScreenOn } from '#lib/kit/media/record/keepScreenOn.ts';
import {
  fitVideoNoteSize,
  VIDEO_NOTE_MAX_MS,
  videoBitratesForDuration,
} from '#lib/kit/media/record/videoNoteSize.ts';
import { findVideoType, recordStream, releaseStream } from './recordStream.ts';

const LOAD_TIMEOUT_MS = 30_000;
const SOUND_WAIT_MS = 500;
/** Beyond twice its length a video that is played is stuck. */
const SPARE_MS = 5000;

interface Options {
  /** Of the whole video, where it is known. */
  readonly durationMs?: number;
  readonly signal?: AbortSignal;
}

/** Answers undefined when it can't be done here. */
export const reencodeVideo = async (
  file: Blob,
  { durationMs = VIDEO_NOTE_MAX_MS, signal }: Options = {},
): Promise<Blob | undefined> => {
  const mimeType = findVideoType();
  if (!mimeType) return undefined;
  const url = URL.createObjectURL(file);
  const video = document.createElement('video');
  try {
    assertPicturesComeOut();
    await loadFirstFrame(video, url);
    const options = { mimeType, ...videoBitratesForDuration(durationMs) };
    const copy = await recordPlayback(video, options, durationMs, signal);
    return copy.size > 0 ? copy : undefined;
  } catch (error) {
    if (!signal?.aborted) console.error('a video could not be encoded anew', error);
    return undefined;
  } finally {
    video.pause();
    video.removeAttribute('src');
    video.load();
    URL.revokeObjectURL(url);
  }
};

const loadFirstFrame = async (video: HTMLVideoElement, url: string) => {
  let timer: ReturnType<typeof setTimeout>;
  try {
    await new Promise((resolve, reject) => {
      timer = setTimeout(() => reject(new Error('the video loads too slowly')), LOAD_TIMEOUT_MS);
      video.addEventListener('loadeddata', resolve);
      video.addEventListener('error', () => reject(video.error));
      video.muted = true;
      video.playsInline = true;
      video.preload = 'auto';
      video.src = url;
    });
  } finally {
    clearTimeout(timer!);
  }
  if (!video.videoWidth || !video.videoHeight) throw new Error('the video has no picture');
};

const recordPlayback = async (
  video: HTMLVideoElement,
  options: MediaRecorderOptions,
  durationMs: number,
  signal?: AbortSignal,
) => {
  const surface = document.createElement('canvas');
  const { width, height } = fitVideoNoteSize(video.videoWidth, video.videoHeight);
  Object.assign(surface, { width, height });
  const context = surface.getContext('2d')!;
  const stream = surface.captureStream();
  const sound = await captureSound(video);
  sound.tracks.forEach((track) => stream.addTrack(track));

  const recording = recordStream(stream, options);
  const listening = new AbortController();
  // Nobody touches the phone while they wait, and with a dark screen the video would stand still.
  const letGoDark = keepScreenOn();
  try {
    await new Promise<void>((resolve, reject) => {
      const hear = { signal: listening.signal };
      const draw = () => {
        if (listening.signal.aborted) return;
        context.drawImage(video, 0, 0, width, height);
        if (video.currentTime * 1000 >= VIDEO_NOTE_MAX_MS) resolve();
        else onNextFrame(video, draw);
      };

      let watchdog: ReturnType<typeof setTimeout>;
      const play = () => {
        const patience = 2 * Math.min(durationMs, VIDEO_NOTE_MAX_MS) + SPARE_MS;
        watchdog = setTimeout(() => reject(new Error('the video got stuck')), patience);
        recording.resume();
        video.play().catch((error: unknown) => {
          if (video.muted || (error as Error).name !== 'NotAllowedError') return reject(error);
          // Better silent than not at all.
          video.muted = true;
          video.play().catch(reject);
        });
      };
      /** A hidden page draws nothing: the picture would stand still while the sound goes on. */
      const followPage = () => {
        clearTimeout(watchdog);
        if (!document.hidden) return play();
        video.pause();
        recording.pause();
      };
      hear.signal.addEventListener('abort', () => clearTimeout(watchdog));
      document.addEventListener('visibilitychange', followPage, hear);
      video.addEventListener('ended', () => resolve(), hear);
      video.addEventListener('error', () => reject(video.error), hear);
      signal?.addEventListener('abort', () => reject(signal.reason), hear);
      signal?.throwIfAborted();
      draw();
      followPage();
    });
  } finally {
    listening.abort();
    letGoDark();
    video.pause();
    recording.stop();
    releaseStream(stream);
    sound.release();
  }
  const copy = await recording.ended;
  // Otherwise a part of the video would pass for the whole.
  if (recording.failure()) throw recording.failure();
  return copy;
};

interface CapturingVideo extends HTMLVideoElement {
  captureStream?(): MediaStream;
  /** Firefox has it only under this name (seen in Firefox 140). */
  mozCaptureStream?(): MediaStream;
}

const captureSound = async (video: CapturingVideo) => {
  const stream = video.captureStream?.() ?? video.mozCaptureStream?.();
  if (stream) return { tracks: stream.getAudioTracks(), release: () => {} };

  // Safari has no such stream. What goes this way isn't heard, so the video needn't be muted.
  const context = new AudioContext();
  const release = () => void context.close();
  const patience = new Promise((resolve) => setTimeout(resolve, SOUND_WAIT_MS));
  await Promise.race([context.resume(), patience]);
  // Where it may not sound, the video would stand still.
  if (context.state !== 'running') return { tracks: [], release };
  const output = context.createMediaStreamDestination();
  context.createMediaElementSource(video).connect(output);
  video.muted = false;
  return { tracks: output.stream.getAudioTracks(), release };
};

const onNextFrame = (video: HTMLVideoElement, draw: () => void) => {
  if ('requestVideoFrameCallback' in video) video.requestVideoFrameCallback(draw);
  else requestAnimationFrame(draw);
};
