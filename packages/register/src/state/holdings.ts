import {
  authStore,
  connectivityStore,
  createExclusive,
  createLatest,
  createStore,
  subscribeActiveCashierSession,
  type Exclusive,
} from '@brivel/core';
import { positiveIdOf, textOf, type UnknownRecord } from '@brivel/core/values';
import type { BootstrapSnapshot, EmailOfferGroup, PosProduct, RestaurantPosTicket } from '@brivel/records';
import type { RegisterWrites } from '../actions/action-context.types';
import type { Cell } from '../cell';
import { createNextTicket, resolveSelectedTableLabel } from '../ticket';
import { createReactor } from './reactor';
import { initialRegisterState, type RegisterState, type RestaurantPosOptions } from './register-state';

/** The register's state and the ways to write it. Every part of the register is built on this. */
export function createHoldings(options: RestaurantPosOptions = {}) {
  const store = createStore(initialRegisterState(options));
  const { getState } = store;
  const reactor = createReactor();
  const statusWrites = createLatest();

  for (const source of [store, authStore, connectivityStore]) reactor.follow(source.subscribe);
  reactor.follow(subscribeActiveCashierSession);

  function setState(change: Partial<RegisterState>): void {
    if (change.status) statusWrites.cancel();
    const ticketError = change.ticket?.checkoutError;
    const isRefusal = change.error || (ticketError && ticketError !== getState().ticket.checkoutError);
    store.setState({
      ...(change.status && { reading: null }),
      // Beside a refusal, "Recording cash payment..." would read as if it still went on.
      ...(isRefusal && { message: null }),
      ...change,
    });
  }

  function beginLoading(change: Partial<RegisterState>): () => void {
    setState({ status: 'loading', error: null, ...change });
    const isLastWrite = statusWrites.hold();
    return () => {
      if (reactor.isOpen() && isLastWrite()) setState({ status: 'ready' });
    };
  }

  function cellOf<Value>(select: (state: RegisterState) => Value): Readonly<Cell<Value>> {
    return {
      get current() {
        return select(getState());
      },
    };
  }

  function updateTicket(change: (ticket: RestaurantPosTicket) => RestaurantPosTicket): RestaurantPosTicket {
    const ticket = change(getState().ticket);
    if (ticket !== getState().ticket) setState({ ticket });
    return ticket;
  }

  function setRegisterError(error: string | null): void {
    setState(error === null ? { error } : { error, status: 'error' });
  }

  /** By a snapshot in which single products have changed, the one that was loaded. */
  const loadedSnapshots = new WeakMap<BootstrapSnapshot, BootstrapSnapshot>();

  function changeProducts(change: (products: readonly PosProduct[]) => readonly PosProduct[]): void {
    const { snapshot, products } = getState();
    setState({ products: change(products) });
    if (!snapshot) return;
    const initialProducts = change(snapshot.initialProducts);
    if (initialProducts === snapshot.initialProducts) return;
    const changed = { ...snapshot, initialProducts: [...initialProducts] };
    loadedSnapshots.set(changed, loadedSnapshots.get(snapshot) ?? snapshot);
    setState({ snapshot: changed });
  }

  /** The one that the ticket's order was last seen with, and then those that were chosen here. */
  let tableLabels: readonly string[] = [];

  function followTable({ id, tableNumber }: UnknownRecord): void {
    const seen = textOf(tableNumber);
    const known = tableLabels.lastIndexOf(seen);
    tableLabels = known < 0 ? [seen] : tableLabels.slice(known);
    const { ticket, snapshot } = getState();
    // A later choice may still be on its way to the order, or wait there for a save.
    if (known >= 0 || positiveIdOf(id) !== ticket.latestOrderId || ticket.serviceMode !== 'dine_in') return;
    const table = snapshot?.storeContext?.tables.find(({ label }) => label === seen);
    if (table) writes.stampTicket({ selectedTableId: table.id });
  }

  const orderMutation = createExclusive();
  const orderMutationInFlightRef: Exclusive = {
    isTaken: orderMutation.isTaken,
    take() {
      const release = orderMutation.take();
      if (!release) return null;
      reactor.wake();
      return () => {
        release();
        reactor.wake();
      };
    },
  };

  /** Money may be on its way. Before that, while a sheet still asks for it, the order can be paid at another station. */
  function isPaymentInProgress(): boolean {
    const { ticket, manualCardPayment, terminalPayment } = getState();
    const isSheetOpen = manualCardPayment !== null || terminalPayment !== null;
    return orderMutation.isTaken() || ticket.checkoutStatus === 'submitting' || isSheetOpen;
  }

  const emailOfferGroupRef: Cell<EmailOfferGroup | null> = { current: null };
  const checkoutDataSyncTimeoutRef: Cell<ReturnType<typeof setTimeout> | null> = { current: null };
  reactor.whileOpen((run) => run.onEnd(() => clearTimeout(checkoutDataSyncTimeoutRef.current ?? undefined)));

  const writes: RegisterWrites = {
    ticketRef: cellOf((state) => state.ticket),
    snapshotRef: cellOf((state) => state.snapshot),
    productDetailRef: cellOf((state) => state.productDetail),
    bundleConfigureRef: cellOf((state) => state.bundleConfigure),
    emailOfferGroupRef,
    checkoutDataSyncTimeoutRef,
    orderMutationInFlightRef,
    isProducerCurrent: reactor.isOpen,

    updateTicket,
    changeTicket(patch) {
      const hadEnded = getState().ticket.checkoutStatus === 'completed';
      const ticket = updateTicket((previous) => createNextTicket(previous, getState().snapshot, patch));
      if (patch.selectedTableId !== undefined) {
        tableLabels = [...tableLabels, resolveSelectedTableLabel(getState().snapshot, ticket.selectedTableId) ?? ''];
      }
      // "Payment was declined for order #44" must not stand over the next guest's ticket.
      if (hadEnded && ticket.checkoutStatus !== 'completed') setState({ message: null });
      return ticket;
    },
    stampTicket: (fields) => updateTicket((ticket) => ({ ...ticket, ...fields })),
    followTable,
    setTicket: (ticket) => setState({ ticket }),
    setTicketError(checkoutError) {
      updateTicket((ticket) => {
        const { checkoutStatus } = ticket;
        // A finished sale stays finished, or the next guest would be written onto its order.
        if (checkoutStatus === 'completed') return { ...ticket, checkoutError };
        const withoutError = checkoutStatus === 'error' ? 'idle' : checkoutStatus;
        return { ...ticket, checkoutError, checkoutStatus: checkoutError === null ? withoutError : 'error' };
      });
      setRegisterError(checkoutError);
    },

    setStatus: (status) => setState({ status }),
    setError: (error) => setState({ error }),
    setMessage: (change) => setState({ message: typeof change === 'function' ? change(getState().message) : change }),
    showReady: (message) => setState({ status: 'ready', error: null, ...(message !== undefined && { message }) }),
    showLoading: (message) => beginLoading(message === undefined ? {} : { message }),
    showReading: (reading) => beginLoading({ reading }),
    isCovered: () => getState().status === 'loading' && getState().reading !== 'shelf',

    setProducts: (change) =>
      setState({ products: typeof change === 'function' ? change(getState().products) : change }),
    changeProducts,
    setGuestResults: (guestResults) => setState({ guestResults }),
    setProductDetail: (productDetail) => setState({ productDetail }),
    setBundleConfigure: (bundleConfigure) => setState({ bundleConfigure }),
    setBundleConfigureSubmitting: (bundleConfigureSubmitting) => setState({ bundleConfigureSubmitting }),
    setCustomLineEdit: (customLineEdit) => setState({ customLineEdit }),
    setChargeStep: (chargeStep) => setState({ chargeStep }),
    setCashConfirmation: (change) =>
      setState({ cashConfirmation: typeof change === 'function' ? change(getState().cashConfirmation) : change }),
    setManualCardPayment: (manualCardPayment) => setState({ manualCardPayment }),
    setTerminalPayment: (terminalPayment) => setState({ terminalPayment }),
  };

  /** A page that was asked for before the catalog was replaced is dropped. */
  const catalogRevision = createLatest();
  /** The page on which an edit has just been shown. */
  const editedPageRef: Cell<RestaurantPosTicket | null> = { current: null };

  return {
    ...writes,
    writes,
    reactor,
    getState,
    subscribe: store.subscribe,
    setState,
    setRegisterError,
    catalogRevision,
    editedPageRef,
    /** The same one until another is loaded or its catalog is replaced, however its products change. */
    getLoadedSnapshot(): BootstrapSnapshot | null {
      const { snapshot } = getState();
      return snapshot && (loadedSnapshots.get(snapshot) ?? snapshot);
    },
    isPaymentInProgress,
    /** The customer is counting out the total, or paying it. Only what the cashier does themselves may change it. */
    totalStands: () => getState().chargeStep === 'tender' || isPaymentInProgress(),
  };
}

export type Holdings = ReturnType<typeof createHoldings>;
