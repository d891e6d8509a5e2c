/** The phone's back gesture; a page can only be told of one. */
import { listenToPhone, noteCall } from './calls.ts';

export const makeStepBack = () => ({
  setArmed: (options: { armed: boolean }) => noteCall('StepBack.setArmed', options),
  addListener: async (event: string, listener: () => void) => listenToPhone(event, listener),
});
