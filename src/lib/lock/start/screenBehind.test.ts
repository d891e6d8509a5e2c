import { globSync } from 'node:fs';
import { expect, test } from 'vitest';
import { DECIDING_SCREENS } from './screenBehind.svelte.ts';

test('the router waits for the code of each screen that decides whether it is shown', () => {
  const addresses = globSync('src/routes/**/+page.ts').map((file) =>
    file.slice('src/routes'.length, -'/+page.ts'.length),
  );
  expect(addresses.toSorted()).toEqual(DECIDING_SCREENS.toSorted());
});
