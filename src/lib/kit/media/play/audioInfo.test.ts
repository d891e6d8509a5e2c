/*
 * Checks how length and channel count are read from the bytes of sound files, which lengths may be
 * opened, and how a media type is found. The files are built here byte by byte from small helpers,
 * with just the fields that matter, so each expected number can be worked out from the table. Null
 * stands for what a file doesn't tell.
 */
import { expect, test } from 'vitest';
import { assertAudioDuration, readAudioInfo } from './audioInfo.ts';
import { audioTypeForFileName, audioTypeOf } from './audioTypes.ts';

type Part = string | number | readonly number[];

/** Text, single bytes and lists of bytes, one after the other. */
const file = (...parts: readonly Part[]) =>
  Uint8Array.from(
    parts.flatMap((part) =>
      typeof part === 'string' ? [...part].map((letter) => letter.charCodeAt(0)) : part,
    ),
  );
/**
 * Highest byte first: `big(600, 4)` gives 0, 0, 2, 88. It divides instead of shifting, because
 * shifts work on 32 bits and one case writes 2 ** 33.
 */
const big = (value: number, size: number) =>
  Array.from({ length: size }, (_, index) => Math.floor(value / 256 ** (size - 1 - index)) % 256);
const little = (value: number, size: number) => big(value, size).reverse();
const zeros = (count: number) => Array<number>(count).fill(0);

/**
 * The byte rate is 1000 a second, so 10,000 bytes of sound last 10 s. `dataSize` is what the
 * header claims and `present` what really follows; a claim of 0 with 3000 bytes present must give
 * 3 s.
 */
const wav = (channels: number, dataSize: number, present = 0, before: readonly Part[] = []) =>
  file(
    ...['RIFF', zeros(4), 'WAVE', ...before],
    ...['fmt ', little(16, 4), little(1, 2), little(channels, 2), little(8000, 4)],
    ...[little(1000, 4), little(2, 2), little(16, 2)],
    ...['data', little(dataSize, 4), zeros(present)],
  );

/**
 * The granule counts samples. For Opus the 312 skipped at the start come off: (2,880,312 − 312) /
 * 48,000 = 60 s. For Vorbis, 88,200 / 44,100 = 2 s.
 */
const oggPage = (granule: number, ...packet: readonly Part[]) =>
  file('OggS', 0, 0, little(granule, 8), zeros(12), 1, 19, ...packet);
const opusHead = ['OpusHead', 1, 2, little(312, 2), zeros(7)] as const;

/**
 * The size in front counts its own four bytes and the four of the type, hence the 8.
 */
const box = (type: string, ...content: readonly Part[]) => {
  const body = [...file(...content)];
  return [...big(body.length + 8, 4), ...file(type), ...body];
};
const mp4 = (header: readonly number[]) =>
  file(
    box('ftyp', 'M4A ', zeros(4)),
    box('free', zeros(5)),
    box('moov', header, box('mp4a', zeros(16), big(2, 2), zeros(8))),
  );

const WEBM = [0x1a, 0x45, 0xdf, 0xa3, 0x80];
/**
 * The start has two bytes, so it must stay below 65,536. It counts milliseconds unless the file
 * sets a scale: with 2e6 nanoseconds a step, 500 steps make 1 s.
 */
const cluster = (start: number) => [0x1f, 0x43, 0xb6, 0x75, 0x84, 0xe7, 0x82, ...big(start, 2)];
/**
 * The typed array has the byte order of the machine, lowest first on common ones, and the file
 * wants the highest first.
 */
const float = (value: number) => [...new Uint8Array(new Float32Array([value]).buffer)].reverse();

const files: [string, Uint8Array, number | null, number | null][] = [
  ['WAV', wav(2, 10_000, 10_000), 10, 2],
  ['WAV that was never finished', wav(1, 0, 3000), 3, 1],
  ['WAV with an odd chunk first', wav(2, 2000, 2000, ['LIST', little(3, 4), zeros(4)]), 2, 2],
  ['WAV cut off before its sound', wav(2, 0).subarray(0, 36), null, 2],
  ['Opus', file([...oggPage(0, ...opusHead)], [...oggPage(2_880_312, 0)]), 60, 2],
  ['Ogg of one page', oggPage(0, ...opusHead), null, 2],
  [
    'Vorbis',
    file([...oggPage(0, 1, 'vorbis', zeros(4), 1, little(44_100, 4))], [...oggPage(88_200, 0)]),
    2,
    1,
  ],
  ['MP4', mp4(box('mvhd', zeros(12), big(600, 4), big(6000, 4))), 10, 2],
  [
    'MP4 with long times',
    mp4(box('mvhd', 1, zeros(19), big(10, 4), big(2 ** 33, 8))),
    2 ** 33 / 10,
    2,
  ],
  [
    'MP4 cut off in its header',
    mp4(box('mvhd', zeros(12), big(600, 4))).subarray(0, 50),
    null,
    null,
  ],
  ['WebM', file(WEBM, 0x44, 0x89, 0x84, float(2500), 0x9f, 0x81, 1, cluster(0)), 2.5, 1],
  [
    'WebM with a table of contents',
    file(WEBM, 0x53, 0xab, 0x84, cluster(0), 0x44, 0x89, 0x84, float(2500), cluster(0)),
    2.5,
    null,
  ],
  ['WebM recorded live', file(WEBM, 0x9f, 0x81, 2, cluster(0), cluster(4000), 0, 0), 4, 2],
  [
    'WebM with a scale of its own',
    file(WEBM, 0x2a, 0xd7, 0xb1, 0x83, big(2e6, 3), cluster(500)),
    1,
    null,
  ],
  ['MP3', file('ID3', zeros(40)), null, null],
  ['nothing', file(), null, null],
];

test.each(files)('the length of %s', (_, bytes, seconds, channels) => {
  expect(readAudioInfo(bytes)).toEqual({ seconds, channels });
});

// Cuts at every length up to 200 bytes, which covers the headers; the long runs of zeros after
// them would only cost time.
test('a file that is cut short anywhere never fails', () => {
  for (const [name, bytes] of files) {
    for (let end = 0; end < Math.min(bytes.length, 200); end += 1) {
      expect(() => readAudioInfo(bytes.subarray(0, end)), `${name} ${end}`).not.toThrow();
    }
  }
});

// Two limits hold at once. Length times channels may reach 14,400, as in 7200 × 2 and 2400 × 6,
// but a single channel doesn't buy more than 7200 s. A file of unknown length passes.
test('two hours in stereo may be opened, and no more', () => {
  const lasting = (seconds: number, channels: number) => () =>
    assertAudioDuration(mp4WithChannels(seconds, channels));
  expect(lasting(7200, 2)).not.toThrow();
  expect(lasting(7201, 1)).toThrow('7201 s of 1 channels');
  expect(lasting(2400, 6)).not.toThrow();
  expect(lasting(2401, 6)).toThrow();
  expect(() => assertAudioDuration(file('ID3', zeros(40)))).not.toThrow();
});

/**
 * With a time scale of 1, the duration field is the length in seconds.
 */
const mp4WithChannels = (seconds: number, channels: number) =>
  file(
    box('ftyp', 'M4A '),
    box(
      'moov',
      box('mvhd', zeros(12), big(1, 4), big(seconds, 4)),
      box('mp4a', zeros(16), big(channels, 2), zeros(8)),
    ),
  );

test('the name of a file tells its media type', () => {
  // The last ending counts, in any case. A name without a dot has none, and "constructor" must not
  // find what every object inherits.
  const names = ['a.b.M4A', 'a.webm', 'a.flac', 'webm', 'a.constructor'];
  expect(names.map(audioTypeForFileName)).toEqual(['audio/mp4', 'audio/webm', '', '', '']);
});

test('what is stored as WebM is played as what it is', () => {
  const typeOf = (start: string, name?: string) =>
    audioTypeOf(new TextEncoder().encode(start), name);
  expect([
    typeOf('....ftyp'),
    typeOf('....ftyp', 'a.webm'),
    typeOf('RIFF....WAVE', 'a.webm'),
  ]).toEqual(['audio/mp4', 'audio/mp4', 'audio/wav']);
  // The content wins over the name, with two exceptions: .3gp refines an MP4 container, and
  // content that isn't recognised leaves the name to decide.
  expect([typeOf('....ftyp', 'a.3gp'), typeOf('?', 'a.webm')]).toEqual([
    'audio/3gpp',
    'audio/webm',
  ]);
});
