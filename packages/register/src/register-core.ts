/*
 * Builds the register's shared state and connects the parts that load the store, keep the ticket
 * current and react to news from outside. The parts that deal with the ticket get the same
 * holdings, so what one writes there another can read. The session comes early because later parts
 * take its `isTokenConfigured` check, and the ticket reactions are sensitive to the order in which
 * they are made. Actions reach the parts through `services`; an order paid elsewhere comes back
 * through `clearPaidTicket`, which puts a new ticket in place of the paid one.
 */
import { createAdminPinGate } from '@brivel/catalog';
import { connectivityStore } from '@brivel/core';
import type { UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { checkoutRepository } from '@brivel/payments';
import { toastMessage } from '@brivel/ui/messages';
import type { RegisterServices } from './actions/action-context.types';
import { lowerPatientBalance } from './actions/checkout/completed-sale';
import { replaceTicket } from './actions/order/replace-ticket';
import { createCashierSessionBootstrap } from './cashier-session/cashier-session';
import type { SignInParts } from './cashier-session/login-flow';
import { createDebitReaderSetting } from './device-flags/debit-reader-setting';
import { buildInitialShell } from './device-flags/shell';
import { createTestModeSwitch } from './device-flags/test-mode';
import { createRestaurantPosDraftPersistence } from './draft';
import { createRestaurantPosKdsAutosend } from './kitchen/kds-autosend';
import { watchPaidOrder } from './paid-elsewhere/paid-order-sync';
import { unpaidRest } from './paid-elsewhere/unpaid-rest';
import { createRestaurantPosProductLoader } from './products/product-loader';
import { createVisibleProducts, findPackage } from './products/visible-products';
import { createPosSaleSecurity } from './sale-security/sale-security';
import { createRestaurantPosSessionCash } from './session-cash';
import { createHoldings, type Holdings } from './state/holdings';
import { createOrderContext } from './state/order-context';
import { updateOrderOnLeaving } from './state/order-left-behind';
import type { RestaurantPosOptions } from './state/register-state';
import { storeIdOf } from './state/store-facts';
import { holdLockDuringCardPayment, keepCustomerTip, keepLinePrices, takeGuestHandOffs } from './state/ticket-upkeep';
import { keepCatalogCurrent } from './store-load/catalog-upkeep';
import { watchDateRollover } from './store-load/date-rollover';
import { followRegulatorInventory } from './store-load/regulator-upkeep';
import { createStoreLoad, IMPORTED_DRAFT_EVENT } from './store-load/store-load';
import { createPostSaveTicket } from './ticket';

/** What the app hands in. */
export type RegisterParts = SignInParts;

/**
 * Takes snapshot and ticket out once at the start, because `replaceTicket` puts a new ticket in
 * the state while the message, balance and loyalty concern the paid one. With a null snapshot
 * loyalty is skipped, yet the ticket is still replaced.
 */
function clearPaidTicket(register: Holdings, services: RegisterServices, orderId: number, order: UnknownRecord): void {
  const { snapshot, ticket } = register.getState();
  // Whoever holds the customer's cash after a lost answer would otherwise give it back.
  const news = ticket.paymentTried
    ? `Order #${orderId} is paid, by the last try here or at another station. The cart has been cleared. See its payment and receipt under Orders.`
    : `Order #${orderId} was paid at another station. The cart has been cleared.`;
  const message = news + unpaidRest(snapshot, ticket, order);
  lowerPatientBalance(ticket);
  // Skipped when no payment was tried on this ticket. Nothing waits for it, so a slow answer
  // doesn't hold up the clearing of the cart.
  if (snapshot && ticket.paymentTried) void checkoutRepository.earnLoyaltyForLostCash(snapshot, ticket, orderId);
  replaceTicket({ ...register, ...services }, snapshot, createPostSaveTicket(ticket, snapshot));
  // This ref lies outside the state, so the `setState` below would not reset it.
  register.emailOfferGroupRef.current = null;
  register.setState({
    manualCardPayment: null,
    terminalPayment: null,
    productDetail: null,
    bundleConfigure: null,
    customLineEdit: null,
    error: null,
    message,
  });
  toastMessage.warningToastWith10Seconds(message);
}

/** The register without its handlers and its view model: the state, and all that keeps it current by itself. */
export function createRegisterCore(parts: RegisterParts, options: RestaurantPosOptions = {}) {
  const register = createHoldings(options);
  const { reactor, snapshotRef } = register;

  // The hints are a function, so they are read from the snapshot of the moment they are asked for.
  // No store need be loaded yet; the business type is then null.
  const session = createCashierSessionBootstrap(
    reactor,
    () => ({
      businessTypeHint: snapshotRef.current?.businessType ?? null,
      storeIdHint: storeIdOf(snapshotRef.current),
    }),
    parts,
  );
  const { isHydrated, isTokenConfigured } = session;
  const security = createPosSaleSecurity(register, { enabled: true, isTokenConfigured });
  const adminPinGate = createAdminPinGate();
  const debitReader = createDebitReaderSetting();
  const sessionCash = createRestaurantPosSessionCash(register);
  const draft = createRestaurantPosDraftPersistence(register);
  const loadProductsForTicket = createRestaurantPosProductLoader(register);
  const load = createStoreLoad(register, {
    ...draft,
    loadProductsForTicket,
    isHydrated,
    isTokenConfigured,
  });

  // Reactions run in the order of their making, and the kitchen must get the cart at its final prices.
  keepLinePrices(register);
  keepCustomerTip(register);
  takeGuestHandOffs(register);
  // Must precede both users of its result, `updateOrderOnLeaving` and `services`.
  const autosend = createRestaurantPosKdsAutosend(register, isTokenConfigured, draft.persistCartDraftNow);
  updateOrderOnLeaving(register, autosend);

  const services: RegisterServices = {
    ...draft,
    ...autosend,
    ...createOrderContext(register, isTokenConfigured),
    // Reads the sale policy and the session's lists anew along with the store, but only the store
    // load's result goes back to the caller. `refreshOffline` goes straight to the load and leaves
    // the other two alone.
    refresh(refreshOptions) {
      security.readPolicyAgain();
      session.readListsAgain();
      return load.refresh(refreshOptions);
    },
    refreshOffline: load.refreshOffline,
    loadProductsForTicket,
    findPackage: (label) => findPackage(register, label),
    onTestModeChange: createTestModeSwitch(register, isTokenConfigured),
    refreshSessionCashRef: { current: sessionCash.refreshSessionCash },
    ensureAdminPin: adminPinGate.ensureAdminPin,
    ensureSaleAuthorization: security.ensureSaleAuthorization,
    schedulePostSaleReauth: security.schedulePostSaleReauth,
    shell: buildInitialShell(),
  };

  // The callback needs `services`, which `clearPaidTicket` merges with the register for
  // `replaceTicket`.
  watchPaidOrder(register, {
    isTokenConfigured,
    onPaidElsewhere: (orderId, order) => clearPaidTicket(register, services, orderId, order),
  });
  watchDateRollover(register, load);
  keepCatalogCurrent(register, loadProductsForTicket);
  followRegulatorInventory(register);
  holdLockDuringCardPayment(register);

  reactor.follow(debitReader.subscribe);
  // Both stops run when the register closes: the one that `subscribe` returns, and `cancel`, which
  // is only handed over here, not called.
  reactor.whileOpen((run) => {
    run.onEnd(device.events.subscribe(IMPORTED_DRAFT_EVENT, () => void load.openImportedDraft()));
    run.onEnd(adminPinGate.cancel);
  });
  // Not before the stored session is back, and again after a sign-in: the service refuses the read without one.
  reactor.react(
    () => [isTokenConfigured()],
    (run, [tokenConfigured]) => tokenConfigured && run.onEnd(debitReader.start()),
  );

  return {
    ...register,
    services,
    session,
    security,
    adminPinGate,
    getVisibleProducts: createVisibleProducts(register),
    getSessionCashSales: sessionCash.getSessionCashSales,
    getDebitReaderEnabled: () => debitReader.getState().enabled,
    isNetworkOnline: connectivityStore.isConnected,
    /** For a screen that shows a register which was open already. */
    resume(): void {
      // The keeper calls this instead of `start` when a register that already runs is shown again.
      // It does not wait for `catchUp`, so it returns before the store's data is current.
      session.restoreAgain();
      security.retryFailedPolicy();
      void load.catchUp();
    },
  };
}

export type RegisterCore = ReturnType<typeof createRegisterCore>;
