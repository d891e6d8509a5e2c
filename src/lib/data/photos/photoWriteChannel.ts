/** Hands a file's bytes to the phone shell as they are, without turning them into text first. */

export const PHOTO_CHANNEL_TIMEOUT_MS = 30000;

/**
 * A class of its own because nativePhotoFiles tells it from other errors: after this one it writes
 * through the plugin, while the others reach the caller.
 */
export class PhotoChannelTimeoutError extends Error {
  override readonly name = 'PhotoChannelTimeoutError';

  constructor(word: string) {
    super(`photo ${word} channel timed out`);
  }
}

interface ChannelEndpoint {
  postMessage(message: string, transfer: Transferable[]): void;
}

export const photoWriteChannel = () =>
  (globalThis as { androidPhotoWriteChannel?: ChannelEndpoint }).androidPhotoWriteChannel;

const readReply = (data: unknown) => {
  let reply: { ok?: boolean; error?: string } | null;
  try {
    reply = JSON.parse(String(data)) as typeof reply;
  } catch {
    throw new Error('photo write channel returned an unparseable reply');
  }
  // Only `ok: true` counts as written. A reply of null, or one with an empty error, gets the
  // general message.
  if (reply?.ok !== true) throw new Error(reply?.error || 'photo write failed');
};

/** None where the shell offers no channel. */
export const writeThroughPhotoChannel = (
  name: string,
  directory: string,
  bytes: Uint8Array,
): Promise<void> | undefined => {
  const endpoint = photoWriteChannel();
  if (!endpoint) return undefined;

  return new Promise((resolve, reject) => {
    const { port1, port2 } = new MessageChannel();
    // The single way out for a reply, a timeout and a failed post. It stops the timer and closes
    // both ports first, so nothing that comes later is heard. `finish` decides the outcome: if it
    // throws the promise rejects, otherwise it resolves.
    const settle = (finish: () => void) => {
      clearTimeout(timer);
      port1.onmessage = null;
      port1.close();
      port2.close();
      try {
        finish();
        resolve();
      } catch (error) {
        reject(error);
      }
    };
    const timer = setTimeout(
      () =>
        settle(() => {
          throw new PhotoChannelTimeoutError('write');
        }),
      PHOTO_CHANNEL_TIMEOUT_MS,
    );
    port1.onmessage = ({ data }) => settle(() => readReply(data));
    try {
      endpoint.postMessage(JSON.stringify({ name, directory }), [port2]);
      // Transferring empties the buffer on this side, so a copy goes and the caller's bytes stay
      // usable for another attempt.
      const copy = bytes.slice().buffer;
      port1.postMessage(copy, [copy]);
    } catch (error) {
      settle(() => {
        throw error;
      });
    }
  });
};
