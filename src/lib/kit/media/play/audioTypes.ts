import { endingOfAudioBytes } from '#lib/data/photos/fileNames.ts';

const TYPES: Readonly<Record<string, string>> = {
  webm: 'audio/webm',
  m4a: 'audio/mp4',
  '3gp': 'audio/3gpp',
  aac: 'audio/aac',
  mp3: 'audio/mpeg',
  ogg: 'audio/ogg',
  wav: 'audio/wav',
  amr: 'audio/amr',
};

/** The media type that a file's name tells; empty for an unknown one. */
export const audioTypeForFileName = (name: string): string => {
  const ending = /\.([a-z\d]{2,5})$/i.exec(name)?.[1].toLowerCase() ?? '';
  return Object.hasOwn(TYPES, ending) ? TYPES[ending] : '';
};

/** Whatever was recorded or chosen is stored as ".webm", so that ending tells nothing. */
export const audioTypeOf = (bytes: Uint8Array, fileName?: string | null): string => {
  const named = audioTypeForFileName(fileName ?? '.webm');
  if (named && named !== TYPES.webm) return named;
  return audioTypeForFileName(endingOfAudioBytes(bytes) ?? '') || named;
};
