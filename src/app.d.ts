declare global {
  /** The language of the running build; a constant, so that the build drops the other one's texts. */
  const LOCALE: 'en' | 'pl';
  /** The release this build belongs to, as `package.json` names it. */
  const APP_VERSION: string;
  /** The address of the folder that holds the text recognition. */
  const TEXT_RECOGNITION: string;
  /** The notices of all that the release carries, as JSON. */
  const LICENCE_NOTICES: string;
}

export {};
