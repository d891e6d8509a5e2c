/*
 * Checks the depth counter and the way back with the router's `goto` mocked, so no real navigation
 * happens and the tests report the steps themselves. The counter belongs to the module and
 * outlasts a test, hence the `enter` step before each one, which sets it to 0.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { goto } from '$app/navigation';
import {
  navigateBackOr,
  navigationDepth,
  recordNavigationDepth,
  replaceRoute,
} from './navigation.ts';

vi.mock('$app/navigation', () => ({ goto: vi.fn() }));

beforeEach(() => recordNavigationDepth({ type: 'enter' }));

const go = (type: string, delta?: number) => {
  recordNavigationDepth({ type, delta });
  return navigationDepth();
};

test('the depth follows each step, and never falls below the first screen', async () => {
  // The last step would lead from 1 to -2 and is held at 0.
  expect([go('link'), go('goto'), go('popstate', -1), go('popstate', -3)]).toEqual([1, 2, 1, 0]);
  const url = new URL('https://app.example/calendar');
  recordNavigationDepth({ type: 'link', from: { url }, to: { url } });
  expect(navigationDepth()).toBe(0);
});

test('a replaced screen adds no step, and a refused one leaves the next step to count', async () => {
  // The step is reported while `goto` still runs, and thus while the replacement is pending.
  vi.mocked(goto).mockImplementationOnce(async () => recordNavigationDepth({ type: 'goto' }));
  await replaceRoute('/calendar');
  expect(navigationDepth()).toBe(0);

  vi.mocked(goto).mockRejectedValueOnce(new Error('refused'));
  await expect(replaceRoute('/calendar')).rejects.toThrow('refused');
  expect(go('link')).toBe(1);
});

test('the first screen goes back to its parent instead of out of the app', () => {
  navigateBackOr('/calendar');
  expect(goto).toHaveBeenLastCalledWith('/calendar', expect.objectContaining({ replace: true }));
});
