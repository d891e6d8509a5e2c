/** A voice from the microphone to a comparison, with a sound file for the person who speaks. */
import { mkdirSync, writeFileSync } from 'node:fs';
import { findBareChromium, testArguments } from '../../../scripts/chromium.ts';
import { joinSounds, silence, TONE_RATE, vowel } from '../../tones.ts';
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { expectOpenJournal, openPath, setUpJournal, typePin } from '../person.ts';

/** Each worker has its own: another could be reading it while it is written. */
const soundFile = `test-results/voice-${process.pid}.wav`;

/**
 * Writes a WAV file: a head of 44 bytes, then the samples. The numbers in the head are
 * little-endian.
 */
const writeWave = (file: string, sound: Float32Array) => {
  const head = Buffer.alloc(44);
  // Two bytes for each sample: 1000 samples take 2000 bytes.
  const size = 2 * sound.length;
  // The four dots only hold the place of the size, which is written over them next.
  head.write('RIFF....WAVEfmt ', 'latin1');
  // This size leaves out the first eight bytes of the file: 44 less 8 is 36, and the samples are
  // added.
  head.writeUInt32LE(36 + size, 4);
  // One channel of whole numbers, 16 bits each.
  [16, 0x0001_0001, TONE_RATE, 2 * TONE_RATE, 0x0010_0002].forEach((value, index) =>
    head.writeUInt32LE(value, 16 + 4 * index),
  );
  // The five numbers above fill bytes 16 to 35, so this begins at 36. Two of them hold a pair of
  // 16-bit fields each, lower half first: 0x0010_0002 is 2 bytes for a sample, then 16 bits.
  head.write('data', 36, 'latin1');
  head.writeUInt32LE(size, 40);
  mkdirSync('test-results', { recursive: true });
  writeFileSync(file, Buffer.concat([head, Buffer.from(Int16Array.from(sound, to16Bits).buffer)]));
};
/**
 * Samples run from -1 to 1: 0.5 becomes 16384 and -1 becomes -32767. Anything well beyond that
 * range would wrap round to the other sign.
 */
const to16Bits = (sample: number) => Math.round(sample * 32_767);
// Runs as the module loads, so the file is there before the browser starts. It has to stay below
// to16Bits, which can't be used before its own line has run.
writeWave(soundFile, joinSounds(vowel([750, 1250], 3.4, 200), silence(0.3)));

test.use({
  launchOptions: {
    executablePath: findBareChromium(),
    args: [...testArguments, `--use-file-for-fake-audio-capture=${soundFile}`],
  },
});

test('two benchmarks are recorded, outlast a reload, and can be heard and compared', async ({
  page,
}) => {
  await setUpJournal(page);
  await openPath(page, '/voice');
  await page.locator('[data-own-passage]').click();
  await page.getByRole('textbox').fill('A few words are enough for this.');
  await page.locator('[data-use-passage]').click();
  await expect(page.locator('[data-sheet]')).toHaveCount(0);
  // A key is never taken for the second tap of a double tap, so nobody has to wait.
  const press = (selector: string) => page.locator(selector).press('Enter');
  for (const count of [1, 2]) {
    await press('[data-vb-record]');
    // Stopping has to wait until the whole passage counts as covered.
    await expect(page.locator('[data-vb-covered]')).toHaveAttribute('aria-valuenow', '100');
    await page.waitForTimeout(1000);
    await press('[data-vb-stop]');
    // The single vowels are skipped, so each benchmark rests on the passage alone.
    for (const name of ['a', 'i', 'u']) {
      await expect(page.locator(`[data-vb-prompt="${name}"]`)).toBeVisible();
      await press('[data-vb-skip]');
    }
    // The pitch expected here is the 200 that was given to vowel above.
    await expect(page.locator('[data-take-pitch]')).toContainText('200 Hz');
    if (count === 1) await expectAccessible(page, 'what was measured');
    await press('[data-vb-save]');
    await expect(page.locator('[data-voice-cell]')).toHaveCount(count);
    // Saving leads to the list of benchmarks. Only the first round has to go back to recording,
    // and the second ends where the reload is wanted.
    if (count === 1) await press('[data-segment="record"]');
  }

  await page.reload();
  await typePin(page);
  await expectOpenJournal(page);
  for (const index of [0, 1]) {
    await page.locator('[data-voice-cell] [aria-pressed]').nth(index).press('Enter');
  }
  await expectAccessible(page, 'all benchmarks');
  await press('[data-compare]');
  // Both takes heard the same file, so no difference in pitch is expected between them.
  await expect(page.locator('[data-delta="pitch"]')).toContainText('0 Hz');
  await expectAccessible(page, 'the comparison');
  const player = page.locator('[data-vc-take="left"]');
  await player.getByRole('button', { name: /Play/ }).click();
  // The position moves on only while the sound is really playing, so passing 0.2 s shows more than
  // a button that was pressed.
  const heardUntil = () =>
    player.locator('audio').evaluate((audio: HTMLAudioElement) => audio.currentTime);
  await expect.poll(heardUntil).toBeGreaterThan(0.2);
});
