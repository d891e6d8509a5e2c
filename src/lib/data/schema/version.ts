/** The newest schema that this build migrates a journal to. */
export const LATEST_SCHEMA_VERSION = 125;
