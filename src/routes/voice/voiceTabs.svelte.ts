/** The tabs of the voice screen. What is shown follows what was chosen, after a short fade. */
import { onDestroy, tick } from 'svelte';
import { getMotionDuration, EASE_OUT_CURVE, isMotionReduced } from '#lib/shell/motion/tokens.ts';

const TABS = ['record', 'practise', 'compare'] as const;
export type VoiceTab = (typeof TABS)[number];

/**
 * Text that names no tab, null included, falls back to 'record'.
 */
export const voiceTabOf = (text: string | null): VoiceTab =>
  TABS.find((tab) => tab === text) ?? 'record';

export class VoiceTabs {
  selected = $state<VoiceTab>('record');
  /**
   * Trails `selected` until the old panel has faded out.
   */
  displayed = $state<VoiceTab>('record');
  panel = $state<HTMLElement>();
  #fade: Animation | undefined;
  #isSwitching = false;
  #isGone = false;

  constructor(first: VoiceTab) {
    this.selected = first;
    this.displayed = first;
    onDestroy(() => {
      this.#isGone = true;
      this.#fade?.cancel();
    });
  }

  /** Whoever chooses again meanwhile sees only the last one. */
  async switchTo(tab: VoiceTab) {
    this.selected = tab;
    // The loop already running reads `selected` afresh, so a second one would only fade the same
    // panel twice.
    if (this.#isSwitching) return;
    this.#isSwitching = true;
    // With 'record' shown, choosing 'practise' and then 'compare' during the fade goes straight to
    // 'compare'. A choice made after the swap gives the loop another round.
    while (this.displayed !== this.selected && !this.#isGone) await this.#showSelected();
    this.#isSwitching = false;
  }

  async #showSelected() {
    // Held in a local so that `inert` is lifted from the same element it was set on.
    const { panel } = this;
    if (panel) panel.inert = true;
    await this.#fadePanel([1, 0], getMotionDuration('--dur-fast'));
    if (this.#isGone) return;
    this.displayed = this.selected;
    await tick();
    // The fade out fills forwards and would hold the panel at opacity 0. It goes after `tick`,
    // once the new tab is in the DOM.
    this.#fade?.cancel();
    if (panel) panel.inert = false;
    // Not awaited, so the next choice needn't wait for the fade in.
    void this.#fadePanel([0, 1], getMotionDuration('--dur-med'));
  }

  async #fadePanel(opacity: number[], duration: number) {
    if (isMotionReduced()) return;
    const fade = this.panel?.animate(
      { opacity },
      { duration, easing: EASE_OUT_CURVE, fill: opacity[1] === 0 ? 'forwards' : 'none' },
    );
    this.#fade = fade;
    // `cancel` makes `finished` reject, which here just means the fade is over.
    await fade?.finished.catch(() => undefined);
  }
}
