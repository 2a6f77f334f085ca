import type { UnknownRecord } from '@brivel/core/values';

export interface IssuedIntent {
  readonly id: string;
  readonly clientSecret: string;
  readonly orderId: number | null;
  readonly amountCents: number;
}

/** What the service has had to do with a business's card readers. Oldest first. */
export interface CardWork {
  readonly intents: IssuedIntent[];
  readonly declines: UnknownRecord[];
  readonly contacts: UnknownRecord[];
  /** Null for a store without a reader location. */
  locationId: string | null;
  /** The answer to every check for a returning card holder. */
  recognition: UnknownRecord;
}

export const noCardWork = (): CardWork => ({
  intents: [],
  declines: [],
  contacts: [],
  locationId: 'tml_test_counter',
  recognition: { enabled: false },
});
