import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { sessionLock } from '#lib/lock/session/openJournal.ts';
import { currentBoot, dispatchBootEvent } from '#lib/lock/start/boot.svelte.ts';
import { formatDayShort } from '#lib/kit/format/days.ts';
import { mayGoTo, page as route } from '#lib/kit/record/route.test.svelte.ts';
import { refuseSecondTaps } from '#lib/shell/secondTap.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { createPitchStream } from '#lib/audio/live/pitchStream.ts';
import { openJournal } from '../../../test/openJournal.ts';
import { joinSounds, silence, TONE_RATE, vowel } from '../../../test/tones.ts';
import VoiceScreen from './+page.svelte';
import BenchmarkFlow from './record/BenchmarkFlow.svelte';
import type { QualityProfile } from '#lib/audio/analysis/quality.ts';
import type { LiveAnalysis } from '#lib/audio/live/liveAnalysis.ts';
import type { MicrophoneRefusal } from '#lib/kit/media/record/voiceRecorder.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const PHONE = 'Phone | Mic | ec=off ns=off agc=off';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
const textsOf = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].map(({ innerText }) =>
    innerText.replaceAll(/\s+/g, ' ').trim(),
  );
const messages = () => toasts().map(({ message }) => message);
const open = (address = '/voice') => {
  route.url = new URL(address, 'https://app.example');
  return render(VoiceScreen);
};

/** A busy machine drops some of what it records, so each take is heard at once, and whole. */
const VOICE = joinSounds(vowel([750, 1250], 3.4, 200), silence(0.3));
let heard: Float32Array | MicrophoneRefusal;
let listening = 0;
let isUnplugged = false;
vi.mock('#lib/audio/live/liveAnalysis.ts', async (original) => ({
  ...(await original<object>()),
  startLiveAnalysis: async (profile: QualityProfile): Promise<LiveAnalysis | MicrophoneRefusal> => {
    if (typeof heard === 'string') return heard;
    const samples = heard;
    const stream = createPitchStream(TONE_RATE, profile);
    stream.push(samples);
    listening += 1;
    const end = async () => void (listening -= 1);
    const finish = () => end().then(() => ({ bytes: new Uint8Array(3), samples }));
    const isCut = () => isUnplugged;
    return { ...stream, captureChain: PHONE, isCut, finish, discard: end };
  },
}));
const readPassage = async () => {
  await press('[data-vb-record]');
  await press('[data-vb-stop]');
};

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  const { db } = await openJournal();
  sessionLock.adopt(new Uint8Array(32).fill(7), db);
  if (currentBoot().status === 'booting') dispatchBootEvent({ type: 'journal-opened', journal });
  prefs.voiceBenchmarkPassage = 'These few words are enough for a test of mine';
  prefs.voiceComfortLowHz = null;
  prefs.voiceComfortHighHz = null;
  heard = VOICE;
  listening = 0;
  isUnplugged = false;
});
afterEach(() => {
  expect(listening).toBe(0);
  vi.restoreAllMocks();
});

test('a passage and a held vowel become a benchmark', async () => {
  await open();
  await expect.element(page.getByText('What you save here stays in your journal.')).toBeVisible();
  await readPassage();
  await expect.poll(() => find('[data-vb-prompt="a"]')).not.toBeNull();
  await press('[data-vb-record]');
  // It ends by itself.
  await expect.poll(() => find('[data-vb-prompt="i"]')).not.toBeNull();
  await press('[data-vb-skip]');
  await press('[data-vb-skip]');
  await expect.poll(() => textsOf('[data-take-pitch]')).toEqual(['Speaking pitch 200 Hz G3']);
  expect(textsOf('[data-take-figure="scale"]')).toEqual(['Formant scale Not measured']);
  await page.getByLabelText('Note').fill('  a cold ');

  // What a figure means can be looked up without leaving.
  await press('[data-explain="pitch"]');
  await expect.element(page.getByText('How the app measures it').first()).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => find('[data-sheet]')).toBeNull();
  expect(mayGoTo('/voice?metric=rate')).toBe(true);

  await press('[data-vb-save]');
  await expect.poll(() => find('[data-voice-panel="compare"]')).not.toBeNull();
  expect(messages()).toContain('Saved.');
  expect(mayGoTo('/more')).toBe(true);
  const [saved] = await journal.voiceBenchmarks.getBenchmarks();
  expect(saved).toMatchObject({
    epochDay: today,
    passageKey: expect.stringMatching(/^custom-/),
    f0MedianHz: expect.closeTo(200, 0),
    f1Hz: expect.any(Number),
    snrDb: expect.any(Number),
    resonanceScale: null,
    note: 'a cold',
    vowelFileName: expect.any(String),
    captureChain: expect.stringMatching(/ec=/),
  });
});

test('a take that is too loud or too short is refused with its advice, and nothing is kept', async () => {
  heard = VOICE.map((sample) => 3 * sample);
  await open();
  await readPassage();
  await expect.element(page.getByText('This step was not kept.')).toBeVisible();
  await expect.element(page.getByText('Move a little further from the microphone.')).toBeVisible();
  heard = VOICE;
  prefs.voiceBenchmarkPassage = 'Words that go on and on. '.repeat(20);
  await readPassage();
  await expect.element(page.getByText('Read a little more of it.')).toBeVisible();
  expect(mayGoTo('/more')).toBe(true);
  expect(await journal.voiceBenchmarks.getBenchmarks()).toEqual([]);
});

test('a passage that is read is asked about before it is lost, and can be saved alone', async () => {
  await openJournal({
    watch: ({ voiceBenchmarks }) =>
      vi.spyOn(voiceBenchmarks, 'saveBenchmark').mockRejectedValueOnce(new Error('not written')),
  });
  await open();
  await readPassage();
  await expect.poll(() => find('[data-vb-prompt="a"]')).not.toBeNull();
  expect(mayGoTo('/more')).toBe(false);
  await page.getByRole('button', { name: 'Keep editing' }).click();
  await press('[data-segment="practise"]');
  await expect.element(page.getByText(/Its recordings will be lost/)).toBeVisible();
  await page.getByRole('button', { name: 'Keep editing' }).click();
  expect(find('[data-segment="record"]')!.ariaChecked).toBe('true');

  // The microphone is unplugged: the passage isn't lost with it.
  heard = 'unavailable';
  await press('[data-vb-record]');
  await expect.element(page.getByText('No microphone this app can reach')).toBeVisible();
  for (const vowel of ['a', 'i', 'u']) {
    await expect.poll(() => find(`[data-vb-prompt="${vowel}"]`)).not.toBeNull();
    await press('[data-vb-skip]');
  }
  await expect.poll(() => find('[data-vb-save]')).not.toBeNull();
  // Nothing is left to record.
  expect(find('[data-notice]')).toBeNull();
  await press('[data-vb-save]');
  await expect.poll(messages).toContain('Could not save that. Try again.');
  await press('[data-vb-save]');
  await expect.poll(() => find('[data-voice-panel="compare"]')).not.toBeNull();
  expect(await journal.voiceBenchmarks.getBenchmarks()).toMatchObject([
    { vowelFileName: null, f1Hz: null, snrDb: null, captureChain: expect.stringMatching(/ec=/) },
  ]);
});

test('a microphone that goes away ends a take, which then has no rate', async () => {
  await open();
  isUnplugged = true;
  await press('[data-vb-record]');
  await expect.poll(() => find('[data-vb-prompt="a"]')).not.toBeNull();
  expect(messages()).toEqual([expect.stringMatching(/^The microphone stopped/)]);
  for (const vowel of ['a', 'i', 'u']) {
    await expect.poll(() => find(`[data-vb-prompt="${vowel}"]`)).not.toBeNull();
    await press('[data-vb-skip]');
  }
  await expect
    .poll(() => textsOf('[data-take-figure="rate"]'))
    .toEqual(['Reading rate Not measured']);
  await press('[data-vb-save]');
  await expect.poll(() => find('[data-voice-panel="compare"]')).not.toBeNull();
  expect(await journal.voiceBenchmarks.getBenchmarks()).toMatchObject([{ wordsPerMinute: null }]);
});

test('whoever taps twice skips one vowel, and saves one benchmark', async () => {
  const stop = refuseSecondTaps();
  // The button is still there while the screen changes after a save.
  await render(BenchmarkFlow, { comfort: null, onSaved: () => {} });
  await readPassage();
  await expect.poll(() => find('[data-vb-skip]')).not.toBeNull();
  await userEvent.dblClick(find('[data-vb-skip]')!);
  expect(find('[data-vb-prompt]')!.dataset.vbPrompt).toBe('i');
  await press('[data-vb-skip]');
  await press('[data-vb-skip]');
  await press('[data-vb-save]');
  await expect.poll(messages).toContain('Saved.');
  expect(find('[data-vb-save]')!.matches(':disabled')).toBe(true);
  stop();
});

test('the words of a passage outlast a lock while they are written', async () => {
  history.replaceState({ 'sveltekit:metadata': { historyIndex: 3 } }, '');
  const screen = await open();
  await press('[data-own-passage]');
  await page.getByRole('textbox').fill(' Other words ');
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(1);
  await screen.unmount();
  await open();
  await expect.element(page.getByRole('textbox')).toHaveValue(' Other words ');
  await press('[data-use-passage]');
  await expect.poll(() => textsOf('[data-vb-passage]')).toEqual(['Other words']);
  await press('[data-own-passage]');
  await press('[data-built-in-passage]');
  await expect.poll(() => prefs.voiceBenchmarkPassage).toBe('');
});

test('a microphone that is refused twice has to be allowed elsewhere', async () => {
  heard = 'denied';
  await open();
  await press('[data-vb-record]');
  await press('[data-notice="voice-benchmark-refused"] [data-notice-action]');
  await expect.element(page.getByText("Check Microphone in this app's permissions.")).toBeVisible();
  expect(find('[data-notice-action]')).toBeNull();
  expect(find('[data-vb-record]')).toBeNull();
});

test('practice is followed live, and told the next day', async () => {
  const take = { minHz: 200.4, maxHz: 250.6, medianHz: 220 };
  await journal.voicePracticeTakes.addTake({ ...take, epochDay: today - 1, feltSense: 4 });
  const screen = await open('/voice?tab=practise');
  await press('[data-vp-start]');
  await expect.poll(() => find('[data-vp-gauge] [data-pitch-line]')).not.toBeNull();
  await press('[data-vp-stop]');
  await expect.poll(() => document.activeElement?.textContent).toBe('How did that feel?');
  await page.getByRole('radio', { name: 'great' }).click();
  await press('[data-vp-save]');
  await expect.poll(() => document.activeElement?.matches('[data-vp-start]')).toBe(true);
  const rows = () => textsOf('[data-practice-take]');
  await expect
    .poll(rows)
    .toEqual([
      `Sealed Opens ${formatDayShort(today + 1)}`,
      `${formatDayShort(today - 1)} Median 220 Hz, 200 to 251 Hz, a range of 50 Hz good`,
    ]);
  expect(await journal.voicePracticeTakes.getTakes()).toMatchObject([
    { epochDay: today, medianHz: expect.closeTo(200, 0), feltSense: 5 },
    take,
  ]);

  await press('[data-practice-take] [data-row-action]');
  await press('[data-confirm-delete-practice-take]');
  await expect.poll(rows).toHaveLength(1);
  toasts().at(-1)!.onAction!();
  await expect.poll(rows).toHaveLength(2);

  // Whoever leaves in the middle isn't listened to any more.
  await press('[data-vp-start]');
  await expect.poll(() => find('[data-vp-stop]')).not.toBeNull();
  await screen.unmount();
});

test('a comfort band is typed in any order, and taken away', async () => {
  await open('/voice?tab=practise');
  await press('[data-comfort-band]');
  const [lower, upper] = [page.getByLabelText(/Lower end/), page.getByLabelText(/Upper end/)];
  const save = page.getByRole('button', { name: 'Save the band' });
  for (const [a, b] of [
    ['', '200'],
    ['59', '200'],
    ['180', '180'],
    ['180', '501'],
  ]) {
    await lower.fill(a);
    await upper.fill(b);
    await expect.element(save).toBeDisabled();
  }
  await lower.fill('220');
  await upper.fill('150,5');
  await save.click();
  await expect
    .poll(() => textsOf('[data-comfort-band]'))
    .toEqual(['Your comfort band 150.5 to 220 Hz']);
  await expect.poll(() => find('[data-sheet]')).toBeNull();
  await press('[data-comfort-band]');
  await press('[data-comfort-clear]');
  await expect.poll(() => textsOf('[data-comfort-band]')).toEqual(['Your comfort band Not set']);
});

const addBenchmark = (daysAgo: number, f0MedianHz: number, more = {}) =>
  journal.voiceBenchmarks.saveBenchmark({
    epochDay: today - daysAgo,
    passageKey: 'builtin-en',
    passageAudio: new Uint8Array(3),
    f0MedianHz,
    f0P10Hz: f0MedianHz - 20,
    f0P90Hz: f0MedianHz + 20,
    semitoneSd: 2,
    wordsPerMinute: 150,
    f1Hz: 700,
    f2Hz: 1200,
    snrDb: 30,
    pitchTrack: '200.0,,210.0',
    captureChain: PHONE,
    ...more,
  });

test('two benchmarks show their differences, as far as they compare', async () => {
  await addBenchmark(30, 200);
  await addBenchmark(20, 220, { f1Hz: 720, f2Hz: 1150 });
  await addBenchmark(10, 230, { captureChain: 'Other | Mic | ec=off', pitchTrack: null });
  await addBenchmark(5, 240, { passageKey: 'custom-1' });
  await open('/voice?tab=compare');
  await expect.poll(() => textsOf('[data-voice-row-pitch]')).toHaveLength(4);
  const reasons = () =>
    [...document.querySelectorAll<HTMLElement>('[data-own-break]')].map(
      ({ dataset }) => dataset.ownBreak,
    );
  expect(reasons()).toEqual(['device', 'passage']);

  const rows = [...document.querySelectorAll<HTMLElement>('[data-voice-cell] [aria-pressed]')];
  rows[0].click();
  rows[1].click();
  await press('[data-compare]');
  const differences = () => textsOf('[data-delta]');
  await expect.poll(differences).toEqual(['+20 Hz (+1.7 semitones)', '+20 Hz · -50 Hz']);
  expect(find('[data-pitch-field="pair"]')).not.toBeNull();

  const later = '[data-vc-take="right"] [data-vc-step="1"]';
  await press(later);
  await expect.poll(differences).toEqual(['+30 Hz (+2.4 semitones)', 'Different microphone']);
  expect(find('[data-vc-no-track]')).not.toBeNull();
  await press(later);
  await expect.element(page.getByText(/use different passages/)).toBeVisible();
  expect(differences()).toEqual([]);
  expect(find(later)!.matches(':disabled')).toBe(true);
  await press('[data-back-to-all]');
  await expect.element(page.getByText(/^Every benchmark, oldest first/)).toBeVisible();
});

test('a deleted benchmark can be brought back', async () => {
  const id = await addBenchmark(3, 200);
  await open('/voice?tab=compare');
  await press(`[data-delete-benchmark="${id}"]`);
  await press('[data-confirm-delete-benchmark]');
  await expect.element(page.getByText('No benchmarks yet')).toBeVisible();
  toasts().at(-1)!.onAction!();
  await expect.poll(() => textsOf('[data-voice-row-pitch]')).toEqual(['200 Hz']);
});

test('an address leads to a tab and to what a figure means', async () => {
  await open('/voice?tab=practise&metric=rate');
  await expect.poll(() => find('[data-voice-panel="practise"]')).not.toBeNull();
  await expect
    .element(page.getByText('Content checked against its sources: 4 September 2026.'))
    .toBeInTheDocument();
  const place = () =>
    find('#rate')!.getBoundingClientRect().top - find('[data-sheet]')!.getBoundingClientRect().top;
  await expect.poll(place).toBeLessThan(80);
});

/** The last one: the journal stays closed. */
test('a lock takes no benchmark that is still to be saved', async () => {
  const locked = await open();
  await readPassage();
  await expect.poll(() => find('[data-vb-prompt="a"]')).not.toBeNull();
  await press('[data-vb-record]');
  await expect.poll(() => find('[data-vb-prompt="i"]')).not.toBeNull();
  await press('[data-vb-skip]');
  await press('[data-vb-skip]');
  await page.getByLabelText('Note').fill('a cold');
  dispatchBootEvent({ type: 'boot-failed', message: 'the journal has locked' });
  await locked.unmount();

  await open();
  await expect.element(page.getByLabelText('Note')).toHaveValue('a cold');
  expect(textsOf('[data-take-pitch]')).toEqual(['Speaking pitch 200 Hz G3']);
  await press('[data-vb-save]');
  await expect.poll(() => find('[data-voice-panel="compare"]')).not.toBeNull();
  expect(await journal.voiceBenchmarks.getBenchmarks()).toMatchObject([
    { note: 'a cold', f1Hz: expect.any(Number), vowelFileName: expect.any(String) },
  ]);
});
