import { device } from '@brivel/device';
import { useState } from 'react';

export interface HardwareCapabilities {
  readonly supportsRawEscPosPrint: boolean;
  readonly supportsStripeTerminalWebSdk: boolean;
  readonly supportsStripeTerminalNativeSdk: boolean;
}

export const hardwareCapsForNative = (): HardwareCapabilities => ({
  supportsRawEscPosPrint: true,
  supportsStripeTerminalWebSdk: false,
  supportsStripeTerminalNativeSdk: true,
});

/** No caller in the app. */
export const hardwareCapsForWeb = (supportsRawEscPosPrint: boolean): HardwareCapabilities => ({
  supportsRawEscPosPrint,
  supportsStripeTerminalWebSdk: true,
  supportsStripeTerminalNativeSdk: false,
});

function platformCapabilities() {
  // The diagnostics must not call a reader's SDK available on a device that can take no card.
  const takesCards = device.cardReader.isAvailable;
  return {
    platform: 'android',
    isMobile: true,
    isDesktop: false,
    isWeb: false,
    isDeskshell: false,
    supportsPrinting: true,
    supportsCameraScanner: true,
    supportsHidScanner: false,
    supportsStripeTerminalOffline: takesCards,
    supportsNativeNotifications: true,
    supportsCashDrawer: false,
    maxOfflineStorageMB: 500,
    hardware: { ...hardwareCapsForNative(), supportsStripeTerminalNativeSdk: takesCards },
  } as const;
}

export type PlatformCapabilities = ReturnType<typeof platformCapabilities>;

export function usePlatformCapabilities(): PlatformCapabilities {
  const [capabilities] = useState(platformCapabilities);
  return capabilities;
}
