/** Tells whether a journal holds this build's vocabulary; kept in its `application_id`. */
import { fnv1a32 } from '../rules/fnv1a.ts';
import { LATEST_SCHEMA_VERSION } from './version.ts';

/** Stands for the lists in `builtIns/`: a test demands a new one when they change. */
export const BUILT_INS_DIGEST = '4795360e63bb6875';

export const builtInsFingerprint = (
  digest = BUILT_INS_DIGEST,
  version = LATEST_SCHEMA_VERSION,
): number => fnv1a32(`${digest}:${version}`) & 0x7fffffff || 1;
