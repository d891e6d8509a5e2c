/**
 * Fingerprint or face as a way into the journal, in a browser: the device's authenticator turns a
 * stored input into a secret, and only for the person it knows.
 */
import { encodeBase64 } from '#lib/data/rules/base64.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { errorText } from '#lib/data/rules/errorText.ts';
import { pickDisguised } from '#lib/disguise/disguise.ts';
import { msgDecoyName } from '#lib/messages/sharedMessages.ts';
import { beginErrand } from '#lib/shell/errands.ts';
import { setUpNewJournal } from '../keys/journalPresence.ts';
import { readKeystore, writeKeystore } from '../keys/keystoreFile.ts';
import { KeystoreUnreadableError } from '../keys/keystoreFormat.ts';
import {
  addKeystoreWrap,
  createKeystore,
  handOverKey,
  openKeystoreKey,
  type DataKey,
} from '../keys/keyWrapping.ts';
import type { Check } from '../keys/unlockGuard.ts';

type Bytes = Uint8Array<ArrayBuffer>;

export class BiometricUnavailableError extends Error {
  override readonly name = 'BiometricUnavailableError';
}

export const biometricUnlockAvailable = async (): Promise<boolean> => {
  try {
    const [capabilities, hasAuthenticator] = await Promise.all([
      PublicKeyCredential.getClientCapabilities(),
      PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable(),
    ]);
    return capabilities['extension:prf'] === true && hasAuthenticator;
  } catch {
    return false;
  }
};

const randomBytes = (length: number): Bytes => crypto.getRandomValues(new Uint8Array(length));

const askAuthenticator = async <Result>(ask: () => Promise<Result>): Promise<Result> => {
  const endErrand = beginErrand();
  try {
    return await ask();
  } catch (error) {
    const reason = errorText(error);
    throw new BiometricUnavailableError(`the authenticator did not release a secret: ${reason}`, {
      cause: error,
    });
  } finally {
    endErrand();
  }
};

const prfExtension = (input: Bytes) => ({ prf: { eval: { first: input } } });

const prfResults = (credential: PublicKeyCredential) => credential.getClientExtensionResults().prf;

const secretFrom = (credential: PublicKeyCredential): string | undefined => {
  const output = prfResults(credential)?.results?.first;
  if (!output) return undefined;
  return encodeBase64(
    output instanceof ArrayBuffer
      ? new Uint8Array(output)
      : new Uint8Array(output.buffer, output.byteOffset, output.byteLength),
  );
};

export const platformAuthenticator = {
  async enrol(prfSalt: Bytes): Promise<{ credentialId: Bytes; secret: string }> {
    // The system shows these names whenever it asks, also on the lock screen.
    const appName = pickDisguised(prefs.disguise, 'tavelind', msgDecoyName);
    const account = pickDisguised(prefs.disguise, 'tavelind journal', msgDecoyName);
    const credential = (await askAuthenticator(() =>
      navigator.credentials.create({
        publicKey: {
          rp: { name: appName },
          user: {
            id: randomBytes(16),
            name: account,
            displayName: account,
          },
          // Nobody checks it: there is no server.
          challenge: randomBytes(32),
          pubKeyCredParams: [
            { type: 'public-key', alg: -7 },
            { type: 'public-key', alg: -257 },
          ],
          authenticatorSelection: {
            authenticatorAttachment: 'platform',
            residentKey: 'discouraged',
            requireResidentKey: false,
            userVerification: 'required',
          },
          attestation: 'none',
          extensions: prfExtension(prfSalt),
        },
      }),
    )) as PublicKeyCredential | null;
    if (!credential) {
      throw new BiometricUnavailableError('this device did not create an authenticator credential');
    }
    if (!prfResults(credential)?.enabled) {
      throw new BiometricUnavailableError(
        'this authenticator does not release a stable secret (no PRF)',
      );
    }
    const credentialId = new Uint8Array(credential.rawId.slice(0));
    const secret = secretFrom(credential) ?? (await this.evaluate(credentialId, prfSalt));
    return { credentialId, secret };
  },

  async evaluate(credentialId: Uint8Array, prfSalt: Uint8Array): Promise<string> {
    const credential = (await askAuthenticator(() =>
      navigator.credentials.get({
        publicKey: {
          challenge: randomBytes(32),
          allowCredentials: [{ type: 'public-key', id: credentialId as Bytes }],
          userVerification: 'required',
          extensions: prfExtension(prfSalt as Bytes),
        },
      }),
    )) as PublicKeyCredential | null;
    if (!credential) {
      throw new BiometricUnavailableError('this device did not answer with the journal credential');
    }
    const secret = secretFrom(credential);
    if (!secret) {
      throw new BiometricUnavailableError(
        'this authenticator returned no secret for the journal credential',
      );
    }
    return secret;
  },
};

export const setUpBiometricJournal = (): Promise<DataKey> =>
  setUpNewJournal(async () => {
    const prfSalt = randomBytes(32);
    const { credentialId, secret } = await platformAuthenticator.enrol(prfSalt);
    const { metadata, dataKey } = await createKeystore(secret, 'biometric');
    const biometric = { credentialId, prfSalt };
    return handOverKey(dataKey, () => writeKeystore({ ...metadata, biometric }));
  });

export const addBiometricWrap = async (dataKey: Uint8Array, check: Check) => {
  const prfSalt = randomBytes(32);
  const { credentialId, secret } = await platformAuthenticator.enrol(prfSalt);
  const metadata = await addKeystoreWrap(dataKey, secret, undefined, 'biometric');
  check();
  await writeKeystore({ ...metadata, biometric: { credentialId, prfSalt } }, check);
};

export const unlockWithBiometric = async (): Promise<DataKey> => {
  const keystore = await readKeystore();
  if (!keystore) {
    throw new KeystoreUnreadableError(
      'there is no keystore to unlock - boot decides setup vs unlock before calling this',
    );
  }
  const { secretSource, biometric } = keystore;
  if (secretSource !== 'biometric') {
    throw new KeystoreUnreadableError(
      `this journal is unlocked by ${secretSource}, not by a biometric`,
    );
  }
  if (!biometric) {
    throw new KeystoreUnreadableError('this biometric keystore has no credential to ask');
  }
  const { credentialId, prfSalt } = biometric;
  return openKeystoreKey(keystore, await platformAuthenticator.evaluate(credentialId, prfSalt));
};
