/** The phone's record of its last crash; tests put one there. */
import type { ShellMemory } from './memory.ts';

const CRASH = 'native-crash';

export const makeNativeCrash = (memory: ShellMemory) => ({
  read: async () => ({ record: await memory.get(CRASH) }),
  forget: () => memory.delete(CRASH),
});
