/** Reads a file that was picked in the phone shell, where a token stands for it. */
import { nativePhotos } from '#lib/data/photos/nativeBridge.ts';
import {
  PHOTO_CHANNEL_TIMEOUT_MS,
  PhotoChannelTimeoutError,
} from '#lib/data/photos/photoWriteChannel.ts';
import { decodeBase64 } from '#lib/data/rules/base64.ts';
import { PHOTO_MAX_BYTES } from './mediaLimits.ts';

export class PhotoTooLargeError extends Error {
  override readonly name = 'PhotoTooLargeError';

  constructor() {
    super('Selected photo exceeds 50 MB');
  }
}

/**
 * The limit itself passes: 52,428,800 bytes are accepted, one more throws.
 */
export const assertPhotoSize = (size: number) => {
  if (size > PHOTO_MAX_BYTES) throw new PhotoTooLargeError();
};

export const readPickedFile = async (token: string): Promise<Uint8Array<ArrayBuffer>> => {
  try {
    const throughChannel = readThroughPickChannel(token);
    // The await keeps a rejection inside this try. Only a timeout goes on to the chunks; a refusal
    // such as "too-large" is final and reaches the caller.
    if (throughChannel) return await throughChannel;
  } catch (error) {
    if (!(error instanceof PhotoChannelTimeoutError)) throw error;
  }
  return readInChunks(token);
};

const readInChunks = async (token: string) => {
  const pieces: Uint8Array<ArrayBuffer>[] = [];
  let total = 0;
  for (;;) {
    // The request carries no offset, so each call relies on the shell to go on where the last one
    // ended.
    const { base64, done } = await nativePhotos.readPickedChunk({ token });
    const piece = decodeBase64(base64);
    pieces.push(piece);
    total += piece.length;
    // Checked after every piece, the last one included, so an answer that never says done can't
    // fill the memory.
    assertPhotoSize(total);
    if (done) return new Uint8Array(await new Blob(pieces).arrayBuffer());
  }
};

interface ChannelEndpoint {
  postMessage(message: string, transfer: Transferable[]): void;
}

/**
 * The shell's reason becomes the error's message unchanged, because the pickers search that text
 * for "too-large". JSON without a reason, or null, gets the general message.
 */
const readRefusal = (data: unknown): Error => {
  try {
    const refusal = JSON.parse(String(data)) as { error?: string } | null;
    return new Error(refusal?.error || 'picked file could not be read');
  } catch (cause) {
    return new Error('photo pick channel returned an unparseable reply', { cause });
  }
};

/** The file comes as it is, without being turned into text first. None where the shell has no channel. */
const readThroughPickChannel = (token: string): Promise<Uint8Array<ArrayBuffer>> | undefined => {
  const endpoint = (globalThis as { androidPhotoPickChannel?: ChannelEndpoint })
    .androidPhotoPickChannel;
  if (!endpoint) return undefined;

  return new Promise((resolve, reject) => {
    const { port1, port2 } = new MessageChannel();
    // Every way out runs this, so the timer can't fire after an answer and a late answer finds no
    // handler.
    const close = () => {
      clearTimeout(timer);
      port1.onmessage = null;
      port1.close();
    };
    const timer = setTimeout(() => {
      // Has to go out before the port closes, since a closed port sends nothing.
      port1.postMessage('cancel');
      close();
      reject(new PhotoChannelTimeoutError('pick'));
    }, PHOTO_CHANNEL_TIMEOUT_MS);

    port1.onmessage = ({ data }) => {
      // Only real bytes are acknowledged, and again before the close.
      if (data instanceof ArrayBuffer) port1.postMessage('received');
      close();
      if (data instanceof ArrayBuffer) resolve(new Uint8Array(data));
      else reject(readRefusal(data));
    };
    try {
      endpoint.postMessage(JSON.stringify({ token }), [port2]);
    } catch (error) {
      // A request that couldn't be sent rejects at once instead of waiting for the timeout, and
      // doesn't lead to the chunks.
      close();
      reject(error);
    }
  });
};
