import { nativeMethods } from '../native-methods';

export interface OverlayPermissionStatus {
  /** The device can report and change the setting. */
  readonly supported: boolean;
  /** True as well where there is nothing to ask for. */
  readonly granted: boolean;
}

const findModule = () =>
  nativeMethods('BrivelOverlayPermission', ['isSupported', 'canDrawOverlays', 'openOverlaySettings']);

/** Android's permission to display over other apps. */
export const nativeOverlayPermission = {
  isSupported: (): boolean => findModule() !== null,

  async getStatus(): Promise<OverlayPermissionStatus> {
    const call = findModule();
    if (!call || !(await call('isSupported'))) return { supported: false, granted: true };
    return { supported: true, granted: Boolean(await call('canDrawOverlays')) };
  },

  /** Whether the app's page of the system settings opened. */
  async openSettings(): Promise<boolean> {
    const call = findModule();
    return call ? call('openOverlaySettings').then(Boolean, () => false) : false;
  },
};
