import { authStore, createWriteChain } from '@brivel/core';
import { asList, asRecord, isFiniteNumber, parseJson, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import { paymentNotStored } from '../reconcile/card-at-sheet';

/**
 * The PaymentIntent of an order's card, kept so that another try resumes it, or Stripe can be asked what became of it.
 */
export interface StripeTerminalAttempt {
  readonly orderId: number;
  readonly storeId: number;
  readonly totalCents: number;
  readonly clientSecret: string;
  readonly paymentIntentId: string;
  /** ISO 8601. */
  readonly createdAt: string;
  /** Each business counts its own orders. Older attempts don't name theirs. */
  readonly business?: string;
  /** Of a typed card, which no reader can resume. Stripe is asked about it with this. */
  readonly publishableKey?: string;
}

type OrderOfAttempt = Pick<StripeTerminalAttempt, 'orderId' | 'storeId' | 'business'>;

const KEY = 'brivel:stripe-terminal-attempts:v1';

export function stripePaymentIntentIdFromClientSecret(clientSecret: string | null | undefined): string | null {
  const secret = trimmedText(clientSecret);
  const end = secret.indexOf('_secret_');
  return end > 0 ? secret.slice(0, end) : null;
}

function isAttempt(value: unknown): value is StripeTerminalAttempt {
  const { orderId, storeId, totalCents, clientSecret, paymentIntentId, createdAt } = asRecord(value);
  return (
    [orderId, storeId, totalCents].every(isFiniteNumber) &&
    [clientSecret, paymentIntentId, createdAt].every((text) => typeof text === 'string')
  );
}

const attemptsIn = (text: string | null) => asList(parseJson(text)).filter(isAttempt);
const currentBusiness = () => trimmedText(authStore.getState().tenantSlug).toLowerCase();

const isForSameOrder = (one: OrderOfAttempt, other: OrderOfAttempt) =>
  one.orderId === other.orderId &&
  one.storeId === other.storeId &&
  (one.business ?? other.business) === (other.business ?? one.business);

/** Client secrets never go into plain storage. Without a secure store they last as long as the process. */
export function createReaderAttempts() {
  const inTurn = createWriteChain();
  let inMemory: string | null = null;
  let plainCopyIsGone = false;

  const readText = async () => (device.secrets ? device.secrets.getItem(KEY) : inMemory);

  async function write(attempts: readonly StripeTerminalAttempt[]): Promise<void> {
    if (device.secrets) await device.secrets.setItem(KEY, JSON.stringify(attempts));
    else inMemory = JSON.stringify(attempts);
  }

  async function movePlainCopy(): Promise<void> {
    const plain = await device.storage.getItem(KEY);
    if (plain !== null) {
      const held = attemptsIn(await readText());
      const others = attemptsIn(plain).filter((old) => !held.some((one) => isForSameOrder(one, old)));
      await write([...others, ...held]);
      await device.storage.removeItem(KEY);
    }
    plainCopyIsGone = true;
  }

  /** Neither failure may stop every card payment of this device. Whether a card was charged is known elsewhere. */
  async function read(): Promise<StripeTerminalAttempt[]> {
    const warn = (error: unknown) => {
      device.log.warn('The saved reader attempts could not be read.', error);
      return null;
    };
    if (!plainCopyIsGone) await movePlainCopy().catch(warn);
    return attemptsIn(await readText().catch(warn));
  }

  return {
    findReusableStripeTerminalAttempt: (orderId: number, storeId: number, totalCents: number) =>
      inTurn(async (): Promise<StripeTerminalAttempt | null> => {
        const order = { orderId, storeId, business: currentBusiness() };
        const [newest] = (await read())
          .filter((one) => isForSameOrder(one, order) && one.totalCents === totalCents && !one.publishableKey)
          .sort((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt));
        return newest ?? null;
      }),

    saveStripeTerminalAttempt: (given: Omit<StripeTerminalAttempt, 'paymentIntentId' | 'createdAt' | 'business'>) =>
      inTurn(async (): Promise<StripeTerminalAttempt> => {
        const paymentIntentId = stripePaymentIntentIdFromClientSecret(given.clientSecret);
        if (!paymentIntentId) throw new Error('Stripe did not return a valid PaymentIntent client secret.');
        const createdAt = new Date(device.clock.now()).toISOString();
        const attempt = { ...given, paymentIntentId, createdAt, business: currentBusiness() };
        const others = (await read()).filter(
          (one) => !isForSameOrder(one, attempt) && one.paymentIntentId !== paymentIntentId,
        );
        await write([...others, attempt]).catch((cause: unknown) => {
          throw paymentNotStored(cause);
        });
        return attempt;
      }),

    /** To ask Stripe what became of a card. */
    findAttempt: (paymentIntentId: string) =>
      inTurn(async () => (await read()).find((one) => one.paymentIntentId === paymentIntentId)),

    removeStripeTerminalAttempt: (paymentIntentId: string) =>
      inTurn(async () => {
        const attempts = await read();
        // A list that couldn't be read looks empty, and writing that would forget every other order's attempt.
        if (attempts.length > 0) await write(attempts.filter((one) => one.paymentIntentId !== paymentIntentId));
      }),
  };
}

export const {
  findReusableStripeTerminalAttempt,
  saveStripeTerminalAttempt,
  removeStripeTerminalAttempt,
  findAttempt,
} = createReaderAttempts();

/**
 * For a card that is on its order: a later charge of the same amount, after a refund say, would take it for its own. Never
 * fails.
 */
export const forgetAttempt = (paymentIntentId: string): Promise<void> =>
  removeStripeTerminalAttempt(paymentIntentId).catch((error: unknown) =>
    device.log.warn('A recorded card is still kept to be resumed.', error),
  );
