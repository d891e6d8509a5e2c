/** Measures words without laying them out in the page. */
import type { LabelSize } from './pointLabels.ts';

export const createLabelMeasure = (font: string): ((text: string) => LabelSize) | undefined => {
  const pen = document.createElement('canvas').getContext('2d');
  // Callers must cope with undefined: without a canvas context or a font there is no measure.
  if (!pen || !font) return undefined;
  pen.font = font;
  // Sizes hold for this font only, so another font needs a new measure.
  const known = new Map<string, LabelSize>();
  return (text) => {
    const size = known.get(text) ?? toSize(pen.measureText(text));
    known.set(text, size);
    return size;
  };
};

/**
 * Ascent and descent come from the font, not from the letters of the text.
 */
const toSize = (metrics: TextMetrics): LabelSize => ({
  width: metrics.width,
  ascent: metrics.fontBoundingBoxAscent,
  descent: metrics.fontBoundingBoxDescent,
});
