/** Every way to lock a journal: set up, opened again, changed while forgotten, erased. */
import type { Page } from '@playwright/test';
import { expect, test } from '../journey.ts';
import {
  chooseLock,
  expectFirstStart,
  expectOpenJournal,
  leaveApp,
  makeJournal,
  openPath,
  pressByKeyboard,
  pressCalmly,
  returnToApp,
  setUpJournal,
  skipRestOfSetup,
  tabTo,
  typePin,
} from '../person.ts';

/**
 * Eight of the seventeen characters can also be written as a plain letter and a combining mark,
 * which gives the first test two spellings of one passphrase to compare.
 */
const PASSPHRASE = 'zażółć gęślą jaźń';

/**
 * The pattern takes English or Polish, and the space after the 1 keeps a count such as 12 from
 * matching.
 */
const loggedMood = (page: Page) => page.getByText(/^1 (entry since|wpis od)/);
/**
 * Works in a journal that has no entries yet, because the count has to read exactly 1 afterwards.
 * Waiting for that count also keeps a reload that follows from overtaking the save.
 */
const logMood = async (page: Page) => {
  await page.locator('[data-mood="4"]').click();
  await page.locator('[data-save]').click();
  await expectLoggedMood(page);
};
/**
 * Called after an unlock, this tells the old journal from a fresh one: an open but empty journal
 * passes the first check and fails the second.
 */
const expectLoggedMood = async (page: Page) => {
  await expectOpenJournal(page);
  await expect(loggedMood(page)).toBeVisible();
};

/**
 * Serves the first setup and the change in settings alike. In settings the submit doesn't finish
 * the change: a dialog then asks for the PIN in force.
 */
const choosePassphrase = async (page: Page) => {
  await page.locator('[data-access-continue]').click();
  await page.locator('#am-passphrase').fill(PASSPHRASE);
  await page.locator('#am-passphrase-confirm').fill(PASSPHRASE);
  await page.locator('[data-access-submit]').click();
};
/**
 * Filling replaces whatever the field holds, so a second try needs no clearing after a wrong one.
 */
const enterPassphrase = async (page: Page, passphrase: string) => {
  await page.locator('#journal-passphrase').fill(passphrase);
  await page.keyboard.press('Enter');
};

/**
 * Hands back the retrying expectation, so callers must await it. Between two tries that wait also
 * keeps the next digits from arriving while the last PIN is still being checked.
 */
const pinStatus = (page: Page, status: string) =>
  expect(page.locator('[data-pin-status]')).toHaveAttribute('data-pin-status', status);

test('a passphrase journal opens with its passphrase only', async ({ page }) => {
  await chooseLock(page, 'passphrase');
  await choosePassphrase(page);
  await skipRestOfSetup(page);
  await logMood(page);
  await page.reload();
  // All but the last letter is entered, so a check that settles for a matching beginning would
  // fail here.
  await enterPassphrase(page, PASSPHRASE.slice(0, -1));
  await expect(page.locator('[data-passphrase-status]')).toHaveText(
    'That passphrase is not right.',
  );
  // Some keyboards write an accented letter as two characters.
  await enterPassphrase(page, PASSPHRASE.normalize('NFD'));
  await expectLoggedMood(page);
});

test('a journal without a lock opens by itself', async ({ page }) => {
  await chooseLock(page, 'device-bound');
  await page.locator('[data-access-submit]').click();
  await skipRestOfSetup(page);
  await logMood(page);
  await page.reload();
  await expectLoggedMood(page);
});

test('a fingerprint journal opens with the fingerprint only', async ({ page }) => {
  // Such a session exists only in Chromium. The virtual authenticator has to be there before the
  // lock is submitted, and the same one must still answer after each reload, since it holds the
  // credential made during setup.
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('WebAuthn.enable');
  const { authenticatorId } = await devtools.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      protocol: 'ctap2',
      ctap2Version: 'ctap2_1',
      transport: 'internal',
      hasResidentKey: true,
      hasUserVerification: true,
      isUserVerified: true,
      hasPrf: true,
      automaticPresenceSimulation: true,
    },
  });
  await chooseLock(page, 'biometric');
  await page.locator('[data-access-submit]').click();
  await skipRestOfSetup(page);
  await logMood(page);
  await page.reload();
  await page.locator('[data-biometric-submit]').click();
  await expectLoggedMood(page);

  await page.reload();
  // The authenticator and its credential stay as they were, and just the check of the person now
  // fails. As the same button opened the journal a moment ago, the refusal can't come from a lost
  // credential.
  await devtools.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified: false });
  await page.locator('[data-biometric-submit]').click();
  await expect(page.locator('[data-passphrase-status]')).toHaveText(
    'This device did not confirm it was you.',
  );
});

test('a journal opens with its PIN after a reload, and with no other', async ({ page }) => {
  await makeJournal(page);
  await page.reload();
  await typePin(page, '4321');
  await expect(page.locator('[data-pin-status]')).toHaveAttribute('data-pin-status', 'wrong');
  await typePin(page);
  await expectOpenJournal(page);
});

test('wrong PINs cost time, and a reload gives none of it back', async ({ page }) => {
  await setUpJournal(page);
  await page.reload();
  await typePin(page, '4321');
  await pinStatus(page, 'wrong');
  // The first wrong PIN is merely refused, and the second one starts a wait.
  await typePin(page, '4321');
  await pinStatus(page, 'throttled');
  await page.reload();
  // The order of these two checks matters: the wait must still be running after the reload, and
  // must then end by itself. The right PIN is typed only once the pad is idle again.
  await pinStatus(page, 'throttled');
  await pinStatus(page, 'idle');
  await typePin(page);
  await expectOpenJournal(page);
  // What the lock screen announced to screen readers must not linger in the open journal.
  await expect(page.locator('[data-live-regions]')).toHaveText('');
});

test('a change that is refused or given up leaves the old PIN in force', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/settings/access-mode');
  await page.locator('[data-list-row="passphrase"]').click();
  await choosePassphrase(page);
  // The dialog asks for the PIN in force before the passphrase may replace it. One run covers both
  // ways to fail: a wrong PIN is refused, then Escape gives the change up.
  const proof = page.getByRole('dialog');
  await typePin(page, '4321');
  await pinStatus(page, 'wrong');
  await page.keyboard.press('Escape');
  await expect(proof).toBeHidden();

  // The reload brings the lock back, and the old PIN opening it proves that the passphrase was not
  // put in place halfway.
  await page.reload();
  await typePin(page);
  await expectOpenJournal(page);
});

test('who forgot the PIN can look up the recovery key as often as they need, and choose a new PIN', async ({
  page,
}) => {
  await setUpJournal(page);
  await logMood(page);
  await openPath(page, '/settings/recovery-key');
  await pressCalmly(page.locator('[data-make-recovery-key]'));
  await typePin(page);
  const recoveryKey = await page.locator('[data-recovery-key]').innerText();
  await page.locator('[data-recovery-key-done]').click();
  await openPath(page, '/settings/access-mode');
  // With this choice a short absence is enough to lock the journal, which the two trips out of the
  // app below depend on.
  await page.locator('[data-lock-after-choice="immediately"]').click();
  // Ends at the choice of a new lock, not in the open journal. It runs twice with the same key, so
  // a key that was used up by its first use would fail the second time.
  const enterKey = async () => {
    await page.locator('[data-recovery-key-input]').fill(recoveryKey);
    await page.keyboard.press('Enter');
    await expect(page.locator('[data-post-recovery-setup]')).toBeVisible({ timeout: 20_000 });
  };

  await leaveApp(page);
  await returnToApp(page);
  // Two wrong tries put the PIN pad into its wait, so the recovery below also shows that the wait
  // doesn't bar the way to the key.
  for (const status of ['wrong', 'throttled']) {
    await typePin(page, '4321');
    await pinStatus(page, status);
  }
  await page.locator('[data-forgot]').click();
  await pressCalmly(page.locator('[data-recover-instead]'));
  await enterKey();
  // The person leaves the app to note down a new PIN, and then has to enter the key again.
  await leaveApp(page);
  await returnToApp(page);
  // No new lock was chosen before leaving, so the lock screen is back. This time the key is
  // reached by its own button instead of through the forgotten PIN.
  await page.locator('[data-use-recovery-key]').click();
  await enterKey();
  await page.locator('[data-list-row="pin"]').click();
  await page.locator('[data-access-continue]').click();
  await typePin(page, '5678');
  // Both steps use the same keys. Without waiting for the heading, digits of the second round
  // could fall into the first.
  await expect(page.getByRole('heading', { level: 2 })).toHaveText('Type it once more');
  await typePin(page, '5678');
  await expectOpenJournal(page);

  await page.goto('/');
  // Wrong tries at the earlier PIN don't count any more.
  await typePin(page, '1234');
  // Had the two tries before the recovery still counted, this one would give 'throttled', as the
  // second one did above.
  await pinStatus(page, 'wrong');
  await typePin(page, '5678');
  await expectLoggedMood(page);
});

test.describe('in Polish, disguised and without a mouse', () => {
  test.use({ locale: 'pl-PL' });

  test('a recovery key opens the journal when the PIN is forgotten', async ({ page }) => {
    await setUpJournal(page);
    await logMood(page);
    await openPath(page, '/settings/recovery-key');
    await page.locator('[data-make-recovery-key]').click();
    await typePin(page);
    const recoveryKey = await page.locator('[data-recovery-key]').innerText();
    await page.locator('[data-recovery-key-done]').click();
    await expect(page.locator('[data-recovery-key-step="active"]')).toBeVisible();

    // An init script runs before the page's own scripts at each later load, so the disguise is
    // already set when the reload begins and holds for the last visit too.
    await page.addInitScript(() =>
      localStorage.setItem('tavelind-boot-prefs', JSON.stringify({ disguise: true })),
    );
    await page.reload();
    await expect(page.getByRole('heading', { level: 1 })).toHaveText('Notatki');
    await page.keyboard.type('4321');
    await pinStatus(page, 'wrong');
    await pressByKeyboard(page, '[data-use-recovery-key]');
    await expect(page.locator('body')).not.toContainText(/tavelind/i);

    // Swaps the last character and keeps the length: a key ending in 7 gets an 8, and any other
    // ending becomes 7. The result therefore differs from the real key in every case.
    const wrongKey = `${recoveryKey.slice(0, -1)}${recoveryKey.endsWith('7') ? '8' : '7'}`;
    await tabTo(page, '[data-recovery-key-input]');
    await page.keyboard.type(wrongKey);
    await page.keyboard.press('Enter');
    await expect(page.locator('[data-recovery-key-error]')).not.toBeEmpty();
    await tabTo(page, '[data-recovery-key-input]');
    // Typing adds to what a field holds, unlike filling, so the wrong key has to be selected first
    // to be replaced.
    await page.keyboard.press('Control+A');
    // Lower case shows that the key is taken however the person writes its letters.
    await page.keyboard.type(recoveryKey.toLowerCase());
    await page.keyboard.press('Enter');

    await expect(page.locator('[data-post-recovery-setup]')).toBeVisible();
    // The right key alone doesn't let anyone into the journal: its navigation stays away until a
    // new lock is chosen.
    await expect(page.locator('[data-app-rail], [data-app-nav]')).toHaveCount(0);
    await pressByKeyboard(page, '[data-list-row="passphrase"]');
    await pressByKeyboard(page, '[data-access-continue]');
    for (const field of ['#am-passphrase', '#am-passphrase-confirm']) {
      await tabTo(page, field);
      await page.keyboard.type(PASSPHRASE);
    }
    await page.keyboard.press('Enter');
    await expectOpenJournal(page);

    await page.goto('/');
    await enterPassphrase(page, PASSPHRASE);
    await expectLoggedMood(page);
  });
});

test('two tabs that set up a journal at once make one', async ({ page, context }) => {
  // Each PIN repeats one digit, so it can be split anywhere: '1111' is typed as '111' now and '1'
  // later.
  const pins = ['1111', '2222'];
  const tabs = [page, await context.newPage()];
  for (const [index, tab] of tabs.entries()) {
    // A tab behind another draws one frame a second.
    await tab.bringToFront();
    await chooseLock(tab, 'pin');
    await tab.locator('[data-access-continue]').click();
    await typePin(tab, pins[index]);
    await expect(tab.getByRole('heading', { level: 2 })).toHaveText('Type it once more');
    await typePin(tab, pins[index]!.slice(1));
  }
  // Up to here the tabs went one by one, each stopping a digit short of the end. The last digits
  // go in together, so both setups finish at nearly the same moment.
  await Promise.all(tabs.map((tab, index) => typePin(tab, pins[index]![0])));

  // The tab that lost the race shows a PIN pad. Counts of [0, 1] give 1, and [0, 0] gives -1 while
  // neither has lost yet.
  const findLate = async () => {
    const gates = await Promise.all(tabs.map((tab) => tab.locator('[data-pin-status]').count()));
    return gates.indexOf(1);
  };
  await expect.poll(findLate).toBeGreaterThanOrEqual(0);
  // Polling hands back no value, so the index is read once more.
  const late = await findLate();
  // With two tabs, 1 - late is the other one: if late is 1, the winner is tab 0.
  const [first, second] = [tabs[1 - late]!, tabs[late]!];
  await first.bringToFront();
  await skipRestOfSetup(first);
  await second.bringToFront();

  // The late tab's own PIN must fail, and the winner's must be accepted, which shows that a single
  // journal was kept. It still can't open there while the first tab has it open, hence the close
  // before the retry.
  await typePin(second, pins[late]);
  await pinStatus(second, 'wrong');
  await typePin(second, pins[1 - late]);
  await expect(second.locator('[data-boot-failure="open-elsewhere"]')).toBeVisible();
  await first.close();
  await second.locator('[data-retry-boot]').click();
  await typePin(second, pins[1 - late]);
  await expectOpenJournal(second);
});

test('starting over leaves nothing of the journal behind', async ({ page }) => {
  await makeJournal(page);
  await logMood(page);
  await page.reload();
  await page.locator('[data-forgot-passphrase]').click();
  await page.locator('[data-confirm-reset]').click();
  await expectFirstStart(page);
  const left = await page.evaluate(async () => {
    const names = [...Object.keys(localStorage), ...Object.keys(sessionStorage)];
    for await (const name of (await navigator.storage.getDirectory()).keys()) names.push(name);
    // The prefix keeps a database apart from a file or a storage key of the same name in the
    // pattern below.
    for (const { name } of await indexedDB.databases()) names.push(`database ${name}`);
    return names;
  });
  // Every start writes these, the very first one too. The last one holds noise, while files are cached.
  const ofTheNewStart =
    /^(interface-locale|tavelind-failed-starts|sveltekit:.*|database tavelind-room)$/;
  expect(left.filter((name) => !ofTheNewStart.test(name))).toEqual([]);

  await makeJournal(page, '5678');
  // A count of zero is true at once, even before entries are drawn. The pause gives an old entry
  // time to show up.
  await page.waitForTimeout(500);
  await expect(loggedMood(page)).toHaveCount(0);
});
