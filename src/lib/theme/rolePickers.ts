/** How screens choose a flag colour for their sections, so that neighbours differ. */
import type { BrandRole } from './brandRoles.ts';
import { contrastRatio, isChromatic, isSameColour, isSaturatedRed } from './colour.ts';

/** The place in the flag that each section of the Today screen takes its colour from. */
export const HOME_SECTION_ROLE_INDEX = {
  log: 0,
  liveTiles: 1,
  agenda: 2,
  days: 3,
  pinned: 3,
} as const;

export const pickCyclic = <Item>(list: readonly Item[], index: number): Item | undefined =>
  list[index % list.length];

const hasHue = (role: BrandRole) => isChromatic(role.stripe);

const chromaticRolesOrAll = (roles: readonly BrandRole[]) => {
  const chromatic = roles.filter(hasHue);
  return chromatic.length > 0 ? chromatic : roles;
};

export const pickChromaticRole = (roles: readonly BrandRole[], index: number) =>
  pickCyclic(chromaticRolesOrAll(roles), index);

/** The roles with a hue; where there is only one, the others follow, so that pairs find two. */
export const pickChromaticRoles = (roles: readonly BrandRole[]): readonly BrandRole[] => {
  const chosen = chromaticRolesOrAll(roles);
  return chosen.length < 2
    ? [...chosen, ...roles.filter((role) => !chosen.includes(role))]
    : chosen;
};

/** The role that stands out most beside the given one. */
export const pickContrastingRole = (roles: readonly BrandRole[], role: BrandRole | undefined) => {
  if (!role) return undefined;
  const others = roles.filter(({ stripe }) => !isSameColour(stripe, role.stripe));
  const contrast = (other: BrandRole) => contrastRatio(other.stripe, role.stripe);
  return chromaticRolesOrAll(others).reduce<BrandRole | undefined>(
    (best, other) => (best && contrast(best) >= contrast(other) ? best : other),
    undefined,
  );
};

/** For places where red would read as an alarm. */
export const pickNonRedRole = (roles: readonly BrandRole[]): BrandRole | undefined =>
  roles.find(({ stripe }) => !isSaturatedRed(stripe)) ?? roles[0];
