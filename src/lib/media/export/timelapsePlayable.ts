/** Loads a finished video once: nobody is offered a file that doesn't play. */
import { exportAborted, throwIfExportAborted } from './exportRun.ts';

const LOAD_WAIT_MS = 10_000;

export const checkTimelapsePlayable = async (file: Blob, signal?: AbortSignal) => {
  throwIfExportAborted(signal);
  const url = URL.createObjectURL(file);
  const video = document.createElement('video');
  const listening = new AbortController();
  let timer: ReturnType<typeof setTimeout>;
  try {
    await new Promise<void>((resolve, reject) => {
      const hear = { signal: listening.signal };
      const refuse = () => reject(new Error('the timelapse is not playable'));
      const judge = () => {
        const { videoWidth, videoHeight, duration } = video;
        if (videoWidth > 0 && videoHeight > 0 && Number.isFinite(duration) && duration > 0)
          resolve();
        else refuse();
      };
      video.addEventListener('loadeddata', judge, hear);
      video.addEventListener('error', refuse, hear);
      signal?.addEventListener('abort', () => reject(exportAborted()), hear);
      timer = setTimeout(() => reject(new Error('the timelapse did not decode')), LOAD_WAIT_MS);
      video.muted = true;
      video.preload = 'auto';
      video.src = url;
    });
  } finally {
    clearTimeout(timer!);
    listening.abort();
    video.pause();
    video.removeAttribute('src');
    video.load();
    URL.revokeObjectURL(url);
  }
};
