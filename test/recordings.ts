/** Sound and video for browser tests, from the browser's own test devices. */
import { startVoiceRecording } from '#lib/kit/media/record/voiceRecorder.ts';

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

export const recordVoice = async (ms = 1200) => {
  const recorder = await startVoiceRecording();
  await wait(ms);
  return (await recorder!.stop())!;
};

export const recordVideo = async (ms = 800) => {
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
  return new Uint8Array(await new Blob(pieces).arrayBuffer());
};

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
