/** Tells hormone therapy from other medication by the drug's name. */

export type DrugClass = 'hrt' | 'other';

export const HRT_DRUG_STEMS = [
  'estradiol',
  'estrogen',
  'testosteron',
  'progesteron',
  'spironolact',
  'spironolakt',
  'cyproteron',
  'bicalutamid',
  'bikalutamid',
  'relin',
  'leuprolide',
  'degarelix',
  'gnrh',
  'progynova',
  'estrofem',
  'estradot',
  'estrogel',
  'divigel',
  'sandrena',
  'evorel',
  'androcur',
  'aldactone',
  'verospiron',
  'utrogestan',
  'luteina',
  'nebido',
  'sustanon',
  'testogel',
  'androgel',
  'tostran',
  'decapeptyl',
  'diphereline',
  'zoladex',
  'prostap',
  'lupron',
] as const;

export const classifyDrug = (name: string): DrugClass => {
  const folded = name
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace('oestr', 'estr');
  return HRT_DRUG_STEMS.some((stem) => folded.includes(stem)) ? 'hrt' : 'other';
};
