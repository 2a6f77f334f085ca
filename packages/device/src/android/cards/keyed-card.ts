import type { CardAnswer, KeyedCard } from '../../cards/cards.types';
import { asAnswer, toCardAnswer } from './card-errors';

// Large, and seldom used.
const library = () => import('@stripe/stripe-react-native');

export const keyedCard: KeyedCard = {
  isAvailable: true,
  init: ({ publishableKey, ...sheet }) =>
    asAnswer(async (): Promise<CardAnswer> => {
      const { initStripe, initPaymentSheet } = await library();
      // Each time, since a store may have a key of its own.
      await initStripe({ publishableKey, urlScheme: sheet.returnURL.split(':')[0] });
      return toCardAnswer(await initPaymentSheet(sheet));
    }),
  present: () => asAnswer(async () => toCardAnswer(await (await library()).presentPaymentSheet())),
};
