import {
  authStore,
  captureOfflineOwner,
  connectivityStore,
  createLatest,
  subscribeActiveCashierSession,
} from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { type OfflineDatabase, openNativeCardRows } from '@brivel/offline';
import {
  buildReconcileSubmitFn,
  getStripeOfflineReconcileService,
  type StripeOfflineReconcileService,
} from '../reconcile';
import { type CardTerminal, cardTerminal } from './card-terminal';
import { heldPaymentsBefore } from './held-payments';
import { startStripeOfflineBridge } from './offline-bridge';
import { resolveAppsOnDevicesHost } from './reader-host';

export interface TerminalBootParts {
  readonly terminal: CardTerminal;
  readonly reconcileService: () => StripeOfflineReconcileService;
  readonly isReaderHost: () => Promise<boolean>;
  /** The reader may still hold sales of the device's card ledger, or others that nobody else waits for. */
  readonly hasSalesOnReader: () => Promise<boolean>;
}

async function hasSalesOnReader(): Promise<boolean> {
  if (await heldPaymentsBefore()) return true;
  return (await openNativeCardRows()).some(({ state }) => state === 'STORED' || state === 'COLLECTING');
}

const APP_PARTS: TerminalBootParts = {
  terminal: cardTerminal,
  reconcileService: getStripeOfflineReconcileService,
  isReaderHost: resolveAppsOnDevicesHost,
  hasSalesOnReader,
};

const FLUSH_EVERY_MS = 300_000;

/** The owner's key holds cashier, station and drawer: a payment is recorded in the name of whoever took it. */
function signInIdentity(): string {
  const { tenantSlug, profileId, storeId, loginIdentity } = authStore.getState();
  return [tenantSlug, profileId, storeId, loginIdentity, captureOfflineOwner().ownerKey].join(':');
}

/**
 * Readies the card terminal for one offline scope, and keeps the payments that wait to be recorded joined to whoever
 * stands at the register. The reader itself is started at once only when something needs it.
 */
export function createTerminalBoot({ terminal, reconcileService, isReaderHost, hasSalesOnReader } = APP_PARTS) {
  const runs = createLatest();
  const wirings = createLatest();
  let isRunning = false;
  let database: { readonly ready: boolean; readonly db: OfflineDatabase | null } = { ready: false, db: null };
  /** Null until the device has answered. */
  let host: { readonly isHost: boolean; readonly servesTokens: boolean } | null = null;
  /** The sign-in for which the reader holds payments, or may hold some. */
  let readerNeededBy: string | null = null;
  let wiredFor: readonly unknown[] = [];
  let unwire: Stop | null = null;
  let stopBridge: Stop | null = null;
  let initializedFor: string | number | null = null;

  function undoWiring(): void {
    wirings.cancel();
    unwire?.();
    unwire = null;
  }

  async function wire(): Promise<void> {
    undoWiring();
    const isWanted = wirings.hold();
    const owner = captureOfflineOwner();
    const service = terminal.getTerminalService();
    if (!database.ready || !owner.isCurrent() || !service) return;
    const reconcile = reconcileService();
    await reconcile.load();
    // A ledger that can't be read may hold some.
    const isReaderNeeded = reconcile.getOutstandingCount() > 0 || (await hasSalesOnReader().catch(() => true));
    if (!isWanted() || !owner.isCurrent()) return;

    readerNeededBy = isReaderNeeded ? signInIdentity() : null;
    reconcile.setSubmitFn(buildReconcileSubmitFn());
    const disconnect = reconcile.connect(service);
    reconcile.setDatabase(database.db);
    const flush = () => {
      if (connectivityStore.isConnected()) void reconcile.flushPendingReconciles();
    };
    // One failed request must not leave an order unpaid until the next sign-in.
    const timer = setInterval(flush, FLUSH_EVERY_MS);
    const stopFollowing = authStore.subscribe(({ token }, before) => token !== before.token && flush());
    unwire = () => {
      clearInterval(timer);
      stopFollowing();
      disconnect();
      reconcile.setDatabase(null);
    };
    flush();
    initializeIfNeeded();
  }

  /** A reader uploads what it has stored only once it is initialised. */
  function reasonToInitialize(): string | number | null {
    if (!database.ready || !host) return null;
    if (host.isHost) return host.servesTokens ? 'appsOnDevices' : null;
    const isNeeded = connectivityStore.isConnected() && readerNeededBy === signInIdentity();
    return isNeeded ? authStore.getState().storeId : null;
  }

  function initializeIfNeeded(): void {
    const reason = reasonToInitialize();
    if (reason === initializedFor) return;
    initializedFor = reason;
    if (reason === null || device.cardReader.isInitialized()) return;
    // Nobody waits for this. The next change, or the next payment, tries again and shows its own failure.
    terminal.ensureStripeTerminalInitialized().catch(() => undefined);
  }

  function followBridge(): void {
    if (isRunning && database.ready) {
      stopBridge ??= startStripeOfflineBridge({ terminalService: terminal.getTerminalService, reconcileService });
    } else {
      stopBridge?.();
      stopBridge = null;
    }
  }

  function follow(): void {
    if (!isRunning) return;
    followBridge();
    const { ready, db } = database;
    const facts = [terminal.getTerminalService(), ready, db, connectivityStore.isConnected(), signInIdentity()];
    if (facts.some((fact, index) => fact !== wiredFor[index])) {
      wiredFor = facts;
      void wire();
    }
    initializeIfNeeded();
  }

  async function detectHost(): Promise<void> {
    const isWanted = runs.begin();
    const isHost = await isReaderHost();
    const provider = isHost ? await terminal.resolveAppsOnDevicesTokenProvider() : null;
    if (!isWanted()) return;
    host = { isHost, servesTokens: provider !== null };
    if (isHost) terminal.rebuild(true, provider);
    follow();
  }

  return {
    start(): Stop {
      isRunning = true;
      host = null;
      terminal.rebuild(false, null);
      const stops = [
        authStore.subscribe(follow),
        connectivityStore.subscribe(follow),
        subscribeActiveCashierSession(follow),
      ];
      void detectHost();
      follow();
      return () => {
        isRunning = false;
        initializedFor = null;
        runs.cancel();
        for (const stop of stops) stop();
        undoWiring();
        followBridge();
      };
    },

    setDatabase(ready: boolean, db: OfflineDatabase | null): void {
      database = { ready, db };
      follow();
    },
  };
}
