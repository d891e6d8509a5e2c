/** Looks a screen over for what keeps people out: missing names, unreadable colours, wrong roles. */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { expect, type Page } from '@playwright/test';
import { findFaintTexts } from '../faintTexts.ts';
import { waitForRest } from './person.ts';

interface Finding {
  readonly id: string;
  readonly impact: string | null;
  readonly nodes: readonly { readonly html: string }[];
}

const source = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

export const expectAccessible = async (page: Page, screen: string) => {
  // What still fades in would be judged half transparent.
  await page.waitForTimeout(500);
  await waitForRest(page);
  await page.evaluate(source);
  const findings = await page.evaluate(async () => {
    const { axe } = window as unknown as {
      axe: { run(options: object): Promise<{ violations: Finding[] }> };
    };
    return (await axe.run({ resultTypes: ['violations'] })).violations;
  });
  const serious = findings
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' | ')}`);
  expect(serious, screen).toEqual([]);
  expect(await page.evaluate(findFaintTexts), screen).toEqual([]);
};
