/** The widget on the phone's home screen, which draws by itself with the colours of the app. */
import { registerNativePlugin } from './registry.ts';

export const nativeWidgetLook = registerNativePlugin<{
  setLook(options: { readonly look: object }): Promise<void>;
}>('native/widgetLook');
