/** What the app says about its own releases. */

const en = {
  whatChanged: 'What changed',
  // The version is put in as given, so the caller decides on its form, with or without a prefix.
  updatedTo: (version: string) => `Updated to ${version}`,
  version: (version: string) => `Version ${version}`,

  newVersionReady: 'A new version is ready',
  updatingReloads: 'Updating reloads the app. Save any unfinished changes first.',
  updateNow: 'Update now',
};

/**
 * Both version texts must keep their argument; the language test calls them with 7001 and looks
 * for it.
 */
const pl: typeof en = {
  whatChanged: 'Co się zmieniło',
  updatedTo: (version) => `Aktualizacja ${version}`,
  version: (version) => `Wersja ${version}`,

  newVersionReady: 'Nowa wersja jest gotowa',
  updatingReloads: 'Aktualizacja wczyta aplikację od nowa. Najpierw zapisz niedokończone zmiany.',
  updateNow: 'Zaktualizuj teraz',
};

/**
 * Fixed at load, so these texts follow a language switch only after the reload.
 */
export const releaseMessages = LOCALE === 'pl' ? pl : en;
