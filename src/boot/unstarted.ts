/**
 * Where the app's own scripts don't arrive, the splash would stay for ever. All of this stands in the
 * start page, the only file that is there for sure; the router may have replaced its head and body.
 */
import type { Locale } from '#lib/messages/locale.ts';
import { takeNextRelease } from './nextRelease.ts';

const PATIENCE_MS = 30_000;
/** The failure may have been a small one, and the app appears after all. */
const AFTER_FAILURE_MS = 1000;

const TEXTS: Record<Locale, { readonly body: string; readonly retry: string }> = {
  en: {
    body: 'The app hasn’t loaded yet. Check the connection and try again.',
    retry: 'Try again',
  },
  pl: {
    body: 'Aplikacja jeszcze się nie wczytała. Sprawdź połączenie i spróbuj ponownie.',
    retry: 'Spróbuj ponownie',
  },
};

/** The notice disappears by itself when the app appears after all. */
const STYLE = `
#unstarted {
  position: fixed; inset: 0; z-index: 2147483647; display: grid; place-content: center;
  justify-items: center; gap: 24px; padding: 24px; text-align: center;
  font: 17px/1.5 Nunito, system-ui, sans-serif; background: #f4f8fb; color: #1b2b36;
}
[data-theme="dark"] #unstarted { background: #0d141a; color: #e8f1f7; }
#unstarted p { margin: 0; max-width: 22em; text-wrap: balance; }
#unstarted button {
  min-height: 48px; padding: 0 24px; border: 2px solid; border-radius: 24px;
  font: inherit; font-weight: 700; background: none; color: inherit;
}
body:has([data-app-root]) #unstarted { display: none; }`;

export const watchStart = (page: Document, locale: Locale) => {
  const { title } = page;

  const tell = () => {
    if (page.querySelector('[data-app-root], #unstarted')) return;
    const notice = page.createElement('div');
    notice.id = 'unstarted';
    notice.setAttribute('role', 'alert');
    const [style, body, retry] = ['style', 'p', 'button'].map((tag) => page.createElement(tag));
    style.textContent = STYLE;
    body.textContent = TEXTS[locale].body;
    retry.textContent = TEXTS[locale].retry;
    retry.onclick = () => void takeNextRelease().finally(() => location.reload());
    notice.append(style, body, retry);
    // Where the splash is gone, the router has written its own error page, which would tell nobody anything.
    if (!page.getElementById('splash')) page.body.textContent = '';
    page.body.append(notice);
    page.title = title;
  };

  addEventListener('unhandledrejection', () => setTimeout(tell, AFTER_FAILURE_MS));
  setTimeout(tell, PATIENCE_MS);
};
