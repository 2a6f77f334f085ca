import { paymentRepository } from '@brivel/api';
import { businessEntryKey } from '@brivel/core';
import { device } from '@brivel/device';

// Two businesses may have a store of the same number.
const keyOf = (storeId: number) => businessEntryKey(`brivel_terminal_location_${storeId}`);

/** After a failure, which may mean that Stripe no longer has the location. */
export function forgetTerminalLocation(storeId: number): void {
  keyOf(storeId)
    .then(device.storage.removeItem)
    .catch(() => undefined);
}

/** The reader location that the page names, else the one last used in this store, else the store's first. */
export async function resolveTerminalLocationId(storeId: number, locationId?: string | null): Promise<string> {
  const key = await keyOf(storeId);
  const given = locationId?.trim();
  const stored = given ? null : (await device.storage.getItem(key))?.trim();
  if (stored) return stored;

  const location = given || (await paymentRepository.getDefaultStripeLocationId(storeId));
  // It is only remembered to save a request.
  await device.storage.setItem(key, location).catch(() => undefined);
  return location;
}
