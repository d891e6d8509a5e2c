/*
 * Builds the widget's look from the real page, because its colours are read from computed styles.
 * The first test looks at the values for a flag, for a disguise and for single colours. The second
 * replaces the phone's plugin and counts how often a look is handed over.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { buildWidgetLook, pushWidgetLook, toArgbHex } from './widgetLook.ts';

const texts = { title: 'How is today?', moods: ['awful', 'bad', 'meh', 'good', 'great'] };
const wish = { palette: 'lesbian', moodPreset: 'teal', theme: 'system', disguise: false } as const;

afterEach(() => vi.unstubAllGlobals());

test('the widget wears the flag in both themes, and under a disguise nothing of it', () => {
  const look = buildWidgetLook(document, wish, texts);
  expect(look).toMatchObject({ theme: 'system', flag: { light: { field: '#FFFF9A56' } } });
  expect(look.flag.dark.sun).toHaveLength(7);
  // Radii are shares of the outermost ring, so the first one is 1.
  expect(look.flag.dark.sun[0]).toEqual({ color: '#FFD52D00', radius: 1 });
  expect(look.flag.light.bg).not.toBe(look.flag.dark.bg);
  for (const colour of [look.flag.dark.bg, look.flag.dark.outline, ...look.flag.dark.moodInk]) {
    expect(colour).toMatch(/^#[0-9A-F]{8}$/);
  }
  // Thinned out, but of the text's own colour.
  expect(look.notes.light.outline.slice(3)).toBe(look.notes.light.fieldInk.slice(3));
  expect(look.notes.light.outline).not.toMatch(/^#(FF|00)/);

  const disguised = buildWidgetLook(document, { ...wish, disguise: true }, texts);
  expect(disguised.flag).toEqual(disguised.notes);
  expect(disguised.flag.light.sun).toEqual([]);
  // The white stripe gives no ring here, so the red one becomes the outermost.
  expect(buildWidgetLook(document, { ...wish, palette: 'polish' }, texts).flag.light.sun).toEqual([
    { color: '#FFDC143C', radius: 1 },
  ]);
  expect([toArgbHex(' #5bcefa'), toArgbHex('#805bcefa')]).toEqual(['#FF5BCEFA', '#805BCEFA']);
});

test('an unchanged look is sent once, and again after a failure', async () => {
  const setLook = vi.fn(async () => {});
  vi.stubGlobal('phoneShell', { plugins: { WidgetLook: { setLook } } });
  // The first call fails and clears the memory, the second sends again, the third finds the look
  // unchanged: two calls in all.
  setLook.mockRejectedValueOnce(new Error('no'));
  for (let time = 0; time < 3; time += 1) await pushWidgetLook(document, wish, texts);
  expect(setLook).toHaveBeenCalledTimes(2);
});
