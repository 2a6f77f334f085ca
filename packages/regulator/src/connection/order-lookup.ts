import { brivelApi, readRldOrderLookup, type RldOrderLookupResult } from '@brivel/api';
import { createStore } from '@brivel/core';
import { errorMessage, positiveIdOf } from '@brivel/core/values';

export type RldLookupKind = 'ticket' | 'order' | 'internal';

export interface RldOrderLookupState {
  readonly lookupKind: RldLookupKind;
  readonly lookupText: string;
  readonly lookupResult: RldOrderLookupResult | null;
  readonly lookupBusy: boolean;
  readonly lookupError: string | null;
}

const NOT_FOUND = 'The RLD order could not be found.';

const QUERY_FIELDS = {
  ticket: 'retailDispenseTicketId',
  order: 'orderNumber',
  internal: 'dispenseInternalRequestId',
} as const;

export type RldOrderLookup = ReturnType<typeof createRldOrderLookup>;

/** Finds one of a store's dispenses at the regulator itself. It changes nothing. */
export function createRldOrderLookup(storeId: number) {
  const { getState, setState, subscribe } = createStore<RldOrderLookupState>({
    lookupKind: 'ticket',
    lookupText: '',
    lookupResult: null,
    lookupBusy: false,
    lookupError: null,
  });

  async function lookupOrder(): Promise<void> {
    const { lookupKind, lookupText, lookupBusy } = getState();
    const text = lookupText.trim();
    if (!text || lookupBusy) return;
    const value = lookupKind === 'ticket' ? positiveIdOf(text) : text;
    if (value === null) return setState({ lookupError: 'Enter a valid RLD retail dispense ticket ID.' });

    setState({ lookupBusy: true, lookupError: null, lookupResult: null });
    try {
      const reply = await brivelApi.cannabisCompliance.orderLookup(storeId, { [QUERY_FIELDS[lookupKind]]: value });
      const lookupResult = readRldOrderLookup(reply);
      setState({ lookupResult, lookupError: lookupResult ? null : NOT_FOUND, lookupBusy: false });
    } catch (error) {
      setState({ lookupError: errorMessage(error, NOT_FOUND), lookupBusy: false });
    }
  }

  return {
    getState,
    subscribe,
    lookupOrder,
    chooseKind: (lookupKind: RldLookupKind): void => setState({ lookupKind, lookupResult: null, lookupError: null }),
    type: (lookupText: string): void => setState({ lookupText }),
  };
}
