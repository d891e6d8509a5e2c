/** Bytes as text: the standard alphabet with padding; reading forgives spaces and missing padding. */

/** Built in pieces: too many arguments at once overflow the call stack. */
const PIECE = 0x8000;

export const encodeBase64 = (bytes: Uint8Array): string => {
  let binary = '';
  for (let start = 0; start < bytes.length; start += PIECE) {
    binary += String.fromCharCode(...bytes.subarray(start, start + PIECE));
  }
  return btoa(binary);
};

/** A plain loop: photos come this way, and `Uint8Array.from` takes ten times as long. */
export const decodeBase64 = (text: string): Uint8Array<ArrayBuffer> => {
  const binary = atob(text);
  const bytes = new Uint8Array(binary.length);
  for (let index = 0; index < binary.length; index += 1) bytes[index] = binary.charCodeAt(index);
  return bytes;
};
