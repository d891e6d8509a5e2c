/** The security settings: what protects the journal changes only for those who may open it. */
import type { Page } from '@playwright/test';
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import {
  expectOpenJournal,
  leaveApp,
  openPath,
  pressCalmly,
  returnToApp,
  setUpJournal,
  typePin,
} from '../person.ts';

test.use({ permissions: ['clipboard-read', 'clipboard-write'] });

const row = (page: Page, key: string) => page.locator(`[data-list-row="${key}"]`);
const openRow = (page: Page, key: string) => row(page, key).click();
/**
 * Gets there by clicks instead of a page load, which would lock the journal and ask for the PIN
 * again. The link can be in the page more than once, so the first visible one is taken.
 */
const openSecurity = async (page: Page) => {
  await page.locator('a[href="/settings"]').filter({ visible: true }).first().click();
  await openRow(page, 'security');
};
const goBack = (page: Page) => page.locator('[data-screen-back]').click();
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });
const shownKey = (page: Page) => page.locator('[data-recovery-key]');
const step = (page: Page, name: string) => page.locator(`[data-recovery-key-step="${name}"]`);

// One journal goes through all ways of being opened: first PIN, 5678, passphrase, recovery key,
// and at last the device alone. The stages build on each other, so their order can't change.
test('a new PIN and a recovery key take effect, and the old PIN stops working', async ({
  page,
}) => {
  await setUpJournal(page);
  // There is no passphrase to change: the way leads to the PIN.
  await page.goto('/settings/passphrase');
  // Loading an address locks the journal, so the redirect can only be seen once the PIN has been
  // typed.
  await typePin(page);
  await expect(page).toHaveURL('/settings/access-mode');
  await page.locator('[data-list-row="change-pin"]').click();
  // This time the PIN isn't for opening: the journal is open already, and the change wants proof
  // of the current PIN first.
  await typePin(page);
  await expect(page.getByRole('heading', { name: 'Choose a PIN' })).toBeVisible();
  await typePin(page, '5678');
  await expect(page.getByRole('heading', { name: 'Type it once more' })).toBeVisible();
  await typePin(page, '5678');

  // There is no recovery key yet, so one is offered.
  await page.locator('[data-list-row="make-recovery-key"]').click();
  await pressCalmly(page.locator('[data-make-recovery-key]'));
  await typePin(page, '5678');
  const shown = page.locator('[data-recovery-key]');
  // Five groups of five characters with four hyphens between them, 29 characters in all.
  await expect(shown).toHaveText(/^(\w{5}-){4}\w{5}$/);
  // Kept for the end of the journey, where the key has to work although a passphrase has replaced
  // the PIN it was made under.
  const recoveryKey = await shown.innerText();

  // Going back before the key is confirmed brings up a question instead of leaving. After choosing
  // to keep writing, the key can still be confirmed and become active.
  await page.locator('[data-screen-back]').click();
  await page.locator('[data-keep-writing-recovery-key]').click();
  await pressCalmly(page.locator('[data-recovery-key-done]'));
  await expect(page.locator('[data-recovery-key-step="active"]')).toBeVisible();

  await page.goto('/');
  await typePin(page);
  // Waiting for the verdict on the old PIN also keeps the digits of the next attempt apart from
  // it.
  await expect(page.locator('[data-pin-status]')).toHaveAttribute('data-pin-status', 'wrong');
  await typePin(page, '5678');
  await expectOpenJournal(page);

  await openPath(page, '/settings/security');
  await page.locator('[data-list-row="access-mode"]').click();
  await page.locator('[data-list-row="passphrase"]').click();
  await page.locator('[data-access-continue]').click();
  for (const field of await page.locator('input[type="password"]').all()) {
    await field.fill('rather a long one');
  }
  await page.keyboard.press('Enter');
  // The passphrase doesn't count until the PIN in force, now 5678, has confirmed it.
  await typePin(page, '5678');
  await expect(page.getByText('Passphrase · locks after 1 minute away')).toBeVisible();

  await page.reload();
  await page.getByRole('button', { name: 'Use a recovery key' }).click();
  // Typed in lower case, because somebody copying from paper may not keep to the capitals.
  await page.getByLabel('Recovery key', { exact: true }).fill(recoveryKey.toLowerCase());
  await page.keyboard.press('Enter');
  // The recovery key doesn't open the journal at once: a new way of opening it has to be chosen
  // first.
  await expect(page.locator('[data-post-recovery-setup]')).toBeVisible({ timeout: 20_000 });
  await page.locator('[data-list-row="device-bound"]').click();
  await page.locator('[data-access-submit]').click();
  await expectOpenJournal(page);
  // The second opening shows that the choice was stored: after this reload nothing is typed, and
  // the journal still opens.
  await page.reload();
  await expectOpenJournal(page);
});

test('the PIN changes only for whoever knows it', async ({ page }) => {
  await setUpJournal(page);
  await openSecurity(page);
  await openRow(page, 'access-mode');
  await openRow(page, 'change-pin');
  // A wrong PIN must leave the change at its first step, where the right one can follow without
  // starting over.
  await typePin(page, '4321');
  await expect(page.locator('[data-pin-status]')).toHaveAttribute('data-pin-status', 'wrong');
  await typePin(page);
  await expect(heading(page, 'Choose a PIN')).toBeVisible();

  // A slip in the new PIN doesn't ask for the old one again.
  await typePin(page, '5678');
  await expect(heading(page, 'Type it once more')).toBeVisible();
  // Only the last digit differs from 5678. The mismatch discards the first entry as well, so the
  // new PIN is then typed twice again.
  await typePin(page, '5679');
  await expect(page.locator('[data-access-status]')).toHaveText(/did not match/);
  await expect(heading(page, 'Choose a PIN')).toBeVisible();
  await typePin(page, '5678');
  await expect(heading(page, 'Type it once more')).toBeVisible();
  await typePin(page, '5678');
  await page.locator('[data-skip-recovery-offer]').click();

  // Back leads on from the settings, not into the change again.
  await expect(page).toHaveURL('/settings/security');
  await goBack(page);
  await expect(page).toHaveURL('/settings');
  // Locks the journal, so that the new PIN has to open it and not merely have been accepted by the
  // settings.
  await page.reload();
  await typePin(page, '5678');
  await expectOpenJournal(page);
});

test('a passphrase takes the place of the PIN, and another one its own', async ({ page }) => {
  const [first, second] = ['rather a long one', 'another long one'];
  // Set before the app starts, so the accessibility checks of this test look at the dark colours.
  await page.emulateMedia({ colorScheme: 'dark' });
  await setUpJournal(page);
  await openSecurity(page);
  await openRow(page, 'access-mode');
  await openRow(page, 'passphrase');
  await page.locator('[data-access-continue]').click();
  await page.locator('#am-passphrase').fill(first);
  await page.locator('#am-passphrase-confirm').fill(first);
  await page.keyboard.press('Enter');
  // The new passphrase has been sent off but isn't in force yet: this screen still waits for the
  // old PIN.
  await expectAccessible(page, 'confirmation');
  await typePin(page);
  await expect(page).toHaveURL('/settings/security');

  await openRow(page, 'access-mode');
  await openRow(page, 'change-passphrase');
  // Fills all three fields anew, so nothing is left over from a refused attempt. `again` repeats
  // `next` unless a case wants the two to differ.
  const change = async (current: string, next: string, again = next) => {
    await page.locator('#current-passphrase').fill(current);
    await page.locator('#new-passphrase').fill(next);
    await page.locator('#new-passphrase-confirm').fill(again);
    await page.keyboard.press('Enter');
  };
  // Each case has one thing wrong: "seven c" is seven characters long, one too few; the second
  // repeats a different passphrase; the third gives a wrong current one.
  const refusals = [
    { typed: [first, 'seven c'], field: '#new-passphrase', text: 'Use at least 8 characters.' },
    { typed: [first, second, first], field: '#new-passphrase-confirm', text: /did not match/ },
    { typed: ['not this one', second], field: '#current-passphrase', text: /Check the current/ },
  ];
  for (const { typed, field, text } of refusals) {
    // Where a case has only two texts, `typed[2]` is undefined, and the default of `again`
    // applies.
    await change(typed[0]!, typed[1]!, typed[2]);
    // The reason has to be tied to its field as a description, so that a screen reader reads it
    // out there; text merely shown nearby would not do.
    await expect(page.locator(field)).toHaveAccessibleDescription(text);
    // Exactly one field may be marked: the mark of the refusal before has to be gone, and no
    // second field may be blamed.
    await expect(page.locator('[aria-invalid="true"]')).toHaveCount(1);
  }
  await expectAccessible(page, 'refused passphrase');
  // That `first` is still accepted as the current passphrase shows that the refusals changed
  // nothing.
  await change(first, second);
  await page.locator('[data-skip-recovery-offer]').click();
  await expect(page).toHaveURL('/settings/security');
  await goBack(page);
  await expect(page).toHaveURL('/settings');

  await page.reload();
  await page.locator('#journal-passphrase').fill(second);
  await page.keyboard.press('Enter');
  await expectOpenJournal(page);
});

test('a key being written down outlives a lock, and can be typed in later', async ({ page }) => {
  await setUpJournal(page);
  await openSecurity(page);
  await openRow(page, 'access-mode');
  // With the usual delay, leaving the app for a moment would not lock it, and the part about the
  // lock below would have nothing to see.
  await page.locator('[data-lock-after-choice="immediately"]').click();
  await goBack(page);
  await openRow(page, 'recovery-key');
  await pressCalmly(page.locator('[data-make-recovery-key]'));
  await typePin(page, '4321');
  await expect(page.locator('[data-pin-status]')).toHaveAttribute('data-pin-status', 'wrong');
  await typePin(page);
  const firstKey = await shownKey(page).innerText();
  await expectAccessible(page, 'new recovery key');

  await leaveApp(page);
  await expect(page.locator('[data-applock]')).toBeVisible();
  // Looks through the text of the whole document, hidden parts included: behind the lock the key
  // must not be there at all, not just be covered.
  await expect(page.locator('html')).not.toContainText(firstKey);
  await returnToApp(page);
  await typePin(page);
  // It has to be the same key as before the lock. A fresh one would make worthless what has
  // already been written down.
  await expect(shownKey(page)).toHaveText(firstKey);
  await page.locator('[data-recovery-key-done]').click();
  await expect(step(page, 'active')).toBeVisible();

  await openRow(page, 'replace-recovery-key');
  await page.locator('[data-confirm-replace]').click();
  await typePin(page);
  const secondKey = await shownKey(page).innerText();
  // Leaves before the second key is confirmed, which puts it in the unfinished state that the rest
  // of this test is about.
  await goBack(page);
  await page.locator('[data-leave-recovery-key]').click();
  await expect(page).toHaveURL('/settings/security');
  // A change here would end the new key, so it leads there first.
  await openRow(page, 'access-mode');
  await page.locator('[data-notice="unconfirmed-recovery-key"] [data-notice-action]').click();
  await expect(step(page, 'unfinished')).toBeVisible();
  // An unfinished key isn't shown a second time. It can only be confirmed by typing in what was
  // written down.
  await expect(shownKey(page)).toHaveCount(0);

  await pressCalmly(row(page, 'finish-recovery-key'));
  await expectAccessible(page, 'unfinished recovery key');
  const field = page.locator('#rk-finish-key');
  await expect(field).toBeFocused();
  // The first key was confirmed earlier, but it is the replaced one, so it must not finish the
  // second.
  await field.fill(firstKey);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toHaveText('That is not the new key.');
  // Imitates a copy made by hand: small letters, spaces for hyphens, and letters that look like
  // digits. A key beginning "AB0C1-" becomes "aboc1 " here and "abocl " on the next line, and must
  // still be recognised.
  const asWritten = secondKey.toLowerCase().replaceAll('-', ' ').replaceAll('0', 'o');
  await field.fill(asWritten.replaceAll('1', 'l'));
  await page.keyboard.press('Enter');
  await expect(step(page, 'active')).toBeVisible();

  await openRow(page, 'remove-recovery-key');
  await page.locator('[data-confirm-revoke]').click();
  await expect(step(page, 'none')).toBeVisible();
  // The button that had the focus goes away with the key, so the focus has to land somewhere
  // sensible for people using a keyboard or screen reader.
  await expect(heading(page, 'Recovery key')).toBeFocused();
});

test('a journal that could not be deleted opens again for whoever keeps it', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/settings');
  // Makes the browser refuse to delete stored files. This holds only for the document now loaded,
  // so it comes after the settings are open: a page load would bring the real method back.
  await page.evaluate(() => {
    const refused = () => Promise.reject(new DOMException('in use', 'InvalidStateError'));
    FileSystemDirectoryHandle.prototype.removeEntry = refused;
  });
  await openRow(page, 'erase');
  await pressCalmly(page.locator('[data-confirm-reset]'));
  await expect(page.locator('[data-erase-failed]')).toBeVisible();
  await page.getByRole('button', { name: 'Keep my journal' }).click();
  // The failed deletion leaves the journal locked but whole, and its usual PIN still opens it.
  await typePin(page);
  await expectOpenJournal(page);
});

test('from the disguise on, other tabs and the browser’s history name the app as it does', async ({
  page,
}) => {
  await setUpJournal(page);
  // A page of the same context shares its storage, as a second tab of the same browser does.
  const otherTab = await page.context().newPage();
  await otherTab.goto('/');
  await expect(otherTab).toHaveTitle('tavelind');
  await page.locator('a[href="/settings"]').filter({ visible: true }).first().click();
  await openRow(page, 'disguise');
  await pressCalmly(page.getByRole('switch', { name: 'Disguise app' }));
  await expect(page).toHaveTitle('Notes');
  // The other tab isn't reloaded, so it has to learn of the disguise while it is open.
  await expect(otherTab).toHaveTitle('Notes');
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await openPath(page, '/care');
  await openPath(page, '/more');

  // A page can't read the titles in its own history, so they are asked for over Chromium's
  // debugging protocol.
  const browser = await page.context().newCDPSession(page);
  const namesSince = async () => {
    const { entries } = await browser.send('Page.getNavigationHistory');
    // Entries before the settings are left out, as they date from before the disguise. Were the
    // settings not found, -1 would cut the list to its last title, and the comparison with three
    // would fail.
    const settings = entries.findIndex(({ url }) => url.endsWith('/settings'));
    return entries.slice(settings).map(({ title }) => title);
  };
  await expect.poll(namesSince).toEqual(['Notes', 'Notes', 'Notes']);
});

test.describe('inside the phone', () => {
  test.use({ insidePhone: true });

  test('screenshots can be blocked, and the screen lock takes the place of the PIN', async ({
    page,
  }) => {
    await setUpJournal(page);
    await openSecurity(page);
    // Reads what the emulated phone has stored, from its database in the page. A key that isn't
    // there yet gives undefined, and the poll asks again.
    const phoneRemembers = (key: string) =>
      page.evaluate(
        (name) =>
          new Promise((resolve) => {
            const opening = indexedDB.open('emulated-phone');
            opening.onsuccess = () => {
              const values = opening.result.transaction('values').objectStore('values');
              const request = values.get(name);
              request.onsuccess = () => resolve(request.result);
            };
          }),
        key,
      );
    await expect.poll(() => phoneRemembers('screen-capture-allowed')).toBe(true);
    await page.getByRole('switch', { name: 'Block screenshots' }).click();
    // The stored value says what is allowed and the switch says what is blocked, so switching it
    // on turns true into false.
    await expect.poll(() => phoneRemembers('screen-capture-allowed')).toBe(false);

    await openRow(page, 'access-mode');
    await pressCalmly(row(page, 'device-bound'));
    await page.locator('[data-access-submit]').click();
    await typePin(page);
    await expect(page.locator('[data-recovery-offer="device-bound"]')).toBeVisible();
    await page.locator('[data-skip-recovery-offer]').click();
    await expect(page.getByText('Your screen lock · locks after 1 minute')).toBeVisible();
    // No PIN is typed after this reload: the screen lock alone has to open the journal.
    await page.reload();
    await expectOpenJournal(page);
  });
});
