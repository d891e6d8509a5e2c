/** Hands a flag colour to an element; `src/styles/colours.css` derives tints and hairlines from it. */
import type { BrandRole } from './brandRoles.ts';

export interface RoleAttributes {
  readonly 'data-kit-role': '';
  readonly style?: string;
}

export const roleStyleAttributes = (role?: BrandRole | null): RoleAttributes => {
  if (!role) return { 'data-kit-role': '' };

  const colours = {
    '--role': role.stripe,
    '--role-ink-in': role.ink,
    '--role-mark-in': role.mark,
    '--role-fill-ink-in': role.heat.at(-1)?.ink,
    '--role-edge-in': role.edge,
  };
  const style = Object.entries(colours)
    .filter(([, colour]) => colour)
    .map(([name, colour]) => `${name}: ${colour}`)
    .join('; ');
  return { 'data-kit-role': '', style };
};
