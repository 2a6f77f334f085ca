import { authStore, createWriteChain, readPatiently } from '@brivel/core';
import { device } from '@brivel/device';
import { getTerminalService } from './card-terminal';

const OWNER_KEY = 'brivel_card_reader_owner';

const BUSY = 'The card reader is still busy with a payment of another store. Try again in a moment.';
const HOLDS_PAYMENTS =
  'The card reader still holds offline payments of another store. Let that store sign in here and upload them, or take this payment another way.';

/** Stripe hears of a card that the reader has stored only at its upload. Fails when the reader can't be asked. */
export async function readerHoldsPayments(): Promise<boolean> {
  const { sdk, reader } = await device.cardReader.getOfflineStatus();
  return [sdk, reader].some((held) => Object.values(held?.offlinePaymentAmountsByCurrency ?? {}).some(Boolean));
}

/** Whatever it has stored is uploaded with the credentials that it holds then, and goes to their account. */
async function takeFromOwner(): Promise<void> {
  if (await readerHoldsPayments()) throw new Error(HOLDS_PAYMENTS);
  const isConnected = (await device.cardReader.getConnectedReader()) !== null;
  const disconnected = isConnected ? await device.cardReader.disconnectReader() : {};
  const { error } = disconnected.error ? disconnected : await device.cardReader.clearCredentials();
  if (error) throw new Error(error.message);
  getTerminalService()?.setConnectedReader(null);
}

/**
 * The reader's connection and credentials are those of one store, and outlast a sign-out: the next store's cards would
 * be paid to the first.
 */
export function createReaderOwnership() {
  const inTurn = createWriteChain();
  /** Undefined until it was read. Null when nobody has used the reader, or an earlier version that didn't tell. */
  let owner: string | null | undefined;
  let uses = 0;

  async function makeOwner(next: string): Promise<void> {
    // Unread, it counts as another's.
    owner ??= await readPatiently(() => device.storage.getItem(OWNER_KEY)).catch(() => 'unknown');
    if (owner === next) return;
    if (uses > 0) throw new Error(BUSY);
    if (owner !== null) await takeFromOwner();
    owner = next;
    await device.storage
      .setItem(OWNER_KEY, next)
      .catch((error: unknown) => device.log.warn('The owner of the card reader could not be stored.', error));
  }

  return {
    /** For a search or a payment, once the reader's library is initialised. Until it ends, no other store gets the reader. */
    async whileOwned<Result>(work: () => Promise<Result>): Promise<Result> {
      // Connection tokens are asked for this store.
      const { tenantSlug, storeId } = authStore.getState();
      const next = JSON.stringify([tenantSlug, storeId]);
      await inTurn(async () => {
        await makeOwner(next);
        uses++;
      });
      try {
        return await work();
      } finally {
        uses--;
      }
    },
  };
}

export const readerOwnership = createReaderOwnership();
