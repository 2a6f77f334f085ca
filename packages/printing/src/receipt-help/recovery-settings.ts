import { authStore, getStoredValue, legacySessionKeys } from '@brivel/core';
import { withMovedPrinter } from '../settings/printer-entries';
import type { ReceiptNetworkModel } from '../settings/printer.types';
import { loadRoledPrinters, saveRoledPrinters } from '../settings/roled-printers';
import { notifyPrinterSettingsChanged } from '../settings/settings-changed';
import { loadReceiptNetworkModel, loadTcpConfig, saveTcpConfig } from '../settings/single-printer';
import { isPrinterIpv4Address } from './printer-address';

export interface ReceiptPrinterRecoverySettings {
  /** As it was loaded; an update doesn't change it. */
  readonly host: string;
  readonly model: ReceiptNetworkModel;
  /** One at a time. Refuses once the session or the printer's settings are no longer those that were loaded. */
  readonly updateAddress: (address: string) => Promise<void>;
}

/** It holds the token: only ever compare it. */
async function currentScope(): Promise<string> {
  const { tenantSlug, token } = authStore.getState();
  return JSON.stringify([tenantSlug, token, await getStoredValue(legacySessionKeys.savedStation)]);
}

/** The saved network receipt printer, or null when there is none. */
export async function loadReceiptPrinterRecoverySettings(): Promise<ReceiptPrinterRecoverySettings | null> {
  const [loaded, model, scope] = await Promise.all([loadTcpConfig(), loadReceiptNetworkModel(), currentScope()]);
  if (!loaded) return null;
  let knownHost = loaded.host;

  return {
    host: loaded.host,
    model,
    async updateAddress(address) {
      const host = address.trim();
      if (!isPrinterIpv4Address(host)) {
        throw new Error('Enter the IP address from the printer’s network printout, such as 192.168.1.43.');
      }
      const [saved, scopeNow] = await Promise.all([loadTcpConfig(), currentScope()]);
      if (scopeNow !== scope) {
        throw new Error('The register or session changed. Reopen Printer help on the current register.');
      }
      if (saved?.host !== knownHost || saved.port !== loaded.port) {
        throw new Error('The printer settings changed. Reopen Printer help to check the current address.');
      }
      // The drawer, reports and kitchen tickets go by the list. First, so that a save that fails can be repeated.
      const roled = withMovedPrinter(await loadRoledPrinters(), saved, { host, port: saved.port });
      if (roled) await saveRoledPrinters(roled);
      await saveTcpConfig(host, saved.port);
      knownHost = host;
      notifyPrinterSettingsChanged();
    },
  };
}
