/** How the journal opens and, where it locks, how soon: in one line. */
import { isNative } from '#lib/native/platform.ts';
import { accessModeLocks, type AccessMode } from '../keys/accessMode.ts';
import { describeAccessMode } from '../gates/access-mode/accessModeTexts.ts';
import { LOCK_AFTER_SUMMARY_LABELS } from '../gates/access-mode/lockAfterLabels.ts';
import type { LockAfter } from '#lib/data/prefs/preferenceTables.ts';

export const summarizeAccess = (mode: AccessMode | null, lockAfter: LockAfter) => {
  if (!mode) return undefined;
  const name = describeAccessMode(mode);
  return accessModeLocks(mode, isNative())
    ? `${name} · ${LOCK_AFTER_SUMMARY_LABELS[lockAfter]}`
    : name;
};
