import { device } from '@brivel/device';

export interface OverlayPermissionStatus {
  /** The device can report and change the setting. */
  readonly supported: boolean;
  /** True as well where there is nothing to ask for. */
  readonly granted: boolean;
}

/** Android's permission to display over other apps. */
export const nativeOverlayPermission = {
  isSupported: (): boolean => device.overlayPermission !== null,

  async getStatus(): Promise<OverlayPermissionStatus> {
    const permission = device.overlayPermission;
    if (!permission || !(await permission.isSupported())) return { supported: false, granted: true };
    return { supported: true, granted: await permission.canDrawOverlays() };
  },

  /** Whether the app's page of the system settings opened. */
  async openSettings(): Promise<boolean> {
    return device.overlayPermission?.openOverlaySettings().catch(() => false) ?? false;
  },
};
