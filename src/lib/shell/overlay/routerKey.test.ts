import { readFile } from 'node:fs/promises';
import { expect, test } from 'vitest';

test('the router still numbers its history entries where overlays look for it', async () => {
  const client = 'node_modules/@sveltejs/kit/src/runtime/client';
  expect(await readFile(`${client}/constants.js`, 'utf8')).toContain("'sveltekit:metadata'");
  expect(await readFile(`${client}/client.js`, 'utf8')).toContain('history_metadata?.historyIndex');
});
