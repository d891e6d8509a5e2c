/** Where the framework's own habits don't suit a private, offline app. */
import type { Plugin } from 'vite';

const CLIENT = '/runtime/client/client.js';

interface Habit {
  readonly file: string;
  /** A place that the file has once. */
  readonly from: string;
  readonly to: string;
}

const habits: readonly Habit[] = [
  /*
   * The router asks for `version.json` on every focus and reloads by itself when it changed, which
   * would lock the journal. New releases come only when the person asks for them.
   */
  {
    file: '/runtime/app/state/client.svelte.js',
    from: 'async check() {\n\t\tif (DEV) return false;',
    to: 'async check() {\n\t\treturn false;',
  },
  /*
   * After a tap on a link, the router waits for a frame. The change of screens has a frame of its own, in which
   * the browser takes its picture of the old screen.
   */
  {
    file: CLIENT,
    from: 'await new Promise((fulfil) => {\n\t\t\trequestAnimationFrame(() => {',
    to: 'await new Promise((fulfil) => {\n\t\t\tfulfil();\n\t\t\trequestAnimationFrame(() => {',
  },
  /*
   * The router imports a screen's code anew on each visit. The browser then goes through all modules that
   * the screen imports, one task for each, though it has them all. The app's own hook (`init`) may change how
   * screens are loaded.
   */
  {
    file: CLIENT,
    from: 'await _app.hooks.init?.();',
    to: `_app.nodes.forEach((load, index) => {
		let loaded;
		const forget = (error) => {
			loaded = undefined;
			throw error;
		};
		_app.nodes[index] = () => (loaded ??= load().catch(forget));
	});
	await _app.hooks.init?.(_app);`,
  },
];

export const withOwnHabits = (): Plugin => {
  const changed = new Set<Habit>();
  const assertChanged = (due: readonly Habit[]) => {
    const missing = due.find((habit) => !changed.has(habit));
    if (missing) {
      throw new Error(`The framework has another way now; change it anew: ${missing.from}`);
    }
  };

  return {
    name: 'own-habits',
    enforce: 'pre',
    transform(code, id) {
      const due = habits.filter(({ file }) => id.split('?')[0].endsWith(file));
      if (due.length === 0) return;
      let text = code;
      for (const habit of due) {
        const parts = text.split(habit.from);
        if (parts.length !== 2) continue;
        changed.add(habit);
        text = parts.join(habit.to);
      }
      assertChanged(due);
      return { code: text, map: null };
    },
    /** Also where a file has moved. */
    generateBundle() {
      if (this.environment.name === 'client') assertChanged(habits);
    },
  };
};
