/** Copies the recovery key, and takes it off the clipboard again after a minute. */
import { isNative } from '#lib/native/platform.ts';
import { registerNativePlugin } from '#lib/native/registry.ts';
import { encodeBase64 } from '#lib/data/rules/base64.ts';

export const RECOVERY_KEY_CLIPBOARD_MS = 60_000;

const sensitiveClipboard = registerNativePlugin<{
  copy(options: { value: string; clearAfterMs: number }): Promise<void>;
}>('lock/recovery/recoveryKeyClipboardBridge');

interface Copied {
  /** Tells the key again without keeping it: the journal may be locked by then. */
  readonly digest: string;
  /** In the time of `performance.now()`, which nobody can set. */
  readonly deadline: number;
}

let copied: Copied | undefined;
/** Of all copies the newest alone decides when the clipboard is cleared. */
let generation = 0;
let timer: ReturnType<typeof setTimeout> | undefined;
let queue: Promise<unknown> = Promise.resolve();

/** One after the other: a late clearing must not hit a newer copy. */
const enqueue = (operation: () => Promise<void>): Promise<void> => {
  const result = queue.then(operation);
  queue = result.catch(() => undefined);
  return result;
};

const digestOf = async (text: string) =>
  encodeBase64(
    new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))),
  );

/** Only the page in front may read the clipboard, and the person pastes the key somewhere else. */
const pageInFront = async () => {
  if (document.hasFocus()) return;
  await new Promise((resolve) => addEventListener('focus', resolve, { once: true }));
};

const clear = async (ofCopy: number) => {
  await pageInFront();
  await enqueue(async () => {
    if (ofCopy !== generation || !copied) return;
    const { digest } = copied;
    copied = undefined;
    if ((await digestOf(await navigator.clipboard.readText())) !== digest) return;
    await navigator.clipboard.writeText('');
  });
};

const clearWhenDue = () => {
  clearTimeout(timer);
  if (!copied) return;
  const ofCopy = generation;
  const wait = copied.deadline - performance.now();
  timer = setTimeout(() => void clear(ofCopy).catch(() => undefined), wait);
};

export const copyRecoveryKey = async (key: string) => {
  if (isNative()) {
    await sensitiveClipboard.copy({ value: key, clearAfterMs: RECOVERY_KEY_CLIPBOARD_MS });
    return;
  }
  generation += 1;
  clearTimeout(timer);
  try {
    await enqueue(async () => {
      await navigator.clipboard.writeText(key);
      const deadline = performance.now() + RECOVERY_KEY_CLIPBOARD_MS;
      copied = { digest: await digestOf(key), deadline };
    });
  } finally {
    // Also after a failure: an earlier copy may still lie there.
    clearWhenDue();
  }
};
