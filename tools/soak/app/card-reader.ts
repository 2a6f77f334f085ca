import type { CardAnswer, KeyedCardSettings, ReaderPaymentIntent } from '@brivel/device';
import { createFakeCardReader, DECLINED_CARD, testDevice } from '@brivel/device/testing';
import { hasInternet, weatherAt } from '../weather';
import { pause } from './clock';
import { shop } from './shop-link';
import type { Surroundings } from './surroundings';

const FORWARD_EVERY_MS = 5000;
const OFFLINE = { code: 'NotConnectedToInternet', message: 'There is no connection.' };

/** Cards whose payments outlast the app: read by a reader, or typed into the provider's form. */
export function installCards(surroundings: Surroundings): void {
  const { life, chance } = surroundings;
  const isOnline = () => hasInternet(weatherAt(life.weatherSeed, Date.now()));
  // A life that ends the day must end.
  const isDeclined = () => life.task === 'sell' && chance.oneIn(6);
  installReader(surroundings, isOnline, isDeclined);
  installCardForm(surroundings, isOnline, isDeclined);
}

/** Without internet it stores the payments, and it reports each upload only once. */
function installReader({ life, chance, steps }: Surroundings, isOnline: () => boolean, isDeclined: () => boolean) {
  const reader = createFakeCardReader();
  const newId = () => `pi_${chance.between(1, 2 ** 31)}`;
  let declines = false;
  reader.stored.push(...life.storedOnReader);
  reader.before = async (call) => {
    await pause(call === 'collectPaymentMethod' ? 3000 : 100);
    if (call === 'collectPaymentMethod') declines = isDeclined();
    reader.card = declines ? 'declines' : 'approves';
    if (!isOnline()) reader.card = 'storesOffline';
  };

  testDevice.cardReader = {
    ...reader,
    async createPaymentIntent(params) {
      const answer = await reader.createPaymentIntent(params);
      // The fake numbers them from 1 in every process.
      return answer.paymentIntent?.id ? { paymentIntent: { ...answer.paymentIntent, id: newId() } } : answer;
    },
    async retrievePaymentIntent(clientSecret) {
      if (!isOnline()) return { error: OFFLINE };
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
    const id = intent.id ?? newId();
    const error = isDeclined() ? DECLINED_CARD : undefined;
    const outcome = error ? { status: 'requiresPaymentMethod' } : { offlineDetails: { requiresUpload: false } };
    shop('cardForwarded', id, !error);
    reader.notify({ type: 'paymentForwarded', paymentIntent: { ...intent, id, ...outcome }, error });
  }, FORWARD_EVERY_MS);
}

function installCardForm({ chance, steps }: Surroundings, isOnline: () => boolean, isDeclined: () => boolean): void {
  let settings: KeyedCardSettings | null = null;
  const find = (clientSecret: string): ReaderPaymentIntent | null => shop('findIntent', clientSecret);

  function chargeTypedCard(): CardAnswer {
    const intent = settings && find(settings.paymentIntentClientSecret);
    if (!intent) return { error: { code: 'Failed', message: 'No such payment.' } };
    if (intent.status === 'succeeded') return {};
    if (isDeclined()) return { error: DECLINED_CARD };
    steps.take('before the typed card is charged');
    shop('cardCharged', { ...intent, status: 'succeeded' });
    steps.take('after the typed card is charged');
    return chance.oneIn(8) ? { error: { ...OFFLINE, isInDoubt: true } } : {};
  }

  testDevice.keyedCard = {
    isAvailable: true,
    async init(given) {
      settings = given;
      return {};
    },
    async present() {
      await pause(8000);
      return isOnline() ? {} : { error: OFFLINE };
    },
    async confirm() {
      await pause(100);
      return isOnline() ? chargeTypedCard() : { error: OFFLINE };
    },
    async lookUp({ clientSecret }) {
      if (!isOnline()) return 'unknown';
      return find(clientSecret)?.status === 'succeeded' ? 'approved' : 'turned down';
    },
  };
}
