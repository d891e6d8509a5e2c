import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { nativePhotoFiles } from './nativeBridge.ts';
import { PHOTO_CHANNEL_TIMEOUT_MS } from './photoWriteChannel.ts';

const writeFile = vi.fn(async () => {});
const received: unknown[] = [];

/** A phone whose channel answers with `reply`, or never. */
const enterPhone = (reply?: string) => {
  vi.stubGlobal('phoneShell', { plugins: { Photos: { writeFile } } });
  vi.stubGlobal('androidPhotoWriteChannel', {
    postMessage(header: string, [port]: MessagePort[]) {
      // Setting onmessage also starts the port, so bytes that were posted before this are still
      // delivered.
      port.onmessage = ({ data }) => {
        received.push(JSON.parse(header), new Uint8Array(data as ArrayBuffer));
        if (reply !== undefined) port.postMessage(reply);
      };
    },
  });
};

beforeEach(() => {
  received.length = 0;
  writeFile.mockClear();
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const bytes = new Uint8Array([1, 2, 3]);

test('a file goes to the phone as it is, and stays usable here', async () => {
  enterPhone('{"ok":true}');
  await nativePhotoFiles().write('a.jpg', bytes);
  expect(received).toEqual([{ name: 'a.jpg', directory: 'photos' }, bytes]);
  // A transferred buffer is left with length 0, so this holds only because the write transfers a
  // copy.
  expect(bytes).toHaveLength(3);
  expect(writeFile).not.toHaveBeenCalled();
});

test.each([
  ['{"ok":false,"error":"disk full"}', 'disk full'],
  ['{"ok":false}', 'photo write failed'],
  ['null', 'photo write failed'],
  ['oops', 'photo write channel returned an unparseable reply'],
])('the reply %s fails the write', async (reply, message) => {
  enterPhone(reply);
  await expect(nativePhotoFiles().write('a.jpg', bytes)).rejects.toThrow(message);
  // A failure that the phone reports is final: only a timeout leads to a second attempt.
  expect(writeFile).not.toHaveBeenCalled();
});

test('a channel that never answers gives way to the plugin', async () => {
  vi.useFakeTimers();
  enterPhone();
  const write = nativePhotoFiles().write('a.jpg', bytes);
  await vi.advanceTimersByTimeAsync(PHOTO_CHANNEL_TIMEOUT_MS);
  await write;
  // The plugin takes text, so the bytes 1, 2, 3 arrive as the base64 AQID.
  expect(writeFile).toHaveBeenCalledWith({ name: 'a.jpg', base64: 'AQID', directory: 'photos' });
});
