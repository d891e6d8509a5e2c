/** Why a backup could not be read, restored or written, and what the person is told. */
import { SessionClosedError } from '#lib/data/journal/sessionGate.ts';
import {
  ArchiveTooLargeError,
  CorruptArchiveError,
  UnsupportedArchiveError,
} from '#lib/data/rules/archiveErrors.ts';
import { ConnectionDisposedError, OutcomeUnknownError } from '#lib/data/rules/connectionErrors.ts';
import { DecryptionFailedError } from '#lib/data/rules/sealedBytes.ts';
import { storageFullKind } from '#lib/data/rules/storageFull.ts';
import { shownAppName } from '#lib/lock/gates/appName.ts';
import { msgAppName, sharedMessages } from '#lib/messages/sharedMessages.ts';
import { archiveTexts } from './archiveTexts.ts';

/**
 * Not all of these stem from a thrown error: `attempt` sets 'pick-first', 'password-needed' and
 * 'no-password', and `pickArchiveFile` sets 'empty-file'.
 */
export type ArchiveErrorKind =
  | 'wrong-password'
  | 'newer-version'
  | 'not-an-archive'
  | 'corrupt'
  | 'no-space'
  | 'locked'
  | 'failed'
  | 'pick-first'
  | 'password-needed'
  | 'no-password'
  | 'empty-file';

export interface ArchiveFailure {
  readonly ok: false;
  readonly kind: ArchiveErrorKind;
}

export type ArchiveActionResult = { readonly ok: true } | ArchiveFailure;

/**
 * To the person these three all mean that the journal was locked during the work.
 */
const endedByLock = [ConnectionDisposedError, OutcomeUnknownError, SessionClosedError];

/**
 * Sorts by error class, with a full device checked first. Whatever nothing here recognizes becomes
 * 'failed', so there is a kind for any thrown value.
 */
export const archiveErrorKind = (error: unknown): ArchiveErrorKind => {
  if (storageFullKind(error) === 'device') return 'no-space';
  if (endedByLock.some((kind) => error instanceof kind)) return 'locked';
  if (error instanceof DecryptionFailedError) return 'wrong-password';
  // This error carries its own kind, which is passed on unchanged.
  if (error instanceof UnsupportedArchiveError) return error.kind;
  return error instanceof CorruptArchiveError ? 'corrupt' : 'failed';
};

/** One of the texts names the app, which may be in disguise. */
const withShownName = (text: string) => text.replace(msgAppName, shownAppName());

const { pickFailures, importFailures, verifyFailures } = archiveTexts;
/**
 * On a kind that both tables have, the later spread wins, so the import text replaces the one for
 * picking. The lookup runs at each call, and so shows the app name that holds at that moment.
 */
export const importErrorMessage = (kind: ArchiveErrorKind) =>
  withShownName({ ...pickFailures, ...importFailures }[kind]);
export const verifyErrorMessage = (kind: ArchiveErrorKind) =>
  withShownName({ ...pickFailures, ...verifyFailures }[kind]);

export type SaveFailureKind = 'too-large' | 'device' | 'destination' | 'other';

/**
 * A full device or a full destination keeps the kind that `storageFullKind` gives; an error that
 * it doesn't know becomes 'other'.
 */
export const saveFailureKind = (error: unknown): SaveFailureKind =>
  error instanceof ArchiveTooLargeError ? 'too-large' : (storageFullKind(error) ?? 'other');

export const exportSaveFailureMessage = (error: unknown): string => {
  const kind = saveFailureKind(error);
  // 'other' has no text among `saveFailures`, so it must be handled before the lookup.
  return kind === 'other' ? sharedMessages.exportFailed : archiveTexts.saveFailures[kind];
};
