/** SHA-256 of what comes piece by piece: the browser's own wants all bytes at once. */

const BLOCK_BYTES = 64;
/**
 * The last 8 bytes of the final block hold the length of the message in bits.
 */
const LENGTH_BYTES = 8;

/**
 * Tries each number against the smaller primes already found; one that none of them divides is
 * prime.
 */
const firstPrimes = (count: number) => {
  const primes: number[] = [];
  for (let number = 2; primes.length < count; number++) {
    if (primes.every((prime) => number % prime !== 0)) primes.push(number);
  }
  return primes;
};
/** The first 32 bits behind the point. */
const fraction = (root: number) => ((root % 1) * 2 ** 32) | 0;

const PRIMES = firstPrimes(64);
/**
 * The standard's constants are worked out, not listed: the cube root of 2 is 1.2599…, and its
 * fraction gives 0x428a2f98. A double has bits enough for 32 behind the point of such small roots.
 */
const ROUND_CONSTANTS = Int32Array.from(PRIMES, (prime) => fraction(Math.cbrt(prime)));
const FIRST_STATE = Int32Array.from(PRIMES.slice(0, 8), (prime) => fraction(Math.sqrt(prime)));

/**
 * The unsigned shift matters: the words are signed, and `>>` would fill in copies of the sign bit.
 */
const rotate = (word: number, bits: number) => (word >>> bits) | (word << (32 - bits));

export interface Sha256 {
  update(bytes: Uint8Array): void;
  /** Ends it: nothing can follow. */
  digest(): Uint8Array<ArrayBuffer>;
}

export const createSha256 = (): Sha256 => {
  // A copy, since `addBlock` changes it in place and other hashes start from the same constants.
  const state = FIRST_STATE.slice();
  const words = new Int32Array(64);
  const block = new Uint8Array(BLOCK_BYTES);
  const blockView = new DataView(block.buffer);
  let filled = 0;
  let byteLength = 0;

  const addBlock = () => {
    // DataView reads big-endian unless told otherwise, as SHA-256 demands.
    for (let i = 0; i < 16; i++) words[i] = blockView.getInt32(4 * i);
    for (let i = 16; i < 64; i++) {
      const early = words[i - 15];
      const late = words[i - 2];
      const mixedEarly = rotate(early, 7) ^ rotate(early, 18) ^ (early >>> 3);
      const mixedLate = rotate(late, 17) ^ rotate(late, 19) ^ (late >>> 10);
      // The sum may exceed 32 bits; storing it in an Int32Array wraps it.
      words[i] = words[i - 16] + mixedEarly + words[i - 7] + mixedLate;
    }
    let a = state[0];
    let b = state[1];
    let c = state[2];
    let d = state[3];
    let e = state[4];
    let f = state[5];
    let g = state[6];
    let h = state[7];
    for (let i = 0; i < 64; i++) {
      const choice = (e & f) ^ (~e & g);
      const majority = (a & b) ^ (a & c) ^ (b & c);
      const mixedE = rotate(e, 6) ^ rotate(e, 11) ^ rotate(e, 25);
      const mixedA = rotate(a, 2) ^ rotate(a, 13) ^ rotate(a, 22);
      // These are plain numbers, so `| 0` has to do the wrapping that the typed arrays do by
      // themselves.
      const next = (h + mixedE + choice + ROUND_CONSTANTS[i] + words[i]) | 0;
      h = g;
      g = f;
      f = e;
      e = (d + next) | 0;
      d = c;
      c = b;
      b = a;
      a = (next + mixedA + majority) | 0;
    }
    state[0] += a;
    state[1] += b;
    state[2] += c;
    state[3] += d;
    state[4] += e;
    state[5] += f;
    state[6] += g;
    state[7] += h;
    filled = 0;
  };

  const update = (bytes: Uint8Array) => {
    byteLength += bytes.length;
    for (let start = 0; start < bytes.length;) {
      // Takes no more than the block has room for: with 37 bytes waiting, a piece of 37 is split
      // into 27 and 10.
      const piece = bytes.subarray(start, start + BLOCK_BYTES - filled);
      block.set(piece, filled);
      filled += piece.length;
      start += piece.length;
      if (filled === BLOCK_BYTES) addBlock();
    }
  };

  return {
    update,
    digest() {
      // Must be read before the padding, which goes through `update` and counts there too.
      const bitLength = BigInt(byteLength) * 8n;
      update(Uint8Array.of(0x80));
      // After 56 bytes and the marker, 57 are filled and the length no longer fits: seven zeros
      // complete this block, and the length goes into the next. After 55 bytes it just fits.
      if (filled > BLOCK_BYTES - LENGTH_BYTES) update(new Uint8Array(BLOCK_BYTES - filled));
      // Clears what an earlier block left behind.
      block.fill(0, filled);
      blockView.setBigUint64(BLOCK_BYTES - LENGTH_BYTES, bitLength);
      addBlock();
      const result = new DataView(new ArrayBuffer(32));
      state.forEach((word, i) => result.setInt32(4 * i, word));
      return new Uint8Array(result.buffer);
    },
  };
};
