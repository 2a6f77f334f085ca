import { mobileBuildConfig } from '@brivel/core';
import type { ConnectReaderParams, DiscoverReadersParams, Reader, ReaderDiscoveryMethod } from '@brivel/device';
import type { TerminalMode } from '../checkout/checkout.types';
import { getAppsOnDevicesHostSync, resolveAppsOnDevicesHost } from './reader-host';

export interface ReaderConnectOptions {
  readonly locationId?: string | null;
  readonly merchantDisplayName?: string;
}

const DISCOVERY_MESSAGES: Readonly<Record<ReaderDiscoveryMethod, string>> = {
  appsOnDevices: 'Connecting to on-device reader...',
  internet: 'Looking for a smart reader...',
  bluetoothScan: 'Looking for a Bluetooth reader...',
  tapToPay: 'Checking this device for Tap to Pay...',
};

export const discoveryStatusMessage = (method?: ReaderDiscoveryMethod): string =>
  method ? DISCOVERY_MESSAGES[method] : 'Discovering readers...';

export const connectStatusMessage = (method?: ReaderDiscoveryMethod): string =>
  method === 'tapToPay' ? 'Connecting Tap to Pay...' : 'Connecting reader...';

/** In the order in which they are tried. */
export async function getCardPresentDiscoveryMethods(mode: TerminalMode): Promise<ReaderDiscoveryMethod[]> {
  if (mode === 'tap_to_pay') return mobileBuildConfig.tapToPayEnabled ? ['tapToPay'] : [];
  const isHost = getAppsOnDevicesHostSync() || (await resolveAppsOnDevicesHost());
  return isHost ? ['appsOnDevices', 'internet', 'bluetoothScan'] : ['internet', 'bluetoothScan'];
}

export function buildDiscoverParams(
  discoveryMethod: ReaderDiscoveryMethod,
  locationId: string | null | undefined,
  simulated: boolean,
): DiscoverReadersParams {
  return { discoveryMethod, simulated, ...(discoveryMethod === 'internet' && locationId && { locationId }) };
}

export function buildConnectParams(
  discoveryMethod: ReaderDiscoveryMethod,
  reader: Reader,
  { locationId, merchantDisplayName }: ReaderConnectOptions,
): ConnectReaderParams {
  const basis = { discoveryMethod, reader };
  if (discoveryMethod === 'appsOnDevices' || discoveryMethod === 'internet') return basis;
  const nearby = { ...basis, locationId: locationId ?? undefined, autoReconnectOnUnexpectedDisconnect: true };
  return discoveryMethod === 'tapToPay' ? { ...nearby, merchantDisplayName, tosAcceptancePermitted: true } : nearby;
}
