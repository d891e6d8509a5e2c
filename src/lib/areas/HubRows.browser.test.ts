import { createRawSnippet } from 'svelte';
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { epochDayOfYmd } from '#lib/data/rules/epochDay.ts';
import { readLayoutReserve } from '#lib/shell/pageMemory/layoutReserves.ts';
import { openJournal } from '../../../test/openJournal.ts';
import HubRows from './HubRows.svelte';

const after = createRawSnippet(() => ({ render: () => '<p>Add one</p>' }));
const rows = () =>
  [...document.querySelectorAll<HTMLElement>('[data-hub-host="surgery"]')].map(
    ({ dataset, innerText }) => `${dataset.hubLine}: ${innerText.replaceAll(/\s+/g, ' ')}`,
  );

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  await openJournal();
});

test('dilation is listed while a procedure needs it, also once it is closed', async () => {
  const { container } = await render(HubRows, {
    host: 'surgery',
    keys: ['dilation'],
    card: true,
    after,
  });
  const reserve = () => container.querySelector('[data-hosted-reserve="surgery"]')!;
  await expect.poll(() => reserve().querySelector('[data-read-reserve-body]')).not.toBeNull();
  expect([rows(), reserve().textContent.trim()]).toEqual([[], '']);

  await journal.procedures.upsertProcedure({ name: 'Surgery', kind: 'vaginoplasty' });
  await expect.poll(() => rows().join()).toMatch(/^no-stream: Dilation|^not-yet: Dilation/);
  expect(reserve().textContent).toContain('Add one');
  await expect.poll(() => readLayoutReserve('hosted-surgery')).toBeGreaterThan(50);

  const closed = epochDayOfYmd(2026, 3, 5)!;
  await journal.areaStates.setAreasFinished(['taperSessions'], closed);
  await expect.poll(() => rows().join()).toMatch(/^finished: .*5 March 2026/);
  await journal.areaStates.setAreasHidden(['taperSessions'], true);
  await expect.poll(rows).toEqual([]);
});
