import type { UnknownRecord } from '@brivel/core/values';

export interface IssuedIntent {
  readonly id: string;
  readonly clientSecret: string;
  readonly orderId: number | null;
  readonly amountCents: number;
}

/** To play the terminal on which the code is entered, set its status to "PAIRED" and give it a device id. */
export interface IssuedDeviceCode {
  readonly deviceCodeId: string;
  readonly code: string;
  readonly pairBy: string;
  readonly stationId: number | null;
  readonly displayName: string;
  status: string;
  deviceId: string | null;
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
  stripeAccounts: string[];
  squareEnvironment: 'PRODUCTION' | 'SANDBOX';
  readonly squareCodes: IssuedDeviceCode[];
}

export const noCardWork = (): CardWork => ({
  intents: [],
  declines: [],
  contacts: [],
  locationId: 'tml_test_counter',
  recognition: { enabled: false },
  stripeAccounts: ['acct_test_counter'],
  squareEnvironment: 'PRODUCTION',
  squareCodes: [],
});
