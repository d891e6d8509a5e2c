/** Writes the palettes' style rules: `node scripts/writePalettes.ts` after changing a colour. */
import { writeFileSync } from 'node:fs';
import { palettes } from '../src/lib/theme/palettes.ts';
import { paletteStyle } from './release/paletteStyle.ts';

writeFileSync('src/styles/palettes.css', paletteStyle(palettes));
