/** One empty request for each start, and only at the address where tavelind itself is hosted. */
import { isNative } from '#lib/native/platform.ts';

/** Set when the hosted release is built. Without it nothing is ever sent. */
const HOSTED_ORIGIN: string | undefined = import.meta.env.VITE_HOSTED_ORIGIN;

let sent = false;

export const sendUsageBeacon = () => {
  if (sent || isNative() || !navigator.onLine || location.origin !== HOSTED_ORIGIN) return;
  sent = true;
  fetch('/_stats/app', {
    method: 'POST',
    credentials: 'omit',
    referrerPolicy: 'no-referrer',
    redirect: 'error',
    cache: 'no-store',
    keepalive: true,
  }).catch(() => undefined);
};
