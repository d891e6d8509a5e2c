/** The two lists that lead to everything beside the daily entry. */
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { setUpJournal } from '../person.ts';

for (const [locale, hub, settings] of [
  ['en-GB', 'Health, body, transition steps, support and media', 'Settings'],
  ['pl-PL', 'Zdrowie, ciało, kroki tranzycji, wsparcie i media', 'Ustawienia'],
] as const) {
  test.describe(locale, () => {
    test.use({ locale });

    for (const [path, name] of [
      ['/more', hub],
      ['/settings', settings],
    ] as const) {
      test(`"${name}" lists what can be opened, and nothing else`, async ({ page }) => {
        await setUpJournal(page);
        // The same link can stand in the page more than once, for instance in navigation for
        // another width. The first visible one is what a person would press.
        await page.locator(`a[href="${path}"]`).filter({ visible: true }).first().click();
        const heading = page.getByRole('heading', { level: 1 });
        await expect(heading).toHaveText(name);
        // The last condition keeps links whose address starts with a slash, so those that lead out
        // of the app are not followed.
        const links = page
          .locator('main')
          .locator('a[data-list-row], a.btn')
          .and(page.locator('[href^="/"]'));
        await expect(links.first()).toBeVisible();
        await expectAccessible(page, name);

        // The list is drawn again after each return. Count and link are therefore looked up anew
        // in each round instead of being kept from the first.
        for (let index = 0; index < (await links.count()); index += 1) {
          const href = await links.nth(index).getAttribute('href');
          // The event goes straight to the link, without scrolling to it or waiting until nothing
          // covers it.
          await links.nth(index).dispatchEvent('click');
          await expect(page).not.toHaveURL(path);
          // A new address is not enough: the old heading must go as well, or the check for an
          // error screen could pass before the new screen has come.
          await expect(heading).not.toHaveText(name);
          await expect(page.locator('[data-error-screen]'), href!).toHaveCount(0);
          // This needs a link that adds to the history. One that replaced the list would lead back
          // too far, and the heading would not match.
          await page.goBack();
          await expect(heading).toHaveText(name);
          await expect(links.first()).toBeVisible();
        }
      });
    }
  });
}
