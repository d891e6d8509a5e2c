/** All rows of the settings, in their order. */
import type { Component } from 'svelte';
import type { PageRouteId } from '$app/types';
import { describeLastBackup } from '#lib/backup/freshness/backupFreshness.ts';
import { backupTexts } from '#lib/backup/freshness/backupTexts.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import { summarizeAccess } from '#lib/lock/settings/accessSummary.ts';
import { msgNoticesSettingsName } from '#lib/journal-views/notices/texts.ts';
import { bootState } from '#lib/lock/start/boot.svelte.ts';
import { detectPlatform, isNative } from '#lib/native/platform.ts';
import PalettePicker from '#lib/onboarding/PalettePicker.svelte';
import type { IconName } from '#lib/shell/icons/iconPaths.ts';
import AboutRow from './about/AboutRow.svelte';
import SupportRow from './about/SupportRow.svelte';
import AccessibilityRow from './appearance/AccessibilityRow.svelte';
import LanguageRow from './appearance/LanguageRow.svelte';
import LauncherIconRow from './appearance/LauncherIconRow.svelte';
import MoodColoursRow from './appearance/MoodColoursRow.svelte';
import ThemeRow from './appearance/ThemeRow.svelte';
import ModesRow from './ModesRow.svelte';
import DisguiseRow from './privacy/DisguiseRow.svelte';
import EraseRow from './privacy/EraseRow.svelte';
import RemindersRow from './RemindersRow.svelte';
import { texts } from './texts.ts';
import FeaturesRow from './tracking/FeaturesRow.svelte';
import ScalesRow from './tracking/ScalesRow.svelte';
import TagGroupsRow from './tracking/TagGroupsRow.svelte';

/** Leads to a screen, which has to be there. */
interface ScreenRow {
  /**
   * Different for each screen row in the list below, across all sections and not just within one.
   */
  readonly key: string;
  /**
   * Limited to the names the icon set knows, so a misspelt icon fails type checking.
   */
  readonly icon: IconName;
  /**
   * A plain string, read once when the list is built. Text that changes while the app runs belongs
   * in status instead.
   */
  readonly title: string;
  /**
   * Typed as a page route, so a path that matches no page is caught by type checking rather than
   * by a dead row.
   */
  readonly href: PageRouteId;
  /** Called while the row is drawn, so it follows what it reads. */
  readonly status?: () => string | undefined;
}

/**
 * A heading with what stands under it. Sections and rows appear in the order of their arrays, so
 * moving an entry moves it on the screen.
 */
interface SettingsSection {
  /**
   * Left out where a group needs no heading, as in the last section.
   */
  readonly title?: string;
  /** Between the heading and the rows. */
  readonly above?: Component;
  /** What does more than lead to a screen is a component that draws its own row. */
  readonly rows: readonly (ScreenRow | Component)[];
}

/**
 * Built once, when the module loads, so the platform checks inside are not repeated. A row that
 * doesn't apply is spread from an empty array and leaves no gap: Appearance has five rows on
 * Android and four elsewhere, and Reminders & prompts has two when isNative() holds and otherwise
 * one.
 */
export const settingsSections: readonly SettingsSection[] = [
  {
    title: texts.appearance,
    above: PalettePicker,
    rows: [
      ThemeRow,
      ...(detectPlatform() === 'android' ? [LauncherIconRow] : []),
      MoodColoursRow,
      LanguageRow,
      AccessibilityRow,
    ],
  },
  {
    title: texts.tracking,
    rows: [ScalesRow, TagGroupsRow, FeaturesRow],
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
        // Both values are read inside the function. Read outside it, they would stay as they were
        // when the list was built, and the row would miss a changed lock setting.
        status: () => summarizeAccess(bootState.accessMode, prefs.lockAfter),
      },
      DisguiseRow,
      {
        key: 'export',
        icon: 'download',
        title: backupTexts.exportAndImport,
        href: '/settings/export',
        // Reads lastBackupAt at each call for the same reason, so a backup made during the session
        // shows up here.
        status: () => describeLastBackup(prefs.lastBackupAt),
      },
      {
        key: 'permissions',
        icon: 'toggle',
        title: screenNames.permissions,
        href: '/settings/permissions',
      },
      { key: 'trash', icon: 'trash', title: screenNames.trash, href: '/settings/trash' },
      {
        key: 'journal-book',
        icon: 'book',
        title: screenNames.pdfExport,
        href: '/settings/journal-book',
      },
      EraseRow,
    ],
  },
  {
    // About the app itself: needs no heading.
    rows: [SupportRow, AboutRow],
  },
];
