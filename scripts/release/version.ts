import { readFileSync } from 'node:fs';

/** By which the pages, their offline copy and the release notes name this release. */
export const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string };
