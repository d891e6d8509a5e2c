/** Lays the fonts where the app serves them from; nothing is loaded from elsewhere. */
import { cpSync, mkdirSync } from 'node:fs';

export const copyFonts = (target = 'static/fonts') => {
  mkdirSync(target, { recursive: true });
  for (const family of ['nunito', 'outfit']) {
    for (const subset of ['latin', 'latin-ext']) {
      cpSync(
        `node_modules/@fontsource-variable/${family}/files/${family}-${subset}-wght-normal.woff2`,
        `${target}/${family}-${subset}.woff2`,
      );
    }
  }
};

/** What the PDF renderer needs for files that don't bring their fonts, and for scanned pages. */
export const copyPdfFiles = (target = 'static/pdf-fonts') => {
  const filter = (path: string) => !/qcms|quickjs|nowasm/i.test(path);
  for (const folder of ['standard_fonts', 'wasm']) {
    cpSync(`node_modules/pdfjs-dist/${folder}`, target, { recursive: true, filter });
  }
};
