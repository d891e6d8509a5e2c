/** How much of another diary's export is taken in: more would bring the device to its knees. */

const KIB = 1024;
const MIB = 1024 * KIB;

export const IMPORT_LIMITS = {
  backupFileBytes: 1024 * MIB,
  /** Of all members of a ZIP file that are read. */
  zipInflatedBytes: 1024 * MIB,
  zipMemberBytes: 256 * MIB,
  backupJsonBytes: 64 * MIB,
  zipEntries: 20_000,
  zipNameBytes: KIB,
  zipTotalNameBytes: 4 * MIB,
  csvFileBytes: 32 * MIB,
  csvRows: 200_000,
  csvColumns: 64,
  fieldChars: MIB,
};

export class ImportTooLargeError extends Error {
  override readonly name = 'ImportTooLargeError';
}

export const assertWithinLimit = (what: string, size: number, limit: number) => {
  if (size > limit) throw new ImportTooLargeError(`${what}: ${size}; the limit is ${limit}`);
};
