/*
 * Holds the English and Polish wording for the tag settings and exports one set, chosen when the
 * module loads. Labels are put in as given, and both delete hints end with the shared undoHint.
 */
import { undoHint } from '#lib/messages/undoTime.ts';

const en = {
  hidingKeeps: 'Hiding a default tag keeps its history.',
  newGroup: 'New group',
  newTag: 'New tag',
  newTagIn: (group: string) => `New tag: ${group}`,
  // The label stands in the sentence, so buttons repeated for each tag still have different names:
  // “Move family up”.
  moveUp: (label: string) => `Move ${label} up`,
  rename: (label: string) => `Rename ${label}`,
  edit: (label: string) => `Edit ${label}`,
  delete: (label: string) => `Delete ${label}`,
  hide: (label: string) => `Hide ${label}`,
  show: (label: string) => `Show ${label}`,

  renameTag: 'Rename tag',
  editTag: 'Edit tag',
  tagName: 'Tag name',
  addTag: 'Add tag',
  groupName: 'Group name',
  addGroup: 'Add group',
  // Takes the label of the tag already there. Typing “walk” beside “Walk” names “Walk”, which
  // shows what it collides with.
  nameTaken: (name: string) => `This group already has a tag called “${name}”.`,
  deleteTag: 'Delete tag',
  deleteQuestion: (label: string) => `Delete “${label}”?`,
  deleteHint: `This removes the tag from every entry that uses it. ${undoHint}`,

  icon: 'Icon',
  iconNamed: (name: string) => `Icon: ${name}`,
  noIcon: 'No icon',
  iconUnavailable: 'Icon unavailable',
};
const pl: typeof en = {
  hidingKeeps: 'Ukryty tag domyślny zachowuje historię.',
  newGroup: 'Nowa grupa',
  newTag: 'Nowy tag',
  newTagIn: (group) => `Nowy tag: ${group}`,
  // “tag” takes the case ending, so the quoted label stays unchanged whatever word it is.
  moveUp: (label) => `Przesuń tag „${label}” wyżej`,
  rename: (label) => `Zmień nazwę tagu „${label}”`,
  edit: (label) => `Edytuj tag „${label}”`,
  delete: (label) => `Usuń tag „${label}”`,
  hide: (label) => `Ukryj tag „${label}”`,
  show: (label) => `Pokaż tag „${label}”`,

  renameTag: 'Zmień nazwę tagu',
  editTag: 'Edytuj tag',
  tagName: 'Nazwa tagu',
  addTag: 'Dodaj tag',
  groupName: 'Nazwa grupy',
  addGroup: 'Dodaj grupę',
  nameTaken: (name) => `W tej grupie jest już tag „${name}”.`,
  deleteTag: 'Usuń tag',
  deleteQuestion: (label) => `Usunąć „${label}”?`,
  deleteHint: `Tag zniknie z każdego wpisu, w którym jest. ${undoHint}`,

  icon: 'Ikona',
  iconNamed: (name) => `Ikona: ${name}`,
  noIcon: 'Bez ikony',
  iconUnavailable: 'Ikona niedostępna',
};

/**
 * English serves every locale but 'pl'.
 */
export const texts = LOCALE === 'pl' ? pl : en;
