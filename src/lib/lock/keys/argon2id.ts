/** Argon2id itself, for the worker that derives keys and for a page without workers. */
import wasmUrl from '@phi-ag/argon2/argon2.wasm?url';
import load from '@phi-ag/argon2/fetch';
import type { Argon2idParams } from './credentialConsumers.ts';

export interface KeyDerivationRequest {
  readonly password: string;
  readonly salt: Uint8Array;
  readonly params: Argon2idParams;
}

export type KeyDerivationReply =
  | { readonly ok: true; readonly key: Uint8Array<ArrayBuffer> }
  | { readonly ok: false; readonly error: string };

/** The library takes a text's length for its length in UTF-8, and would leave out the end of "żółw". */
const withLengthInBytes = (text: string) =>
  ({ length: new TextEncoder().encode(text).length, toString: () => text }) as unknown as string;

export const computeArgon2id = async ({ password, salt, params }: KeyDerivationRequest) => {
  const argon2 = await load(wasmUrl);
  const { hash } = argon2.hash(withLengthInBytes(password), {
    salt,
    timeCost: params.iterations,
    memoryCost: params.memorySize,
    parallelism: params.parallelism,
    hashLength: params.hashLength,
  });
  return hash as Uint8Array<ArrayBuffer>;
};
