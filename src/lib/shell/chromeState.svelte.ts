/**
 * The chrome is what stands around the screens: navigation, sheets, messages. Through this its parts
 * tell each other what is moving or open.
 */

export const chromeState = $state({
  /** The journal is open, and neither a start nor a lock screen stands before it. */
  journalShowing: false,
  /** The quick-add fan is open. */
  chooserOpen: false,
  /** The way from a lock screen into the app is being shown. */
  appOpening: false,
  tabMoving: false,
  screenMoving: false,
  chooserPressing: false,
  chooserConfirming: false,
  chooserCaught: false,
  chooserFailed: false,
  /** The sheet for managing a list that is raised over the current screen. */
  raisedManager: null as string | null,
  whatChangedOpen: false,
});

export const isNavigationSettled = () => !chromeState.screenMoving && !chromeState.tabMoving;

/** How many save bars are on screen; the app column makes room for them. */
export const saveBarCount = $state({ count: 0 });
