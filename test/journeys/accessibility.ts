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

/**
 * The checker takes what lies scrolled away above the window for hidden, also the ground of a text
 * there, and would call the text faint. Gives a way back to where everything was.
 */
const scrollToTop = async (page: Page) => {
  const scrolled = await page.evaluateHandle(() =>
    [...document.querySelectorAll('*')]
      .filter(({ scrollTop }) => scrollTop > 0)
      .map((element) => ({ element, top: element.scrollTop })),
  );
  const scrollAll = (isBack: boolean) =>
    scrolled.evaluate((places, back) => {
      for (const { element, top } of places) {
        element.scrollTo({ top: back ? top : 0, behavior: 'instant' });
      }
    }, isBack);
  await scrollAll(false);
  await waitForRest(page);
  return async () => {
    await scrollAll(true);
    await waitForRest(page);
  };
};

export const expectAccessible = async (page: Page, screen: string) => {
  // What still fades in would be judged half transparent.
  await page.waitForTimeout(500);
  await waitForRest(page);
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(source);
  const scrollBack = await scrollToTop(page);
  const findings = await page.evaluate(async () => {
    const { axe } = window as unknown as {
      axe: { run(options: object): Promise<{ violations: Finding[] }> };
    };
    return (await axe.run({ resultTypes: ['violations'] })).violations;
  });
  await scrollBack();
  const serious = findings
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' | ')}`);
  expect(serious, screen).toEqual([]);
  expect(await page.evaluate(findFaintTexts), screen).toEqual([]);
};
