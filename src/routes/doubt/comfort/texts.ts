/**
 * Holds the words of the comfort list in English and Polish; the language is settled once, when
 * the module loads. Where a text names an item, it is a function that puts the person's own words
 * in.
 */
const en = {
  add: 'Add something',
  addTitle: 'Add something that helps',
  editTitle: 'Edit',
  whatHelps: 'What helps',
  example: 'e.g. text a friend, walk to the park',
  writeFirst: 'Write something first.',
  remove: 'Remove',
  removeTitle: 'Remove item',
  removeQuestion: (text: string) => `Remove “${text}”?`,
  removeItem: (text: string) => `Remove ${text}`,
  moveItem: (text: string) => `Move ${text}`,
  emptyTitle: 'A list for harder moments',
  emptyText: 'Keep a list of what helps, such as someone to contact or a place to go.',
};
/**
 * Typed after the English set, so a missing key does not compile.
 */
const pl: typeof en = {
  add: 'Dodaj pozycję',
  addTitle: 'Dodaj coś, co pomaga',
  editTitle: 'Edytuj',
  whatHelps: 'Lista kryzysowa',
  example: 'np. napisz do bliskiej osoby, idź do parku',
  writeFirst: 'Najpierw coś wpisz.',
  remove: 'Usuń',
  removeTitle: 'Usuń pozycję',
  removeQuestion: (text) => `Usunąć „${text}”?`,
  // The colon lets the item stand as it was typed, without the case ending that a Polish verb
  // would ask for.
  removeItem: (text) => `Usuń: ${text}`,
  moveItem: (text) => `Przenieś: ${text}`,
  emptyTitle: 'Lista na trudniejsze chwile',
  emptyText: 'Zapisz, co pomaga, na przykład do kogo się odezwać albo dokąd pójść.',
};

export const texts = LOCALE === 'pl' ? pl : en;
