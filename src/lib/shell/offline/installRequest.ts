/** An address with `install` asks the app to offer its installation. */

/**
 * The prompt that some browsers hand over, so that the app itself can ask. The page's types don't know it.
 */
export interface InstallPromptEvent extends Event {
  prompt(): Promise<unknown>;
  readonly userChoice: Promise<{ readonly outcome: 'accepted' | 'dismissed' }>;
}

export const installPrompt = {
  /** The page was opened to install the app, and nothing was offered yet. */
  pending: false,
  prompt: null as InstallPromptEvent | null,
  /** When the request was seen, by the clock of the page. */
  at: 0,
};

let wakeWaiter: (() => void) | undefined;

/** Runs before the router reads the address, and takes the request out of it. */
export const captureInstallRequest = () => {
  const address = new URL(location.href);
  if (!address.searchParams.has('install')) return;
  address.searchParams.delete('install');
  history.replaceState(history.state, '', address);

  installPrompt.pending = true;
  installPrompt.at = performance.now();
  window.addEventListener('beforeinstallprompt', (event) => {
    event.preventDefault();
    installPrompt.prompt = event as InstallPromptEvent;
    wakeWaiter?.();
  });
};

/** Until the browser has handed over its prompt, or `limit` ms have passed since the request. */
export const waitForInstallPrompt = (limit: number) =>
  new Promise<void>((resolve) => {
    const left = installPrompt.at + limit - performance.now();
    if (installPrompt.prompt || left <= 0) return resolve();
    setTimeout(resolve, left);
    wakeWaiter = resolve;
  });
