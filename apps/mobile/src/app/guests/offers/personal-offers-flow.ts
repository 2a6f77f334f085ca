import { brivelApi } from '@brivel/api';
import { createLatest, createStore } from '@brivel/core';
import type { MarketingOffer } from '@brivel/records';

interface PersonalOffersState {
  readonly phase: 'closed' | 'loading' | 'listed' | 'failed';
  readonly offers: readonly MarketingOffer[];
}

const CLOSED: PersonalOffersState = { phase: 'closed', offers: [] };

/** The offers of one guest at one store, read anew at each opening. */
export function createPersonalOffersFlow(guestId: number, storeId: number) {
  const store = createStore(CLOSED);
  const loads = createLatest();

  async function open(): Promise<void> {
    if (store.getState().phase !== 'closed') return;
    const isCurrent = loads.begin();
    store.setState({ phase: 'loading' });
    // The sheet has one sentence for every failure.
    const offers = await brivelApi.marketing.fetchGuestOffers(guestId, storeId).catch(() => null);
    if (isCurrent()) store.setState(Array.isArray(offers) ? { phase: 'listed', offers } : { phase: 'failed' });
  }

  function close(): void {
    loads.cancel();
    store.setState(CLOSED);
  }

  return { getState: store.getState, subscribe: store.subscribe, open, close };
}
