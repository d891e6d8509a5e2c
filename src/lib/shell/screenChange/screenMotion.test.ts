import { expect, test } from 'vitest';
import { chooseScreenMotion } from './screenMotion.ts';

const BACK = { type: 'popstate', delta: -1 };

test.each([
  ['the first screen', undefined, '/', {}, undefined],
  ['the same screen', '/more', '/more', {}, undefined],
  ['into the first-run setup', '/', '/onboarding', {}, undefined],
  ['from one review to the next', '/wrapped/2024', '/wrapped/2025', {}, undefined],
  ['from tab to tab', '/stats', '/more', {}, 'fade-through'],
  ['deeper into a tab', '/more', '/care/doses', {}, 'shared-axis'],
  ['a link to the screen above', '/settings/tags', '/settings', {}, 'shared-axis-back'],
  ['a link to the root of the tab', '/care/doses', '/more', {}, 'shared-axis-back'],
  ['back to another tab', '/calendar', '/', BACK, 'shared-axis-back'],
  ['forward again', '/', '/calendar', { type: 'popstate', delta: 1 }, 'fade-through'],
  ['an entry from its card', '/calendar', '/entry/7', {}, 'container'],
  ['an entry from Today', '/', '/entry/7', {}, 'fade-through'],
  ['an entry from the doubts', '/doubt', '/entry/7', {}, 'shared-axis'],
  ['back into the card', '/entry/7', '/calendar', BACK, 'container'],
  ['from an entry back to Today', '/entry/7', '/', BACK, 'fade-through'],
  ['from an entry back to the doubts', '/entry/7', '/doubt', BACK, 'shared-axis-back'],
  ['a link out of an entry', '/entry/7', '/calendar', {}, 'shared-axis'],
])('%s', (_, from, to, step, motion) => {
  expect(chooseScreenMotion({ from, to, type: 'link', origin: '', ...step })).toBe(motion);
});

test('what stands before the screens decides, too', () => {
  const step = { from: '/calendar', to: '/entry/7', type: 'link', origin: '' } as const;
  expect(chooseScreenMotion(step, { sheetOpen: true })).toBe('fade-through');
  expect(chooseScreenMotion(step, { gateActive: true })).toBeUndefined();
});
