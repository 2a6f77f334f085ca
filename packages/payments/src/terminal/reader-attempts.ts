import { createWriteChain } from '@brivel/core';
import { asList, asRecord, isFiniteNumber, parseJson, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';

/** The PaymentIntent that a reader payment of an order uses, kept so that another try resumes it. */
export interface StripeTerminalAttempt {
  readonly orderId: number;
  readonly storeId: number;
  readonly totalCents: number;
  readonly clientSecret: string;
  readonly paymentIntentId: string;
  /** ISO 8601. */
  readonly createdAt: string;
  /** Its card was handed to Stripe, which has yet to say what became of it. */
  readonly isUnanswered?: boolean;
}

const KEY = 'brivel:stripe-terminal-attempts:v1';

/** By then the service has long heard from Stripe, and a reader that can't ask any more must not bar the order for good. */
const ANSWER_DUE_MS = 24 * 60 * 60_000;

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
      const others = attemptsIn(plain).filter((old) => !held.some(({ orderId }) => orderId === old.orderId));
      await write([...others, ...held]);
      await device.storage.removeItem(KEY);
    }
    plainCopyIsGone = true;
  }

  async function read(): Promise<StripeTerminalAttempt[]> {
    const warn = (error: unknown) => {
      device.log.warn('The saved reader attempts could not be read.', error);
      return null;
    };
    // Neither failure may stop every card payment of this device.
    if (!plainCopyIsGone) await movePlainCopy().catch(warn);
    return attemptsIn(await readText().catch(warn));
  }

  return {
    findReusableStripeTerminalAttempt: (orderId: number, storeId: number, totalCents: number) =>
      inTurn(async (): Promise<StripeTerminalAttempt | null> => {
        const [newest] = (await read())
          .filter((one) => one.orderId === orderId && one.storeId === storeId && one.totalCents === totalCents)
          .sort((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt));
        return newest ?? null;
      }),

    saveStripeTerminalAttempt: (given: Omit<StripeTerminalAttempt, 'paymentIntentId' | 'createdAt'>) =>
      inTurn(async (): Promise<StripeTerminalAttempt> => {
        const paymentIntentId = stripePaymentIntentIdFromClientSecret(given.clientSecret);
        if (!paymentIntentId) throw new Error('Stripe did not return a valid PaymentIntent client secret.');
        const attempt = { ...given, paymentIntentId, createdAt: new Date(device.clock.now()).toISOString() };
        const others = (await read()).filter(
          (one) => one.orderId !== given.orderId && one.paymentIntentId !== paymentIntentId,
        );
        await write([...others, attempt]);
        return attempt;
      }),

    findUnansweredAttempt: (orderId: number) =>
      inTurn(async (): Promise<StripeTerminalAttempt | null> => {
        const isDue = ({ createdAt }: StripeTerminalAttempt) =>
          Math.abs(device.clock.now() - Date.parse(createdAt)) < ANSWER_DUE_MS;
        return (await read()).find((one) => one.orderId === orderId && one.isUnanswered && isDue(one)) ?? null;
      }),

    /** Never fails: the customer is waiting, and only a safeguard is lost. */
    noteUnanswered: (paymentIntentId: string, isUnanswered: boolean): Promise<void> =>
      inTurn(async () => {
        const attempts = await read();
        const isDue = (one: StripeTerminalAttempt) =>
          one.paymentIntentId === paymentIntentId && (one.isUnanswered ?? false) !== isUnanswered;
        if (attempts.some(isDue)) await write(attempts.map((one) => (isDue(one) ? { ...one, isUnanswered } : one)));
      }).catch((error: unknown) => device.log.warn('A card without an answer could not be noted.', error)),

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
  findUnansweredAttempt,
  noteUnanswered,
} = createReaderAttempts();

/**
 * For a card that is on its order: a later charge of the same amount, after a refund say, would take it for its own.
 * Never fails.
 */
export const forgetRecordedCard = (paymentIntentId: string): Promise<void> =>
  removeStripeTerminalAttempt(paymentIntentId).catch((error: unknown) =>
    device.log.warn('A recorded card is still kept to be resumed.', error),
  );
