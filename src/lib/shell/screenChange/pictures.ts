/** During a change of screens the browser shows pictures of them; these functions move the pictures. */

let movements: Animation[] = [];

export const movePicture = (
  part: string,
  keyframes: Keyframe[] | PropertyIndexedKeyframes,
  timing: KeyframeAnimationOptions,
) => {
  const pseudoElement = `::view-transition-${part}`;
  const options = { fill: 'both', ...timing, pseudoElement } as const;
  movements.push(document.documentElement.animate(keyframes, options));
};

/** Otherwise they would also hold the pictures of the next change, which have the same names. */
export const forgetMovements = () => {
  movements.forEach((movement) => movement.cancel());
  movements = [];
};

/** How a picture looks at this moment. */
export const readPicture = (part: string) =>
  getComputedStyle(document.documentElement, `::view-transition-${part}`);
