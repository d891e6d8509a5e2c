/** Component tests run with the styles that the app has. */
import '../src/app.css';
