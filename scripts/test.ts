/** All checks: types, style, tests, and the journeys through the built app in a real browser. */
import { spawn, spawnSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { setPriority } from 'node:os';
import { createInterface } from 'node:readline';
import { stripVTControlCharacters } from 'node:util';
import { provideBareChromium } from './chromium.ts';
import { findFirefox } from './firefox.ts';
import { readNews, type TestNews } from './testing/progress.ts';

interface Job {
  readonly name: string;
  readonly command: readonly string[];
  /** The jobs whose outcome it needs. It runs only if they went well. */
  readonly needs?: readonly string[];
  /** The jobs that would disturb it. It runs after them, however they went. */
  readonly after?: readonly string[];
  /** Takes only what the others leave of the processors. */
  readonly yields?: boolean;
  /** Runs where it is day. */
  readonly byDay?: boolean;
}

/**
 * A test that writes today and reads it after midnight would find another day, and at night a dose
 * counts for the evening before. What is about nights sets its own clock.
 */
const ZONES_BY_DAY = ['Asia/Dubai', 'America/Noronha', 'Pacific/Pitcairn', 'Australia/Brisbane'];
const dayZone = ZONES_BY_DAY[Math.floor(((new Date().getUTCHours() + 20) % 24) / 6)];

const unitTests = (...projects: string[]) => [
  'vitest',
  'run',
  '--reporter=dot',
  '--reporter=./scripts/testing/unitReporter.ts',
  ...projects.map((project) => `--project=${project}`),
];

const journeys = (...projects: string[]) => [
  'playwright',
  'test',
  '--no-deps',
  ...projects.map((project) => `--project=${project}`),
  '--reporter=dot,./scripts/testing/journeysReporter.ts',
];

const firefoxRoad: Job = {
  name: 'Firefox',
  command: ['node', 'scripts/firefoxRoad.ts'],
  needs: ['release'],
  // Runs beside the browser tests, which leave enough of the processors free.
  after: ['journeys', 'types'],
};

/** They run side by side, but for what `needs` and `after` say about those further up. */
const jobs: readonly Job[] = [
  { name: 'release', command: ['node', 'scripts/build.ts', '--quiet'] },
  { name: 'phone shell', command: ['node', 'scripts/buildPhoneShell.ts'] },
  { name: 'style', command: ['eslint', '.'], yields: true },
  { name: 'format', command: ['prettier', '--check', '.'], yields: true },
  // Files, exports and dependencies that nothing uses.
  { name: 'dead code', command: ['knip'], yields: true },
  {
    // Most journeys begin with a copy of this journal: until it is there, six of eight processors would wait.
    name: 'first journal',
    command: journeys('setup'),
    needs: ['release', 'phone shell'],
    byDay: true,
  },
  // Before the journeys, which leave them no time: some would end by the clock.
  { name: 'tests', command: unitTests('node*'), after: ['release', 'phone shell'] },
  {
    name: 'journeys',
    command: journeys('phone*', 'desktop*'),
    needs: ['first journal'],
    after: ['tests'],
    byDay: true,
  },
  {
    name: 'types',
    command: ['svelte-check', '--tsconfig', './tsconfig.json', '--fail-on-warnings'],
    // The build and the tests write some of the types anew.
    after: ['release', 'tests'],
    yields: true,
  },
  // Frames and gestures come late on a busy machine.
  {
    name: 'browser tests',
    command: unitTests('browser'),
    after: ['journeys', 'types'],
    byDay: true,
  },
  ...(findFirefox() ? [firefoxRoad] : []),
];

/** Long enough to stay quiet, short enough to see that it goes on. */
const SILENCE_MS = 25_000;

const started = Date.now();
const clock = () => {
  const seconds = Math.round((Date.now() - started) / 1000);
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
};

let saidAt = started;
const say = (text: string) => {
  saidAt = Date.now();
  console.log(text);
};

const makeRun = ({ name, command, yields = false, byDay = false }: Job) => {
  const count = { passed: 0, failed: 0, total: 0 };
  const log: string[] = [];

  const progress = () => {
    const done = count.passed + count.failed;
    if (count.total > 0) return `${name} ${done} of ${count.total}`;
    return done > 0 ? `${name} ${done}` : name;
  };

  const take = (news: TestNews) => {
    if (news.kind === 'total') count.total = news.count;
    else if (news.kind === 'failed') {
      count.failed += 1;
      say(`✗ ${clock()}  ${news.test}\n  Again: ${news.again}`);
    } else {
      count.passed += 1;
      if (news.kind === 'unsteady') say(`! ${clock()}  passed only at another try: ${news.test}`);
    }
  };

  const hear = (line: string) => {
    const news = readNews(line);
    if (news) return take(news);
    // A dot for each test, with an empty line after it, tells nothing here.
    const words = stripVTControlCharacters(line).trim();
    if (/^[·×°±FT-]+$/.test(words) || (words === '' && log.at(-1) === '')) return;
    log.push(words && line);
  };

  return {
    count,
    progress,
    /** Answers whether all went well. */
    async finish() {
      const [program, ...parameters] = command;
      const job = spawn(program, parameters, {
        stdio: ['ignore', 'pipe', 'pipe'],
        env: byDay ? { ...process.env, TZ: dayZone } : process.env,
      });
      if (yields && job.pid) setPriority(job.pid, 10);
      for (const input of [job.stdout, job.stderr]) createInterface({ input }).on('line', hear);
      const code = await new Promise<number | null>((resolve) => {
        job.on('close', resolve);
        job.on('error', (error) => {
          hear(String(error));
          resolve(null);
        });
      });
      const isGood = code === 0 && count.failed === 0;
      say(`${isGood ? '✓' : '✗'} ${clock()}  ${progress()}`);
      if (!isGood) say(`${log.join('\n')}\n\nAll of it again: npx ${command.join(' ')}\n`);
      return isGood;
    },
  };
};

provideBareChromium();
mkdirSync('test-results', { recursive: true });
spawnSync('svelte-kit', ['sync'], { stdio: 'inherit' });

if (!findFirefox()) say('No Firefox found: the walk through it is left out.');

const runs = jobs.map((job) => ({ job, ...makeRun(job) }));
const running = new Set<(typeof runs)[number]>();
const outcomes = new Map<string, Promise<boolean>>();
const outcomesOf = (names: readonly string[] = []) =>
  Promise.all(names.map((name) => outcomes.get(name)));

const start = async (run: (typeof runs)[number]) => {
  const { name, needs = [], after } = run.job;
  const [found] = await Promise.all([outcomesOf(needs), outcomesOf(after)]);
  const missing = needs.filter((_, index) => !found[index]);
  if (missing.length > 0) {
    say(`✗ ${clock()}  ${name}: not run without ${missing.join(' and ')}`);
    return false;
  }
  running.add(run);
  const isGood = await run.finish();
  running.delete(run);
  return isGood;
};

const ticker = setInterval(() => {
  if (Date.now() - saidAt < SILENCE_MS) return;
  say(`… ${clock()}  ${[...running].map(({ progress }) => progress()).join(', ')}`);
}, 1000);
// A job waits only for those above it.
for (const run of runs) outcomes.set(run.job.name, start(run));
const good = await Promise.all(outcomes.values());
clearInterval(ticker);

const sum = (part: 'passed' | 'failed') => runs.reduce((all, { count }) => all + count[part], 0);
console.log(`\n${sum('passed')} passed, ${sum('failed')} failed`);
process.exit(good.every(Boolean) ? 0 : 1);
