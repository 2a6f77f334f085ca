import { buildAppSections } from '@brivel/core';

export const restaurantMobileProfile = {
  businessType: 'restaurant',
  platform: 'mobile',
  platformCapabilities: {
    stripeTerminal: true,
    stripeTerminalOffline: true,
    smartReaders: true,
    bluetoothReaders: true,
  },
  businessCapabilities: {
    tables: true,
    tipping: true,
    kitchenRouting: true,
    cannabisCompliance: false,
    biotrack: false,
    retailFastCheckout: false,
  },
} as const;

/** Describes the platform and takes no payment: cards go through the checkout handlers. */
export class MobileStripeTerminalAdapter {
  readonly platform = 'mobile';
  readonly supportsOffline = true;
  readonly supportsBluetoothReaders = true;
  readonly implementationState = 'placeholder';

  async initialize(): Promise<void> {}

  async collectPayment(_request: unknown) {
    const message = 'Payment execution requires the configured native Terminal handler.';
    return { ok: false, offlineStored: false, message };
  }
}

export function buildInitialShell() {
  return {
    profile: restaurantMobileProfile,
    sections: buildAppSections(restaurantMobileProfile),
    paymentAdapter: new MobileStripeTerminalAdapter(),
  };
}

export type RegisterShell = ReturnType<typeof buildInitialShell>;
