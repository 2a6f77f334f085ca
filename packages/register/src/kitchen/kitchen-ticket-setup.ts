import { createLatest } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import {
  loadRoledPrinters,
  selectPrintersForJob,
  subscribePrinterSettingsChanged,
  type PrinterEntry,
} from '@brivel/printing';
import type { Holdings } from '../state/holdings';
import { storeIdOf } from '../state/store-facts';

type BusinessType = string | null | undefined;

const isRestaurant = (businessType: BusinessType) => trimmedText(businessType).toLowerCase() === 'restaurant';

async function kitchenPrintersOf(businessType: BusinessType): Promise<readonly PrinterEntry[]> {
  if (!isRestaurant(businessType)) return [];
  // A list that can't be read has no printer that could take the ticket.
  const printers = await loadRoledPrinters().catch(() => []);
  return selectPrintersForJob(printers, 'kitchen_ticket');
}

/** Only a restaurant with a printer for kitchen tickets. Never fails. */
export async function hasKitchenTicketSetup(businessType: BusinessType): Promise<boolean> {
  return (await kitchenPrintersOf(businessType)).length > 0;
}

/** For an order that only this device has. A printer that prints receipts too stands where the cashier is the cook. */
export async function offlineKitchenNotice(businessType: BusinessType): Promise<string | null> {
  const isApart = (await kitchenPrintersOf(businessType)).some(({ role }) => role === 'kitchen');
  return isApart ? 'The kitchen has no ticket of this order yet. Make sure the cook knows of it.' : null;
}

/** Gives the reader of `hasKitchenTicketSetup` for the register's store, which follows the printer settings. */
export function watchKitchenTicketSetup({ reactor, getState }: Holdings): () => boolean {
  const checks = createLatest();
  let isSetUp = false;

  reactor.react(
    () => [getState().snapshot?.businessType, storeIdOf(getState().snapshot)],
    (run, [businessType]) => {
      async function check(): Promise<void> {
        const isNewest = checks.begin();
        const answer = await hasKitchenTicketSetup(businessType);
        if (!isNewest() || !run.isCurrent() || answer === isSetUp) return;
        isSetUp = answer;
        reactor.wake();
      }
      isSetUp = false;
      void check();
      run.onEnd(subscribePrinterSettingsChanged(() => void check()));
    },
  );

  return () => isSetUp;
}
