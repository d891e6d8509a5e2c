/** Component tests run with the styles that the app has, each file as on a new device. */
import '../src/app.css';

// The start reads what the last journal has left here as soon as it is loaded.
localStorage.clear();
