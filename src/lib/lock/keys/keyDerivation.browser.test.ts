/*
 * Checks key derivation in a real browser against a value computed elsewhere, and counts the
 * workers it starts and ends. The Worker global is replaced by a subclass that records each
 * instance, or by nothing at all, to see when the page derives the key itself. The stubs are
 * undone after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { bytesToHex } from '#lib/data/journal/journalStorage.ts';
import { deriveArgon2idKey, prespawnKeyDerivationWorker } from './keyDerivation.ts';

const salt = Uint8Array.from({ length: 16 }, (_, index) => index);
const cheap = { memorySize: 256, iterations: 2, parallelism: 1, hashLength: 32 };
/** Computed with Node's own Argon2id. */
const passphrase = 'zażółć gęślą jaźń';
/**
 * The passphrase has 17 characters but 26 bytes in UTF-8, as nine of its letters take two. Passing
 * 17 as the length would drop the last nine bytes and give another hash.
 */
const expected = '5b98308964b9e99db378285eeeb5aa6fa0ec397956127811978c75db811680f1';

const derive = async (options?: { mainThread: boolean }) =>
  bytesToHex(await deriveArgon2idKey(passphrase, salt, cheap, options));

/** Watches the workers that are started, and starts `script` in their place where one is given. */
const watchWorkers = (script?: string) => {
  const started: Worker[] = [];
  // Taken before the stub is in place, because the subclass needs the real constructor.
  const RealWorker = Worker;
  vi.stubGlobal(
    'Worker',
    class extends RealWorker {
      constructor(url: URL, options: WorkerOptions) {
        super(script ?? url, options);
        // The spy counts the calls and still ends the worker.
        this.terminate = vi.fn(super.terminate);
        started.push(this);
      }
    },
  );
  return started;
};

afterEach(() => vi.unstubAllGlobals());

test('every byte of a passphrase counts, and each derivation has a worker of its own', async () => {
  const started = watchWorkers();
  prespawnKeyDerivationWorker();
  prespawnKeyDerivationWorker();
  expect(await derive()).toBe(expected);
  // The second prespawn started nothing, and the first derivation used the worker that was
  // waiting.
  expect(started).toHaveLength(1);
  expect(await derive()).toBe(expected);
  expect(started).toHaveLength(2);
  started.forEach((worker) => expect(worker.terminate).toHaveBeenCalledOnce());
});

test('what Argon2id refuses is told by its own words', async () => {
  // Argon2 needs at least 8 KiB for each lane, so a memory size of 1 is refused.
  const refused = deriveArgon2idKey(passphrase, salt, { ...cheap, memorySize: 1 });
  await expect(refused).rejects.toThrow('Memory cost is too small');
});

test('without workers the page derives by itself, unless it must not', async () => {
  vi.stubGlobal('Worker', undefined);
  // Where there are no workers at all, mainThread: false doesn't stop the page from deriving. It
  // forbids the fallback further down, where a worker exists but fails to start.
  expect(await derive({ mainThread: false })).toBe(expected);
  vi.unstubAllGlobals();

  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  // A lone bracket is a syntax error, so the worker is created but its script doesn't run.
  const started = watchWorkers('data:text/javascript,(');
  expect(await derive()).toBe(expected);
  expect(warn).toHaveBeenCalledOnce();
  await expect(derive({ mainThread: false })).rejects.toThrow('argon2id worker did not start');

  // One that was started ahead and didn't load is the last one to be tried.
  prespawnKeyDerivationWorker();
  // Waits until the failed worker has been ended; the derivation after it must then go straight to
  // the page and start no other.
  await expect.poll(() => vi.mocked(started.at(-1)!.terminate).mock.calls.length).toBe(1);
  const tried = started.length;
  expect(await derive()).toBe(expected);
  expect(started).toHaveLength(tried);
});
