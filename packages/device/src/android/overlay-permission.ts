import { applicationId } from 'expo-application';
import { ActivityAction, startActivityAsync } from 'expo-intent-launcher';
import type { OverlayPermission } from '../device.types';
import { infoModule } from './hardware/modules';

export const overlayPermission: OverlayPermission = {
  // The setting came with Android 6, and the app needs 8.
  isSupported: async () => true,
  canDrawOverlays: () => infoModule.canDrawOverlays(),
  /** Answers when the person is back. */
  async openOverlaySettings() {
    await startActivityAsync(ActivityAction.MANAGE_OVERLAY_PERMISSION, { data: `package:${applicationId}` });
    return true;
  },
};
