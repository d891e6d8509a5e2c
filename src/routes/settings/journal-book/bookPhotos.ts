/** In ms. A photo that can't be read never comes. */
const BOOK_PHOTO_WAIT = 2000;

const countShownPhotos = () =>
  [...document.querySelectorAll<HTMLImageElement>('[data-book-photo]')].filter(
    ({ complete }) => complete,
  ).length;

/** A picture that comes after the printer has looked is missing on paper. */
export const waitForBookPhotos = async (count: number) => {
  const latest = performance.now() + BOOK_PHOTO_WAIT;
  while (countShownPhotos() < count && performance.now() < latest) {
    await new Promise(requestAnimationFrame);
  }
};
