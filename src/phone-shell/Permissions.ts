/** What the phone lets the app record: here as the browser around it does. */
import { noteCall } from './calls.ts';

const readBrowser = async (name: 'microphone' | 'camera') =>
  (await navigator.permissions.query({ name })).state;

export const makePermissions = () => ({
  getStatus: async () => ({
    microphone: await readBrowser('microphone'),
    camera: await readBrowser('camera'),
  }),
  openAppInfo: () => noteCall('Permissions.openAppInfo'),
});
