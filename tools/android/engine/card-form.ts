import { asRecord } from '@brivel/core/values';
import { createCounterCalls, outOfReach } from './counter-calls';

const CARD = { paymentOption: { label: 'Visa 4242', image: '' }, didCancel: false };

/** The native half of the library for typed cards, in front of the test counter. */
export function createCardForm(readerUrl: string | undefined) {
  const ask = createCounterCalls(readerUrl);
  let clientSecret: unknown;

  return {
    getConstants: {},
    initialise: () => null,
    initPaymentSheet(settings: object) {
      clientSecret = asRecord(settings).paymentIntentClientSecret;
      return ask('initKeyedCard', settings).catch(outOfReach);
    },
    presentPaymentSheet: async () => ({ ...CARD, ...(await ask('presentKeyedCard', { clientSecret })) }),
    confirmPaymentSheetPayment: () => ask('confirmKeyedCard', { clientSecret }).catch(outOfReach),
    // The form answers its failures itself. This one's are thrown at the library.
    retrievePaymentIntent: (secret: string) => ask('retrievePaymentIntent', { clientSecret: secret }),
  };
}
