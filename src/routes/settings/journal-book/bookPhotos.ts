/** In ms. A photo that can't be read says so; only one that is never answered for is given up. */
const BOOK_PHOTO_PATIENCE = 10_000;

const countAwaitedPhotos = () =>
  document.querySelectorAll('[data-book-photo-awaited]').length +
  [...document.querySelectorAll<HTMLImageElement>('[data-book-photo]')].filter(
    ({ complete }) => !complete,
  ).length;

/**
 * A picture that comes after the printer has looked is missing on paper, and nobody is told. A year
 * of them takes a slow phone many seconds, so what counts is whether they still keep coming.
 */
export const waitForBookPhotos = async () => {
  let awaited = countAwaitedPhotos();
  let latest = performance.now() + BOOK_PHOTO_PATIENCE;
  while (awaited > 0 && performance.now() < latest) {
    await new Promise(requestAnimationFrame);
    const left = countAwaitedPhotos();
    if (left < awaited) latest = performance.now() + BOOK_PHOTO_PATIENCE;
    awaited = left;
  }
};
