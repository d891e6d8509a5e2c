/** How media files are named: after the record that holds them. */

const PHOTO_ENDING = '.jpg';
const PDF_ENDING = '.pdf';
const THUMBNAIL_ENDING = '-thumb.jpg';
const MAX_NAME_BYTES = 200;

const replaceEnding = (name: string, ending: string) =>
  name.endsWith(ending) ? name.slice(0, -ending.length) + THUMBNAIL_ENDING : name;

export const photoFileName = (uuid: string) => uuid + PHOTO_ENDING;
export const voiceFileName = (uuid: string) => `${uuid}.webm`;

export const thumbnailFileName = (name: string) => replaceEnding(name, PHOTO_ENDING);
export const photoFilePair = (name: string) => [name, thumbnailFileName(name)];

export const isPdfFileName = (name: string) => name.endsWith(PDF_ENDING);
export const documentThumbName = (name: string) =>
  isPdfFileName(name) ? replaceEnding(name, PDF_ENDING) : thumbnailFileName(name);
export const documentFileNames = (name: string) => [name, documentThumbName(name)];

/** An MP4 file carries the letters "ftyp" after its first length. */
export const isMp4Bytes = (bytes: Uint8Array) =>
  bytes.length >= 8 && String.fromCharCode(...bytes.subarray(4, 8)) === 'ftyp';

export const videoFileName = (uuid: string, bytes: Uint8Array) =>
  `${uuid}${isMp4Bytes(bytes) ? '.mp4' : '.webm'}`;
export const videoMimeType = (bytes: Uint8Array) =>
  isMp4Bytes(bytes) ? 'video/mp4' : 'video/webm';

const AUDIO_STARTS: readonly (readonly [RegExp, string])[] = [
  [/^....ftyp/s, '.m4a'],
  [/^OggS/, '.ogg'],
  [/^#!AMR/, '.amr'],
  [/^RIFF....WAVE/s, '.wav'],
  [/^(?:ID3|\xff[\xe0-\xff])/, '.mp3'],
  [/^.E\xdf\xa3/s, '.webm'],
];

/** Undefined for bytes that aren't known as sound. */
export const endingOfAudioBytes = (bytes: Uint8Array): string | undefined => {
  const start = String.fromCharCode(...bytes.subarray(0, 12));
  return AUDIO_STARTS.find(([pattern]) => pattern.test(start))?.[1];
};

/** No character takes more than three bytes: only long names must be counted. */
const isShortEnough = (name: string) =>
  3 * name.length <= MAX_NAME_BYTES || new TextEncoder().encode(name).length <= MAX_NAME_BYTES;

/** Whether a name from outside may become a file of the store: a bare name, and nothing else. */
export const isStorableFileName = (name: string) =>
  name !== '' &&
  name === name.trim() &&
  !name.startsWith('.') &&
  isShortEnough(name) &&
  !/[/\\]|\.\./.test(name) &&
  // eslint-disable-next-line no-control-regex
  !/[\u0000-\u001f\u007f]/.test(name);
