/** Short messages that come and go by themselves, some with something to do. */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';
import { announce, clearAnnouncements } from './announcer.svelte.ts';
import { isKeyboardReaching } from './keyboardReach.ts';

const TOAST_DURATION_MS = 4000;

export interface ToastOptions {
  readonly kind?: string;
  readonly actionLabel?: string;
  readonly onAction?: () => void;
  /** Runs when the time is up, or when the journal locks before that. */
  readonly onExpire?: () => void;
  /** In ms; null keeps the toast until it is dismissed. */
  readonly duration?: number | null;
  /** Shown over a lock screen, too: it says nothing of the journal. */
  readonly whileLocked?: boolean;
}

export interface Toast {
  readonly id: number;
  readonly message: string;
  readonly kind?: string;
  readonly actionLabel?: string;
  readonly onAction?: () => void;
  readonly onExpire?: () => void;
}

let shown = $state.raw<readonly Toast[]>([]);
export const toastGeneration = $state({ generation: 0 });

const timers = new Map<number, ReturnType<typeof setTimeout>>();
let ids = 0;

let silent = false;
/** Failures of work that went on behind the lock screen: the person takes it for done. */
let untold: (() => void)[] = [];

/** While a lock screen stands, no message may be read over it. */
export const silenceToasts = (isLocked: boolean) => {
  silent = isLocked;
  if (silent) return;
  const waiting = untold;
  untold = [];
  waiting.forEach((tell) => tell());
};

export const toasts = () => shown;

export const showToast = (message: string, options: ToastOptions = {}): number => {
  const {
    kind,
    actionLabel,
    onAction,
    onExpire,
    duration = TOAST_DURATION_MS,
    whileLocked = false,
  } = options;
  const failed = kind === 'failed';
  ids += 1;
  const id = ids;
  if (silent && !whileLocked) {
    if (failed) untold.push(() => showToast(message, options));
    else if (onExpire) queueMicrotask(onExpire);
    return id;
  }
  shown = [...shown, { id, message, kind, actionLabel, onAction, onExpire }];
  announce(message, failed);
  if (duration !== null) {
    const expire = () => {
      if (actionLabel && isKeyboardReaching()) {
        timers.set(id, setTimeout(expire, duration));
        return;
      }
      try {
        onExpire?.();
      } finally {
        dismissToast(id);
      }
    };
    timers.set(id, setTimeout(expire, duration));
  }
  return id;
};

export const dismissToast = (id: number) => {
  clearTimeout(timers.get(id));
  timers.delete(id);
  if (shown.some((toast) => toast.id === id)) shown = shown.filter((toast) => toast.id !== id);
};

/** Nothing of the journal may stay readable over the lock screen, whatever fails on the way. */
export const clearToasts = () => {
  const failures: unknown[] = [];
  for (const { onExpire } of shown) {
    try {
      onExpire?.();
    } catch (error) {
      failures.push(error);
    }
  }
  timers.forEach((timer) => clearTimeout(timer));
  timers.clear();
  shown = [];
  toastGeneration.generation += 1;
  clearAnnouncements();
  if (failures.length > 0) throw failures[0];
};

onSessionReset(clearToasts);
