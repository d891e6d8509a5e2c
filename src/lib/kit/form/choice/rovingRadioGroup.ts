/** The keyboard in every group of radios: one stop for Tab, arrows to move, Space to choose. */

const PREVIOUS = ['ArrowLeft', 'ArrowUp'];
const NEXT = ['ArrowRight', 'ArrowDown'];

interface RovingOptions {
  /** Arrows choose, too. */
  readonly selectOnArrow?: boolean;
}

export const rovingRadioGroup = (
  group: HTMLElement,
  { selectOnArrow = true }: RovingOptions = {},
) => {
  const radios = () =>
    [...group.querySelectorAll<HTMLElement>('[role="radio"]')].filter(
      (radio) => radio.closest('[role="radiogroup"]') === group,
    );
  const isEnabled = (radio: HTMLElement) =>
    !radio.matches(':disabled, [inert]') && radio.getAttribute('aria-disabled') !== 'true';
  const isChecked = (radio: HTMLElement) => radio.getAttribute('aria-checked') === 'true';

  const makeOnlyStop = (stop: HTMLElement | undefined) =>
    radios().forEach((radio) => {
      const tabIndex = radio === stop ? 0 : -1;
      if (radio.tabIndex !== tabIndex) radio.tabIndex = tabIndex;
    });
  const refresh = () => {
    const enabled = radios().filter(isEnabled);
    makeOnlyStop(enabled.find(isChecked) ?? enabled[0]);
  };

  const onKeydown = (event: KeyboardEvent) => {
    // Alt with an arrow is the browser's own way back.
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    const enabled = radios().filter(isEnabled);
    const index = enabled.indexOf(document.activeElement as HTMLElement);
    const step = PREVIOUS.includes(event.key) ? -1 : NEXT.includes(event.key) ? 1 : 0;
    if (index < 0 || (step === 0 && event.key !== ' ')) return;
    event.preventDefault();
    const target = enabled[(index + step + enabled.length) % enabled.length];
    if (step !== 0 && !selectOnArrow) makeOnlyStop(target);
    target.focus();
    const chooses = step === 0 || selectOnArrow;
    if (chooses && !isChecked(target)) target.click();
  };

  /**
   * Firefox clicks a button when Space is released, whatever became of the press (seen in December 2026).
   */
  const onKeyup = (event: KeyboardEvent) => {
    if (event.key === ' ' && radios().includes(event.target as HTMLElement)) event.preventDefault();
  };

  const observer = new MutationObserver(refresh);
  observer.observe(group, {
    subtree: true,
    childList: true,
    attributes: true,
    attributeFilter: ['aria-checked', 'aria-disabled', 'disabled'],
  });
  group.addEventListener('keydown', onKeydown);
  group.addEventListener('keyup', onKeyup);
  refresh();

  return {
    destroy() {
      observer.disconnect();
      group.removeEventListener('keydown', onKeydown);
      group.removeEventListener('keyup', onKeyup);
    },
  };
};

/** The same as an attachment. */
export const rovingRadios = (options?: RovingOptions) => (group: HTMLElement) =>
  rovingRadioGroup(group, options).destroy;
