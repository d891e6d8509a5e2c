/** How much work a key derivation costs whoever guesses, and the most that a file may ask for. */

export interface Argon2idParams {
  /** In KiB. */
  readonly memorySize: number;
  readonly iterations: number;
  readonly parallelism: number;
  /** In bytes. */
  readonly hashLength: number;
}

export const ARGON2ID_PARAM_NAMES = [
  'memorySize',
  'iterations',
  'parallelism',
  'hashLength',
] as const satisfies readonly (keyof Argon2idParams)[];

/** The most that a stored file may ask for: more would be a way to exhaust the device. */
const CEILING: Argon2idParams = {
  memorySize: 65536,
  iterations: 6,
  parallelism: 1,
  hashLength: 32,
};

export const isWithinCeiling = (params: Argon2idParams) =>
  ARGON2ID_PARAM_NAMES.every((name) => Number.isInteger(params[name]) && params[name] > 0) &&
  params.memorySize <= CEILING.memorySize &&
  params.iterations <= CEILING.iterations &&
  params.parallelism <= CEILING.parallelism &&
  params.hashLength === CEILING.hashLength;
