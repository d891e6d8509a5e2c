/** All rows of the settings, in their order. A section shows as soon as it has one. */
import type { Component } from 'svelte';
import type { PageRouteId } from '$app/types';
import { describeLastBackup } from '#lib/backup/freshness/backupFreshness.ts';
import { backupTexts } from '#lib/backup/freshness/backupTexts.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import { summarizeAccess } from '#lib/lock/settings/accessSummary.ts';
import { msgNoticesSettingsName } from '#lib/journal-views/notices/texts.ts';
import { bootState } from '#lib/lock/start/boot.svelte.ts';
import { isNative } from '#lib/native/platform.ts';
import PalettePicker from '#lib/onboarding/PalettePicker.svelte';
import { HAS_WHAT_CHANGED_NOTES } from '#lib/shell/whatChanged.ts';
import type { IconName } from '#lib/shell/icons/iconPaths.ts';
import LanguageRow from './LanguageRow.svelte';
import ModesRow from './ModesRow.svelte';
import RemindersRow from './RemindersRow.svelte';
import { texts } from './texts.ts';
import ThemeRow from './ThemeRow.svelte';
import WhatChangedRow from './WhatChangedRow.svelte';

/** Leads to a screen, which has to be there. */
interface ScreenRow {
  readonly key: string;
  readonly icon: IconName;
  readonly title: string;
  readonly href: PageRouteId;
  /** Called while the row is drawn, so it follows what it reads. */
  readonly status?: () => string | undefined;
}

interface SettingsSection {
  readonly title?: string;
  /** Between the heading and the rows. */
  readonly above?: Component;
  /** What does more than lead to a screen is a component that draws its own row. */
  readonly rows: readonly (ScreenRow | Component)[];
}

const sections: readonly SettingsSection[] = [
  {
    title: texts.appearance,
    above: PalettePicker,
    rows: [ThemeRow, LanguageRow],
  },
  {
    title: texts.tracking,
    rows: [],
  },
  {
    title: texts.remindersAndPrompts,
    rows: [
      ...(isNative() ? [RemindersRow] : []),
      {
        key: 'notifications',
        icon: 'badge',
        title: msgNoticesSettingsName(),
        href: '/settings/notifications',
      },
    ],
  },
  {
    title: texts.yourLists,
    rows: [
      ModesRow,
      {
        key: 'body-regions',
        icon: 'figure',
        title: screenNames.bodyRegions,
        href: '/settings/body-regions',
      },
      { key: 'eras', icon: 'era', title: screenNames.eras, href: '/settings/eras' },
      { key: 'tags', icon: 'tag', title: screenNames.manageTags, href: '/settings/tags' },
    ],
  },
  {
    title: texts.privacyAndData,
    rows: [
      {
        key: 'security',
        icon: 'lock',
        title: screenNames.lockAndRecovery,
        href: '/settings/security',
        status: () => summarizeAccess(bootState.accessMode, prefs.lockAfter),
      },
      {
        key: 'export',
        icon: 'download',
        title: backupTexts.exportAndImport,
        href: '/settings/export',
        status: () => describeLastBackup(prefs.lastBackupAt),
      },
      { key: 'trash', icon: 'trash', title: screenNames.trash, href: '/settings/trash' },
      {
        key: 'journal-book',
        icon: 'book',
        title: screenNames.pdfExport,
        href: '/settings/journal-book',
      },
    ],
  },
  {
    // About the app itself: needs no heading.
    rows: HAS_WHAT_CHANGED_NOTES ? [WhatChangedRow] : [],
  },
];

export const settingsSections = sections.filter(({ rows }) => rows.length > 0);
