import { beforeEach, expect, test } from 'vitest';
import { applyCachedBootPreferences, prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { returnToLink, saveFocusedLink } from './focusMemory.ts';
import {
  collectLegacyLayoutReserves,
  readLayoutReserve,
  saveLayoutReserve,
} from './layoutReserves.ts';
import {
  claimKeptScroll,
  keepScrollForNextNavigation,
  restoreScrollPosition,
  saveScrollPosition,
  scrollToHashTarget,
} from './scrollMemory.ts';
import { clearScreensForGate, pruneStaleScreens } from './staleScreens.ts';

const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));

beforeEach(() => {
  localStorage.clear();
  document.body.innerHTML = `
    <div data-app-column>
      <div data-app-scroll-region style="height: 100px; overflow: auto"><div></div></div>
      <div data-app-savebar data-savebar-leaving></div>
    </div>`;
});

const region = () => document.querySelector<HTMLElement>('[data-app-scroll-region]')!;
const grow = (height: number) => {
  (region().firstElementChild as HTMLElement).style.height = `${height}px`;
};
const list = new URL('https://app.example/calendar');

test('going back finds the place in a list whose rows come late, unless the person scrolls', async () => {
  grow(2000);
  region().scrollTop = 900;
  saveScrollPosition('/calendar');

  grow(300);
  restoreScrollPosition(list, 'popstate');
  await frame();
  // The placeholder goes, and what it stood for stands there whole for a frame before it unfolds.
  for (const height of [100, 2000, ...Array(15).fill(300)]) {
    grow(height);
    await frame();
  }
  grow(2000);
  await expect.poll(() => region().scrollTop).toBe(900);

  grow(300);
  restoreScrollPosition(list, 'popstate');
  region().scrollTop = 50;
  grow(2000);
  await frame();
  await frame();
  expect(region().scrollTop).toBe(50);

  restoreScrollPosition(list, 'link');
  expect(region().scrollTop).toBe(0);
});

test('going back finds the link that led away, unless the keyboard has gone on', async () => {
  const rows =
    '<a href="/entry/1">Day</a><h1 tabindex="-1">Calendar</h1><a href="/entry/1">Card</a>';
  const open = (content: string) => (region().firstElementChild!.innerHTML = content);
  const focus = (selector: string) => region().querySelector<HTMLElement>(selector)!.focus();
  const focused = () => document.activeElement!.textContent;
  open(rows);
  focus('h1 + a');
  saveFocusedLink('/calendar');

  open(rows);
  returnToLink('/calendar', 'link');
  expect(document.activeElement).toBe(document.body);
  returnToLink('/calendar', 'popstate');
  expect(focused()).toBe('Card');

  open(rows.replaceAll('<a', '<a tabindex="-1"'));
  returnToLink('/calendar', 'popstate');
  expect(document.activeElement).toBe(document.body);

  const comeBackLate = async (meanwhile?: () => void) => {
    open('<h1 tabindex="-1">Calendar</h1><button>Search</button>');
    returnToLink('/calendar', 'popstate');
    focus('h1');
    for (let frames = 0; frames < 3; frames += 1) await frame();
    meanwhile?.();
    region().firstElementChild!.insertAdjacentHTML('beforeend', rows);
    for (let frames = 0; frames < 3; frames += 1) await frame();
    return focused();
  };
  expect(await comeBackLate()).toBe('Card');
  expect(await comeBackLate(() => focus('button'))).toBe('Search');
});

test('a replaced address can keep the place, for exactly one navigation', () => {
  grow(2000);
  const arriveAt = (target: URL) => {
    region().scrollTop = 400;
    claimKeptScroll(target);
    restoreScrollPosition(target, 'goto');
    return region().scrollTop;
  };
  keepScrollForNextNavigation('/calendar');
  expect([arriveAt(list), arriveAt(list)]).toEqual([400, 0]);
  keepScrollForNextNavigation('/calendar');
  expect([arriveAt(new URL('/search', list)), arriveAt(list)]).toEqual([0, 0]);
});

test('an address can point at a place in a screen that is still growing', async () => {
  region().firstElementChild!.innerHTML = '<div style="height: 1500px"></div><p id="ą b">here</p>';
  const forgotten: string[] = [];
  // The rows may be there before the region has left the place of the screen before.
  region().scrollTop = 400;
  scrollToHashTarget((address) => forgotten.push(address), `#${encodeURIComponent('ą b')}`);
  region().scrollTop = 0;
  await expect.poll(() => region().scrollTop).toBeGreaterThan(1000);
  expect(forgotten).toEqual([location.pathname + location.search]);
  scrollToHashTarget(() => forgotten.push('never'), '#%');
  expect(forgotten).toHaveLength(1);
});

test('screens remember their heights, and take over those of older versions', () => {
  saveLayoutReserve('above', 120.4);
  saveLayoutReserve('wear', 4001);
  expect([readLayoutReserve('above'), readLayoutReserve('wear')]).toEqual([120, 0]);
  saveLayoutReserve('wear', 310.6);
  expect([readLayoutReserve('wear'), prefs.layoutReserves]).toEqual([311, { wear: 311 }]);

  localStorage.setItem('tavelind-reserve-wear', '99');
  localStorage.setItem('tavelind-reserve-tags', '1234.6');
  localStorage.setItem('tavelind-reserve-odd', 'tall');
  const { next, keys } = collectLegacyLayoutReserves(localStorage, prefs.layoutReserves);
  expect([next, keys.length]).toEqual([{ wear: 311, tags: 1235 }, 3]);
  applyCachedBootPreferences({ layoutReserves: {} });
});

test('of several screens the newest stays, and none does under a lock screen', () => {
  const open = (...screens: string[]) => {
    region().innerHTML = screens.join('');
  };
  const left = () => [...region().querySelectorAll('.screen')].map(({ id }) => id);
  open('<i class="screen" id="old"></i>', '<i class="screen" id="new"></i>');
  expect([pruneStaleScreens(), left()]).toEqual([2, ['new']]);

  const door = '<b data-retained-door data-retained-active><i class="screen" id="tab"></i></b>';
  open(door, '<i class="screen" id="old"></i>');
  expect([pruneStaleScreens(), left()]).toEqual([1, ['tab']]);

  open(door, '<i class="screen" id="old"></i>', '<i class="screen" id="gate" data-gate-frame></i>');
  expect([clearScreensForGate(), left()]).toEqual([2, ['gate']]);
});
