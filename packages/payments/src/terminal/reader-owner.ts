import { createWriteChain, readPatiently } from '@brivel/core';
import { device } from '@brivel/device';
import { getTerminalService } from './card-terminal';
import { READER_OWNER_ENTRY, refuseWhileReaderHolds, storeAtReader } from './held-payments';

const BUSY = 'The card reader is still busy with a payment of another store. Try again in a moment.';

/** Whatever it has stored is uploaded with the credentials that it holds then, and goes to their account. */
async function takeFromOwner(): Promise<void> {
  await refuseWhileReaderHolds();
  const { error } = await device.cardReader.clearCredentials();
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
    owner ??= await readPatiently(() => device.storage.getItem(READER_OWNER_ENTRY)).catch(() => 'unknown');
    if (owner === next) return;
    if (uses > 0) throw new Error(BUSY);
    if (owner !== null) await takeFromOwner();
    owner = next;
    await device.storage
      .setItem(READER_OWNER_ENTRY, next)
      .catch((error: unknown) => device.log.warn('The owner of the card reader could not be stored.', error));
  }

  return {
    /** For a search or a payment, once the reader's library is initialised. Until it ends, no other store gets the reader. */
    async whileOwned<Result>(work: () => Promise<Result>): Promise<Result> {
      const next = storeAtReader();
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
