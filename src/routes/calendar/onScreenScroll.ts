/** Calls back when something was scrolled or resized, at most once in a frame. */
export const onScreenScroll = (callback: () => void) => {
  let frame: number | undefined;
  const plan = () => {
    frame ??= requestAnimationFrame(() => {
      frame = undefined;
      callback();
    });
  };
  const options = { capture: true, passive: true };
  document.addEventListener('scroll', plan, options);
  window.addEventListener('resize', plan);
  return () => {
    document.removeEventListener('scroll', plan, options);
    window.removeEventListener('resize', plan);
    if (frame !== undefined) cancelAnimationFrame(frame);
  };
};
