/** The flags that a person can choose among, and what choosing one, or a theme, does. */
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import type { ThemeChoice } from '#lib/data/prefs/preferenceTables.ts';
import type { PaletteName } from '#lib/theme/palettes.ts';
import { changeAppearance, hasPendingAppearanceChange } from './appearanceChange.ts';

/** All but the one that the app wears in disguise. */
export type PaletteKey = Exclude<PaletteName, 'notes'>;

/** In the order of the swatches. Soft hyphens show where a long name breaks under its own. */
const en: Readonly<Record<PaletteKey, string>> = {
  trans: 'Trans\u00ADgender',
  nonbinary: 'Non\u00ADbinary',
  genderfluid: 'Gender\u00ADfluid',
  bisexual: 'Bisexual',
  lesbian: 'Lesbian',
  pansexual: 'Pan\u00ADsexual',
  rainbow: 'Rainbow',
  agender: 'Agender',
  gaymen: 'Gay men',
  genderqueer: 'Gender\u00ADqueer',
  intersex: 'Intersex',
  asexual: 'Asexual',
  demiboy: 'Demiboy',
  demigirl: 'Demigirl',
  trigender: 'Trigender',
  polish: 'Polish XD',
};
const pl: typeof en = {
  trans: 'Trans\u00ADpłciowa',
  nonbinary: 'Nie\u00ADbinarna',
  genderfluid: 'Gender\u00ADfluid',
  bisexual: 'Bi\u00ADseksualna',
  lesbian: 'Lesbijska',
  pansexual: 'Pan\u00ADseksualna',
  rainbow: 'Tęcza',
  agender: 'Agender',
  gaymen: 'Gejowska',
  genderqueer: 'Gender\u00ADqueer',
  intersex: 'Inter\u00ADpłciowa',
  asexual: 'Asek\u00ADsualna',
  demiboy: 'Demiboy',
  demigirl: 'Demigirl',
  trigender: 'Trigender',
  polish: 'Polska XD',
};

export const PALETTE_CHOICES = Object.entries(LOCALE === 'pl' ? pl : en).map(([key, label]) => ({
  key: key as PaletteKey,
  label,
}));

export const stripSoftHyphens = (label: string) => label.replaceAll('\u00AD', '');

/** While another one is still coming, the old one can be taken back. */
export const choosePalette = (key: PaletteKey) => {
  if (key === prefs.palette && !hasPendingAppearanceChange('palette')) return;
  changeAppearance('palette', () => (prefs.palette = key));
};

export const chooseTheme = (theme: ThemeChoice) => {
  if (theme === prefs.theme && !hasPendingAppearanceChange('theme')) return;
  changeAppearance('theme', () => (prefs.theme = theme));
};
