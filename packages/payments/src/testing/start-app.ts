/*
 * Starts the payments side of the app against a scripted service and a fake card reader, and hands
 * a test the parts to drive and inspect. The order matters: service and reader are in place first,
 * then the shared terminal is rebuilt, and after that the boot starts and gets its database. The
 * returned upload and recordings let a test report a forwarded payment and see which POST requests
 * were made.
 */
import { type Script, scriptAppService, settle } from '@brivel/api/testing';
import { createFakeCardReader, testDevice } from '@brivel/device/testing';
import { onTestFinished } from 'vitest';
import type { TakenCardPayment } from '../reconcile';
import { createReconcileServices } from '../reconcile/reconcile-services';
import { createTerminalBoot } from '../terminal';
import { cardTerminal, createCardTerminal } from '../terminal/card-terminal';
import { createReaderHostDetection } from '../terminal/reader-host';

export const TOKEN = 'GET payment-gateway/client/stripe/connection_token/3';

/**
 * The default id 'corr' is the correlation id that upload() reports, so the two describe the same
 * payment. 1080 cents is 10.00 plus 8 % tax.
 */
export const taken = (localPaymentIntentId = 'corr', orderId = 44): TakenCardPayment => ({
  orderId,
  localPaymentIntentId,
  amountCents: 1080,
  currency: 'usd',
  metadata: { brivel_order_id: '44', brivel_store_id: '3', brivel_terminal_mode: 'card_present' },
});

interface AppSetup {
  /** Of a smart reader that runs the app. */
  readonly hostTokenProvider?: (() => Promise<string>) | null;
  /** In the card ledger. */
  readonly hasSalesOnReader?: boolean;
}

/** A new process on the same device. */
export async function startApp(
  script: Script = {},
  { hostTokenProvider = null, hasSalesOnReader = false }: AppSetup = {},
) {
  // The script is spread last, so a test can replace the token reply, for instance with a failure.
  const service = scriptAppService({ [TOKEN]: { secret: 'pst_1' }, ...script });
  const reader = (testDevice.cardReader = Object.assign(createFakeCardReader(), { hostTokenProvider }));
  // Stripe is asked through the app's own terminal, which an earlier test has initialised for another reader.
  cardTerminal.rebuild(false, null);
  const reconcile = createReconcileServices();
  const terminal = createCardTerminal();
  const boot = createTerminalBoot({
    terminal,
    reconcileService: reconcile,
    isReaderHost: createReaderHostDetection().resolveAppsOnDevicesHost,
    // Stands in for a look into the card ledger with a fixed answer.
    hasSalesOnReader: async () => hasSalesOnReader,
  });
  // The stop is registered before anything is awaited, so a test that fails later still shuts its
  // boot down.
  const stop = boot.start();
  onTestFinished(stop);
  boot.setDatabase(true, null);
  // Lets the work that the database set off finish before the test gets the app.
  await settle();
  async function upload() {
    reader.notify({
      type: 'paymentForwarded',
      paymentIntent: { id: 'pi_9', metadata: { brivel_offline_correlation_id: 'corr' } },
    });
    await settle();
  }
  // A function rather than a list, so each call also sees the requests made since the last one.
  const recordings = () => service.requests.filter(({ method }) => method === 'POST');
  return { service, reader, reconcile: reconcile(), terminal, boot, stop, upload, recordings };
}
