import type { Stop } from '../device.types';

/** Besides these it may carry the charge's decline facts (`apiError`, `paymentIntent` and more), in any spelling. */
export interface CardError {
  readonly code: string;
  readonly message: string;
  readonly nativeErrorCode?: string;
  readonly underlyingError?: { readonly code?: string; readonly message?: string };
  /** Of a typed card: nobody could say whether it was charged. */
  readonly isInDoubt?: boolean;
  readonly [fact: string]: unknown;
}

/** The answer of a call that gives nothing when it succeeds. */
export interface CardAnswer {
  readonly error?: CardError;
}

export type ReaderDiscoveryMethod = 'internet' | 'appsOnDevices' | 'tapToPay' | 'bluetoothScan';

export interface Reader {
  readonly id?: string;
  readonly label?: string;
  readonly deviceType: string;
  readonly serialNumber: string;
  /** "offline", or another value. */
  readonly status?: string;
}

export interface DiscoverReadersParams {
  readonly discoveryMethod: ReaderDiscoveryMethod;
  readonly simulated: boolean;
  readonly locationId?: string;
}

export interface ConnectReaderParams {
  readonly discoveryMethod: ReaderDiscoveryMethod;
  readonly reader: Reader;
  readonly locationId?: string;
  readonly merchantDisplayName?: string;
  readonly tosAcceptancePermitted?: boolean;
  readonly autoReconnectOnUnexpectedDisconnect?: boolean;
}

export interface OfflineAmounts {
  /** Cents by lower-case currency code. */
  readonly offlinePaymentAmountsByCurrency: Readonly<Record<string, number | undefined>>;
}

export interface ReaderOfflineStatus {
  readonly sdk: OfflineAmounts;
  /** Absent while no reader is connected. */
  readonly reader?: OfflineAmounts;
}

/** Hand an intent back as it was given: the reader knows it by members that are not listed here. */
export interface ReaderPaymentIntent {
  /** Both are missing while the intent exists only on this device. */
  readonly stripeId?: string | null;
  readonly id?: string | null;
  /** "requiresPaymentMethod", "requiresConfirmation", "requiresCapture", "succeeded", "canceled" or another value. */
  readonly status?: string;
  readonly amount?: number;
  readonly currency?: string;
  readonly metadata?: Readonly<Record<string, string | undefined>>;
  readonly offlineDetails?: { readonly requiresUpload: boolean };
}

export interface CreatePaymentIntentParams {
  /** Cents. */
  readonly amount: number;
  /** Lower case. */
  readonly currency: string;
  readonly captureMethod: 'automatic';
  readonly offlineBehavior: 'require_online' | 'prefer_online';
  readonly applicationFeeAmount?: number;
  readonly metadata?: Readonly<Record<string, string>>;
}

export interface PaymentIntentAnswer extends CardAnswer {
  readonly paymentIntent?: ReaderPaymentIntent;
}

export type CardReaderNotice =
  /** The whole running list, at each change. */
  | { readonly type: 'readersDiscovered'; readonly readers: readonly Reader[] }
  | { readonly type: 'offlineStatusChanged'; readonly status: ReaderOfflineStatus }
  | { readonly type: 'paymentForwarded'; readonly paymentIntent: ReaderPaymentIntent; readonly error?: CardError }
  | { readonly type: 'forwardingFailed'; readonly error?: CardError };

export type ConnectionTokenProvider = () => Promise<string>;

export interface CardReaderSettings {
  /** Asked whenever a token is needed. */
  readonly tokenProvider: ConnectionTokenProvider;
  readonly logLevel: 'error';
}

/** Card readers and Tap to Pay. What goes wrong is an answer's `error`; only `getOfflineStatus` fails instead. */
export interface CardReader {
  /** False where no card can be taken; every call then answers an error that says so. */
  readonly isAvailable: boolean;
  /** Before `initialize`; a later call replaces the settings. */
  configure(settings: CardReaderSettings): void;
  /** On a smart reader, the provider by which it serves its own tokens. Give it to `configure` as it is, unwrapped. */
  readerHostTokenProvider(): Promise<ConnectionTokenProvider | null>;
  initialize(): Promise<CardAnswer>;
  isInitialized(): boolean;
  subscribe(listener: (notice: CardReaderNotice) => void): Stop;

  /** The readers arrive as notices. */
  discoverReaders(params: DiscoverReadersParams): Promise<CardAnswer>;
  cancelDiscovering(): Promise<CardAnswer>;
  connectReader(params: ConnectReaderParams): Promise<CardAnswer & { readonly reader?: Reader }>;
  getConnectedReader(): Promise<Reader | null>;
  disconnectReader(): Promise<CardAnswer>;
  /** Disconnects the reader too. Whoever connects next needs a token of their own. */
  clearCredentials(): Promise<CardAnswer>;
  /** Fails when it can't be read: unknown amounts must not pass for none. */
  getOfflineStatus(): Promise<ReaderOfflineStatus>;

  createPaymentIntent(params: CreatePaymentIntentParams): Promise<PaymentIntentAnswer>;
  retrievePaymentIntent(clientSecret: string): Promise<PaymentIntentAnswer>;
  collectPaymentMethod(paymentIntent: ReaderPaymentIntent): Promise<PaymentIntentAnswer>;
  confirmPaymentIntent(paymentIntent: ReaderPaymentIntent): Promise<PaymentIntentAnswer>;
  cancelCollectPaymentMethod(): Promise<CardAnswer>;
  cancelConfirmPaymentIntent(): Promise<CardAnswer>;
}

export interface KeyedCardSettings {
  readonly publishableKey: string;
  readonly merchantDisplayName: string;
  readonly paymentIntentClientSecret: string;
  readonly allowsDelayedPaymentMethods: boolean;
  readonly applePay?: { readonly merchantCountryCode: string };
  readonly googlePay?: {
    readonly merchantCountryCode: string;
    readonly currencyCode: string;
    readonly testEnv: boolean;
    readonly label: string;
  };
  readonly returnURL: string;
  readonly defaultBillingDetails?: { readonly name: string };
}

export interface ChargeToLookUp {
  readonly publishableKey: string;
  readonly clientSecret: string;
  /** So short ago that the card provider may still be at it. */
  readonly mayBeCharging: boolean;
}

/** What the card provider says of a charge. It may still end either way after "unknown". */
export type LookedUpCharge = 'approved' | 'turned down' | 'unknown';

/** The card provider's own sheet, in which a card is typed. */
export interface KeyedCard {
  readonly isAvailable: boolean;
  init(settings: KeyedCardSettings): Promise<CardAnswer>;
  /** No error means that a card was typed. It isn't charged yet. */
  present(): Promise<CardAnswer>;
  /** Charges the typed card. No error means that the intent of the last `init` was confirmed. */
  confirm(): Promise<CardAnswer>;
  /** Of a payment whose answer was lost, with the app that waited for it perhaps. Never fails. */
  lookUp(payment: ChargeToLookUp): Promise<LookedUpCharge>;
}
