import { paymentRepository } from '@brivel/api';
import { authStore } from '@brivel/core';
import { type CardAnswer, type ConnectionTokenProvider, device } from '@brivel/device';
import { noteHeldPayments, refuseTokenOfAnother } from './held-payments';
import { createStripeTerminalService, type StripeTerminalService } from './terminal-service';

/** The store is read when the token is asked for, so a change of store needs no new initialisation. */
async function storeTokenProvider(): Promise<string> {
  const { storeId } = authStore.getState();
  if (!storeId) throw new Error('No store selected for Stripe Terminal.');
  await refuseTokenOfAnother();
  const token = await paymentRepository.getConnectionToken(storeId);
  if (!token) throw new Error('No Stripe Terminal connection token returned.');
  return token;
}

/** The process's one card terminal: its present service, and the initialisation that all its users share. */
export function createCardTerminal() {
  let service: StripeTerminalService | null = null;
  let initialization: Promise<void> | null = null;
  let hostProvider: ConnectionTokenProvider | null = null;

  /** The provider is a marker that the reader knows by its identity. Wrapped or called, it fails. */
  async function resolveAppsOnDevicesTokenProvider(): Promise<ConnectionTokenProvider | null> {
    // Where the lookup fails the store's tokens serve, and the next start looks again.
    hostProvider ??= await device.cardReader.readerHostTokenProvider().catch(() => null);
    return hostProvider;
  }

  function rebuild(appsOnDevicesHost: boolean, readerProvider: ConnectionTokenProvider | null): StripeTerminalService {
    const connectedReader = service?.getConnectedReader() ?? null;
    initialization = null;
    service = createStripeTerminalService({
      connectionTokenProvider: (appsOnDevicesHost && readerProvider) || storeTokenProvider,
      discoveryMethod: appsOnDevicesHost ? 'appsOnDevices' : 'bluetoothScan',
      simulated: false,
      appsOnDevicesHost,
    });
    // A new service doesn't end the reader's connection.
    service.setConnectedReader(connectedReader);
    device.cardReader.configure(service.getProviderProps());
    return service;
  }

  function ensureStripeTerminalInitialized(
    initialize: () => Promise<CardAnswer> = () => device.cardReader.initialize(),
  ): Promise<void> {
    if (initialization) return initialization;
    const mine = initialize().then(({ error }) => {
      if (error) throw new Error(error.message);
      // Its news of an upload may have come while the app was closed.
      device.cardReader.getOfflineStatus().then(noteHeldPayments, () => undefined);
    });
    initialization = mine;
    mine.catch(() => {
      if (initialization === mine) initialization = null;
    });
    return mine;
  }

  return {
    rebuild,
    getTerminalService: () => service,
    ensureStripeTerminalInitialized,
    resolveAppsOnDevicesTokenProvider,
  };
}

export type CardTerminal = ReturnType<typeof createCardTerminal>;

export const cardTerminal = createCardTerminal();
export const { getTerminalService, ensureStripeTerminalInitialized, resolveAppsOnDevicesTokenProvider } = cardTerminal;
