/** The maker's pages on the web. The build names them; what it doesn't name isn't offered. */

/** `{language}` in an address stands for the language of the app, `en` or `pl`. */
const inLanguage = (address: string | undefined) => address?.replaceAll('{language}', LOCALE);

export const makerPages = {
  guide: inLanguage(import.meta.env.VITE_GUIDE_PAGE),
  site: inLanguage(import.meta.env.VITE_SITE_PAGE),
  privacy: inLanguage(import.meta.env.VITE_PRIVACY_PAGE),
  source: inLanguage(import.meta.env.VITE_SOURCE_PAGE),
  support: inLanguage(import.meta.env.VITE_DONATION_PAGE),
};
