/*
 * Talks to the service about Stripe's readers: tokens to connect them, payment intents, contact
 * details for recognising card holders, and reader settings. The two methods that return a bare
 * secret check the reply and throw when it has the wrong shape; the others return it as it came.
 * Three kinds of options set the calls apart: no caching for tokens, a mutation name for some
 * changes, and a longer time for reader actions sent as GETs.
 */
import { asRecord, isRecord } from '@brivel/core/values';
import { Endpoint, type Id, type PathValue, type RecognitionContact } from '../../paths';
import { LONG_WORK, mutation, NO_CACHE, type RequestBody, type ServiceCalls } from '../support';

/** Stripe's card readers. Where the service doesn't name a path's values, they go in in the order given. */
export function stripeTerminalOperations(api: ServiceCalls) {
  return {
    // A connection token works once: a kept or shared one would fail the next reader connection.
    async fetchStripeConnectionSecret(storeId: Id): Promise<string> {
      // Without NO_CACHE a second connection could be given the first one's token. With it, two
      // calls made at the same moment still get two tokens.
      const { secret } = asRecord(await api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_CONNECTION_TOKEN(storeId), NO_CACHE));
      // Thrown here, a malformed reply is reported by the name of its request and not later as an
      // obscure connection failure.
      if (typeof secret !== 'string') throw new Error('Unexpected connection_token response.');
      return secret;
    },
    // The reply is returned whole, so the caller has to take the secret out and check it.
    fetchStripeConnectionTokenPlatform: (storeId: Id) =>
      api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_CONNECTION_TOKEN_PLATFORM(storeId), NO_CACHE),
    fetchStripeConnectionTokenBrivel: () => api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_CONNECTION_TOKEN_BRIVEL, NO_CACHE),

    // Payment intents
    async fetchPaymentIntentClientSecret(storeId: Id, body: RequestBody): Promise<string | null> {
      const secretPath = Endpoint.PAYMENT_GATEWAY_STRIPE_CLIENT_SECRET(storeId);
      // The type argument is a promise to the compiler only, which is why the shape is tested
      // again below.
      const reply = await api.post<{ clientSecret?: string | null }>(secretPath, body);
      // Null is a valid answer and is passed on, but a missing member is an error: { clientSecret:
      // null } gives null, while {} and the bare text 'cs' throw.
      if (!isRecord(reply) || reply.clientSecret === undefined) throw new Error('Unexpected client_secret response.');
      return reply.clientSecret;
    },
    fetchPaymentIntentClientSecretPlatform: (storeId: Id, body: RequestBody) =>
      api.post(Endpoint.PAYMENT_GATEWAY_STRIPE_CLIENT_SECRET_PLATFORM(storeId), body),
    fetchStripePaymentIntentStatus: (id: Id, paymentIntentId: string) =>
      api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_PAYMENT_INTENT_STATUS(id, paymentIntentId)),
    // Changes the intent, so it goes out as a named mutation, unlike the status request above,
    // which only reads.
    cancelStripePaymentIntent: (id: Id, paymentIntentId: string) =>
      api.post(
        Endpoint.PAYMENT_GATEWAY_STRIPE_PAYMENT_INTENT_CANCEL(id, paymentIntentId),
        {},
        mutation('cancelStripePaymentIntent'),
      ),

    // Recognising a returning card holder
    fetchRecognitionPreCheck: (storeId: Id, contact: RecognitionContact) =>
      api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_RECOGNITION_PRECHECK(storeId, contact)),
    recordCardCustomer: (storeId: Id, body: RequestBody) =>
      api.post(Endpoint.PAYMENT_GATEWAY_STRIPE_RECOGNITION_RECORD(storeId), body),
    // Only asks the reader to collect the address. What the customer enters is fetched by a
    // separate request.
    collectEmailOnReader: (first: PathValue, second: PathValue) =>
      api.post(Endpoint.PAYMENT_GATEWAY_STRIPE_READER_COLLECT_EMAIL(first, second), {}),
    collectPhoneOnReader: (first: PathValue, second: PathValue) =>
      api.post(Endpoint.PAYMENT_GATEWAY_STRIPE_READER_COLLECT_PHONE(first, second), {}),
    // Serves both collecting calls, although its endpoint is named after the email alone.
    fetchCollectedReaderContact: (first: PathValue, second: PathValue) =>
      api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_READER_COLLECTED_EMAIL(first, second)),

    // Locations, readers and their settings
    fetchStripeLocationsForStore: (storeId: Id) => api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_LOCATION(storeId)),
    // Shares its path with the list of locations, so the verb alone decides between reading and
    // creating.
    createStripeLocation: (storeId: Id, body: RequestBody) =>
      api.post(Endpoint.PAYMENT_GATEWAY_STRIPE_LOCATION(storeId), body),
    fetchStripeReaders: (id: Id) => api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_READERS(id)),
    updateStripeReaderCellular: (first: PathValue, second: PathValue, enabled: boolean) =>
      api.put(
        Endpoint.PAYMENT_GATEWAY_STRIPE_READER_CELLULAR(first, second),
        { enabled },
        mutation('updateStripeReaderCellular'),
      ),
    fetchStripeReaderTipSettings: (id: Id) => api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_READER_TIPS(id)),
    saveStripeReaderTipSettings: (id: Id, body: RequestBody) =>
      api.put(Endpoint.PAYMENT_GATEWAY_STRIPE_READER_TIPS(id), body),
    fetchCardReaderReconciliationSettings: (id: Id) => api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_RECONCILIATION(id)),
    // The flag is wrapped in an object because the service expects a named member, whereas the tip
    // settings are sent as the caller built them.
    saveCardReaderReconciliationSettings: (id: Id, enabled: boolean) =>
      api.put(Endpoint.PAYMENT_GATEWAY_STRIPE_RECONCILIATION(id), { enabled }),

    // The service takes these actions as GETs, so a repeat within five seconds is answered from the cache. They have a
    // change's time: cut off, nobody knows what the reader did.
    registerStripeReader: (first: PathValue, second: PathValue, third: PathValue, fourth: PathValue) =>
      api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_REGISTER_READER(first, second, third, fourth), LONG_WORK),
    processStripeReaderPayment: (first: PathValue, second: PathValue, third: PathValue) =>
      api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_READER_PROCESS_PAYMENT(first, second, third), LONG_WORK),
    // A plain read that can simply be asked again, so it doesn't need the longer time of the
    // actions around it.
    fetchStripeReaderStatus: (first: PathValue, second: PathValue) =>
      api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_READER_STATUS(first, second)),
    cancelStripeReaderAction: (first: PathValue, second: PathValue) =>
      api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_READER_CANCEL(first, second), LONG_WORK),
  };
}
