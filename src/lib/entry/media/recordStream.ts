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

/** Between an error and the last piece, where there is one. */
const LAST_PIECE_MS = 1000;

export const recordStream = (stream: MediaStream, options: MediaRecorderOptions) => {
  const recorder = new MediaRecorder(stream, options);
  const pieces: Blob[] = [];
  let failure: unknown;
  recorder.addEventListener('dataavailable', ({ data }) => {
    if (data.size > 0) pieces.push(data);
  });
  /**
   * Also ends by itself: when the camera is unplugged, and in Firefox with an error when the phone is
   * turned. What was recorded until then is there all the same.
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
  // Whoever waits hears of it; nobody may be waiting yet.
  ended.catch(() => undefined);
  recorder.start();

  return {
    ended,
    /** Why it ended too early. */
    failure: () => failure,
    pause: () => recorder.state === 'recording' && recorder.pause(),
    resume: () => recorder.state === 'paused' && recorder.resume(),
    stop: () => recorder.state !== 'inactive' && recorder.stop(),
  };
};

export const releaseStream = (stream: MediaStream) =>
  stream.getTracks().forEach((track) => track.stop());
