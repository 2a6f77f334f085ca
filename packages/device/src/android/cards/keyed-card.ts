import type { CardAnswer, CardError, KeyedCard } from '../../cards/cards.types';
import { asAnswer, toCardAnswer } from './card-errors';

const CLOSED: CardError = { code: 'Canceled', message: 'The card form was closed.' };

// Large, and seldom used.
const library = () => import('@stripe/stripe-react-native');

export const keyedCard: KeyedCard = {
  isAvailable: true,
  init: ({ publishableKey, ...sheet }) =>
    asAnswer(async (): Promise<CardAnswer> => {
      const { initStripe, initPaymentSheet } = await library();
      // Each time, since a store may have a key of its own.
      await initStripe({ publishableKey, urlScheme: sheet.returnURL.split(':')[0] });
      // Else the sheet charges the card as soon as it is typed.
      return toCardAnswer(await initPaymentSheet({ ...sheet, customFlow: true }));
    }),
  present: () =>
    asAnswer(async (): Promise<CardAnswer> => {
      const { error, didCancel } = await (await library()).presentPaymentSheet();
      // A sheet that is closed still answers the card of an earlier try.
      return didCancel ? { error: CLOSED } : toCardAnswer({ error });
    }),
  confirm: () => asAnswer(async () => toCardAnswer(await (await library()).confirmPaymentSheetPayment())),
};
