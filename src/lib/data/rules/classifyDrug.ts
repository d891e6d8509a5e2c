/** Tells from a drug's name whether it is hormone therapy, and which hormone a brand holds. */

export type DrugClass = 'hrt' | 'other';
/**
 * Both a key of the brand table and the answer of `hormoneOfBrand`. A new member needs a brand
 * list, since the table's type demands one, and a place in that method's search, which nothing
 * enforces.
 */
export type Hormone = 'estradiol' | 'testosterone';

/**
 * As sold in Poland, the UK and the US. What only acts where it is applied, such as vaginal tablets,
 * moves no level and isn't here.
 */
const HORMONE_BRANDS: Readonly<Record<Hormone, readonly string[]>> = {
  estradiol: [
    'estrogen',
    'progynova',
    'progynon',
    'estrofem',
    'estradot',
    'estraderm',
    'estrogel',
    'estrace',
    'estreva',
    'divigel',
    'sandrena',
    'evorel',
    'systen',
    'neofollin',
    'lenzetto',
    'climara',
    'dermestril',
    'fem 7',
    'femseven',
    'zumenon',
    'elleste',
    'bedol',
    'vivelle',
    'alora',
    'menostar',
    'dotti',
    'lyllana',
    'elestrin',
    'evamist',
    'delestrogen',
    'bijuv',
    'femoston',
    'kliogest',
    'kliovance',
    'activell',
    'novofem',
    'trisequens',
    'angeliq',
    'climen',
  ],
  testosterone: [
    'nebido',
    'aveed',
    'sustanon',
    'omnadren',
    'delatestryl',
    'xyosted',
    'azmiro',
    'virormone',
    'testoviron',
    'testopel',
    'testogel',
    'androgel',
    'androtop',
    'androderm',
    'tostran',
    'testavan',
    'testim',
    'fortesta',
    'axiron',
    'vogelxo',
    'natesto',
    'undestor',
    'restandol',
    'andriol',
    'jatenzo',
    'tlando',
    'kyzatrex',
  ],
};

/**
 * Looked for anywhere inside a folded name, so a stem must itself be in small letters, without
 * accents and with "estr" for "oestr", or it never matches. Cut short, a stem covers several
 * spellings: "testosteron" finds the Polish and the English name, "relin" finds triptorelin and
 * goserelin.
 */
export const HRT_DRUG_STEMS: readonly string[] = [
  'estradiol',
  'testosteron',
  ...HORMONE_BRANDS.estradiol,
  ...HORMONE_BRANDS.testosterone,

  'progesteron',
  'utrogestan',
  'luteina',
  'prometrium',
  'cyclogest',
  'provera',
  'dydrogesteron',
  'duphaston',
  'premarin',

  'spironol',
  'aldactone',
  'verospiron',
  'finospir',
  'carospir',
  'cyproteron',
  'androcur',
  'bicalutamid',
  'bikalutamid',
  'casodex',
  'binabic',

  'gnrh',
  'relin',
  'leuprolid',
  'prostap',
  'lupron',
  'lucrin',
  'eligard',
  'leuprostin',
  'fensolvi',
  'decapeptyl',
  'diphereline',
  'gonapeptyl',
  'trelstar',
  'triptodur',
  'zoladex',
  'reseligo',
  'suprefact',
  'synarel',
  'degareli',
  'firmagon',
  'relugoli',
  'orgovyx',
];

/**
 * NFD splits an accented letter into letter and mark, so that the marks can be dropped. Small
 * letters come before the last step, which knows "oestr" only in that form: "Oestrogel" becomes
 * "estrogel".
 */
const fold = (name: string) =>
  name.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().replace('oestr', 'estr');

/**
 * Strength, form or maker around the stem do no harm, as in "Estrofem 2 mg". An empty name matches
 * nothing.
 */
const names = (name: string, stems: readonly string[]) => {
  const folded = fold(name);
  return stems.some((stem) => folded.includes(stem));
};

/**
 * A name without a listed stem is "other", even if it is empty.
 */
export const classifyDrug = (name: string): DrugClass =>
  names(name, HRT_DRUG_STEMS) ? 'hrt' : 'other';

/**
 * Only brands count: "Estradiol" itself gives null, and so does "Prometrium", though
 * `classifyDrug` calls both "hrt". Estradiol is tried first and wins where a name holds brands of
 * both.
 */
export const hormoneOfBrand = (name: string): Hormone | null =>
  (['estradiol', 'testosterone'] as const).find((hormone) =>
    names(name, HORMONE_BRANDS[hormone]),
  ) ?? null;
