import { createFakeCardReader, testDevice } from '@brivel/device/testing';
import { hasInternet, weatherAt } from '../weather';
import { pause } from './clock';
import { shop } from './shop-link';
import type { Surroundings } from './surroundings';

const FORWARD_EVERY_MS = 5000;

/** A reader whose payments outlast the app. Without internet it stores them, and it reports each upload only once. */
export function installCardReader({ life, chance, steps }: Surroundings): void {
  const reader = createFakeCardReader();
  const isOnline = () => hasInternet(weatherAt(life.weatherSeed, Date.now()));
  const newId = () => `pi_${chance.between(1, 2 ** 31)}`;
  reader.stored.push(...life.storedOnReader);
  reader.before = async (call) => {
    await pause(call === 'collectPaymentMethod' ? 3000 : 100);
    reader.card = isOnline() ? 'approves' : 'storesOffline';
  };

  testDevice.cardReader = {
    ...reader,
    async createPaymentIntent(params) {
      const answer = await reader.createPaymentIntent(params);
      // The fake numbers them from 1 in every process.
      return answer.paymentIntent?.id ? { paymentIntent: { ...answer.paymentIntent, id: newId() } } : answer;
    },
    async retrievePaymentIntent(clientSecret) {
      if (!isOnline()) return { error: { code: 'NotConnectedToInternet', message: 'The reader is offline.' } };
      const intent = shop('findIntent', clientSecret);
      if (intent?.id) reader.intents.set(intent.id, intent);
      return reader.retrievePaymentIntent(clientSecret);
    },
    async confirmPaymentIntent(intent) {
      steps.take('before the card is charged');
      const answer = await reader.confirmPaymentIntent(intent);
      if (answer.paymentIntent && !answer.error) shop('cardCharged', answer.paymentIntent);
      steps.take('after the card is charged');
      return answer;
    },
  };

  setInterval(() => {
    const intent = reader.isInitialized() && isOnline() ? reader.stored.shift() : undefined;
    if (!intent) return;
    shop('cardForwarded');
    const paymentIntent = { ...intent, id: intent.id ?? newId(), offlineDetails: { requiresUpload: false } };
    reader.notify({ type: 'paymentForwarded', paymentIntent });
  }, FORWARD_EVERY_MS);
}
