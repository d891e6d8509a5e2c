/** What a new regimen episode is filled with when it starts from a template. */
import { routeLabel, type DoseRoute } from '#lib/data/care/doses/doseRoutes.ts';
import type { RegimenTemplateKey } from '#lib/data/schema/builtIns/templates.ts';

/**
 * The ester is left out where a template names none, and regimenTemplateEster then gives null.
 */
interface RegimenWords {
  readonly name: string;
  readonly drug: string;
  readonly ester?: string;
}

/**
 * Keyed by every template, so that a new template without words here doesn't pass the type check.
 */
const en: Record<RegimenTemplateKey, RegimenWords> = {
  estradiol_valerate_im: {
    name: 'Estradiol valerate, injectable',
    drug: 'Estradiol',
    ester: 'Valerate',
  },
  estradiol_oral: { name: 'Estradiol, oral', drug: 'Estradiol' },
  estradiol_gel: { name: 'Estradiol gel', drug: 'Estradiol' },
  testosterone_cypionate_im: {
    name: 'Testosterone cypionate, injectable',
    drug: 'Testosterone',
    ester: 'Cypionate',
  },
  testosterone_gel: { name: 'Testosterone gel', drug: 'Testosterone' },
  spironolactone_oral: { name: 'Spironolactone, oral', drug: 'Spironolactone' },
  cyproterone_oral: { name: 'Cyproterone acetate, oral', drug: 'Cyproterone', ester: 'Acetate' },
  bicalutamide_oral: { name: 'Bicalutamide, oral', drug: 'Bicalutamide' },
  progesterone_oral: { name: 'Progesterone, oral', drug: 'Progesterone' },
  gnrh_agonist_im: { name: 'GnRH agonist (triptorelin), injectable', drug: 'Triptorelin' },
};

/**
 * Takes its type from the English table, which holds both languages to the same keys.
 */
const pl: typeof en = {
  estradiol_valerate_im: {
    name: 'Walerianian estradiolu, domięśniowo',
    drug: 'Estradiol',
    ester: 'Walerianian',
  },
  estradiol_oral: { name: 'Estradiol doustnie', drug: 'Estradiol' },
  estradiol_gel: { name: 'Żel z estradiolem', drug: 'Estradiol' },
  testosterone_cypionate_im: {
    name: 'Cypionian testosteronu, domięśniowo',
    drug: 'Testosteron',
    ester: 'Cypionian',
  },
  testosterone_gel: { name: 'Żel z testosteronem', drug: 'Testosteron' },
  spironolactone_oral: { name: 'Spironolakton doustnie', drug: 'Spironolakton' },
  cyproterone_oral: { name: 'Octan cyproteronu doustnie', drug: 'Cyproteron', ester: 'Octan' },
  bicalutamide_oral: { name: 'Bikalutamid doustnie', drug: 'Bikalutamid' },
  progesterone_oral: { name: 'Progesteron doustnie', drug: 'Progesteron' },
  gnrh_agonist_im: {
    name: 'Agonista GnRH (tryptorelina), domięśniowo',
    drug: 'Tryptorelina',
  },
};

/**
 * Chosen once, when the module loads. Any LOCALE but 'pl' gives English.
 */
const words = LOCALE === 'pl' ? pl : en;

/**
 * Lists only the routes that aren't oral. The type lets a key be missing, so a new injection or
 * gel left out here would be shown as oral without any type error.
 */
const routes: Partial<Record<RegimenTemplateKey, DoseRoute>> = {
  estradiol_valerate_im: 'im',
  estradiol_gel: 'gel',
  testosterone_cypionate_im: 'im',
  testosterone_gel: 'gel',
  gnrh_agonist_im: 'im',
};

/**
 * Callers pass any string. The own-property check keeps a key such as 'toString' from finding an
 * inherited member, and makes the cast hold.
 */
const wordsOf = (key: string) =>
  Object.hasOwn(words, key) ? words[key as RegimenTemplateKey] : undefined;

/**
 * An unknown key is shown as it is, while its drug becomes an empty text and its ester null.
 */
export const regimenTemplateName = (key: string): string => wordsOf(key)?.name ?? key;
export const regimenTemplateDrug = (key: string): string => wordsOf(key)?.drug ?? '';
export const regimenTemplateEster = (key: string): string | null => wordsOf(key)?.ester ?? null;
export const regimenTemplateRoute = (key: string): string =>
  routeLabel(routes[key as RegimenTemplateKey] ?? 'oral');
