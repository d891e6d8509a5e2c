/** Turns what a person types into a key; the work is done in a worker of its own. */
import { startWorker } from '../../../boot/startWorker.ts';
import derivationWorker from '../../../workers/keyDerivation.ts?worker&url';
import type { KeyDerivationReply, KeyDerivationRequest } from './argon2id.ts';
import type { Argon2idParams } from './credentialConsumers.ts';

type WorkerAnswer = KeyDerivationReply | { ok: false; loadFailed: true; error: string };

let prespawned: Worker | undefined;
let workersUnusable = false;

const tryToStart = () => {
  try {
    return startWorker(derivationWorker);
  } catch {
    return undefined;
  }
};

const takeWorker = () => {
  const worker = workersUnusable ? undefined : (prespawned ?? tryToStart());
  prespawned = undefined;
  return worker;
};

/** Starts a worker ahead of the person's typing, for the next derivation. */
export const prespawnKeyDerivationWorker = () => {
  if (prespawned || workersUnusable) return;
  const worker = tryToStart();
  prespawned = worker;
  worker?.addEventListener('error', (event) => {
    event.preventDefault();
    worker.terminate();
    workersUnusable = true;
    if (prespawned === worker) prespawned = undefined;
  });
};

export const randomSalt = () => crypto.getRandomValues(new Uint8Array(16));

const ask = (worker: Worker, request: KeyDerivationRequest) =>
  new Promise<WorkerAnswer>((resolve) => {
    worker.addEventListener('message', ({ data }: MessageEvent<KeyDerivationReply>) =>
      resolve(data),
    );
    worker.addEventListener('error', (event) => {
      event.preventDefault();
      resolve({ ok: false, loadFailed: true, error: event.message });
    });
    worker.postMessage(request);
  });

const deriveHere = async (request: KeyDerivationRequest) =>
  (await import('./argon2id.ts')).computeArgon2id(request);

interface DerivationOptions {
  /** False where the page must stay responsive: the derivation fails without a worker. */
  readonly mainThread?: boolean;
}

/** The caller owns the key and fills it with zeros after use. */
export const deriveArgon2idKey = async (
  secret: string,
  salt: Uint8Array,
  params: Argon2idParams,
  { mainThread = true }: DerivationOptions = {},
): Promise<Uint8Array<ArrayBuffer>> => {
  const request = { password: secret, salt, params };
  const workerDemanded = !mainThread && typeof Worker !== 'undefined';
  const worker = takeWorker();
  if (!worker) {
    if (workerDemanded) throw new Error('argon2id worker did not start');
    return deriveHere(request);
  }

  const answer = await ask(worker, request).finally(() => worker.terminate());
  if (answer.ok) return answer.key;
  if (!('loadFailed' in answer)) throw new Error(answer.error || 'argon2id failed');
  if (workerDemanded) {
    const reason = answer.error ? `: ${answer.error}` : '';
    throw new Error(`argon2id worker did not start${reason}`);
  }
  console.warn('argon2id worker did not start; deriving on the main thread', answer.error);
  return deriveHere(request);
};
