/** What the person has answered so far. Nothing of it is kept before the end of the setup. */
import type { AreaKey } from '#lib/areas/areaCatalogue.ts';
import type { LockAfter } from '#lib/data/prefs/preferenceTables.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import type { SetupStep } from './steps.ts';

const FIRST_LOCK_AFTER: LockAfter = 'one-minute';

/** An answer that was never given changes nothing. */
export class SetupAnswers {
  name = $state('');
  scales = $state.raw<readonly string[]>();
  areas = $state.raw<readonly AreaKey[]>();
  genital = $state<boolean>();
  sexual = $state<boolean>();
  cycle = $state<boolean>();
  /** The setup can be opened again by its address: then the journal's own setting stays. */
  lockAfter = $state<LockAfter | undefined>(prefs.onboarded ? prefs.lockAfter : FIRST_LOCK_AFTER);
  /** After an erase the app's icon is still disguised, and only the person may change that. */
  readonly #disguiseBefore = prefs.disguise;
  disguise = $state(this.#disguiseBefore);

  /** The one answer that shows at once, and so is taken back here. */
  readonly #paletteBefore = prefs.palette;

  forgetFeatures() {
    this.areas = this.genital = this.sexual = this.cycle = undefined;
  }

  forget(step: SetupStep) {
    if (step === 'name') this.name = '';
    else if (step === 'flag') prefs.palette = this.#paletteBefore;
    else if (step === 'scales') this.scales = undefined;
    else if (step === 'features') this.forgetFeatures();
    else if (step === 'lock') this.lockAfter = undefined;
    else if (step === 'disguise') this.disguise = this.#disguiseBefore;
  }
}
