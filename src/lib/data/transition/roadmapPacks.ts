/** The steps and institutions that come with the app, by their keys. */
export interface RoadmapPack {
  readonly key: string;
  readonly goals: readonly { readonly key: string }[];
}

const withKeys = (keys: readonly string[]) => keys.map((key) => ({ key }));

export const PL_LEGAL_PACK: RoadmapPack = {
  key: 'pl',
  goals: withKeys([
    'pl-legal-birth-certificate',
    'pl-legal-which-court',
    'pl-legal-court-fee',
    'pl-legal-opinions',
    'pl-legal-application',
    'pl-legal-file-it',
    'pl-legal-formal-defects',
    'pl-legal-remote-hearing',
    'pl-legal-closed-hearing',
    'pl-legal-fee-waiver',
    'pl-legal-expert',
    'pl-legal-written-reasons',
    'pl-legal-appeal',
    'pl-legal-final-copy',
    'pl-legal-new-birth-copy',
    'pl-legal-name-usc',
    'pl-legal-document-set',
  ]),
};

export const SOCIAL_PACK: RoadmapPack = {
  key: 'social',
  goals: withKeys([
    'social-family',
    'social-friends',
    'social-work',
    'social-name-pronouns',
    'social-accounts',
    'social-clothes',
    'social-voice',
    'social-hair-makeup',
  ]),
};

export const PL_LEGAL_INSTITUTIONS = withKeys([
  'pl-legal-pesel',
  'pl-legal-id-card',
  'pl-legal-passport',
  'pl-legal-driving-licence',
  'pl-legal-bank',
  'pl-legal-zus-ceidg',
  'pl-legal-employer',
  'pl-legal-diplomas',
]);

const isKeyOf = (rows: readonly { readonly key: string }[]) => {
  const keys = new Set(rows.map(({ key }) => key));
  return (key: string) => keys.has(key);
};

export const isPackGoalKey = isKeyOf([...PL_LEGAL_PACK.goals, ...SOCIAL_PACK.goals]);
export const isBuiltInInstitutionKey = isKeyOf(PL_LEGAL_INSTITUTIONS);

/** Nobody is shown the Polish steps before they have asked for them. */
export const isPlLegalPackShown = (choice: boolean | null) => choice === true;

export const listShownSocialGoals = (shown: boolean, hiddenKeys: readonly string[]) =>
  shown ? SOCIAL_PACK.goals.filter(({ key }) => !hiddenKeys.includes(key)) : [];
