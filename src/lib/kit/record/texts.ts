/**
 * Holds what is said about saving, deleting and undoing, in English and Polish, and picks one set
 * by `LOCALE` when the module loads. Any locale but `pl` gets English.
 */
const en = {
  notEnoughSpace:
    'There isn’t enough free space left to save that. Free up some space, then try again.',
  changesKept: 'Could not save. Your changes are still here. Try again.',
  couldNotDelete: 'Could not delete it. It is still here. Try again.',
  couldNotUndo: "Couldn't undo that. It stays deleted.",
  restored: 'Restored.',
  changedSince: 'This was changed elsewhere meanwhile. If you save, your text takes its place.',
};
/**
 * Typed by the English set, so a message missing here is a type error.
 */
const pl: typeof en = {
  notEnoughSpace: 'Brakuje wolnego miejsca, żeby to zapisać. Zwolnij trochę i spróbuj ponownie.',
  changesKept: 'Nie udało się zapisać. Zmiany nie przepadły. Spróbuj ponownie.',
  couldNotDelete: 'Nie udało się usunąć. Nic nie zniknęło. Spróbuj ponownie.',
  couldNotUndo: 'Nie udało się tego cofnąć. Usunięcie zostaje.',
  restored: 'Przywrócono.',
  changedSince:
    'W międzyczasie coś się tu zmieniło. Jeśli zapiszesz, twój tekst zastąpi tamte zmiany.',
};

export const recordTexts = LOCALE === 'pl' ? pl : en;
