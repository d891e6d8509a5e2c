/** Drives the system's Firefox over WebDriver BiDi, which it speaks by itself. */
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';

/** The path of a Firefox: the one in `FIREFOX`, or one on the path; else undefined. */
export const findFirefox = () =>
  process.env.FIREFOX ??
  (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => ['firefox', 'firefox-esr'].map((name) => join(folder, name)))
    .find((file) => existsSync(file));

/** Nothing may leave the machine. */
const PREFERENCES = {
  'app.normandy.enabled': false,
  'app.update.disabledForTesting': true,
  'datareporting.policy.dataSubmissionEnabled': false,
  'intl.accept_languages': 'en-GB',
  'network.captive-portal-service.enabled': false,
  'network.connectivity-service.enabled': false,
  'services.settings.server': 'data:,',
  'toolkit.telemetry.server': '',
};

/** Gives the address at which it takes orders. */
const launch = async (file: string) => {
  // A new profile for each start keeps runs apart. Firefox reads `user.js` when it starts, so the
  // file has to be there before the process is.
  const profile = mkdtempSync(join(tmpdir(), 'firefox-'));
  const lines = Object.entries(PREFERENCES).map(
    ([name, value]) => `user_pref(${JSON.stringify(name)}, ${JSON.stringify(value)});`,
  );
  writeFileSync(join(profile, 'user.js'), lines.join('\n'));

  // Port 0 lets the system choose a free one, which is why the address has to be read from the
  // log.
  const options = ['--headless', '--no-remote', '--remote-debugging-port=0', '--profile', profile];
  // A group of its own: its helpers have to end with it.
  const browser = spawn(file, options, { detached: true, stdio: ['ignore', 'ignore', 'pipe'] });
  const ended = new Promise<void>((resolve) => browser.once('close', () => resolve()));
  // The negative number signals the whole process group, which `detached` has created. The profile
  // is removed only after the process has closed, with retries for files that are still held.
  const stop = async () => {
    try {
      process.kill(-browser.pid!);
    } catch {
      // It has ended by itself.
    }
    await ended;
    rmSync(profile, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
  };
  const listening = new Promise<string>((resolve, reject) => {
    let log = '';
    browser.stderr.on('data', (text) => {
      log += text;
      const [, found] = /listening on (ws:\S+)/.exec(log) ?? [];
      if (found) resolve(`${found}/session`);
    });
    browser.once('error', reject);
    browser.once('exit', () => reject(new Error(`Firefox ended:\n${log}`)));
  });
  // On failure the caller never receives `stop`, so the process and its profile are cleared away
  // here.
  const address = await listening.catch(async (error) => {
    await stop();
    throw error;
  });
  return { address, stop };
};

/**
 * One shape for replies and events, with only the fields that are read here. Events are told apart
 * by `type`, and which part of `result` is filled depends on the command.
 */
interface Answer {
  readonly id?: number;
  readonly type: 'success' | 'error' | 'event';
  readonly message?: string;
  readonly params?: { readonly level?: string; readonly type?: string; readonly text?: string };
  readonly result?: {
    readonly contexts?: readonly { readonly context: string }[];
    readonly exceptionDetails?: { readonly text: string };
    readonly result?: { readonly value?: string };
  };
}

/**
 * Gives a function that sends a command and waits for the reply with the same `id`, so replies may
 * come in any order. It sets no time limit: a caller that must not hang has to bring its own.
 */
const connect = async (address: string, onEvent: (event: Answer) => void) => {
  const socket = new WebSocket(address);
  await new Promise((resolve, reject) => {
    socket.onopen = resolve;
    socket.onerror = () => reject(new Error('Firefox takes no orders'));
  });
  const waiting = new Map<number | undefined, (answer: Answer) => void>();
  socket.onmessage = ({ data }) => {
    const answer = JSON.parse(String(data)) as Answer;
    if (answer.type === 'event') onEvent(answer);
    else waiting.get(answer.id)?.(answer);
  };
  let lastId = 0;
  return async (method: string, params: object = {}) => {
    const id = (lastId += 1);
    const answer = await new Promise<Answer>((resolve) => {
      waiting.set(id, resolve);
      socket.send(JSON.stringify({ id, method, params }));
    });
    waiting.delete(id);
    if (answer.type === 'error') throw new Error(`${method}: ${answer.message}`);
    return answer.result!;
  };
};

export const openFirefox = async (file: string) => {
  const { address, stop } = await launch(file);
  /** Errors that nobody on the page has caught. */
  const troubles: string[] = [];
  // Messages that the page logs to the console have another `type` and don't count as troubles.
  const noteTrouble = ({ params }: Answer) => {
    if (params?.level === 'error' && params.type === 'javascript') troubles.push(params.text ?? '');
  };
  const send = await connect(address, noteTrouble).catch(async (error) => {
    await stop();
    throw error;
  });
  // Other commands need a session, and the subscription has to precede the first page for its
  // errors to be noted.
  await send('session.new', { capabilities: {} });
  await send('session.subscribe', { events: ['log.entryAdded'] });
  // Every later command goes to this first tab, even if the page opens another.
  const { contexts } = await send('browsingContext.getTree');
  const { context } = contexts![0];

  return {
    troubles,
    stop,
    open: (url: string) => send('browsingContext.navigate', { context, url, wait: 'complete' }),

    /** Runs in the page; what goes in and comes out is JSON. */
    async run<Values extends unknown[], Result>(
      task: (...values: Values) => Result,
      ...values: Values
    ): Promise<Awaited<Result>> {
      // The task travels as source text, so it can't use variables or imports from around it:
      // `run((a, b) => a + b, 1, 2)` calls it with `...[1,2]` and gets `"3"` back.
      const { result, exceptionDetails } = await send('script.callFunction', {
        functionDeclaration: `async () => JSON.stringify(await (${task})(...${JSON.stringify(values)}))`,
        awaitPromise: true,
        target: { context },
      });
      if (exceptionDetails) throw new Error(exceptionDetails.text);
      // A task that returns nothing leaves no string to parse, and the result is undefined.
      return result?.value && JSON.parse(result.value);
    },

    // Counts from the corner of the viewport, as `getBoundingClientRect` does. The move comes
    // first because a press lands where the pointer is.
    press: (x: number, y: number) =>
      send('input.performActions', {
        context,
        actions: [
          {
            type: 'pointer',
            id: 'mouse',
            actions: [
              { type: 'pointerMove', x, y },
              { type: 'pointerDown', button: 0 },
              { type: 'pointerUp', button: 0 },
            ],
          },
        ],
      }),

    // Goes to whatever has the focus. Spreading splits by code point, so a character outside the
    // basic plane stays one key.
    type: (text: string) =>
      send('input.performActions', {
        context,
        actions: [
          {
            type: 'key',
            id: 'keys',
            actions: [...text].flatMap((value) => [
              { type: 'keyDown', value },
              { type: 'keyUp', value },
            ]),
          },
        ],
      }),
  };
};
