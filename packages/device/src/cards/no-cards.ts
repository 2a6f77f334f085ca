import type { CardError, CardReader, KeyedCard } from './cards.types';

export const NO_CARDS: CardError = { code: 'CardsUnavailable', message: "Cards can't be taken on this device." };

const refuse = async () => ({ error: NO_CARDS });

export const noCardReader: CardReader = {
  isAvailable: false,
  configure: () => undefined,
  readerHostTokenProvider: async () => null,
  initialize: refuse,
  isInitialized: () => false,
  subscribe: () => () => undefined,
  discoverReaders: refuse,
  cancelDiscovering: refuse,
  connectReader: refuse,
  getConnectedReader: async () => null,
  disconnectReader: refuse,
  clearCredentials: refuse,
  getOfflineStatus: () => Promise.reject(new Error(NO_CARDS.message)),
  createPaymentIntent: refuse,
  retrievePaymentIntent: refuse,
  collectPaymentMethod: refuse,
  confirmPaymentIntent: refuse,
  cancelCollectPaymentMethod: refuse,
  cancelConfirmPaymentIntent: refuse,
};

export const noKeyedCard: KeyedCard = {
  isAvailable: false,
  init: refuse,
  present: refuse,
  confirm: refuse,
  lookUp: async () => 'unknown',
};
