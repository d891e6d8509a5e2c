/** What pictograms are drawn of: shapes on a 24-unit square, in strokes with round ends. */
export const path = (d: string) => `<path d="${d}"/>`;
export const ring = (x: number, y: number, radius: number) =>
  `<circle cx="${x}" cy="${y}" r="${radius}"/>`;
/** A line without length: its round ends make the dot. */
export const dot = (x: number, y: number) => path(`M${x} ${y}h.01`);
export const thickDot = (x: number, y: number) => ring(x, y, 1);
export const box = (x: number, y: number, width: number, height: number, corner: number) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${corner}"/>`;
