/** The folder of the private file area that holds a journal's files. */
import { fnv1a32 } from '../rules/fnv1a.ts';

export const poolDirectoryName = (path: string) => `mc-pool-${fnv1a32(path).toString(36)}`;
