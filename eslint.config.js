/*
 * Sets the lint rules as a list of blocks in which a later match wins: the shared presets come
 * first, then settings for the whole repository, then blocks bound to folders. Most house rules
 * are selectors over the syntax tree, each with a message that tells the author what to do
 * instead. When two blocks set the same rule for a file, the later options replace the earlier
 * ones and don't join them. A new selector for `src/` therefore belongs in the existing
 * `no-restricted-syntax` list, not in a further block.
 */
import js from '@eslint/js';
import svelte from 'eslint-plugin-svelte';
import globals from 'globals';
import ts from 'typescript-eslint';
import { folderOrder } from './scripts/lint/folderOrder.ts';
import { textFields } from './scripts/lint/textFields.ts';

/** Tests and measurements look into every folder. */
const tests = ['**/*.test.ts', '**/*.test.svelte', '**/*.test.svelte.ts'];

/** Only the journal's own folder and the workers know the database drivers. */
const knowsSqlite = ['src/lib/data/**', 'src/workers/**', 'src/phone-shell/**', ...tests];

/**
 * Matches an object literal that has a key `one` of its own but no `few`: `{ one: 'wpis', many:
 * 'wpisów' }` is reported, and adding `few` ends it. It must stay a single compound selector,
 * because `.consequent` is appended to it below.
 */
const noFew =
  'ObjectExpression:has(> Property[key.name="one"]):not(:has(> Property[key.name="few"]))';

/**
 * Closes the messages of the four selectors on snapshots and history state, after a first sentence
 * that names the way in.
 */
const readableState = 'The browser keeps it unencrypted. Keep typed text in the component.';

export default ts.config(
  { ignores: ['build/', '.svelte-kit/', 'node_modules/', 'static/', 'test-results/', '.cache/'] },
  js.configs.recommended,
  ...ts.configs.recommended,
  ...svelte.configs.recommended,
  {
    languageOptions: { globals: { ...globals.browser, ...globals.node } },
    plugins: { house: { rules: { 'folder-order': folderOrder, 'text-fields': textFields } } },
    rules: {
      'no-undef': 'off',
      'svelte/no-navigation-without-resolve': 'off',
      'svelte/prefer-svelte-reactivity': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      '@typescript-eslint/consistent-type-imports': ['error', { fixStyle: 'inline-type-imports' }],
    },
  },
  {
    files: ['**/*.svelte', '**/*.svelte.ts'],
    languageOptions: { parserOptions: { parser: ts.parser, extraFileExtensions: ['.svelte'] } },
  },
  {
    files: ['src/**'],
    ignores: tests,
    rules: {
      'house/folder-order': 'error',
      'house/text-fields': 'error',
      'no-restricted-syntax': [
        'error',
        {
          selector:
            'ExportNamedDeclaration > VariableDeclaration > VariableDeclarator[id.name="snapshot"], ExportNamedDeclaration > ExportSpecifier[exported.name="snapshot"]',
          message: `That is the router's snapshot. ${readableState}`,
        },
        {
          selector:
            'CallExpression[callee.name=/^(goto|replaceRoute)$/] Property[key.name="state"]',
          message: `That is the router's state. ${readableState}`,
        },
        {
          selector: 'ImportSpecifier[imported.name=/^(push|replace)State$/]',
          message: `That writes the router's state. ${readableState}`,
        },
        {
          selector:
            'CallExpression[callee.property.name=/^(push|replace)State$/]:not([arguments.0.object.name="history"])',
          message: `That writes the history's state. ${readableState}`,
        },
        {
          selector:
            'SvelteAttribute > SvelteLiteral[value=/^\\p{Lu}\\p{Ll}+( |$)/u], :not(SvelteStyleElement) > SvelteText[value=/\\p{L}/u]',
          message: 'Words need both languages: take them from the texts.ts of the folder.',
        },
        {
          selector:
            'TemplateElement[value.raw=/updated_at = (\\?|excluded)/], Literal[value=/updated_at = (\\?|excluded)/]',
          message:
            'The clock may be behind what it changes, and a merge would undo the change. Set `STAMP` of data/tables/recordIdentity.ts.',
        },
        {
          selector: `VariableDeclarator[id.name="pl"] CallExpression[callee.name="plural"] > ${noFew}, ConditionalExpression[test.right.value="pl"] > ${noFew}.consequent`,
          message:
            'Polish has a form of its own for 2 to 4: give `few`, too, even if it is the same. From 5 on it takes `many`, or else `other`.',
        },
      ],
    },
  },
  {
    files: tests,
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector:
            'CallExpression[callee.object.type="MetaProperty"][callee.property.name="glob"]',
          message:
            'The search for dead code takes all that it finds as used. Find the files by globSync, and import each by its path.',
        },
      ],
    },
  },
  {
    files: ['src/lib/kit/form/TextInput.svelte', 'src/lib/kit/form/TextArea.svelte'],
    rules: { 'house/text-fields': 'off' },
  },
  {
    files: ['src/**'],
    ignores: knowsSqlite,
    rules: {
      'no-restricted-imports': [
        'error',
        {
          patterns: [
            {
              regex: '(^#lib|/)/data/sqlite/',
              message: 'Read and write through journal.<area>.<method>() of #lib/data/journal.ts.',
            },
          ],
        },
      ],
    },
  },
);
