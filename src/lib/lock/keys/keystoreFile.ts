/** Where the keystore lies: in a private file on the web, in the phone's key store on Android. */
import { isNative } from '#lib/native/platform.ts';
import { nativeKeystore } from './keystoreBridge.ts';
import { KeystoreUnreadableError, parseKeystore, serializeKeystore } from './keystoreFormat.ts';
import {
  privateFileExists,
  readPrivateFile,
  removePrivateFile,
  writePrivateFile,
} from './privateFiles.ts';
import { noCheck, type Check } from './unlockGuard.ts';
import type { KeystoreMetadata } from './keyWrapping.ts';
import type { SurveyedSource } from './accessMode.ts';

const KEYSTORE_FILE = 'keystore.json';

export const readKeystoreFileText = () => readPrivateFile(KEYSTORE_FILE);
export const removeKeystoreFile = () => removePrivateFile(KEYSTORE_FILE);

export const readKeystoreFile = async (): Promise<KeystoreMetadata | null> => {
  const text = await readKeystoreFileText();
  return text === null ? null : parseKeystore(text);
};

/** The phone's credential, once it holds one; before that the file of an older build counts. */
const nativeCredential = async () => {
  if (!isNative()) return undefined;
  const { initialized, serialized } = await nativeKeystore.readCredential();
  return initialized ? { text: serialized ?? null } : undefined;
};

export const keystoreExists = async () => {
  const credential = await nativeCredential();
  return credential ? credential.text !== null : privateFileExists(KEYSTORE_FILE);
};

export const readKeystoreText = async () => {
  const credential = await nativeCredential();
  return credential ? credential.text : readKeystoreFileText();
};

export const readKeystore = async (): Promise<KeystoreMetadata | null> => {
  const credential = await nativeCredential();
  if (credential) return credential.text === null ? null : parseKeystore(credential.text);
  const stored = await readKeystoreFile();
  return stored && isNative() ? adoptKeystoreFile(stored) : stored;
};

/** The file goes only when the phone has taken the key over: it may be the only copy. */
const adoptKeystoreFile = async (stored: KeystoreMetadata) => {
  const { serialized } = await nativeKeystore.adoptCredential({
    serialized: serializeKeystore(stored),
  });
  if (!serialized) return stored;
  const adopted = parseKeystore(serialized);
  await removeKeystoreFile();
  return adopted;
};

export const writeKeystore = async (metadata: KeystoreMetadata, check: Check = noCheck) => {
  const serialized = serializeKeystore(metadata);
  check();
  if (!isNative()) return writePrivateFile(KEYSTORE_FILE, serialized, check);
  await nativeKeystore.writeCredential({ serialized });
  await removeOutdatedFile();
};

/** Where the phone never took an older build's file over, the old secret would go on fitting it. */
const removeOutdatedFile = async () => {
  try {
    await removeKeystoreFile();
  } catch (error) {
    console.warn('could not remove the keystore file of an older build', error);
  }
};

export const removeKeystore = async () => {
  if (isNative()) await nativeKeystore.removeCredential();
  await removeKeystoreFile();
};

export const keystoreSecretSource = async () => (await readKeystore())?.secretSource ?? null;

export const readKeystoreSource = async (): Promise<SurveyedSource> => {
  try {
    return await keystoreSecretSource();
  } catch (error) {
    if (error instanceof KeystoreUnreadableError) return 'unreadable';
    throw error;
  }
};
