import { createWriteChain } from '@brivel/core';
import { numberOr, parseJson, recordsIn, textOf } from '@brivel/core/values';
import { device } from '@brivel/device';

/** The reader's word on a payment that it has uploaded. What it didn't name is empty. */
export interface ForwardedNotice {
  readonly id: string;
  readonly correlationId: string;
  /** Given when Stripe has turned the card down. */
  readonly declinedBecause?: string;
}

const KEY = 'brivel_stripe_forwarded_unclaimed';
const KEPT_MS = 30 * 86_400_000;

/**
 * The reader reports an upload once, whoever is signed in then. A notice that finds no payment waits here for the
 * account that took the card. Neither operation fails: nobody who calls them could do anything about it.
 */
export function createUnclaimedNotices() {
  const inTurn = createWriteChain();
  const warn = (error: unknown) => device.log.warn('The unclaimed card uploads could not be updated.', error);

  async function read() {
    return recordsIn(parseJson(await device.storage.getItem(KEY))).map(
      ({ id, correlationId, declinedBecause, at }) => ({
        id: textOf(id),
        correlationId: textOf(correlationId),
        declinedBecause: textOf(declinedBecause) || undefined,
        at: numberOr(at, 0),
      }),
    );
  }
  const isFresh = ({ at }: { at: number }) => at > device.clock.now() - KEPT_MS;

  return {
    remember: (notice: ForwardedNotice): Promise<void> =>
      inTurn(async () => {
        const others = (await read()).filter((kept) => isFresh(kept) && kept.id !== notice.id);
        await device.storage.setItem(KEY, JSON.stringify([...others, { ...notice, at: device.clock.now() }]));
      }).catch(warn),

    /** Offers each notice in turn, and forgets those that `claim` has taken. */
    offer: (claim: (notice: ForwardedNotice) => Promise<boolean>): Promise<void> =>
      inTurn(async () => {
        const all = await read();
        const left = [];
        for (const notice of all.filter(isFresh)) if (!(await claim(notice))) left.push(notice);
        if (left.length < all.length) await device.storage.setItem(KEY, JSON.stringify(left));
      }).catch(warn),
  };
}

export type UnclaimedNotices = ReturnType<typeof createUnclaimedNotices>;
