/** The body map: down to the charts and back, as the browser's history takes it. */
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { openPath, setUpJournal } from '../person.ts';

test('Back returns from the charts to the figure, and from there to the screen before', async ({
  page,
}) => {
  await setUpJournal(page);
  // Puts a known screen into the history below the body map, for the last step to return to.
  await openPath(page, '/more');
  await openPath(page, '/body-map');
  await expect(page.locator('[data-body-map-summary]')).toBeVisible();
  await expectAccessible(page, 'body map');

  const region = page.locator('[data-app-scroll-region]');
  const place = () => region.evaluate(({ scrollTop }) => scrollTop);
  const toCharts = page.locator('[data-body-map-chart-jump]');
  // A click scrolls its target into view by itself. Doing that first means `before` is the place
  // the jump really starts from, which going back must restore exactly.
  await toCharts.scrollIntoViewIfNeeded();
  const before = await place();
  await toCharts.click();
  await expect(page.locator('[data-body-map-heading]')).toBeFocused();
  await expect.poll(place).toBeGreaterThan(before + 100);
  await page.goBack();
  await expect.poll(place).toBe(before);

  await toCharts.click();
  await expect.poll(place).toBeGreaterThan(before + 100);
  // Scrolled up by hand, the person has left the charts already. One press of the back control
  // must then lead to the screen before, with no extra stop at the figure.
  await region.evaluate((element) => element.scrollTo({ top: 0 }));
  await page.locator('[data-screen-back]').click();
  await expect(page).toHaveURL(/\/more$/);
});
