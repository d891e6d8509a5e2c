/** Whether the app runs inside the phone shell or in a browser. */

export type Platform = 'android' | 'web';

export const isNative = () => 'phoneShell' in globalThis;

export const detectPlatform = (): Platform => (isNative() ? 'android' : 'web');
