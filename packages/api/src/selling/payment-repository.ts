import { buildSettings } from '@brivel/core';
import { asRecord, hasText, recordsIn, trimmedText, withoutAbsent } from '@brivel/core/values';
import { device } from '@brivel/device';
import { cashierApi } from '../cashier';
import {
  type CardCustomerContact,
  type FeeQuoteRequest,
  readCardRecognition,
  readFeeQuote,
  readPaymentSession,
} from '../domains';

interface CardCharge {
  readonly storeId: number;
  readonly orderId?: number | null;
  readonly totalCents: number;
  readonly feeQuoteId?: string | number | null;
}

export interface ManualCardRequest extends CardCharge {
  readonly customerId?: number | null;
}

export interface TerminalSecretRequest extends CardCharge {
  /** Dollars. */
  readonly platformFee?: number | null;
  readonly platformFeeExpectedCents?: number | null;
  readonly email?: string | null;
}

export interface RecognitionRequest {
  readonly storeId: number;
  readonly customerId?: number | null;
  readonly email?: string | null;
  readonly phone?: string | null;
}

type ReaderPathValue = string | number;

function extractClientSecret(reply: unknown): string {
  const { clientSecret, secret } = asRecord(reply);
  const value = typeof reply === 'string' ? reply : (clientSecret ?? secret);
  if (!hasText(value)) throw new Error('Stripe did not return a PaymentIntent client secret.');
  return value;
}

function openManualCardSession(request: ManualCardRequest): Promise<unknown> {
  return cashierApi.payments.createPaymentSession(
    withoutAbsent({
      storeId: request.storeId,
      orderId: request.orderId,
      customerId: request.customerId ?? undefined,
      channel: 'mobile',
      paymentMethodFamily: 'card',
      paymentMethodType: 'card',
      amountCents: request.totalCents,
      currency: 'USD',
      idempotencyKey: device.randomUUID(),
      description: request.feeQuoteId ? `feeQuoteId:${request.feeQuoteId}` : undefined,
    }),
  );
}

/** Card-processor and fee work, for the code that takes payments. */
export const paymentRepository = {
  quoteFees: (request: FeeQuoteRequest) => cashierApi.payments.quoteFees(request).then(readFeeQuote),
  getOfflineFeePolicy: (storeId?: number | null, currency?: string) =>
    cashierApi.payments.getOfflineFeePolicy(storeId, currency),

  async getConnectionToken(storeId: number): Promise<string | null> {
    return (await cashierApi.payments.getConnectionToken(storeId)).secret || null;
  },

  /** The store's own key, else the build's. */
  async getPublishableKey(storeId: number): Promise<string> {
    const account = await cashierApi.payments.getStripeAccountForStore(storeId);
    const key = trimmedText(account?.publicKey) || buildSettings.STRIPE_PUBLISHABLE_KEY;
    if (!key) throw new Error('No Stripe publishable key is configured for this store.');
    return key;
  },

  async getDefaultStripeLocationId(storeId: number): Promise<string> {
    const locations = recordsIn(await cashierApi.payments.getStripeLocations(storeId));
    const locationId = locations.map((location) => location.locationId || location.id).find(hasText);
    if (locationId) return locationId;
    throw new Error(
      'No Stripe Terminal location is configured for this store. Add a Stripe reader location in Settings before using Tap to Pay or card readers.',
    );
  },

  createManualCardPaymentSession: (request: ManualCardRequest) =>
    openManualCardSession(request).then(readPaymentSession),

  async createManualCardClientSecret(request: ManualCardRequest): Promise<string> {
    return extractClientSecret(await openManualCardSession(request));
  },

  async createTerminalClientSecret(request: TerminalSecretRequest): Promise<string> {
    const body = withoutAbsent({
      // Cents, whatever the name suggests.
      totalAmount: request.totalCents,
      platformFee: request.platformFee ?? 0,
      platformFeeExpectedCents: request.platformFeeExpectedCents ?? undefined,
      feeQuoteId: request.feeQuoteId ?? undefined,
      orderId: request.orderId,
      idempotencyKey: device.randomUUID(),
      email: request.email || undefined,
    });
    return extractClientSecret(await cashierApi.payments.createPaymentIntentSecret(request.storeId, body));
  },

  // Recognising a returning card holder
  getRecognitionPreCheck: ({ storeId, customerId = null, email = null, phone = null }: RecognitionRequest) =>
    cashierApi.payments.getRecognitionPreCheck(storeId, { customerId, email, phone }).then(readCardRecognition),
  async recordCardCustomer(storeId: number, record: CardCustomerContact): Promise<void> {
    await cashierApi.payments.recordCardCustomer(storeId, record);
  },

  // The service doesn't name these paths' two values; they go in in the order given.
  async collectEmailOnReader(first: ReaderPathValue, second: ReaderPathValue): Promise<void> {
    await cashierApi.payments.collectEmailOnReader(first, second);
  },
  async collectPhoneOnReader(first: ReaderPathValue, second: ReaderPathValue): Promise<void> {
    await cashierApi.payments.collectPhoneOnReader(first, second);
  },
  getCollectedReaderContact: (first: ReaderPathValue, second: ReaderPathValue) =>
    cashierApi.payments.getCollectedReaderContact(first, second),
};
