import {
  type CardReaderSettings,
  type ConnectionTokenProvider,
  createListeners,
  type Reader,
  type ReaderOfflineStatus,
  type ReaderPaymentIntent,
} from '@brivel/device';
import { centsText } from '../money-text';

export interface StripeTerminalConfig {
  readonly connectionTokenProvider: ConnectionTokenProvider;
  readonly discoveryMethod: 'appsOnDevices' | 'bluetoothScan';
  readonly simulated: boolean;
  readonly appsOnDevicesHost: boolean;
}

export type TerminalEvent =
  | { readonly type: 'offline_status_changed'; readonly offlineStatus: ReaderOfflineStatus }
  | { readonly type: 'payment_forwarded'; readonly paymentIntent: ReaderPaymentIntent }
  | { readonly type: 'forwarding_error'; readonly error: string; readonly paymentIntent?: ReaderPaymentIntent };

export type OfflineEligibility = { readonly eligible: true } | { readonly eligible: false; readonly reason: string };

/** How much a reader may hold that Stripe hasn't approved yet. Amounts are cents. */
export const TERMINAL_OFFLINE_LIMITS = {
  maxPerTransaction: 10_000,
  maxCumulative: 100_000,
  maxDurationHours: 72,
} as const;

export type TerminalOfflineLimits = typeof TERMINAL_OFFLINE_LIMITS;

function checkOfflineEligibility(amountCents: number): OfflineEligibility {
  const limit = TERMINAL_OFFLINE_LIMITS.maxPerTransaction;
  if (amountCents <= limit) return { eligible: true };
  const reason = `Amount ${centsText(amountCents)} exceeds offline limit of ${centsText(limit)} per transaction`;
  return { eligible: false, reason };
}

/** What the app knows of the card reader, and the way by which the reader's news reach it. */
export function createStripeTerminalService(config: StripeTerminalConfig) {
  const events = createListeners<TerminalEvent>();
  let connectedReader: Reader | null = null;
  let discoveredReaders: readonly Reader[] = [];

  return {
    addListener: events.subscribe,
    emit: events.emit,
    getConfig: () => config,
    getProviderProps: (): CardReaderSettings => ({ tokenProvider: config.connectionTokenProvider, logLevel: 'error' }),
    isAppsOnDevicesHost: () => config.appsOnDevicesHost,

    getConnectedReader: () => connectedReader,
    /** For whoever connects or disconnects a reader. */
    setConnectedReader(reader: Reader | null): void {
      connectedReader = reader;
    },
    getDiscoveredReaders: () => discoveredReaders,
    setDiscoveredReaders(readers: readonly Reader[]): void {
      discoveredReaders = readers;
    },

    supportsOffline: () => true,
    getOfflineLimits: (): TerminalOfflineLimits => TERMINAL_OFFLINE_LIMITS,
    checkOfflineEligibility,
  };
}

export type StripeTerminalService = ReturnType<typeof createStripeTerminalService>;
