/**
 * Records photos one after another as a silent video. It takes as long as the video lasts: a browser
 * can only record what it draws.
 */
import { fixWebmDuration } from '@fix-webm-duration/fix';
import { assertPicturesComeOut } from '#lib/kit/media/drawingSurface.ts';
import { keepScreenOn } from '#lib/kit/media/record/keepScreenOn.ts';
import {
  EXPORT_BACKGROUND,
  EXPORT_CAPTION_COLOUR,
  EXPORT_TYPES,
  fitWholePhoto,
  readPhotoBitmap,
  throwIfExportAborted,
  type ExportItem,
  type ExportRunOptions,
  type PhotoReader,
} from './exportRun.ts';
import { checkTimelapsePlayable } from './timelapsePlayable.ts';

const TIMELAPSE_SIDE = 720;
const TIMELAPSE_FRAME_RATE = 12;
const TIMELAPSE_HOLD_MS = 800;
/** A light photo shines through its caption's ground a little. */
const CAPTION_GROUND_ALPHA = 0.75;
const STOP_WAIT_MS = 5000;
/** The best first. Older versions of Safari can only record MP4 (December 2026). */
const TIMELAPSE_TYPES = [
  `${EXPORT_TYPES.timelapse};codecs=vp8`,
  EXPORT_TYPES.timelapse,
  'video/mp4',
];

/**
 * Undefined where none can be recorded, which `canRecordTimelapse` turns into a plain no.
 */
const findTimelapseType = () => TIMELAPSE_TYPES.find((type) => MediaRecorder.isTypeSupported(type));

/**
 * Counts only the holding time, so 3 photos give 2400 ms. Reading and decoding come on top.
 */
export const estimateTimelapseMs = (photos: number) => photos * TIMELAPSE_HOLD_MS;

/**
 * The `typeof` checks come first: where a global doesn't exist, naming it directly would throw
 * instead of giving false.
 */
export const canRecordTimelapse = () =>
  typeof MediaRecorder !== 'undefined' &&
  typeof HTMLCanvasElement !== 'undefined' &&
  'captureStream' in HTMLCanvasElement.prototype &&
  findTimelapseType() !== undefined;

/**
 * Draws each photo on a canvas whose stream is being recorded, holds it, and moves on. Afterwards
 * the file gets its measured length and is checked for playing. Needs at least one item.
 */
export const recordTimelapse = async (
  items: readonly ExportItem[],
  read: PhotoReader,
  { onProgress, signal }: ExportRunOptions = {},
): Promise<Blob> => {
  throwIfExportAborted(signal);
  if (!canRecordTimelapse()) throw new Error('this browser cannot encode a timelapse');
  assertPicturesComeOut();
  const canvas = document.createElement('canvas');
  canvas.width = TIMELAPSE_SIDE;
  canvas.height = TIMELAPSE_SIDE;
  const context = canvas.getContext('2d');
  if (!context) throw new Error('no 2d canvas context to record a timelapse with');
  // The first photo is drawn before the recording starts, so the video doesn't open with an empty
  // picture.
  await drawFrame(context, items[0], read);
  throwIfExportAborted(signal);

  const stream = canvas.captureStream(TIMELAPSE_FRAME_RATE);
  // Declared outside the `try`, so that the cleanup can reach whatever was started before a
  // failure.
  let repaint: ReturnType<typeof setInterval> | undefined;
  let recording: Recording | undefined;
  let recorded: { video: Blob; durationMs: number };
  // While a phone sleeps, the page stands still: one photo would fill the video for all that time.
  const letGoDark = keepScreenOn();
  try {
    recording = startRecording(stream);
    const startedAt = performance.now();
    // A picture that stands still gives no frames of its own.
    repaint = setInterval(() => context.drawImage(canvas, 0, 0), 1000 / TIMELAPSE_FRAME_RATE);
    for (const [index, item] of items.entries()) {
      throwIfExportAborted(signal);
      // The first one is on the canvas already.
      if (index > 0) await drawFrame(context, item, read);
      await recording.goOnFor(TIMELAPSE_HOLD_MS);
      // Checked again after the wait, so no progress is reported for a run that was stopped
      // meanwhile.
      throwIfExportAborted(signal);
      onProgress?.(index + 1, items.length);
    }
    // Measured rather than estimated, because decoding lengthens the video. Taken before `finish`,
    // whose waiting isn't part of the running time.
    const durationMs = performance.now() - startedAt;
    recorded = { video: await recording.finish(), durationMs };
  } finally {
    // Runs on success, failure and abort alike. The recorder is released before its tracks end, so
    // that their end isn't taken for an early stop.
    clearInterval(repaint);
    recording?.release();
    stream.getTracks().forEach((track) => track.stop());
    letGoDark();
  }

  if (recorded.video.size === 0) throw new Error('the timelapse encoder produced no video');
  throwIfExportAborted(signal);
  // A recorder writes the file while it runs and can't know the length at the start, so it's added
  // here.
  const file = await fixWebmDuration(recorded.video, recorded.durationMs, { logger: false });
  await checkTimelapsePlayable(file, signal);
  return file;
};

const drawFrame = async (
  context: CanvasRenderingContext2D,
  item: ExportItem,
  read: PhotoReader,
) => {
  const side = TIMELAPSE_SIDE;
  // Decoded before anything is painted, so the previous photo stays in view while this one loads.
  const photo = await readPhotoBitmap(read, item.fileName);
  context.fillStyle = EXPORT_BACKGROUND;
  context.fillRect(0, 0, side, side);
  if (photo) {
    const { x, y, width, height } = fitWholePhoto(photo.width, photo.height, side);
    context.drawImage(photo, x, y, width, height);
    photo.close();
  }
  const size = Math.round(side / 24);
  context.font = `${size}px sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'alphabetic';
  // The ground is wider than the text by one font size, half of it on each side.
  const ground = context.measureText(item.caption).width + size;
  context.globalAlpha = CAPTION_GROUND_ALPHA;
  // With a font size of 720 / 24 = 30, the strip is 52.5 pixels high and reaches the lower edge.
  // It still uses the background colour set above.
  context.fillRect((side - ground) / 2, side - 1.75 * size, ground, 1.75 * size);
  // Without this the caption, and all of the next photo, would be drawn half through.
  context.globalAlpha = 1;
  context.fillStyle = EXPORT_CAPTION_COLOUR;
  context.fillText(item.caption, side / 2, side - side / 36, side);
};

interface Recording {
  /** Fails as soon as the recorder does. */
  goOnFor(ms: number): Promise<void>;
  /**
   * Asks for the stop, and gives the whole video once the recorder has handed over its last data.
   */
  finish(): Promise<Blob>;
  release(): void;
}

const startRecording = (stream: MediaStream): Recording => {
  const mimeType = findTimelapseType()!;
  const recorder = new MediaRecorder(stream, { mimeType });
  const pieces: Blob[] = [];
  // One signal takes off all three listeners at once.
  const listening = new AbortController();
  // The "stop" event looks the same whether it was asked for or not. This flag tells the two
  // apart.
  let isStopWanted = false;
  // Settles once for the whole recording, and every wait below races against it.
  const settled = new Promise<void>((resolve, reject) => {
    const hear = { signal: listening.signal };
    recorder.addEventListener(
      'dataavailable',
      ({ data }) => data.size > 0 && pieces.push(data),
      hear,
    );
    recorder.addEventListener(
      'error',
      () => reject(new Error('the timelapse encoder failed')),
      hear,
    );
    recorder.addEventListener(
      'stop',
      () => (isStopWanted ? resolve() : reject(new Error('the timelapse encoder stopped early'))),
      hear,
    );
  });
  // A failure while a photo is being decoded is met by the next wait.
  settled.catch(() => {});

  // Waits for the recorder or the time, whichever comes first. `late` decides what running out of
  // time means: success while a photo is held, failure while the file is being finished.
  const waitAtMost = async (ms: number, late: (resolve: () => void, fail: Fail) => void) => {
    let timer: ReturnType<typeof setTimeout>;
    const time = new Promise<void>((resolve, reject) => {
      timer = setTimeout(() => late(resolve, reject), ms);
    });
    // The timer is cleared either way, so none outlives its wait.
    await Promise.race([settled, time]).finally(() => clearTimeout(timer));
  };

  // Started only after the listeners are in place, so no event is missed.
  recorder.start();
  return {
    goOnFor: (ms) => waitAtMost(ms, (resolve) => resolve()),
    finish: async () => {
      // Set before `stop`, or the event would count as an early end.
      isStopWanted = true;
      if (recorder.state !== 'inactive') recorder.stop();
      await waitAtMost(STOP_WAIT_MS, (_, fail) =>
        fail(new Error('the timelapse encoder did not finish')),
      );
      // Keeps only the container's type: "video/webm;codecs=vp8" becomes "video/webm".
      return new Blob(pieces, { type: mimeType.split(';')[0] });
    },
    release: () => {
      // Listeners go first, so stopping an abandoned recorder neither collects data nor reports a
      // failure. After `finish` the recorder is inactive, and this does nothing more.
      listening.abort();
      if (recorder.state !== 'inactive') recorder.stop();
    },
  };
};

type Fail = (error: Error) => void;
