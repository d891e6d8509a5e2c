/**
 * The flag that the page wears now, worked out once for each change of its look. Screens read it
 * and follow; they never read styles themselves.
 */
import { buildBrandRoles, type BrandRole } from './brandRoles.ts';
import { pickCyclic } from './rolePickers.ts';
import { pickFieldColour, splitStripes, stripeGradient, type FieldColour } from './flag.ts';

class BrandMotif {
  palette = $state.raw<string>();
  stripes = $state.raw<readonly string[]>([]);
  dark = $state.raw(true);
  roleColours = $state.raw<Parameters<typeof buildBrandRoles>>([[], '', []]);
  /** Worked out when a screen first asks: that takes time, and lock screens need no roles. */
  roles: readonly BrandRole[] = $derived(buildBrandRoles(...this.roleColours));
  /** The stripes as a CSS image. */
  fill = $state.raw('none');
  field = $state.raw<FieldColour>();
}

const motif = new BrandMotif();
export const brandMotif: Readonly<BrandMotif> = motif;

/** The flag's colour for a section, by its place on the screen: neighbours differ. */
export const sectionRole = (place: number) => pickCyclic(motif.roles, place);

let pen: CanvasRenderingContext2D | null | undefined;

/** A minified style sheet says `red` or `#fff`; drawing surfaces spell every colour out. */
const asHexColour = (colour: string) => {
  pen ??= document.createElement('canvas').getContext('2d');
  if (!pen || /^#[0-9a-f]{6}$/i.test(colour)) return colour.toUpperCase();
  pen.fillStyle = colour;
  return pen.fillStyle.toUpperCase();
};

const readToken = (element: Element, name: string) =>
  getComputedStyle(element).getPropertyValue(name).trim();

/** The stripes of the palette that an element wears. */
export const readStripesOf = (element: Element) =>
  splitStripes(readToken(element, '--motif-stripes')).map(asHexColour);

export const readStripes = (page: Document) => readStripesOf(page.documentElement);

const readRoleColours = (page: Document): Parameters<typeof buildBrandRoles> => {
  const colour = (name: string) => asHexColour(readToken(page.documentElement, name));
  const grounds = ['--bg', '--surface', '--surface-2'].map(colour);
  return [readStripes(page), colour('--text'), grounds];
};

/** Follows the page's palette and theme; whoever changes these on the root calls it right after. */
export const refreshBrandMotif = (page: Document) => {
  const root = page.documentElement;
  const palette = root.dataset.palette;
  const stripes = readStripes(page);
  const dark = root.dataset.theme === 'dark';
  const field = pickFieldColour(stripes, palette, dark);

  motif.palette = palette;
  motif.stripes = stripes;
  motif.dark = dark;
  motif.roleColours = readRoleColours(page);
  motif.fill = stripeGradient(stripes);
  motif.field = field;

  root.style.setProperty('--field', field?.hex ?? 'var(--surface-2)');
  root.style.setProperty('--field-ink', field?.ink ?? 'var(--text)');
};
