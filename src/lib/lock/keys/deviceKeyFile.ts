/** The data key, sealed under a key that only this browser profile can use. */
import { decodeBase64, encodeBase64 } from '#lib/data/rules/base64.ts';
import { parseJsonObject } from './keystoreFormat.ts';
import { readPrivateFile, removePrivateFile, writePrivateFile } from './privateFiles.ts';
import type { Check } from './unlockGuard.ts';

const DEVICE_KEY_FILE = 'device-key.json';

/**
 * Both parts come from one sealing and belong together: the wrapped key can't be decrypted with
 * another nonce.
 */
export interface DeviceBoundWrap {
  readonly nonce: Uint8Array;
  readonly wrappedKey: Uint8Array;
}

export class DeviceBoundMetadataUnreadableError extends Error {
  override readonly name = 'DeviceBoundMetadataUnreadableError';

  constructor(what: string) {
    super(`device-bound key metadata ${what}`);
  }
}

/**
 * Lets the parser tell text that is no JSON at all from JSON that is not an object.
 */
const isJson = (text: string) => {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
};

/**
 * Throws DeviceBoundMetadataUnreadableError for whatever is wrong with the text, and callers rely
 * on that one class. Version and kind are checked before the fields, so
 * {"version":1,"kind":"passphrase"} is reported as another format and not as missing fields.
 */
export const parseDeviceBoundWrap = (text: string): DeviceBoundWrap => {
  if (!isJson(text)) throw new DeviceBoundMetadataUnreadableError('is not JSON');
  const fields = parseJsonObject(text);
  if (!fields) throw new DeviceBoundMetadataUnreadableError('is not an object');
  const { version, kind, nonce, wrappedKey } = fields;
  if (version !== 1 || kind !== 'device-bound') {
    throw new DeviceBoundMetadataUnreadableError('is from a format this build cannot read');
  }
  if (typeof nonce !== 'string' || typeof wrappedKey !== 'string') {
    throw new DeviceBoundMetadataUnreadableError('is missing fields');
  }
  try {
    return { nonce: decodeBase64(nonce), wrappedKey: decodeBase64(wrappedKey) };
  } catch {
    throw new DeviceBoundMetadataUnreadableError('has invalid base64');
  }
};

/**
 * Null means that there is no file; a damaged one throws, so the two can't be confused.
 */
export const readDeviceBoundWrap = async (): Promise<DeviceBoundWrap | null> => {
  const text = await readPrivateFile(DEVICE_KEY_FILE);
  return text === null ? null : parseDeviceBoundWrap(text);
};

/**
 * Writes just what parseDeviceBoundWrap demands, so version, kind and field names have to change
 * in both places. The bytes go in as base64 because JSON has no type for them.
 */
export const writeDeviceBoundWrap = (wrap: DeviceBoundWrap, check?: Check) =>
  writePrivateFile(
    DEVICE_KEY_FILE,
    JSON.stringify({
      version: 1,
      kind: 'device-bound',
      nonce: encodeBase64(wrap.nonce),
      wrappedKey: encodeBase64(wrap.wrappedKey),
    }),
    check,
  );

export const removeDeviceBoundFile = () => removePrivateFile(DEVICE_KEY_FILE);

/** An unreadable file counts as there: a journal hangs on it. */
export const deviceBoundFileExists = async () => {
  try {
    return (await readDeviceBoundWrap()) !== null;
  } catch (error) {
    // Any other failure says nothing about the file, so it is passed on: answering no could let a
    // setup write over a journal.
    if (error instanceof DeviceBoundMetadataUnreadableError) return true;
    throw error;
  }
};
