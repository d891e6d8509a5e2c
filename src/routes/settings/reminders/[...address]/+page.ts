/** An address without a screen, which on the web leads to the settings like its neighbours. */
export { load } from '../../../[...address]/+page.ts';
