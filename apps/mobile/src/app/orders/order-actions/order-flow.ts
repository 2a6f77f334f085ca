import { brivelApi } from '@brivel/api';
import { authStore, createStore, getActiveCashierSession, subscribeActiveCashierSession } from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { ORDER_FOLLOWED_EVENT } from '@brivel/payments';
import type { OrderDetailsParams } from '../../common';
import { offersOrderManagement } from '../delete-right';
import { createItemRemoveAccess, createSavedOrderGuest } from '../load-and-save';
import { createActionContext, type OrderHost } from './action-context';
import { cardActions } from './card-actions';
import { chargeActions } from './charge-actions';
import { couponActions } from './coupon-actions';
import { deletionActions } from './deletion-actions';
import { discountActions } from './discount-actions';
import { kitchenActions } from './kitchen-actions';
import { lineActions } from './line-actions';
import { isCannabisOrder } from './order-kind';
import { createOrderLoad } from './order-load';
import { UNLOADED, type OrderState, type Viewer } from './order-state';
import { paperActions } from './paper-actions';
import { refundActions } from './refund-actions';
import { regulatorActions } from './regulator-actions';
import { followStoreTerms } from './store-terms';
import { tipActions } from './tip-actions';

export type SplitRoute = 'SplitByItem' | 'SplitByAmount';

export interface OrderFlowParts extends OrderHost {
  readonly openSplit: (route: SplitRoute) => void;
  /** The route must stop asking for the reader, or coming back would open it again. */
  readonly onReaderAutoOpened: () => void;
}

function currentViewer(): Viewer {
  const { profileRole, businessType } = authStore.getState();
  return { profileRole, businessType, session: getActiveCashierSession(), canManageOrders: offersOrderManagement() };
}

const ACCOUNT_FACTS = ['businessType', 'tenantSlug', 'profileId', 'storeId'] as const;

/** One saved order, and all that can be done with it after the sale. */
export function createOrderFlow(parts: OrderFlowParts) {
  const guest = createSavedOrderGuest(brivelApi.cannabisCompliance.verifyMedicalPatient);
  const removeAccess = createItemRemoveAccess();
  const store = createStore<OrderState>({ ...UNLOADED, viewer: currentViewer(), guest: guest.getState() });
  const load = createOrderLoad(parts.orderId, store);
  let isOpen = false;
  let autoOpen: 'unasked' | 'asked' | 'done' = 'unasked';
  let wasInView = false;

  const context = createActionContext({ ...parts, store, isOpen: () => isOpen, loadOrder: load.loadOrder });
  const cards = cardActions(context);

  function autoOpenReader(): void {
    const { loading, loadError } = store.getState();
    if (autoOpen !== 'asked' || loading || loadError) return;
    const facts = context.facts();
    if (!facts?.awaitsPayment || facts.order.deleted) return;
    autoOpen = 'done';
    parts.onReaderAutoOpened();
    void cards.handleRetryCardReader();
  }

  function followGuest({ order, viewer }: OrderState, before: OrderState): void {
    if (order === before.order && viewer.businessType === before.viewer.businessType) return;
    void guest.follow(order, isCannabisOrder(order) ? 'cannabis' : viewer.businessType || order?.businessType);
  }

  function start(): Stop {
    isOpen = true;
    const followViewer = () => store.setState({ viewer: currentViewer() });
    const stops = [
      subscribeActiveCashierSession(followViewer),
      authStore.subscribe((account, before) => {
        followViewer();
        if (ACCOUNT_FACTS.some((fact) => account[fact] !== before[fact])) void load.loadAnew();
      }),
      guest.subscribe((state) => store.setState({ guest: state })),
      removeAccess.subscribe(({ allowed }) => store.setState({ mayRemoveItems: allowed })),
      store.subscribe(followGuest),
      store.subscribe(autoOpenReader),
      ...followStoreTerms(store),
      guest.stop,
      load.cancel,
    ];
    followViewer();
    void load.loadAnew();
    return () => {
      isOpen = false;
      for (const stop of stops) stop();
    };
  }

  const readAnew = () => context.reload(load.loadAnew);

  /** For a person who asks. What the last action came to is said of the order as it was. */
  function refresh(): Promise<void> {
    context.say(null);
    return readAnew();
  }

  /** A reload takes down the sheets, and the reader's must stay while it asks for a card. */
  function reloadUnlessAtWork(): void {
    const { loading, readerCharge } = store.getState();
    if (!loading && !readerCharge) void readAnew();
  }

  /** While the screen is in view. */
  function focus(): Stop {
    // A split or the register may have taken a payment meanwhile, and the old balance would be charged a second time.
    if (wasInView) reloadUnlessAtWork();
    wasInView = true;
    const stopAccess = removeAccess.start();
    // The register writes what its ticket has become only as somebody leaves it, while this screen is reading already.
    const stopFollowing = device.events.subscribe(ORDER_FOLLOWED_EVENT, (orderId) => {
      if (orderId === parts.orderId && !store.getState().readerCharge) void context.reload();
    });
    return () => {
      stopAccess();
      stopFollowing();
      // It has been read. What an action comes to meanwhile is still told on the way back.
      if (!store.getState().message?.isFailure) context.say(null);
    };
  }

  /** Takes over a card that was declined at the register. */
  function handOver({ paymentDeclined, declineMessage, declineDetail }: Omit<OrderDetailsParams, 'orderId'>): void {
    if (!paymentDeclined) return;
    const message = declineMessage || 'Payment declined. No payment was taken.';
    store.setState({ decline: { message, detail: declineDetail || null } });
    // The register may have changed the order since this screen read it.
    reloadUnlessAtWork();
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    start,
    focus,
    handOver,
    askForReader(): void {
      if (autoOpen === 'unasked') autoOpen = 'asked';
      autoOpenReader();
    },
    openSplit: parts.openSplit,
    orderId: parts.orderId,
    goBack: parts.goBack,
    loadOrder: () => context.reload(),
    refresh,
    setMessage: context.say,
    openSheet: context.openSheet,
    closeSheet: context.closeSheet,
    ...cards,
    ...chargeActions(context, cards),
    ...lineActions(context),
    ...kitchenActions(context),
    ...discountActions(context),
    ...couponActions(context),
    ...tipActions(context),
    ...refundActions(context),
    ...deletionActions(context),
    ...regulatorActions(context),
    ...paperActions(context),
  };
}

export type OrderFlow = ReturnType<typeof createOrderFlow>;
