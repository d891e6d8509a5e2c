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
  /** In pixels. */
  saveBarHeight: 0,
});

export const isNavigationSettled = () => !chromeState.screenMoving && !chromeState.tabMoving;

/** How many save bars are on screen; the app column makes room for them. */
export const saveBarCount = $state({ count: 0 });

/** Counted beside the state: an effect that ends reads the state of before, without a sheet that has just come. */
let sheetCount = 0;
let openSheets = $state(0);
export const isSheetOpen = () => openSheets > 0;

/** For the effect of a sheet that is open; the result ends it. */
export const noteOpenSheet = (): (() => void) => {
  openSheets = sheetCount += 1;
  return () => (openSheets = sheetCount -= 1);
};
