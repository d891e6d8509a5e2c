/** What the release carries that others have made, as the build has gathered it. */

export interface LicenceEntry {
  readonly name: string;
  readonly version?: string;
  readonly licence: string;
  /** Places in the list of texts. */
  readonly texts: readonly number[];
}

export interface LicenceSection {
  readonly id: 'app' | 'android' | 'fonts';
  readonly entries: readonly LicenceEntry[];
}

export interface LicenceNotices {
  /** Whole notices, with their line breaks. Several entries can share one. */
  readonly texts: readonly string[];
  readonly sections: readonly LicenceSection[];
}

export const licenceFacts = ({ version, licence }: LicenceEntry) =>
  version ? `${version} · ${licence}` : licence;

export const listShownSections = (sections: readonly LicenceSection[], onAndroid: boolean) =>
  sections.filter(({ id, entries }) => entries.length > 0 && (id !== 'android' || onAndroid));
