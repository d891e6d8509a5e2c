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

export const decodeBase64 = (text: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
