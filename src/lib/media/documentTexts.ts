/** Texts that the list of documents and the open document share. */
const en = {
  title: 'What it is',
  day: 'Document date',
  deleteTitle: 'Delete document',
  deleteQuestion: (title: string) => `Delete ${title}?`,
  deleteHint: 'The document and its file will be deleted.',
  notLinked: 'Not linked to anything',
  linkGone: 'Linked to something that’s gone',
  linkedHere: 'Documents linked here',
  /** One record of each kind that a document can belong to. */
  target: {
    milestone: 'Milestone',
    procedure: 'Surgery journey',
    episode: 'Regimen',
    goal: 'Roadmap step',
  },
};

const pl: typeof en = {
  title: 'Co to jest',
  day: 'Data dokumentu',
  deleteTitle: 'Usuń dokument',
  deleteQuestion: (title) => `Usunąć dokument: ${title}?`,
  deleteHint: 'Zniknie dokument i jego plik.',
  notLinked: 'Bez powiązania',
  linkGone: 'Powiązane z czymś, czego już nie ma',
  linkedHere: 'Powiązane dokumenty',
  target: {
    milestone: 'Kamień milowy',
    procedure: 'Operacja lub zabieg',
    episode: 'Kuracja',
    goal: 'Krok na mapie tranzycji',
  },
};

export const documentTexts = LOCALE === 'pl' ? pl : en;
