import type { CardAnswer, CardError, KeyedCard } from '../../cards/cards.types';
import { lookUpCharge, type Step, unlessCharged } from '../../cards/lost-charge';
import { asAnswer, toCardAnswer } from './card-errors';

const CLOSED: CardError = { code: 'Canceled', message: 'The card form was closed.' };

// Large, and seldom used.
const library = () => import('@stripe/stripe-react-native');

const readPayment = async (clientSecret: string) =>
  (await (await library()).retrievePaymentIntent(clientSecret)).paymentIntent;

function createKeyedCard(): KeyedCard {
  let clientSecret = '';
  let keyInUse = '';

  async function step(run: () => Promise<CardAnswer>, kind: Step = 'before the charge'): Promise<CardAnswer> {
    // A lock takes the sheet away while its card is charged, and the next sheet brings another payment.
    const ownSecret = clientSecret;
    return unlessCharged(await asAnswer(run), () => readPayment(ownSecret), kind);
  }

  return {
    isAvailable: true,
    init({ publishableKey, ...sheet }) {
      clientSecret = sheet.paymentIntentClientSecret;
      keyInUse = publishableKey;
      return step(async () => {
        const { initStripe, initPaymentSheet } = await library();
        // Each time, since a store may have a key of its own.
        await initStripe({ publishableKey, urlScheme: sheet.returnURL.split(':')[0] });
        // Else the sheet charges the card as soon as it is typed.
        return toCardAnswer(await initPaymentSheet({ ...sheet, customFlow: true }));
      });
    },
    present: () =>
      step(async () => {
        const { error, didCancel } = await (await library()).presentPaymentSheet();
        // A sheet that is closed still answers the card of an earlier try.
        return didCancel ? { error: CLOSED } : toCardAnswer({ error });
      }),
    confirm: () => step(async () => toCardAnswer(await (await library()).confirmPaymentSheetPayment()), 'charge'),
    lookUp: (payment) =>
      lookUpCharge(async () => {
        // A sheet may be open, and needs its own settings until its card is charged.
        if (keyInUse !== payment.publishableKey) {
          keyInUse = payment.publishableKey;
          await (await library()).initStripe({ publishableKey: payment.publishableKey });
        }
        return readPayment(payment.clientSecret);
      }, payment.mayBeCharging),
  };
}

export const keyedCard = createKeyedCard();
