import { paymentRepository } from '@brivel/api';
import { device } from '@brivel/device';

/** The reader location that the page names, else the one last used in this store, else the store's first. */
export async function resolveTerminalLocationId(storeId: number, locationId?: string | null): Promise<string> {
  const key = `brivel_terminal_location_${storeId}`;
  const given = locationId?.trim();
  const stored = given ? null : (await device.storage.getItem(key))?.trim();
  if (stored) return stored;

  const location = given || (await paymentRepository.getDefaultStripeLocationId(storeId));
  // It is only remembered to save a request.
  await device.storage.setItem(key, location).catch(() => undefined);
  return location;
}
