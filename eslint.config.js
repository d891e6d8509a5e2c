import js from '@eslint/js';
import svelte from 'eslint-plugin-svelte';
import globals from 'globals';
import ts from 'typescript-eslint';

/**
 * The borders between the layers: each folder may import only what stands below it.
 * A row names the folder, the folders it must not reach into, and the right door.
 */
const aboveShell = ['lock', 'kit'];
const features = [
  'audio',
  'backup',
  'body',
  'care',
  'charts',
  'entry',
  'health',
  'journal-views',
  'media',
  'onboarding',
  'stats',
  'support',
  'transition',
];
const shellFolders = ['shell', 'theme', 'disguise', 'print', 'permissions'];
const upward = 'Imports run downward. Offer a subscription, or take a function, instead.';

const borders = [
  {
    files: ['src/lib/messages/**', 'src/boot/**'],
    never: ['data', 'native', 'reminders', ...shellFolders, ...aboveShell, ...features],
    door: 'Texts and boot code stand alone; hand values in.',
  },
  {
    files: ['src/lib/data/sqlite/**', 'src/lib/native/**'],
    never: ['reminders', ...shellFolders, ...aboveShell, ...features],
    door: upward,
  },
  {
    files: ['src/lib/data/**'],
    ignores: ['src/lib/data/sqlite/**'],
    never: [...shellFolders, ...aboveShell, ...features],
    door: upward,
  },
  {
    files: shellFolders.map((folder) => `src/lib/${folder}/**`),
    never: [...aboveShell, ...features],
    door: upward,
  },
  {
    files: ['src/lib/lock/**'],
    ignores: ['src/lib/lock/settings/**'],
    never: ['kit', ...features],
    door: upward,
  },
  { files: ['src/lib/lock/settings/**'], never: features, door: upward },
  { files: ['src/lib/kit/**'], never: features, door: upward },
];
/** Only the journal's own folder and the workers know the database drivers. */
const knowsSqlite = ['src/lib/data/**', 'src/workers/**', 'src/phone-shell/**', '**/*.test.ts'];

const sqliteDoor = {
  regex: '^#lib/data/sqlite/',
  message: 'Read and write through journal.<area>.<method>() of #lib/data/journal.ts.',
};
const routesDoor = {
  regex: '(^|/)routes/',
  message: 'Screens stand on top: move what is shared into #lib/<feature>/.',
};
const phoneShellDoor = {
  regex: '(^|/)phone-shell/',
  message: 'The emulated phone shell is for development and tests. Call the bridge of the plugin.',
};

const restrict = (...patterns) => ['error', { patterns }];

export default ts.config(
  { ignores: ['build/', '.svelte-kit/', 'node_modules/', 'static/', 'test-results/', '.cache/'] },
  js.configs.recommended,
  ...ts.configs.recommended,
  ...svelte.configs.recommended,
  {
    languageOptions: { globals: { ...globals.browser, ...globals.node } },
    rules: {
      'no-undef': 'off',
      'svelte/no-navigation-without-resolve': 'off',
      'svelte/prefer-svelte-reactivity': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      '@typescript-eslint/consistent-type-imports': ['error', { fixStyle: 'inline-type-imports' }],
    },
  },
  {
    files: ['src/routes/**', 'src/lib/shell/**', 'src/lib/kit/**', 'src/lib/entry/**'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector:
            'ExportNamedDeclaration > VariableDeclaration > VariableDeclarator[id.name="snapshot"]',
          message: 'The router stores snapshots unencrypted. Keep typed text in the component.',
        },
        {
          selector:
            'CallExpression[callee.name=/^(goto|pushState|replaceState)$/] Property[key.name="state"]',
          message: 'The router stores page state unencrypted. Keep typed text in the component.',
        },
      ],
    },
  },
  {
    files: ['**/*.svelte', '**/*.svelte.ts'],
    languageOptions: { parserOptions: { parser: ts.parser, extraFileExtensions: ['.svelte'] } },
  },
  {
    files: ['src/**'],
    ignores: [...knowsSqlite, 'src/routes/**'],
    rules: { 'no-restricted-imports': restrict(sqliteDoor, routesDoor, phoneShellDoor) },
  },
  {
    files: ['src/routes/**'],
    rules: { 'no-restricted-imports': restrict(sqliteDoor, phoneShellDoor) },
  },
  ...borders.map(({ files, ignores = [], never, door }) => ({
    files,
    ignores: ['**/*.test.ts', ...ignores],
    rules: {
      'no-restricted-imports': restrict(
        { regex: `^#lib/(${never.join('|')})/`, message: door },
        ...(files[0].startsWith('src/lib/data') ? [] : [sqliteDoor]),
        routesDoor,
        phoneShellDoor,
      ),
    },
  })),
);
