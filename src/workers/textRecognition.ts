/**
 * Reads the text of a picture. The engine starts a worker of its own and can't be stopped while it
 * loads; from here it goes with this worker, whatever it is doing.
 */
import { errorText } from '#lib/data/rules/errorText.ts';
import { createWorker, OEM } from 'tesseract.js';
import type { RecognitionReply } from '#lib/care/labSlip/readPictureText.ts';

const reply = (message: RecognitionReply) => postMessage(message);

/** The engine tells some failures only here, and then waits for ever. */
const fail = (error: unknown) => reply({ error: errorText(error) });

const recognize = async (picture: Blob) => {
  const engine = await createWorker(['eng', 'pol'], OEM.LSTM_ONLY, {
    workerPath: `${TEXT_RECOGNITION}/worker.min.js`,
    workerBlobURL: false,
    corePath: `${TEXT_RECOGNITION}/core.js`,
    langPath: `${TEXT_RECOGNITION}/lang-data`,
    gzip: false,
    cacheMethod: 'none',
    logger({ status, progress }) {
      if (status === 'recognizing text') reply({ fraction: progress });
    },
    errorHandler: fail,
  });
  const { data } = await engine.recognize(picture);
  reply({ text: data.text });
};

addEventListener('message', ({ data }: MessageEvent<Blob>) => void recognize(data).catch(fail));
