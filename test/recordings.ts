/** Sound and video for browser tests. */
import { decodeBase64 } from '#lib/data/rules/base64.ts';
import { startVoiceRecording } from '#lib/kit/media/record/voiceRecorder.ts';

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * The timed wait begins once recording has started, so a slow start doesn't shorten it. If no
 * recorder was obtained, the call to stop throws.
 */
export const recordVoice = async (ms = 1200) => {
  const recorder = await startVoiceRecording();
  await wait(ms);
  return (await recorder!.stop())!;
};

/** With sound, too. */
export const recordVideo = async (ms: number): Promise<Uint8Array<ArrayBuffer>> => {
  const stream = await navigator.mediaDevices.getUserMedia({ video: { width: 320 }, audio: true });
  const recorder = new MediaRecorder(stream, { mimeType: 'video/webm' });
  const pieces: Blob[] = [];
  recorder.addEventListener('dataavailable', ({ data }) => pieces.push(data));
  // This promise exists before stop is called, so the event can't be missed. The last data arrives
  // before the stop event, so the pieces are complete once it resolves.
  const ended = new Promise((resolve) => recorder.addEventListener('stop', resolve));
  recorder.start();
  await wait(ms);
  recorder.stop();
  await ended;
  // Stopping the recorder leaves the tracks live; ending them frees camera and microphone, also
  // before another attempt.
  stream.getTracks().forEach((track) => track.stop());
  // Under 1000 bytes, the attempt is dropped and repeated for twice as long: 500 ms, then 1000,
  // then 2000.
  const video = new Blob(pieces);
  // Empty but for its head: the machine was too busy.
  return video.size < 1000 ? recordVideo(2 * ms) : new Uint8Array(await video.arrayBuffer());
};

/**
 * Two seconds of plain blue, as a browser recorded them. On a busy machine its recorder may find no
 * time for any picture, and then there is nothing to play.
 */
const BLUE_VIDEO = `
  GkXfo59ChoEBQveBAULygQRC84EIQoKEd2VibUKHgQRChYECGFOAZwEAAAAAAAMaEU2bdLlNu4tTq4QVSalmU6yBbk
  27i1OrhBZUrmtTrIGTTbuLU6uEH0O2dVOsgdRNu4xTq4QcU7trU6yCAwjsrgAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA
  AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAVSalmoCrXsYMPQkBEiYRE4xYtTYCGQ2hyb21lV0GGQ2hyb21lFlSua7yuut
  eBAXPFhxLqkV6d5JaDgQFV7oEBhoVWX1ZQOOCdsIFAuoEkU8CBAVWwkFWxgQFVuYECVbqBDVW7gQEfQ7Z1AQAAAAAA
  AijngQCg2aGqgQAAANACAJ0BKkAAJAAKhwiFhYiZhIg4AgJ08ma2LmY834WA/s4pWBeAdaGqpqjugQGlo7ACAJ0BKk
  AAJAAKhwiFhYiZhIg4AgAGjk/Mx5vxWAD+664AoL6hnYEBLgARAgAqEcAAGAAaT/QMAAHV//gA/s4pWBeAdaGZppfu
  gQGlktEBACoRwAAYABhYL/QACIwAAPuBAKC/oZ2BAfcAEQIAKhHAABgAGk/0DAAB1f/4AP7OKVgXgHWhmaaX7oEBpZ
  LRAQAqEcAAGAAYWC/0AAiMAAD7ggEuoL+hnYEDJQARAgAqEbAAGAAaT/QMAAHV//gA/s4pWBeAdaGZppfugQGlktEB
  ACoRwAAYABhYL/QACIwAAPuCAfegw6GhgQPuABECACoRcAAYABpP9AwAAdX/+AD+21B2PcHEYZ1gdaGZppfugQGlkt
  EBACoRwAAYABhYL/QACIwAAPuCAyWgw6GhgQUeABECACoRYAAYABpP9AwAAdX/+AD+21B2PcHEYZ1gdaGZppfugQGl
  ktEBACoRwAAYABhYL/QACIwAAPuCA+6gw6GhgQXpABECACoRUAAYABpP9AwAAdX/+AD+3UMooo/EYZ1gdaGZppfugQ
  GlktEBACoRwAAYABhYL/QACIwAAPuCBR6gt6GWgQcYANEBACoRPAAYABhYL/QACIwAAHWhmKaW7oEBpZGxAQAqEcAU
  YABhYL/QACIwAPuCBekcU7trjbuLs4EAt4b3gQHxgdQ=
`;
export const blueVideo = () => decodeBase64(BLUE_VIDEO.replaceAll(/\s/g, ''));

/** A second of a tone, as Firefox recorded it. */
const FIREFOX_VOICE = `
  GkXfowEAAAAAAAAfQoaBAUL3gQFC8oEEQvOBCEKChHdlYm1Ch4ECQoWBAhhTgGcB/////////xFNm3QBAAAAAAAAABVJqW
  YBAAAAAAAASSrXsYMPQkBEiYgAAAAAAAAAAE2AmFFUbXV4aW5nQXBwTGliV2ViTS0wLjAuMVdBmVFUd3JpdGluZ0FwcExp
  YldlYk0tMC4wLjEWVK5rAQAAAAAAAGCuAQAAAAAAAFfXgQJzxYTPE5IZg4ECVqqEAGMuoFa7hATEtACGhkFfT1BVU2Oik0
  9wdXNIZWFkAQE4AUSsAAAAAAAlhoiET1BVU+EBAAAAAAAADbWIQOWIgAAAAACfgQEfQ7Z1Af/////////ngQajEAAAEYIA
  AAAIhCfejHkQZ0r96mpYoxAAAB2CABQACKjMEallR4zVMdszxvtAGIuQyZSNcxj6QKMQAAAbggAoAAif8PXXkh24hlIkJC
  p3CJVYepmXPOjAoxAAABmCADwACJ/w9deSHbiGUiDrTR3Tan5b/FDAoxAAABOCAFAACJ/w9deSHbiGUiolzhIUoxAAABaC
  AGQACJ/w9deSHbiGUg6nzAkt17BLoxAAABKCAHgACJ/w9deSHbiGUg4kp7SjEAAAFYIAjAAIn/D115IduIZSKl1C7Y8E4K
  MQAAARggCgAAif8PXXkh24hlIgxoCjEAAAEYIAtAAIn/D115IduIZSF3FAoxAAABGCAMgACJ/w9deSHbiGUiDGgKMQAAAU
  ggDcAAif8PXXkh24hlIrKnffqyCjEAAAGoIA8AAIn/D115IduIZSDq9ea1keX2VyBu6loxAAABiCAQQACJ/w9deSHbiGUg
  8Uilkyj4Ygj2ujEAAAFIIBGAAIn/D115IduIZSF6fdQ+KAoxAAABCCASwACJ/w9deSHbiGUg4coxAAABaCAUAACJ/w9deS
  HbiGUisuYfl55hlMoxAAABSCAVQACJ/w9deSHbiGUg6b3LgcgKMQAAAVggFoAAif8PXXkh24hlIqmjX8xhOgoxAAABaCAX
  wACJ/w9deSHbiGUg6cIYJ/rnoYoxAAABWCAZAACJ/w9deSHbiGUiqdNQdXTfCjEAAAFYIBpAAIn/D115IduIZSIOrRblRt
  QKMQAAAWggG4AAihQUHhRL5SbJqQ1l/kdWEkwKMQAAAdggHMAAihQZnM65yp1idgmpo+DHHrSMd23r1dpsCjEAAAG4IB4A
  AIoUGZzOucqdYnXKI0FP8cTC3lxqIfk6MQAAAaggH0AAihQZnM65yphQUWJtibX/eGUKc49K6jEAAAF4ICCAAIoon5zOuc
  qiAnYeoflsmx2f9aoxAAABWCAhwACKKJ+czrnKnaavxMS1l9yzWjEAAAFYICMAAIoon5zOucqiAnYY8bs8omtqMQAAATgg
  JEAAiiifnM65yp2mr8WYLtNqMQAAAXggJYAAiiifnM65yp2fgGyzEoDs+QVfajEAAAFIICbAAIoon5zOucqiAnYY7EF4Vc
  oxAAABOCAoAACKKJ+czrnKnaavxZgu02oxAAABeCApQACKKJ+czrnKnZ+AbJjEnrfDW/gKMQAAAVggKoAAiiifnM65yqIC
  dhjxuz6SaGoxAAABaCArwACKKJ+czrnKnaavw+4BOhvYhYoxAAABaCAtAACKKJ+czrnKnZ+Aa8V+U6VSGaoxAAABSCAuQA
  CKKJ+czrnKogJ2GOxBeFXKMQAAATggL4AAiiifnM65yp2mr8WYLtNqMQAAAYggMMAAg6lDC6uNRY1izlWAW8MrPOP7m0ox
  AAABSCAyAACDqUMLq41CWEA9q+ook1wKMQAAAUggM0AAg6lDC6uNQlaWuUEZIRqZCjEAAAFYIDSAAIOpQwurjUJWsA0nyH
  h7DqSqMQAAAVggNcAAg6lDC6uNQleCW5juW98KTAoxAAABKCA3AACDqUMLq41CVwJfw9ZKGjEAAAFoIDhAAIOpQwurjUKj
  K1CXb7Df6pD3ajEAAAEoIDmAAIOpQwurjUJXAl/D1koaMQAAAUggOsAAg6lDC6uNQlcI4lBCAeQpKjEAAAFoIDwAAIOpQw
  urjUJWr6lUNmHJw/h2CjEAAAEYID1AAIgok8FFIf/TYQKP/Q
`;
export const firefoxVoice = () => decodeBase64(FIREFOX_VOICE.replaceAll(/\s/g, ''));

/**
 * The Matroska ID of the seek head, then its length: 0xb9 is a one-byte size field for 0x39, or
 * 57. A seek head of another length doesn't match.
 */
const CONTENTS = [0x11, 0x4d, 0x9b, 0x74, 0xb9];
const SEGMENT = [0x18, 0x53, 0x80, 0x67];
/**
 * The ID 0x4489 and a length of 4, so only a duration stored as a four-byte float matches.
 */
const DURATION = [0x44, 0x89, 0x84];
const CUES = [0x1c, 0x53, 0xbb, 0x6b];

/** As browsers left a recording that they had written as it came: it doesn't tell its length. */
export const forgetLength = (recording: Uint8Array) => {
  // Gives the offsets in rising order. Past the end a lookup yields undefined, which equals no
  // byte, so a name cut off there doesn't match.
  const placesOf = (name: readonly number[]) =>
    [...recording.keys()].filter((at) =>
      name.every((byte, index) => recording[at + index] === byte),
    );
  // A seek head can hold the ID of the cues as well, so the last match is taken, and the copy ends
  // before it. Without a match, everything is copied. The copy starts at 0, so offsets found in
  // the original fit it, and the caller's array stays unchanged.
  const bytes = recording.slice(0, placesOf(CUES).at(-1));
  // These eight bytes are the size field for an unknown length. The field they replace must be
  // eight bytes wide too, or they would run into the segment's content.
  bytes.set([0x01, ...Array<number>(7).fill(0xff)], placesOf(SEGMENT)[0] + SEGMENT.length);
  // Makes the seek head a Void element, which players skip. One ID byte and four length bytes
  // replace four and one, and the length stays 57, so nothing moves.
  bytes.set([0xec, 0x10, 0x00, 0x00, 0x39], placesOf(CONTENTS)[0]);
  // A Void of five bytes covers the old length byte and the float: 2 + 5 bytes, where 3 + 4 stood.
  bytes.set([0xec, 0x85], placesOf(DURATION)[0]);
  return bytes;
};
