import { abortError } from '@brivel/api';
import type { OfflineRuntimeScope } from '@brivel/core';
import { device, type PaymentIntentAnswer, type Reader, type ReaderPaymentIntent } from '@brivel/device';
import { acceptNativeCard, beginNativeCard, releaseNativeCard } from '@brivel/offline';
import { normalizeStripePaymentIssue } from '../issues';
import { type CardAtSheet, createStripeOfflineCorrelationId } from '../reconcile';
import {
  ensureStripeTerminalInitialized,
  readerOwnership,
  removeStripeTerminalAttempt,
  stripePaymentIntentIdFromClientSecret,
} from '../terminal';
import { idOf, isApproved, lacksCard } from '../terminal/intent-status';
import { TERMINAL_OFFLINE_LIMITS } from '../terminal/terminal-service';
import { connectSuitableReader } from './find-reader';
import { refuseIfOrderChanged } from './last-look';
import { type ChargeReading, isStoredOffline, readCharge } from './read-charge';
import type { ApprovedReaderPayment, ReaderCharge, ReaderRun } from './reader-payment.types';
import { currencyOf, metadataOf, takenPayment } from './taken-payment';

/** Fixed when the payment begins, so that it stays its cashier's. */
interface Books {
  readonly scope: OfflineRuntimeScope;
  readonly card: CardAtSheet;
}

const OFFLINE_READER_TYPES = new Set([
  'stripeM2',
  'wisePad3',
  'wisePad3s',
  'wisePosE',
  'wisePosEDevkit',
  'stripeS700',
  'stripeS710',
  'stripeS700Devkit',
  'stripeS710Devkit',
]);

function intentFrom(
  { clientSecret }: ReaderCharge,
  { error, paymentIntent }: PaymentIntentAnswer,
  fallbackMessage: string,
  current?: ReaderPaymentIntent,
): ReaderPaymentIntent {
  if (paymentIntent && !error) return paymentIntent;
  throw normalizeStripePaymentIssue(error, { fallbackMessage, clientSecret, paymentIntent: paymentIntent ?? current });
}

/** An earlier try may have charged the card, or may yet. Only an intent that still lacks a card goes to the reader. */
async function resume(
  run: ReaderRun,
  { card }: Books,
  clientSecret: string,
): Promise<{ intent?: ReaderPaymentIntent; paidId?: string }> {
  run.show('discovering', 'Checking the existing payment...');
  const answer = await device.cardReader.retrievePaymentIntent(clientSecret);
  const intent = intentFrom(run.charge, answer, 'Could not retrieve the existing Stripe Terminal PaymentIntent.');
  run.assertWanted();

  const { status } = intent;
  const id = idOf(intent) ?? stripePaymentIntentIdFromClientSecret(clientSecret);
  if (lacksCard(intent)) return { intent };
  if (isApproved(intent)) {
    if (!id) throw new Error('The approved Stripe payment has no PaymentIntent id.');
    return { paidId: id };
  }
  if (status !== 'canceled') {
    throw new Error(`The existing reader payment is still ${status}. Retry shortly; do not charge again.`);
  }
  if (id) await card.forget(id);
  if (id) await removeStripeTerminalAttempt(id);
  throw new Error('The previous reader payment was canceled. Close this window and start a new payment.');
}

async function assertMayStoreOffline(charge: ReaderCharge, reader: Reader): Promise<void> {
  if (!OFFLINE_READER_TYPES.has(reader.deviceType)) throw new Error('This reader does not support offline payments.');
  if (charge.mode !== 'card_present') throw new Error('Offline payment requires a supported card reader.');
  const status = await device.cardReader.getOfflineStatus();
  const held = [status.sdk, status.reader].map((one) => one?.offlinePaymentAmountsByCurrency[currencyOf(charge)] ?? 0);
  if (Math.max(...held) + charge.totalCents > TERMINAL_OFFLINE_LIMITS.maxCumulative) {
    throw new Error('The Stripe offline exposure limit is reached.');
  }
}

async function createIntent(charge: ReaderCharge, correlationId: string): Promise<ReaderPaymentIntent> {
  const offlineBehavior = charge.requireOnline ? 'require_online' : 'prefer_online';
  const fee = charge.platformFeeCents ?? 0;
  const answer = await device.cardReader.createPaymentIntent({
    amount: charge.totalCents,
    currency: currencyOf(charge),
    captureMethod: 'automatic',
    offlineBehavior,
    ...(fee > 0 && { applicationFeeAmount: fee }),
    metadata: { ...metadataOf(charge, correlationId), brivel_offline_behavior: offlineBehavior },
  });
  return intentFrom(charge, answer, 'Could not create Stripe Terminal PaymentIntent.');
}

/** The card ledger keeps its own cards. */
async function confirmInLedger(
  { isWanted }: ReaderRun,
  { scope }: Books,
  saleId: string,
  request: () => Promise<ChargeReading>,
): Promise<ChargeReading | null> {
  await beginNativeCard(saleId, scope);
  const reading = isWanted() ? await request() : null;
  // Cancelled until now or turned down, its ticket is free, and may be paid in cash.
  if (!reading || reading.outcome === 'turned down') await releaseNativeCard(saleId, scope);
  return reading;
}

function confirm(run: ReaderRun, books: Books, collected: ReaderPaymentIntent, correlationId: string) {
  const { charge } = run;
  const request = async () => readCharge(await device.cardReader.confirmPaymentIntent(collected), collected);
  if (charge.nativeOfflineIntentId) return confirmInLedger(run, books, charge.nativeOfflineIntentId, request);
  const id = stripePaymentIntentIdFromClientSecret(charge.clientSecret) ?? idOf(collected) ?? correlationId;
  return books.card.ask(takenPayment(charge, id, correlationId), request, (reading) => reading);
}

async function collectAndConfirm(run: ReaderRun, books: Books, open: ReaderPaymentIntent, correlationId: string) {
  const { charge, assertWanted } = run;
  assertWanted();
  const collected =
    open.status === 'requiresConfirmation'
      ? open
      : intentFrom(
          charge,
          await device.cardReader.collectPaymentMethod(open),
          'Could not collect payment method.',
          open,
        );
  await refuseIfOrderChanged(charge);
  assertWanted();
  const reading = await confirm(run, books, collected, correlationId);
  if (!reading) throw abortError('The card payment was closed.');
  if ('issue' in reading) throw reading.issue;
  return reading.paid;
}

/** The customer has paid. This runs whether the sheet is still open or not: else the ledger's payment would be lost. */
async function outcomeOf(charge: ReaderCharge, books: Books, paid: ReaderPaymentIntent, correlationId: string) {
  const storedOffline = isStoredOffline(paid);
  const paymentIntentId = idOf(paid) ?? (storedOffline ? correlationId : null);
  if (!paymentIntentId) {
    throw new Error('Stripe payment completed but no PaymentIntent id or offline correlation was returned.');
  }

  if (charge.nativeOfflineIntentId) {
    await acceptNativeCard(charge.nativeOfflineIntentId, idOf(paid), storedOffline, books.scope);
  } else if (storedOffline && charge.requireOnline) {
    throw new Error(
      'Delivery payment is pending online reconciliation. Do not charge again or dispatch until the saved order is confirmed paid.',
    );
  }
  return { paymentIntentId, storedOffline };
}

/** Takes the card. Fails with an error, the reader's own error, or an issue that is already normalised. */
export async function takeReaderPayment(run: ReaderRun, books: Books): Promise<ApprovedReaderPayment> {
  if (!device.cardReader.isInitialized()) {
    run.show('discovering', 'Initializing card reader...');
    await ensureStripeTerminalInitialized();
    run.assertWanted();
  }
  return readerOwnership.whileOwned(() => takeAtOwnReader(run, books));
}

async function takeAtOwnReader(run: ReaderRun, books: Books): Promise<ApprovedReaderPayment> {
  const { charge } = run;
  run.assertWanted();
  const earlier = charge.clientSecret ? await resume(run, books, charge.clientSecret) : {};
  if (earlier.paidId) {
    await books.card.approve(takenPayment(charge, earlier.paidId));
    return { paymentIntentId: earlier.paidId, storedOffline: false };
  }

  const reader = await connectSuitableReader(run);
  run.assertWanted();
  const isTap = charge.mode === 'tap_to_pay';
  run.show('processing', isTap ? 'Ask the customer to tap their card or wallet.' : 'Present, insert, or tap the card.');

  const correlationId = charge.nativeOfflineCorrelationId || createStripeOfflineCorrelationId();
  if (charge.nativeOfflineIntentId) {
    await assertMayStoreOffline(charge, reader);
    run.assertWanted();
  }
  const intent = earlier.intent ?? (await createIntent(charge, correlationId));
  return outcomeOf(charge, books, await collectAndConfirm(run, books, intent, correlationId), correlationId);
}
