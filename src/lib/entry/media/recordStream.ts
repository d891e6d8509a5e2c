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

export const recordStream = (stream: MediaStream, options: MediaRecorderOptions) => {
  const recorder = new MediaRecorder(stream, options);
  const pieces: Blob[] = [];
  recorder.addEventListener('dataavailable', ({ data }) => {
    if (data.size > 0) pieces.push(data);
  });
  /** Also ends by itself, when the camera is unplugged. */
  const ended = new Promise<Blob>((resolve, reject) => {
    recorder.addEventListener('error', (event) => reject((event as ErrorEvent).error));
    recorder.addEventListener('stop', () => resolve(new Blob(pieces, { type: recorder.mimeType })));
  });
  // Whoever waits hears of it; nobody may be waiting yet.
  ended.catch(() => undefined);
  recorder.start();

  return {
    ended,
    pause: () => recorder.state === 'recording' && recorder.pause(),
    resume: () => recorder.state === 'paused' && recorder.resume(),
    stop: () => recorder.state !== 'inactive' && recorder.stop(),
  };
};

export const releaseStream = (stream: MediaStream) =>
  stream.getTracks().forEach((track) => track.stop());
