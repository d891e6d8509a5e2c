/*
 * Checks in a real browser what only computed styles, running animations and rendered components
 * can show. The tests share one document: its root carries palette and theme as data attributes,
 * and the brand motif is worked out anew from the page after they change. Before each test the
 * root is set back to one known look, and afterwards the elements marked `data-test` leave the
 * head. Whatever else a test changes, such as the title, it has to restore itself.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import { brandMotif, refreshBrandMotif } from './brandMotif.svelte.ts';
import { applyDocumentChrome, computeDocumentChrome } from './documentChrome.ts';
import FlagMark from './FlagMark.svelte';
import FlagRings from './FlagRings.svelte';
import MoodFace from './MoodFace.svelte';

const root = document.documentElement;
/**
 * The attributes come first, because the refresh reads the styles that they select.
 */
const wear = (palette: string, theme: string) => {
  Object.assign(root.dataset, { palette, theme, moodPreset: 'teal', a11yMotion: 'normal' });
  refreshBrandMotif(document);
};

beforeEach(() => wear('trans', 'light'));
afterEach(() => document.head.querySelectorAll('[data-test]').forEach((link) => link.remove()));

// The root stays in the light `trans` look, so colours from another palette can only come from the
// probe's own attributes. It has to be in the document for its styles to be computed.
test('an element shows a palette of its own, down to the colours that follow from it', () => {
  const probe = document.createElement('div');
  Object.assign(probe.dataset, { palette: 'agender', theme: 'dark', moodPreset: 'plum' });
  document.body.append(probe);
  // Lets the browser resolve a custom property by using it as a text colour, which comes back in
  // computed form.
  const colour = (expression: string) => {
    probe.style.color = expression;
    return getComputedStyle(probe).color;
  };
  expect(colour('var(--bg)')).toBe('rgb(17, 21, 14)');
  expect(colour('var(--mood-1-ink)')).toBe(colour('var(--text)'));
  expect(colour('var(--mood-2)')).toBe('rgb(90, 122, 179)');
  // The text's colour, thinned out.
  expect(colour('var(--outline)')).toMatch(/^color\(srgb 0.929\d* 0.952\d* 0.909\d* \/ 0.19\)$/);
  probe.remove();
});

test('the motif follows the page, in the colours that the palette was given', () => {
  expect(brandMotif.stripes).toEqual(['#5BCEFA', '#F5A9B8', '#FFFFFF', '#F5A9B8', '#5BCEFA']);
  expect(brandMotif.roles[0]).toMatchObject({ stripe: '#5BCEFA', ink: '#007098' });
  // The refresh also writes the field colour onto the root, where style sheets can use it.
  expect(root.style.getPropertyValue('--field')).toBe('#F5A9B8');

  wear('polish', 'dark');
  expect(brandMotif).toMatchObject({ palette: 'polish', dark: true });
  expect(brandMotif.field?.hex).toBe('#DC143C');
});

test('a minified style sheet gives the same stripes', () => {
  // An inline property outranks the style sheet's own list. Names and short forms must come out as
  // six digits, since `parseHexColour` can't read anything shorter.
  root.style.setProperty('--motif-stripes', 'purple,#fff,red');
  refreshBrandMotif(document);
  // Removed before the check, so that a failure doesn't carry these stripes into the next tests.
  root.style.removeProperty('--motif-stripes');
  expect(brandMotif.stripes).toEqual(['#800080', '#FFFFFF', '#FF0000']);
});

test('a disguised page is neutral from outside, also in Polish', () => {
  const link = (rel: string) => {
    const element = Object.assign(document.createElement('link'), { rel });
    element.dataset.test = '';
    // `applyDocumentChrome` changes the first element that matches, so this one has to stand
    // before any that the page already has.
    document.head.prepend(element);
    return element;
  };
  const [icon, manifest] = [link('icon'), link('manifest')];
  const bar = Object.assign(document.createElement('meta'), { name: 'theme-color' });
  bar.dataset.test = '';
  document.head.prepend(bar);
  const title = document.title;
  const preferences = { ...PREFERENCE_DEFAULTS, disguise: true, a11yMotionReduce: true };
  const media = { prefersDark: false, prefersReducedMotion: false };
  // The locale decides the manifest: `manifest-notes.webmanifest` becomes
  // `manifest-notes-pl.webmanifest`. The bar's colour is read from the body after the palette is
  // set, so it shows the disguise's ground.
  applyDocumentChrome(document, computeDocumentChrome(preferences, media), {
    disguised: true,
    appName: 'tavelind',
    decoyName: 'Notatki',
    locale: 'pl',
  });
  expect(document.title).toBe('Notatki');
  expect(icon.getAttribute('href')).toBe('/favicon-notes.svg');
  expect(manifest.getAttribute('href')).toBe('/manifest-notes-pl.webmanifest');
  expect(bar.content).toBe('rgb(243, 244, 246)');
  expect(brandMotif.stripes).toEqual(['#8A94A6', '#FFFFFF', '#8A94A6']);
  document.title = title;
});

/**
 * Takes in the animations of all descendants and names each once, in order of first appearance.
 * Transitions have no `animationName` and drop out.
 */
const animationNames = (element: Element) => {
  const names = element
    .getAnimations({ subtree: true })
    .map((animation) => (animation as CSSAnimation).animationName);
  return [...new Set(names)].filter(Boolean);
};

test('faces have lids at the ends of the scale, and live under the names that others look for', async () => {
  const { container, rerender } = await render(MoodFace, { step: 1, alive: true });
  expect(container.querySelectorAll('circle')).toHaveLength(0);
  expect(animationNames(container)).toEqual(['face-glance', 'face-blink']);
  // A fixed gaze marks the face as held. 2.5rem makes 40 px at a root size of 16 px.
  await rerender({ step: 3, size: '2.5rem', gaze: 0 });
  expect(container.querySelectorAll('circle')).toHaveLength(2);
  const face = container.querySelector('svg')!;
  expect(face.classList).toContain('is-held');
  expect(face.getBoundingClientRect().width).toBe(40);
  // Set on the root alone, without rendering the face again: the styles must stop the animations.
  // The next `wear` sets it back to normal.
  root.dataset.a11yMotion = 'reduce';
  expect(animationNames(container)).toEqual([]);
});

// The count follows from the five stripes of `trans`, which `beforeEach` has put on.
test('the sun has a ring for each stripe, which breathe unless it is still', async () => {
  const { container, rerender } = await render(FlagRings);
  const rings = container.querySelectorAll('[data-flag-sun] > i.sun-ring');
  expect(rings).toHaveLength(5);
  expect(animationNames(rings[0])).toContain('breathe');
  await rerender({ still: true });
  expect(animationNames(rings[0])).toEqual([]);
});

// Ids hold for the whole document, so with equal ones the second mark would be clipped by the
// region of the first. Both are therefore rendered side by side.
test('two marks on a page are clipped by their own regions', async () => {
  const one = await render(FlagMark, { label: 'tavelind' });
  const two = await render(FlagMark, { mono: true, size: 32 });
  const idOf = ({ container }: { container: Element }) => container.querySelector('clipPath')!.id;
  expect(idOf(one)).not.toBe(idOf(two));
  await expect.element(one.getByRole('img', { name: 'tavelind' })).toBeInTheDocument();
});
