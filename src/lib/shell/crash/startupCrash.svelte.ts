/** Notes uncaught failures from the first moment on, also before the module that keeps them is there. */
import { isNative } from '#lib/native/platform.ts';
import type { CrashRecord, StartSession } from './crashRecords.ts';

export const startupCrashState = $state({
  /** What failed before this start, while it hasn't been dealt with. */
  record: undefined as CrashRecord | undefined,
  failedStartsBefore: 0,
});

let session: StartSession | undefined;
let queue: unknown[] | undefined = [];
let arrived = false;
let dismissed = false;

export const noteCrash = (error: unknown) => {
  if (session) session.note(error);
  else queue?.push(error);
};

const localDate = () => {
  const now = new Date();
  const two = (part: number) => String(part).padStart(2, '0');
  return `${now.getFullYear()}-${two(now.getMonth() + 1)}-${two(now.getDate())}`;
};

export const hookCrashRecording = async (page: Window, storage: Storage, appVersion: string) => {
  page.addEventListener('error', ({ error }) => noteCrash(error));
  page.addEventListener('unhandledrejection', ({ reason }) => noteCrash(reason));
  try {
    const { startSession } = await import('./crashRecords.ts');
    session = startSession(storage, { origin: page.location.origin, appVersion, day: localDate });
  } catch {
    queue = undefined;
    return;
  }
  queue?.forEach(noteCrash);
  queue = undefined;
  startupCrashState.failedStartsBefore = session.failedStartsBefore;
  if (dismissed) session.forgetFound();
  else startupCrashState.record = session.record;
  if (arrived) session.arrive();
  if (isNative()) await adoptPhoneRecord(session);
};

const adoptPhoneRecord = async (into: StartSession) => {
  try {
    const { nativeCrash } = await import('#lib/native/nativeCrashBridge.ts');
    await into.adoptNative((record) => (startupCrashState.record = record), nativeCrash);
  } catch {
    // The record of this page stays the one to show.
  }
};

/** The journal shows: this start has not failed. */
export const markArrived = () => {
  arrived = true;
  session?.arrive();
};

/** The person has reported it. */
export const forgetFoundCrashRecord = () => {
  dismissed = true;
  startupCrashState.record = undefined;
  session?.forgetFound();
};
