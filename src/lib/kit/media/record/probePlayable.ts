/** Finds out whether this device can play a file, before that is kept. */
import { learnLength } from '../play/learnLength.ts';
import { mendMp4 } from '../play/mendMp4.ts';

export type Playability =
  | { readonly playable: true; readonly durationMs?: number }
  | { readonly playable: false; readonly reason: 'not-media' | 'unsupported-format' };

const TIMEOUT_MS = 30_000;
/** Enough for the head of any recording. */
const HEAD_BYTES = 2 ** 16;

export const probePlayable = async (file: Blob, kind: 'audio' | 'video'): Promise<Playability> => {
  if (file.size === 0) return { playable: false, reason: 'not-media' };
  const seconds = await loadLength(file, kind);
  // Slow to load, or silent about its length: no reason to refuse it.
  if (seconds === 'unknown') return { playable: true };
  if (seconds > 0) return { playable: true, durationMs: seconds * 1000 };
  const start = new Uint8Array(await file.slice(0, 16).arrayBuffer());
  return { playable: false, reason: isKnownContainer(start) ? 'unsupported-format' : 'not-media' };
};

/** In seconds; 0 when it can't be played. */
const loadLength = async (file: Blob, kind: 'audio' | 'video') => {
  const url = URL.createObjectURL(await dropFalseLengthOf(file));
  const media = document.createElement(kind);
  let timer: ReturnType<typeof setTimeout>;
  let stopWaiting = () => {};
  try {
    return await new Promise<number | 'unknown'>((resolve) => {
      timer = setTimeout(() => resolve('unknown'), TIMEOUT_MS);
      media.addEventListener('error', () => resolve(0));
      media.addEventListener('durationchange', () => {
        if (Number.isFinite(media.duration)) resolve(media.duration);
      });
      stopWaiting = learnLength(media, (isAway) => isAway || resolve('unknown'));
      media.muted = true;
      media.preload = 'metadata';
      media.src = url;
    });
  } finally {
    clearTimeout(timer!);
    stopWaiting();
    media.removeAttribute('src');
    media.load();
    URL.revokeObjectURL(url);
  }
};

const dropFalseLengthOf = async (file: Blob) => {
  const head = new Uint8Array(await file.slice(0, HEAD_BYTES).arrayBuffer());
  const mended = mendMp4(head) as Uint8Array<ArrayBuffer>;
  if (mended === head) return file;
  return new Blob([mended, file.slice(HEAD_BYTES)], { type: file.type });
};

/** What files begin with that hold sound or video. */
const CONTAINER =
  // eslint-disable-next-line no-control-regex
  /^(.{4}ftyp|\x1aE\xdf\xa3|RIFF.{4}(WAVE|AVI )|OggS|ID3|fLaC|#!AMR|\xff[\xe0-\xff])/s;

const isKnownContainer = (start: Uint8Array) => CONTAINER.test(String.fromCharCode(...start));
