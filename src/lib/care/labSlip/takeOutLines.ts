/** Takes the lines of tables out of a photographed lab slip: the text recognition reads nothing inside a box. */

export interface GreyPicture {
  /** A byte for each pixel, row by row. */
  readonly pixels: Uint8Array<ArrayBuffer>;
  readonly width: number;
  readonly height: number;
}

export const takeOutLines = ({ pixels, width, height }: GreyPicture) => {
  // Letters are seldom as high as the shortest line is long, and such letters have thicker strokes.
  const least = Math.round(Math.max(width, height) / 18);
  const reach = Math.ceil(least / 20);

  /** Steps by `along` follow a line, steps by `across` lead to what lies beside it. */
  const takeOut = (along: number, length: number, across: number, breadth: number) => {
    const side = reach * across;
    /** Beside its own surroundings: in a shadow, the paper is as dark as some lines. */
    const isThin = (at: number) =>
      pixels[at] < 0.85 * Math.min(pixels[at - side], pixels[at + side]);

    /** Hardly any sheet is photographed quite straight, so a line may go aside with each step. */
    const follow = (start: number, most: number) => {
      const path: number[] = [];
      for (let at = start; path.length < most; at += along) {
        if (!isThin(at)) at += isThin(at + across) ? across : -across;
        if (!isThin(at)) break;
        path.push(at);
      }
      return path;
    };
    const whiten = (middle: number) => {
      const paper = Math.max(pixels[middle - side], pixels[middle + side]);
      for (let at = middle + across; isThin(at); at += across) pixels[at] = paper;
      for (let at = middle; isThin(at); at -= across) pixels[at] = paper;
    };

    for (let from = 0; from < length; from += 1) {
      for (let beside = reach; beside < breadth - reach; beside += 1) {
        const start = from * along + beside * across;
        if (!isThin(start) || (from > 0 && isThin(start - along))) continue;
        const path = follow(start, length - from);
        if (path.length >= least) path.forEach(whiten);
      }
    }
  };
  takeOut(1, width, width, height);
  takeOut(width, height, 1, width);
};
