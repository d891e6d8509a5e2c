/** Component tests run with the styles that the app has, each file as on a new device. */
import '../src/app.css';

// The start reads what the last journal has left here as soon as it is loaded.
localStorage.clear();

// Today would tell of a recovery key that the tests of another file never confirmed.
const root = await navigator.storage.getDirectory();
for await (const name of root.keys()) {
  // A journal's files may still be in use.
  await root.removeEntry(name, { recursive: true }).catch(() => undefined);
}
