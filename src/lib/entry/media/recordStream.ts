/** Turns a stream of pictures and sound into the file of a video note. */

/** The best first. Older versions of Safari write nothing but MP4. */
const VIDEO_TYPES = [
  'video/webm;codecs=vp9,opus',
  'video/webm;codecs=vp8,opus',
  'video/webm',
  'video/mp4',
];

/** None where this browser can't record a video. */
export const findVideoType = (): string | undefined =>
  typeof MediaRecorder === 'undefined'
    ? undefined
    : VIDEO_TYPES.find((type) => MediaRecorder.isTypeSupported(type));

/** How long after an error the last piece of a recording may come. */
const LAST_PIECE_MS = 1000;

export const recordStream = (stream: MediaStream, options: MediaRecorderOptions) => {
  const recorder = new MediaRecorder(stream, options);
  const pieces: Blob[] = [];
  let failure: unknown;
  recorder.addEventListener('dataavailable', ({ data }) => {
    if (data.size > 0) pieces.push(data);
  });
  /**
   * Also ends by itself: when the camera is unplugged, or with an error when a phone is turned (seen in
   * Firefox, December 2026). What was recorded until then is kept.
   */
  const ended = new Promise<Blob>((resolve, reject) => {
    const finish = () => {
      if (failure && pieces.length === 0) reject(failure);
      else resolve(new Blob(pieces, { type: recorder.mimeType }));
    };
    recorder.addEventListener('stop', finish);
    recorder.addEventListener('error', (event) => {
      failure = (event as ErrorEvent).error;
      setTimeout(finish, LAST_PIECE_MS);
    });
  });
  // Nobody may be waiting for the recording yet, and its failure would count as a crash.
  ended.catch(() => undefined);
  recorder.start();

  return {
    ended,
    /** The error that ended the recording too early. */
    failure: () => failure,
    pause: () => recorder.state === 'recording' && recorder.pause(),
    resume: () => recorder.state === 'paused' && recorder.resume(),
    stop: () => recorder.state !== 'inactive' && recorder.stop(),
  };
};

export const releaseStream = (stream: MediaStream) =>
  stream.getTracks().forEach((track) => track.stop());
