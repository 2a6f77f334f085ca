/*
 * Passes calls on to the device's second screen, or answers them itself during a local demo. The
 * demo is looked up on each call, so no state is kept here. On a device without a second screen
 * the list is empty and the other calls resolve to false.
 */
import type { CustomerDisplaySession } from '@brivel/api';
import { isLocalDemoActive } from '@brivel/core';
import { device, type SecondDisplay } from '@brivel/device';

const DEMO_DISPLAY: SecondDisplay = { id: 1, name: 'Demo Customer Display', width: 1280, height: 720 };

/** The attached second screen. A demo has a pretend one, and never reaches the real. */
export const nativeCustomerDisplay = {
  isSupported: () => device.secondScreen !== null,
  listDisplays: async (): Promise<readonly SecondDisplay[]> =>
    isLocalDemoActive() ? [DEMO_DISPLAY] : (device.secondScreen?.listDisplays() ?? []),
  // In a demo this resolves to true with nothing sent to the device, so callers report success as
  // usual.
  show: async (session: CustomerDisplaySession | null, displayId?: number): Promise<boolean> =>
    isLocalDemoActive() || (device.secondScreen?.show({ session, displayId }) ?? false),
  update: async (session: CustomerDisplaySession | null): Promise<boolean> =>
    isLocalDemoActive() || (device.secondScreen?.update({ session }) ?? false),
  dismiss: async (): Promise<boolean> => isLocalDemoActive() || (device.secondScreen?.dismiss() ?? false),
};
