import { paymentRepository } from '@brivel/api';
import { device } from '@brivel/device';

const keyOf = (storeId: number) => `brivel_terminal_location_${storeId}`;

/** After a failure, which may mean that Stripe no longer has the location. */
export function forgetTerminalLocation(storeId: number): void {
  device.storage.removeItem(keyOf(storeId)).catch(() => undefined);
}

/** The reader location that the page names, else the one last used in this store, else the store's first. */
export async function resolveTerminalLocationId(storeId: number, locationId?: string | null): Promise<string> {
  const key = keyOf(storeId);
  const given = locationId?.trim();
  const stored = given ? null : (await device.storage.getItem(key))?.trim();
  if (stored) return stored;

  const location = given || (await paymentRepository.getDefaultStripeLocationId(storeId));
  // It is only remembered to save a request.
  await device.storage.setItem(key, location).catch(() => undefined);
  return location;
}
