/** The tabs that stay as they are while another is open, in the order in which they are loaded. */
export const KEPT_TABS = ['/', '/calendar', '/stats', '/more'] as const;

export type KeptTab = (typeof KEPT_TABS)[number];

export const isKeptTab = (path: string): path is KeptTab =>
  (KEPT_TABS as readonly string[]).includes(path);
