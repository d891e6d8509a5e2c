/** The phone's status bar; a page can't show one. */
export const makeStatusBarAppearance = () => ({ setLightIcons: async () => {} });
