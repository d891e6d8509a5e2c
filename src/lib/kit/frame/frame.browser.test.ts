/*
 * Mounts the frame's components in a real browser and checks their links, focus, layout and life
 * cycle. Navigation doesn't leave the page: both `$app` modules are replaced by one route module,
 * whose `page` the tests set and whose `visited` list they read. The document, that list and the
 * motion setting are shared, so they are reset before each test.
 */
import { createRawSnippet } from 'svelte';
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { noteOpenSheet, saveBarCount } from '#lib/shell/chromeState.svelte.ts';
import { arrive, page, visited } from '../record/route.test.svelte.ts';
import Notice from './Notice.svelte';
import PrintLockup from './PrintLockup.svelte';
import SaveBar from './SaveBar.svelte';
import ScreenHeader from './ScreenHeader.svelte';
import SectionHeading from './SectionHeading.svelte';
import SourceReturn from './SourceReturn.svelte';

// Vitest moves these calls above the imports, so the components get the replacement too. Both
// names lead to the module that this file imports from, so `visited` and `page` are the same
// objects on both sides.
vi.mock('$app/state', () => import('../record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('../record/route.test.svelte.ts'));

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const html = (markup: string) => createRawSnippet(() => ({ render: () => markup }));

/**
 * The promise's `resolve` is itself the callback, so this settles on the next animation frame.
 */
const frame = () => new Promise(requestAnimationFrame);

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  document.body.replaceChildren();
  // Emptied in place, since the route module holds the same array.
  visited.length = 0;
});

/** Whether the browser itself would follow the link. */
const clickLink = (link: HTMLElement, options: MouseEventInit = {}) => {
  let isFollowed = false;
  const note = (event: Event) => {
    isFollowed = !event.defaultPrevented;
    event.preventDefault();
  };
  // Listening on the window puts `note` after the handlers on the link and its ancestors, so it
  // sees whether one of them prevented the click. It then prevents the click itself, or the
  // browser would leave the test page. Dispatching is synchronous, so the answer is ready on
  // return.
  addEventListener('click', note, { once: true });
  link.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ...options }));
  return isFollowed;
};

test('a plain click on Back stays in the app, any other is the browser’s', async () => {
  const screen = await render(ScreenHeader, { title: 'Doses', back: '/care' });
  const back = screen.getByRole('link', { name: 'Back' }).element() as HTMLElement;
  // With Ctrl held the component leaves the click alone, so the browser would follow it and
  // nothing is visited in the app.
  expect([clickLink(back, { ctrlKey: true }), visited]).toEqual([true, []]);
  expect([clickLink(back), visited]).toEqual([false, ['/care']]);
});

test('a header with nothing to see takes no room, but keeps the heading', async () => {
  const screen = await render(ScreenHeader, { title: 'Today', titleHidden: true });
  expect(screen.container.getBoundingClientRect().height).toBe(0);
  expect(screen.getByRole('heading', { level: 1 }).element().textContent).toBe('Today');
});

test('a heading that can change breaks a word that is too long for the screen', async () => {
  const props = { text: 'x'.repeat(200), sub: 'y'.repeat(300), crossfade: true };
  const { container } = await render(SectionHeading, props);
  // Neither text has a place to wrap, so unless the words are broken the scroll width grows beyond
  // 300.
  container.style.cssText = 'display: block; width: 300px; overflow-wrap: break-word';
  expect(container.scrollWidth).toBe(300);
});

test('closing a notice leads on to the next one, and after the last to the heading', async () => {
  document.body.innerHTML = '<div class="screen"><h2>Care</h2><div></div><div></div></div>';
  const notices = ['Stock', 'Labs'].map(async (title, index) => {
    const target = document.querySelectorAll<HTMLElement>('.screen > div')[index];
    // `shown` is assigned only after rendering, which is early enough because the handler first
    // runs on a key press.
    const dismiss = { label: `Close ${title}`, onclick: () => void shown.unmount() };
    const shown = await render(Notice, { target, props: { title, dismiss } });
  });
  // Both notices must be mounted before the first is closed, or there would be no next one to take
  // the focus.
  await Promise.all(notices);
  const close = (title: string) => {
    find(`[aria-label="Close ${title}"]`)!.focus();
    return userEvent.keyboard('{Enter}');
  };
  await close('Stock');
  await expect.poll(() => document.activeElement?.textContent).toContain('Labs');
  await close('Labs');
  await expect.poll(() => document.activeElement).toBe(find('h2'));
});

test('save bars move into the column, and can’t be pressed on their way out', async () => {
  // Motion is turned on here because the test has to catch a bar while it is leaving.
  document.documentElement.dataset.a11yMotion = 'normal';
  document.body.innerHTML = '<div data-app-column></div><section></section>';
  const children = html('<button>Save</button>');
  const target = find('section')!;
  const bars = [
    await render(SaveBar, { target, props: { children } }),
    await render(SaveBar, { target, props: { children } }),
  ];
  expect(saveBarCount.count).toBe(2);
  expect(document.querySelectorAll('[data-app-column] > [data-app-savebar]')).toHaveLength(2);
  await bars[0].unmount();
  // The count drops at once, while the element is still in the page and inert; only later is it
  // removed.
  expect([saveBarCount.count, find('[data-savebar-leaving]')?.inert]).toEqual([1, true]);
  await expect.poll(() => find('[data-savebar-leaving]')).toBeNull();
  await bars[1].unmount();
});

test('a save bar shows whether it covers more of the screen', async () => {
  document.body.innerHTML = `<div data-app-column>
    <main data-app-scroll-region style="height: 200px; overflow-y: auto">
      <section style="height: 300px"></section></main></div>`;
  const children = html('<button>Save</button>');
  await render(SaveBar, { target: find('section')!, props: { children } });
  const marks = () => ['start', 'end'].filter((edge) => find(`[data-more-${edge}]`));
  // 300 pixels of content in a 200 pixel region leave 100 to scroll: at 0 there is more only
  // below, at 50 on both sides, at 100 only above.
  await expect.poll(marks).toEqual(['end']);
  find('main')!.scrollTop = 50;
  await expect.poll(marks).toEqual(['start', 'end']);
  find('main')!.scrollTop = 100;
  await expect.poll(marks).toEqual(['start']);
});

test('a tall save bar leaves the field above it in sight while the keyboard is up', async () => {
  await browser.viewport(320, 280);
  document.body.innerHTML = '<div data-app-column><section></section></div>';
  const children = html('<div style="height: 260px"><button>Save</button></div>');
  await render(SaveBar, { target: find('section')!, props: { children } });
  // The content asks for 260 pixels, but the bar stops at 140, half of the viewport's 280.
  expect(find('[data-app-savebar]')!.offsetHeight).toBe(140);
});

test('a record that another screen asked for opens once it is found, and again after a step', async () => {
  page.url = new URL('https://app.example/transition/tryouts?returnTo=%2Fmedia%2Fphotos');
  const onOpen = vi.fn();
  const screen = await render(SourceReturn, { id: 'a', ready: false, found: false, onOpen });
  // The arrival comes before the record is ready, so opening has to wait for the rerender. The
  // second rerender changes nothing and must not open it again; only another arrival does.
  arrive();
  await screen.rerender({ ready: true, found: true });
  await screen.rerender({ found: true });
  expect(onOpen).toHaveBeenCalledTimes(1);
  arrive();
  await expect.poll(() => onOpen.mock.calls.length).toBe(2);
  clickLink(screen.getByRole('link', { name: 'Back to source' }).element() as HTMLElement);
  expect(visited).toEqual(['/media/photos']);
  // Another id that isn't found brings up the message instead.
  await screen.rerender({ id: 'b', found: false });
  await expect.element(screen.getByText('This record is unavailable')).toBeVisible();
});

test('a record that a link has opened is forgotten by the address once the person has closed it', async () => {
  const back = 'returnTo=%2Fmedia%2Fphotos';
  page.url = new URL(`https://app.example/transition/roadmap?goal=a&${back}`);
  await render(SourceReturn, { id: 'a', ready: true, found: true, onOpen: () => {} });
  const close = noteOpenSheet();
  // One frame passes with the sheet still open, to show that the address is left alone until
  // `close` runs.
  await frame();
  expect(visited).toEqual([]);
  close();
  // Only `goal` goes; `returnTo` stays, so the way back to the source is kept.
  await expect.poll(() => visited).toEqual([`/transition/roadmap?${back}`]);
});

test('a disguised app stays off the paper', async () => {
  const screen = await render(PrintLockup);
  await expect.element(screen.getByText('tavelind')).toBeVisible();
  prefs.disguise = true;
  await expect.poll(() => find('.print-lockup')).toBeNull();
  // `beforeEach` doesn't reset `prefs`, so it is put back by hand.
  prefs.disguise = false;
});
