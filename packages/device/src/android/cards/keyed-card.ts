import type { CardAnswer, CardError, KeyedCard } from '../../cards/cards.types';
import { unlessCharged } from '../../cards/lost-charge';
import { asAnswer, toCardAnswer } from './card-errors';

const CLOSED: CardError = { code: 'Canceled', message: 'The card form was closed.' };

// Large, and seldom used.
const library = () => import('@stripe/stripe-react-native');

function createKeyedCard(): KeyedCard {
  let clientSecret = '';

  async function step(run: () => Promise<CardAnswer>): Promise<CardAnswer> {
    // A lock takes the sheet away while its card is charged, and the next sheet brings another payment.
    const ownSecret = clientSecret;
    return unlessCharged(await asAnswer(run), async () => {
      const { paymentIntent } = await (await library()).retrievePaymentIntent(ownSecret);
      return paymentIntent?.status;
    });
  }

  return {
    isAvailable: true,
    init({ publishableKey, ...sheet }) {
      clientSecret = sheet.paymentIntentClientSecret;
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
    confirm: () => step(async () => toCardAnswer(await (await library()).confirmPaymentSheetPayment())),
  };
}

export const keyedCard = createKeyedCard();
