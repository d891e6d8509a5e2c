/** All checks: types, style, tests, and the journeys through the built app in a real browser. */
import { spawn, spawnSync } from 'node:child_process';
import { mkdirSync, readFileSync } from 'node:fs';
import { provideChromium } from './chromium.ts';
import { findFirefox } from './firefox.ts';

const results = 'test-results';

const run = (name: string, command: string, ...parameters: string[]) =>
  new Promise<boolean>((resolve) => {
    const started = Date.now();
    const job = spawn(command, parameters, { stdio: ['ignore', 'pipe', 'pipe'] });
    let log = '';
    job.stdout.on('data', (text) => (log += text));
    job.stderr.on('data', (text) => (log += text));
    job.on('close', (code) => {
      const seconds = Math.round((Date.now() - started) / 1000);
      console.log(`${code === 0 ? '✓' : '✗'} ${name} (${seconds} s)`);
      if (code !== 0) console.log(log);
      resolve(code === 0);
    });
  });

const readJson = (file: string) => {
  try {
    return JSON.parse(readFileSync(`${results}/${file}`, 'utf8'));
  } catch {
    return undefined;
  }
};

const countTests = () => {
  const unit = readJson('unit.json');
  const journeys = readJson('journeys.json')?.stats;
  return {
    passed: (unit?.numPassedTests ?? 0) + (journeys?.expected ?? 0) + (journeys?.flaky ?? 0),
    failed: (unit?.numFailedTests ?? 0) + (journeys?.unexpected ?? 0),
  };
};

provideChromium();
mkdirSync(results, { recursive: true });
spawnSync('svelte-kit', ['sync'], { stdio: 'inherit' });

const checks = await Promise.all([
  run('types', 'svelte-check', '--tsconfig', './tsconfig.json', '--fail-on-warnings'),
  run('style', 'eslint', '.'),
  run('format', 'prettier', '--check', '.'),
  run('release', 'node', 'scripts/build.ts', '--quiet'),
  run('phone shell', 'node', 'scripts/buildPhoneShell.ts'),
]);
const tests = await run(
  'tests',
  'vitest',
  'run',
  '--reporter=default',
  '--reporter=json',
  `--outputFile.json=${results}/unit.json`,
);
const journeys = checks[3] && checks[4] && (await run('journeys', 'playwright', 'test'));

const firefoxRoad = findFirefox() ? 'Firefox' : 'Firefox: none is installed, left out';
const firefox = checks[3] && (await run(firefoxRoad, 'node', 'scripts/firefoxRoad.ts'));

const { passed, failed } = countTests();
console.log(`\n${passed} passed, ${failed} failed`);
process.exit(checks.every(Boolean) && tests && journeys && firefox && failed === 0 ? 0 : 1);
