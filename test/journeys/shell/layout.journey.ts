/** Small windows, large text: everything stays on the screen and in reach. */
import { expect, test } from '../journey.ts';
import { keepMessages, openPath, pressCalmly, setUpJournal } from '../person.ts';
import type { Page } from '@playwright/test';

/** What a person would press or read, but the screen cuts off at its side. */
const cutOff = (page: Page) =>
  page.evaluate(() => {
    // `clientWidth` leaves out a classic scrollbar, so what lies beneath one counts as cut off.
    const { clientWidth, scrollWidth, scrollHeight } = document.documentElement;
    const parts = document.querySelectorAll('button, a, h1, h2, h3, p, input, textarea');
    // Parts that are hidden on purpose, or can't be used at the moment, may lie outside the
    // screen.
    const isVisible = (part: Element) =>
      part.checkVisibility({ visibilityProperty: true, opacityProperty: true }) &&
      // A row of choices that has no room scrolls sideways, and shows that it does.
      !part.closest('.visually-hidden, [data-live-regions], [inert], .can-scroll');
    // Half a pixel is allowed for rounding: in a window 320 wide, a right edge at 320.4 passes and
    // one at 320.6 is reported. Top and bottom are not compared, since a screen may be longer than
    // the window.
    const beyond = [...parts].filter((part) => {
      const { left, right, width } = part.getBoundingClientRect();
      return isVisible(part) && width > 0 && (left < -0.5 || right > clientWidth + 0.5);
    });
    // Elements can't leave the page, so the start of their markup is returned. It is enough to
    // recognise them in a failed test.
    return {
      beyond: beyond.map((part) => part.outerHTML.slice(0, 120)),
      // Only the screen inside scrolls; the window would show a scrollbar beside it.
      windowScrolls: scrollWidth > clientWidth || scrollHeight > innerHeight,
    };
  });

// At 200% a length of 1rem grows from the usual 16 pixels to 32. A window 390 wide then holds as
// much as one of 195 would at normal size, which makes it the tighter of the two.
for (const [name, width, fontSize] of [
  ['in a narrow window', 320, '100%'],
  ['in text twice as large', 390, '200%'],
] as const) {
  test.describe(name, () => {
    test.use({
      viewport: { width, height: 640 },
      locale: 'pl-PL',
      contextOptions: { reducedMotion: 'reduce' },
    });

    test('nothing is cut off', async ({ page }) => {
      await setUpJournal(page);
      // The style belongs to the document that is open now. A step that loaded the page anew would
      // drop it, and the screens after it would be measured at normal size.
      await page.addStyleTag({ content: `:root { font-size: ${fontSize} !important }` });
      // Measuring is repeated until the screen is whole, since it may still be settling. One good
      // result ends it, so the screen that is meant has to be there before this is called.
      const expectWhole = async (screen: string) => {
        await expect
          .poll(() => cutOff(page), { message: screen })
          .toEqual({ beyond: [], windowScrolls: false });
      };
      await expectWhole('today');
      await page.locator('[data-mood="5"]').click();
      // Without this wait the measurement could still see the home screen, and pass.
      await expect(page.locator('[data-first-step-moods] [aria-checked="true"]')).toBeVisible();
      await expectWhole('mood and scales');
      await page.locator('[data-entry-continue]').click();
      await page.locator('[data-tag]').nth(3).click();
      await expectWhole('tags');
      await pressCalmly(page.locator('[data-entry-continue]'));
      await page.locator('[data-body-region]').first().click();
      await expectWhole('body');
      await page.locator('[data-save]').click();
      // The home screen shows that the entry is saved. The calendar needs it for the card that is
      // opened next.
      await expect(page.locator('[data-home-log]')).toBeVisible();
      await openPath(page, '/calendar');
      await expectWhole('calendar');
      // No `first()` here: the click fails unless there is exactly one card, which is the entry
      // made above.
      await page.locator('[data-entry-card]').click();
      await expect(page.locator('[data-save-moods]')).toBeVisible();
      await expectWhole('entry');
      for (const section of ['photos', 'voice', 'video']) {
        await page.locator(`[data-section-chip="${section}"]`).click();
        await expectWhole(section);
      }
      for (const path of [
        '/day/today',
        '/more',
        '/care',
        '/care/regimen',
        '/care/doses',
        '/care/labs',
        '/care/changes',
        '/health/appointments',
        '/health/cycle-events',
        '/health/dilation',
        '/health/surgery',
        '/body/wear',
        '/body-map',
        '/media/documents',
        '/media/photos',
        '/media/photos/export',
        '/media/recordings',
        '/media/videos',
        '/compare',
        '/stats',
        '/stats/day-by-day',
        '/stats/plane',
        '/stats/tags',
        '/stats/cost',
        '/doubt',
        '/doubt/comfort',
        '/doubt/evidence',
        '/support/resources',
        '/health/clinician-summary',
        '/transition/roadmap',
        '/transition/letters',
        '/transition/milestones',
        '/transition/progress-photos',
        '/settings',
        '/settings/export',
        '/body/hair-removal',
        '/transition/tryouts',
        '/transition/tryouts/new',
        '/voice',
        '/settings',
        '/voice?tab=practise',
        '/settings/body-regions',
        '/voice?tab=compare',
        '/settings/dimension',
        '/settings/eras',
        '/settings/journal-book',
        '/settings/licences',
        '/settings/notifications',
        '/settings/permissions',
        '/settings/security',
        '/settings/tags',
        '/settings/trash',
        '/on-this-day',
        '/coming-back',
        '/search',
        '/wrapped/week',
      ]) {
        // The journal holds a single entry by now, so these screens are measured nearly empty. The
        // path serves as the message and names the screen that failed.
        await openPath(page, path);
        await expectWhole(path);
      }
    });
  });
}

test.describe('in a narrow window and very large text', () => {
  test.use({ viewport: { width: 320, height: 640 }, locale: 'pl-PL' });

  test('the search stays beside the longest month', async ({ page }) => {
    // The clock is set before the app first loads, so that the calendar opens in October. Its
    // Polish name, “październik”, has eleven letters, more than any other month.
    await page.clock.setFixedTime('2026-10-10T12:00');
    await setUpJournal(page);
    await page.addStyleTag({ content: ':root { font-size: 200% !important }' });
    await openPath(page, '/calendar');
    await expect.poll(() => cutOff(page)).toEqual({ beyond: [], windowScrolls: false });
  });
});

test.describe('in a contrast theme of the system', () => {
  // In forced colours the browser replaces most colours of the page with a few from the system.
  // Two states that differ by colour alone can then look the same.
  test.use({ contextOptions: { forcedColors: 'active', reducedMotion: 'reduce' } });

  test('what is on or chosen can be told from the rest', async ({ page }) => {
    await setUpJournal(page);
    // Reads the colour as computed after the system has had its say, from the first part that
    // matches.
    const colourOf = (selector: string, property: string) =>
      page
        .locator(selector)
        .first()
        .evaluate((part, name) => getComputedStyle(part).getPropertyValue(name), property);
    // Both selectors must match something on the same screen. The first one also names the
    // failure.
    const expectApart = async (one: string, other: string, property = 'background-color') => {
      await expect(page.locator(one).first()).toBeVisible();
      expect(await colourOf(one, property), one).not.toBe(await colourOf(other, property));
    };

    // The calendar needs a day with a mood to compare with a plain one, so an entry is saved
    // first.
    await page.locator('[data-mood="4"]').click();
    await page.locator('[data-save]').click();
    await page.waitForURL('/');
    await openPath(page, '/calendar');
    await expectApart('[data-cal-colour][style*="--mood"]', '[data-cal-cell]');
    await openPath(page, '/settings');
    // The rings are told apart by their border, so that is compared instead of the background.
    const ring = (checked: boolean) => `[data-palette-pick][aria-checked="${checked}"] .ring`;
    await expectApart(ring(true), ring(false), 'border-top-color');
    await expectApart('.segment-pill.is-shown', '.segmented');
    await openPath(page, '/settings/notifications');
    // The comparison below needs one switch that is on and one that is off at the same time.
    await page.getByRole('switch').first().click();
    const track = (checked: boolean) => `[role="switch"][aria-checked="${checked}"] .switch-track`;
    await expectApart(track(true), track(false));
    await expectApart('.switch-thumb', '.switch-track');
  });
});

test('a message never lies over the button that saves', async ({ page }) => {
  // The message about the first save has to outlast two changes of screen, until the next save
  // button is there to be compared with it. It is arranged before the app loads.
  await keepMessages(page);
  await setUpJournal(page);
  await page.locator('[data-mood="4"]').click();
  await page.locator('[data-save]').click();
  await expect(page.locator('[data-toast-kind="saved"]')).toBeVisible();
  await openPath(page, '/calendar');
  await page.locator('[data-entry-card]').click();
  await expect(page.locator('[data-save]')).toBeVisible();

  // The lower edge of the message minus the upper edge of the button. A message at 500 with a
  // height of 48 over a button at 560 gives 548 - 560 = -12, which is clear. Zero means that they
  // touch, and fails.
  const overlap = async () => {
    const toast = await page.locator('[data-toast-kind="saved"]').boundingBox();
    const button = await page.locator('[data-save]').boundingBox();
    return toast!.y + toast!.height - button!.y;
  };
  // Either of them may still be moving, so the distance is measured again until it fits.
  await expect.poll(overlap).toBeLessThan(0);
});

test('only the screen scrolls, not the window around it', async ({ page }) => {
  await setUpJournal(page);
  await page.locator('[data-edit-today]').click();
  await expect(page.locator('[data-edit-add]').last()).toBeVisible();
  // This is measured once, without a second try. That is why the last button has to be visible
  // first.
  expect(await cutOff(page)).toEqual({ beyond: [], windowScrolls: false });
});
