/** Whether the app runs inside the phone shell or in a browser. */

export type Platform = 'android' | 'web';

export const isNative = () => 'phoneShell' in globalThis;

/** For fields with private text: a browser must not remember it, and the phone shell does not. */
export const webAutocompleteOff = () => (isNative() ? undefined : 'off');

export const detectPlatform = (): Platform => (isNative() ? 'android' : 'web');
