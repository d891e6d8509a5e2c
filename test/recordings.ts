/** Sound and video for browser tests. */
import { decodeBase64 } from '#lib/data/rules/base64.ts';
import { startVoiceRecording } from '#lib/kit/media/record/voiceRecorder.ts';

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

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
  const ended = new Promise((resolve) => recorder.addEventListener('stop', resolve));
  recorder.start();
  await wait(ms);
  recorder.stop();
  await ended;
  stream.getTracks().forEach((track) => track.stop());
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

const CONTENTS = [0x11, 0x4d, 0x9b, 0x74, 0xb9];
const SEGMENT = [0x18, 0x53, 0x80, 0x67];
const DURATION = [0x44, 0x89, 0x84];
const CUES = [0x1c, 0x53, 0xbb, 0x6b];

/** As browsers left a recording that they had written as it came: it doesn't tell its length. */
export const forgetLength = (recording: Uint8Array) => {
  const placesOf = (name: readonly number[]) =>
    [...recording.keys()].filter((at) =>
      name.every((byte, index) => recording[at + index] === byte),
    );
  const bytes = recording.slice(0, placesOf(CUES).at(-1));
  bytes.set([0x01, ...Array<number>(7).fill(0xff)], placesOf(SEGMENT)[0] + SEGMENT.length);
  bytes.set([0xec, 0x10, 0x00, 0x00, 0x39], placesOf(CONTENTS)[0]);
  bytes.set([0xec, 0x85], placesOf(DURATION)[0]);
  return bytes;
};
