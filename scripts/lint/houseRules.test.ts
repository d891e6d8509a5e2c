/*
 * Runs ESLint with the project's own configuration over short snippets, each under a path that
 * decides which rules and which row of the house apply to it. All messages for a snippet are
 * joined into one text. Snippets that break a rule must yield a text that matches a pattern, and
 * those that keep the rules must yield an empty one. The instance of ESLint is shared by all tests
 * and warmed up before the first.
 */
import { ESLint } from 'eslint';
import { beforeAll, expect, test } from 'vitest';

const eslint = new ESLint();

/**
 * The code is handed over as text, so nothing is written to disk and the path serves only to
 * choose rules and folders. Without complaints the result is an empty string, on which the last
 * test relies.
 */
const complaintsAbout = async (filePath: string, code: string) => {
  const [{ messages }] = await eslint.lintText(`${code}\n`, { filePath });
  return messages.map(({ message }) => message).join('\n');
};

const screen = 'src/routes/calendar/+page.svelte';
const TIME_TO_LOAD_ALL_RULES = 60_000;

// The first run loads the configuration and every plugin, which can take longer than a test may.
// Doing it here, with a limit of its own, keeps that time out of whichever test comes first.
beforeAll(() => complaintsAbout(screen, ''), TIME_TO_LOAD_ALL_RULES);

// Each row holds the name of the case, the path, the code, and a pattern for the complaint. A row
// of `FOLDERS` may be a single file: `src/lib/data/journal.ts` is its own row, so its message says
// "data/journal.ts", while `src/lib/kit/form/Choice.ts` falls to the row of `src/lib/kit` and is
// called "kit".
test.each([
  [
    'an import of a higher folder',
    'src/lib/kit/form/Choice.ts',
    "import '#lib/entry/texts.ts';",
    /"kit" lies below "entry"/,
  ],
  [
    'a relative one',
    'src/lib/kit/form/Choice.ts',
    "export * from '../../entry/texts.ts';",
    /"kit" lies below "entry"/,
  ],
  [
    'a dynamic one',
    'src/lib/data/journal.ts',
    "void import('#lib/lock/start/boot.svelte.ts');",
    /"data\/journal.ts" lies below "lock"/,
  ],
  [
    'a feature that reaches into a screen',
    'src/lib/entry/texts.ts',
    "import '../../routes/texts.ts';",
    /"entry" lies below "routes"/,
  ],
  ['a new folder', 'src/lib/new/thing.ts', "import '#lib/data/journal.ts';", /"new" .*folders\.ts/],
  [
    'an import from a new folder',
    screen,
    "<script>\n  import '#lib/new/thing.ts';\n</script>",
    /"new" .*folders\.ts/,
  ],
  [
    'the database beside the journal',
    screen,
    "<script>\n  import '#lib/data/sqlite/driver.ts';\n</script>",
    /journal\.<area>/,
  ],
  ['a bare text field', screen, '<input aria-label="Name" />', /Take TextField/],
  [
    'one that takes text at times',
    screen,
    '<input aria-label="Name" readonly={busy} />',
    /Take TextField/,
  ],
  ['a slider', screen, '<input type="range" aria-label="Dose" />', /autocomplete="off"/],
  ['a chosen date', screen, '<input aria-label="Day" readonly />', /autocomplete="off"/],
  ['a bare text area', screen, '<textarea aria-label="Note"></textarea>', /Take TextField/],
  ['words in an attribute', screen, '<Notice title="Blood pressure" />', /both languages/],
  ['words between tags', screen, '{#if saved}<p>saved</p>{/if}', /both languages/],
  ['a snapshot', screen, '<script>\n  export const snapshot = {};\n</script>', /unencrypted/],
  [
    'a Polish count in two forms',
    'src/routes/stats/texts.ts',
    "const pl = { months: (count) => plural(count, { one: 'miesiąc', other: 'miesięcy' }) };",
    /2 to 4/,
  ],
  [
    'a change dated by the clock alone',
    'src/lib/data/entries/tags.ts',
    "await db.run('UPDATE tag SET label = ?, updated_at = ? WHERE uuid = ?', values);",
    /STAMP/,
  ],
  ['text in the router', 'src/lib/care/a.ts', "goto('/', { state: { note } });", /unencrypted/],
  [
    'page state',
    'src/lib/care/a.ts',
    "import { pushState } from '$app/navigation';",
    /unencrypted/,
  ],
  ['history state', 'src/lib/care/a.ts', "history.pushState({ note }, '');", /unencrypted/],
  [
    'the same by way of the window',
    'src/lib/care/a.ts',
    "window.history.replaceState({ note }, '');",
    /unencrypted/,
  ],
  [
    'a test that makes every module count as used',
    'src/lib/data/new.test.ts',
    "const modules = import.meta.glob('./*.ts');",
    /dead code/,
  ],
])('%s is refused, and the right way named', async (_, file, code, complaint) => {
  // The pattern may match anywhere in the joined messages, so a snippet may break other rules as
  // well without failing here.
  expect(await complaintsAbout(file, code)).toMatch(complaint);
});

// Guards against rules that refuse too much. `src/lib/entry` stands above
// `src/lib/data/journal.ts`, so this import leads down.
test('what leads down the house passes', async () => {
  const code =
    "import { journal } from '#lib/data/journal.ts';\n\nexport const read = () => journal;";
  // Stricter than the cases above: one message from any rule at all fails the test, so these
  // snippets have to be clean in every respect.
  expect(await complaintsAbout('src/lib/entry/reading.ts', code)).toBe('');
  const slider = '<input type="range" autocomplete="off" aria-label={name} />';
  expect(await complaintsAbout(screen, slider)).toBe('');
});
