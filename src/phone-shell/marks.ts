/** Local storage key under which the emulated launcher remembers that it is disguised ("true"). */
export const DISGUISE_MARK = 'emulated-launcher-disguised';
