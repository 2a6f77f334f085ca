import { authStore, readPatiently } from '@brivel/core';
import { device, type ReaderOfflineStatus } from '@brivel/device';

/** The store whose connection and credentials the reader has. */
export const READER_OWNER_ENTRY = 'brivel_card_reader_owner';
const HOLDS_ENTRY = 'brivel_card_reader_holds_payments';

const HOLDS_PAYMENTS =
  'The card reader still holds offline payments of another store. Let that store sign in here and upload them, or take this payment another way.';

/** Connection tokens are asked for this store. */
export function storeAtReader(): string {
  const { tenantSlug, storeId } = authStore.getState();
  return JSON.stringify([tenantSlug, storeId]);
}

const isHolding = ({ sdk, reader }: ReaderOfflineStatus): boolean =>
  [sdk, reader].some((held) => Object.values(held?.offlinePaymentAmountsByCurrency ?? {}).some(Boolean));

/** Stripe hears of a card that the reader has stored only at its upload. Fails when the reader can't be asked. */
export const readerHoldsPayments = async (): Promise<boolean> => isHolding(await device.cardReader.getOfflineStatus());

export async function refuseWhileReaderHolds(): Promise<void> {
  if (await readerHoldsPayments()) throw new Error(HOLDS_PAYMENTS);
}

/** Keeps the reader's last word for the next start, at which it wants a token before it can be asked. */
export function noteHeldPayments(status: ReaderOfflineStatus): void {
  device.storage
    .setItem(HOLDS_ENTRY, String(isHolding(status)))
    .catch((error: unknown) => device.log.warn('What the card reader holds could not be noted.', error));
}

/** Whether it held some when it was last heard of. */
export const heldPaymentsBefore = async (): Promise<boolean> =>
  (await readPatiently(() => device.storage.getItem(HOLDS_ENTRY))) === 'true';

/** Whatever the reader has stored goes to the account whose token it gets next. */
export async function refuseTokenOfAnother(): Promise<void> {
  if (!(await heldPaymentsBefore())) return;
  const owner = await readPatiently(() => device.storage.getItem(READER_OWNER_ENTRY));
  if (owner !== null && owner !== storeAtReader()) throw new Error(HOLDS_PAYMENTS);
}
