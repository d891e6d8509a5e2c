/*
 * Exercises reading a picked file by token over both of its routes, with the phone's side replaced
 * by stubs. The fake channel logs the parsed request and whatever comes back on the port into one
 * shared list, so a test can check the order of the whole exchange. The chunk mock serves as the
 * fallback route and shows whether that route was used. Globals, mocks, timers and the list are
 * reset after each test, because all of them outlive a single one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { PHOTO_CHANNEL_TIMEOUT_MS } from '#lib/data/photos/photoWriteChannel.ts';
import { PHOTO_MAX_BYTES } from './mediaLimits.ts';
import { readPickedFile } from './readPickedFile.ts';

const readPickedChunk = vi.fn();
const heard: unknown[] = [];

/** A phone whose channel answers with `reply`, or never. */
const enterPhone = (reply?: unknown) => {
  vi.stubGlobal('phoneShell', { plugins: { Photos: { readPickedChunk } } });
  vi.stubGlobal('androidPhotoPickChannel', {
    postMessage(request: string, [port]: MessagePort[]) {
      heard.push(JSON.parse(request));
      port.onmessage = ({ data }) => heard.push(data);
      // Without a reply the port stays open and silent, which is what drives the reader into its
      // timeout.
      if (reply !== undefined) port.postMessage(reply);
    },
  });
};

afterEach(() => {
  heard.length = 0;
  readPickedChunk.mockReset();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a file comes through the channel as it is', async () => {
  enterPhone(new Uint8Array([1, 2, 3]).buffer);
  expect(await readPickedFile('one')).toEqual(new Uint8Array([1, 2, 3]));
  await expect.poll(() => heard).toEqual([{ token: 'one' }, 'received']);
  expect(readPickedChunk).not.toHaveBeenCalled();
});

// The first answer carries its own reason, the second parses but has none and gets the general
// text, the third isn't JSON.
test.each([
  ['{"error":"too-large"}', 'too-large'],
  ['{}', 'picked file could not be read'],
  ['oops', 'photo pick channel returned an unparseable reply'],
])('the answer %s fails the read', async (reply, message) => {
  enterPhone(reply);
  await expect(readPickedFile('one')).rejects.toThrow(message);
});

test('a channel that never answers is told so, and gives way to pieces of text', async () => {
  vi.useFakeTimers();
  enterPhone();
  readPickedChunk
    .mockResolvedValueOnce({ base64: 'AQI=', done: false })
    .mockResolvedValueOnce({ base64: 'Aw==', done: true });
  const reading = readPickedFile('one');
  await vi.advanceTimersByTimeAsync(PHOTO_CHANNEL_TIMEOUT_MS);
  expect(await reading).toEqual(new Uint8Array([1, 2, 3]));
  vi.useRealTimers();
  await expect.poll(() => heard).toEqual([{ token: 'one' }, 'cancel']);
});

test('pieces that never end are not collected for ever', async () => {
  vi.stubGlobal('phoneShell', { plugins: { Photos: { readPickedChunk } } });
  // A quarter of the limit is 12.5 MiB: four pieces make exactly 50 MiB and still pass, the fifth
  // makes 62.5 MiB and throws.
  const piece = PHOTO_MAX_BYTES / 4;
  readPickedChunk.mockResolvedValue({ base64: btoa('x'.repeat(piece)), done: false });
  await expect(readPickedFile('one')).rejects.toMatchObject({ name: 'PhotoTooLargeError' });
  expect(readPickedChunk).toHaveBeenCalledTimes(5);
});
