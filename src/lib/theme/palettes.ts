/**
 * The flags a person can choose from, and the neutral colours of the disguise. The style sheet and
 * the splash are generated from this table (`scripts/release/paletteStyles.mjs`).
 */

export interface PaletteColours {
  /**
   * In the dark sets this is the darkest of the three grounds; in the light sets it lies between
   * the other two. For trans that is #0D141A below #151F27 and #1D2A34, but #F4F8FB between
   * #FFFFFF and #E9F1F7.
   */
  readonly bg: string;
  /**
   * Pure white in every light set; in the dark sets a tinted tone one step lighter than `bg`.
   */
  readonly surface: string;
  /**
   * The step furthest from `surface` in the light sets, darker than `bg`, and the lightest ground
   * in the dark ones.
   */
  readonly surface2: string;
  /**
   * Tinted instead of pure black or white: trans has #1B2B36 on light grounds and #E8F1F7 on dark
   * ones.
   */
  readonly text: string;
  /**
   * Lies between `text` and `bg`, as #55707F does for trans, so it has less contrast to spare when
   * a ground is changed.
   */
  readonly text2: string;
  /**
   * Set by hand for each theme and not computed from the stripes. In the dark set of lesbian it is
   * the stripe #FF9A56 itself; on the near-white light ground that orange would be faint, and the
   * deeper #BC3907 stands there.
   */
  readonly accent: string;
  /**
   * Follows no fixed place in the flag: for lesbian it is the last stripe in light, #A30262, and a
   * paler pink in dark. It may be a grey, as for demiboy.
   */
  readonly accent2: string;
  /** Where the text colour would not be readable on a step of the heat scale. */
  readonly heatInk?: readonly [step: number, colour: string];
}

/**
 * A new entry needs both colour sets, which the type demands, and an icon of its own, which the
 * marks test demands; that test goes through the whole table.
 */
export interface Palette {
  /**
   * Also a key outside the table: the icon is static/favicon-rainbow.svg for rainbow, and the
   * widget's probe carries the name as its palette attribute. It must be unique, because a search
   * by name stops at the first match.
   */
  readonly name: string;
  /** The flag, top to bottom; a stripe may repeat. */
  readonly stripes: readonly string[];
  readonly light: PaletteColours;
  /**
   * Nothing falls back to the light set, so a value meant for both is written twice. `heatInk`
   * shows this: bisexual has it in both sets, nonbinary in light alone, genderfluid in dark alone.
   */
  readonly dark: PaletteColours;
}

/**
 * Seven strings in a row, so the compiler cannot notice two that are swapped; their order is that
 * of the interface. When `heatInk` is left out, the key is still there with the value undefined.
 */
const colours = (
  bg: string,
  surface: string,
  surface2: string,
  text: string,
  text2: string,
  accent: string,
  accent2: string,
  heatInk?: readonly [step: number, colour: string],
): PaletteColours => ({ bg, surface, surface2, text, text2, accent, accent2, heatInk });

/**
 * The flags have from two to seven stripes. Colours are written with six digits; toArgbHex would
 * turn a short #FFF into #FFFFF. `as const` keeps the names as literals, while `satisfies` checks
 * the shape without widening them to string.
 */
export const palettes = [
  {
    name: 'trans',
    stripes: ['#5BCEFA', '#F5A9B8', '#FFFFFF', '#F5A9B8', '#5BCEFA'],
    light: colours('#F4F8FB', '#FFFFFF', '#E9F1F7', '#1B2B36', '#55707F', '#B85272', '#0F7DAE'),
    dark: colours('#0D141A', '#151F27', '#1D2A34', '#E8F1F7', '#9DB4C3', '#F0A3B6', '#63C4EE'),
  },
  {
    name: 'nonbinary',
    stripes: ['#FCF434', '#FFFFFF', '#9C59D1', '#2C2C2C'],
    light: colours('#F8F6FB', '#FFFFFF', '#EFEAF6', '#241B2F', '#635C70', '#7A3EB1', '#8A7500', [
      3,
      '#000000',
    ]),
    dark: colours('#131019', '#1C1725', '#251F30', '#EFEAF6', '#ABA1BC', '#C69DEB', '#F5EC6E'),
  },
  {
    name: 'genderfluid',
    stripes: ['#FF76A4', '#FFFFFF', '#C011D7', '#2F2F2F', '#2F3CBE'],
    light: colours('#FBF6FA', '#FFFFFF', '#F3E9F2', '#2A1B29', '#6D5C6C', '#A31DB6', '#3946C4'),
    dark: colours('#171019', '#211826', '#2B2032', '#F5EBF4', '#B5A3B4', '#E289F2', '#93A0F2', [
      3,
      '#000000',
    ]),
  },
  {
    name: 'bisexual',
    stripes: ['#D60270', '#D60270', '#9B4F96', '#0038A8', '#0038A8'],
    light: colours('#FAF6F9', '#FFFFFF', '#F2E9F0', '#291B27', '#6C5B69', '#B7025F', '#2447B0', [
      3,
      '#000000',
    ]),
    dark: colours('#160F17', '#201723', '#2A1F2E', '#F4EAF2', '#B3A2B1', '#F272AE', '#8FA4F0', [
      3,
      '#000000',
    ]),
  },
  {
    name: 'lesbian',
    stripes: ['#D52D00', '#EF7627', '#FF9A56', '#FFFFFF', '#D162A4', '#B55690', '#A30262'],
    light: colours('#FBF7F4', '#FFFFFF', '#F4EBE4', '#2D1F16', '#705E52', '#BC3907', '#A30262'),
    dark: colours('#191210', '#231A16', '#2E221D', '#F6EDE7', '#BCA79A', '#FF9A56', '#E98BC0'),
  },
  {
    name: 'pansexual',
    stripes: ['#FF218C', '#FFD800', '#21B1FF'],
    light: colours('#FAF6F8', '#FFFFFF', '#F2EAEF', '#291B23', '#6C5B65', '#D00A72', '#0A6FB4'),
    dark: colours('#170F14', '#21171D', '#2B1F27', '#F4EAF0', '#B4A2AD', '#FF74B8', '#67C6FF', [
      3,
      '#000000',
    ]),
  },
  {
    name: 'rainbow',
    stripes: ['#E40303', '#FF8C00', '#FFED00', '#008026', '#004CFF', '#732982'],
    light: colours('#F8F7FB', '#FFFFFF', '#EEEDF6', '#211E30', '#605C72', '#63348F', '#0A7A3C', [
      3,
      '#000000',
    ]),
    dark: colours('#121017', '#1B1822', '#24202D', '#EDEBF5', '#A9A4BA', '#C09EE8', '#74D99B', [
      3,
      '#000000',
    ]),
  },
  {
    name: 'agender',
    stripes: ['#1A1A1A', '#B9B9B9', '#FFFFFF', '#B9F484', '#FFFFFF', '#B9B9B9', '#1A1A1A'],
    light: colours('#F7F9F5', '#FFFFFF', '#ECF0E8', '#1E241A', '#5E6858', '#4A7A22', '#57616B'),
    dark: colours('#11150E', '#1A1F17', '#232920', '#EDF3E8', '#A7B3A0', '#AEEB76', '#A6B1BC', [
      2,
      '#FFFFFF',
    ]),
  },
  {
    name: 'gaymen',
    stripes: ['#078D70', '#26CEAA', '#98E8C1', '#FFFFFF', '#7BADE2', '#5049CB', '#3D1A78'],
    light: colours('#F3F9F8', '#FFFFFF', '#E4F2EF', '#142D2B', '#536B69', '#08765F', '#4B3FA9', [
      3,
      '#000000',
    ]),
    dark: colours('#0C1818', '#142322', '#1D302E', '#E7F5F1', '#A1C0B8', '#6AD9BA', '#A9A3EC'),
  },
  {
    name: 'genderqueer',
    stripes: ['#B57EDC', '#FFFFFF', '#4A8123'],
    light: colours('#F8F6FA', '#FFFFFF', '#F0EAF5', '#281D31', '#665B6F', '#7944A2', '#47751E', [
      3,
      '#000000',
    ]),
    dark: colours('#15111A', '#201A27', '#2C2435', '#F2EAF7', '#B6A7C1', '#CAA1E6', '#A9D57D'),
  },
  {
    name: 'intersex',
    stripes: ['#7902AA', '#FFD800'],
    light: colours('#FCF9EC', '#FFFFFF', '#F8EEC9', '#2B2131', '#665D69', '#72009E', '#776100', [
      3,
      '#000000',
    ]),
    dark: colours('#17101B', '#23192A', '#30233A', '#F6EDF9', '#B9A9C2', '#D894F3', '#FFE26B'),
  },
  {
    name: 'asexual',
    stripes: ['#000000', '#A3A3A3', '#FFFFFF', '#800080'],
    light: colours('#F8F6F8', '#FFFFFF', '#F0EBF0', '#271F28', '#665C67', '#800080', '#59515C', [
      3,
      '#000000',
    ]),
    dark: colours('#151016', '#201921', '#2B222D', '#F2EBF3', '#B5A8B7', '#D586D5', '#C3B7C5', [
      3,
      '#000000',
    ]),
  },
  {
    name: 'demiboy',
    stripes: ['#7F7F7F', '#C4C4C4', '#9DD7EA', '#FFFFFF', '#9DD7EA', '#C4C4C4', '#7F7F7F'],
    light: colours('#F5F9FA', '#FFFFFF', '#E9F2F5', '#1D2C33', '#5A6C73', '#347A98', '#59636B'),
    dark: colours('#11191D', '#19242A', '#233139', '#ECF4F7', '#A7BBC4', '#9DD7EA', '#C4C4C4', [
      2,
      '#FFFFFF',
    ]),
  },
  {
    name: 'demigirl',
    stripes: ['#7F7F7F', '#C4C4C4', '#F3B5CD', '#FFFFFF', '#F3B5CD', '#C4C4C4', '#7F7F7F'],
    light: colours('#FBF7F9', '#FFFFFF', '#F5EBF0', '#30212B', '#705D68', '#A94D75', '#62616A'),
    dark: colours('#191116', '#251B21', '#30242C', '#F8EEF3', '#C0A9B5', '#F3B5CD', '#C4C4C4'),
  },
  {
    name: 'trigender',
    stripes: ['#F5A9B8', '#B57EDC', '#5BCEFA', '#B57EDC', '#F5A9B8'],
    light: colours('#F9F6FB', '#FFFFFF', '#F0EAF5', '#2A2031', '#695D70', '#7950A4', '#A44869'),
    dark: colours('#17121A', '#221B28', '#2D2435', '#F4EDF7', '#B8A8C1', '#CAA4E7', '#F4B3C5'),
  },
  {
    name: 'polish',
    stripes: ['#FFFFFF', '#DC143C'],
    light: colours('#FAF8F8', '#FFFFFF', '#F2EBEC', '#2B2325', '#6B6062', '#B30E31', '#595558', [
      3,
      '#000000',
    ]),
    dark: colours('#171113', '#221A1D', '#2D2226', '#F5ECEE', '#B8A9AD', '#F4748E', '#C5BBC0', [
      3,
      '#FFFFFF',
    ]),
  },
  {
    name: 'notes',
    stripes: ['#8A94A6', '#FFFFFF', '#8A94A6'],
    light: colours('#F3F4F6', '#FFFFFF', '#E8EAEE', '#1F2329', '#5B6370', '#4B5563', '#6B7280'),
    dark: colours('#121417', '#1A1D21', '#23272C', '#E8EAED', '#A0A7B1', '#B8C0CC', '#8A94A6'),
  },
] as const satisfies readonly Palette[];

/**
 * The union of the names in the table, so a new entry extends it by itself and a removed one turns
 * its remaining uses into type errors.
 */
export type PaletteName = (typeof palettes)[number]['name'];
