/** The widget on the home screen; a page has none. */
import { noteCall } from './calls.ts';

export const makeWidgetLook = () => ({
  setLook: (options: { look: object }) => noteCall('WidgetLook.setLook', options),
});
