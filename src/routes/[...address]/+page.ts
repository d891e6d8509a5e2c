/** A link to an address without a screen would otherwise load the app anew, and so lock the journal. */
import { error } from '@sveltejs/kit';

export const load = () => error(404);
