import { paymentRepository } from '@brivel/api';
import { pause } from '@brivel/core';
import { asRecord, textOf } from '@brivel/core/values';
import { device, type DiscoverReadersParams, type Reader } from '@brivel/device';
import { ensureStripeTerminalInitialized, readerOwnership } from '@brivel/payments';

export interface ReaderInfo {
  readonly id: string;
  readonly label: string;
  readonly status: 'online' | 'offline';
  readonly deviceType: string;
  readonly serialNumber?: string;
}

export function readerToInfo(reader: unknown): ReaderInfo {
  const fields = asRecord(reader);
  const serialNumber = [fields.serialNumber, fields.serial_number].find((value) => typeof value === 'string');
  const type = fields.deviceType ?? fields.device_type;
  const label = textOf(fields.label ?? type ?? serialNumber ?? fields.id ?? 'Stripe reader');
  return {
    id: textOf(fields.id ?? serialNumber ?? label),
    label,
    status: textOf(fields.status).toLowerCase() === 'offline' ? 'offline' : 'online',
    deviceType: textOf(type ?? 'Stripe Terminal reader'),
    serialNumber,
  };
}

interface DiscoveredReaders {
  current: readonly Reader[];
}

const WAIT_MS = 2500;
const LOOK_EVERY_MS = 100;

export async function waitForSdkReaders(discovered: DiscoveredReaders): Promise<readonly Reader[]> {
  const start = device.clock.monotonic();
  while (discovered.current.length === 0 && device.clock.monotonic() - start <= WAIT_MS) {
    await pause(LOOK_EVERY_MS);
  }
  return discovered.current;
}

/** Smart readers first, then Bluetooth ones. It connects none: that happens at checkout. */
export async function searchReaders(
  storeId: number,
  onFound: (readers: readonly Reader[]) => void,
): Promise<readonly Reader[]> {
  if (!device.cardReader.isInitialized()) await ensureStripeTerminalInitialized();
  return readerOwnership.whileOwned(() => searchOwnReader(storeId, onFound));
}

async function searchOwnReader(
  storeId: number,
  onFound: (readers: readonly Reader[]) => void,
): Promise<readonly Reader[]> {
  const { cardReader } = device;
  // A store without a location can still see which readers there are.
  const locationId = await paymentRepository.getDefaultStripeLocationId(storeId).catch(() => null);
  const methods: readonly DiscoverReadersParams[] = [
    { discoveryMethod: 'internet', simulated: false, ...(locationId && { locationId }) },
    { discoveryMethod: 'bluetoothScan', simulated: false },
  ];

  const discovered: DiscoveredReaders = { current: [] };
  const stopListening = cardReader.subscribe((notice) => {
    if (notice.type !== 'readersDiscovered') return;
    discovered.current = notice.readers;
    onFound(notice.readers);
  });
  try {
    for (const method of methods) {
      discovered.current = [];
      const { error } = await cardReader.discoverReaders(method);
      const readers = error ? [] : await waitForSdkReaders(discovered);
      // A search that has ended by itself answers an error here, which means nothing.
      await cardReader.cancelDiscovering();
      if (error && method === methods.at(-1)) throw new Error(error.message);
      if (readers.length > 0) return readers;
    }
    return [];
  } finally {
    stopListening();
  }
}
