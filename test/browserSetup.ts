/** Component tests run with the styles that the app has, each file as on a new device. */
import '../src/app.css';

// The start reads what the last journal has left here as soon as it is loaded.
localStorage.clear();

// A recovery key that another file's tests never confirmed would be told on Today.
const root = await navigator.storage.getDirectory();
for await (const name of root.keys()) {
  // A journal's files may still be in use.
  await root.removeEntry(name, { recursive: true }).catch(() => undefined);
}
