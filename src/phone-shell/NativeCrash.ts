/** The phone's record of its last crash: an emulated one never crashes. */
export const makeNativeCrash = () => ({ read: async () => ({}), forget: async () => {} });
