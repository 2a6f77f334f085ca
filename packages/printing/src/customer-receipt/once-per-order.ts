import { getActiveOfflineRuntimeScope } from '@brivel/core';
import { markDrawerKickedSuccess, markReceiptPrintedSuccess, resetReceiptDrawerSession } from '@brivel/receipts';
import { QUEUE_MESSAGES } from '../queue/messages';

export interface OrderMarks {
  /** Throws under another owner, whose queue would take this receipt for that of its own order of the same id. */
  readonly assertSameOwner: () => void;
  readonly markPrinted: () => void;
  readonly markDrawerOpened: () => void;
}

/**
 * The marks of what has printed know only order ids, and those repeat between owners: every owner's first sale on the
 * device is -1. So the marks go when the owner changes, and a print that outlasts its owner leaves none for the next.
 */
export function createOwnerMarks(): (orderId: number) => OrderMarks {
  let lastOwner: string | undefined;
  return (orderId) => {
    const owner = getActiveOfflineRuntimeScope().key;
    if (owner !== lastOwner) resetReceiptDrawerSession();
    lastOwner = owner;
    const whileOwned = (mark: (orderId: number) => void) => () => {
      if (lastOwner === owner) mark(orderId);
    };
    return {
      assertSameOwner() {
        if (getActiveOfflineRuntimeScope().key !== owner) throw new Error(QUEUE_MESSAGES.ownerChanged);
      },
      markPrinted: whileOwned(markReceiptPrintedSuccess),
      markDrawerOpened: whileOwned(markDrawerKickedSuccess),
    };
  };
}
