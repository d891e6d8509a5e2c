/** Only the phone can remind. */
import { redirect } from '@sveltejs/kit';
import { isNative } from '#lib/native/platform.ts';

export const load = () => {
  if (!isNative()) redirect(307, '/settings');
};
