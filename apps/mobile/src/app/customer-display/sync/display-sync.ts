import {
  readCustomerDisplaySession,
  type CustomerDisplayPublish,
  type CustomerDisplaySession,
  type CustomerDisplaySnapshot,
  type Id,
} from '@brivel/api';
import {
  actingCashierId,
  createLatest,
  createStore,
  getActiveCashierSession,
  subscribeActiveCashierSession,
  type ReadableStore,
} from '@brivel/core';
import type { Stop } from '@brivel/device';
import { createReactor, type RestaurantPosActions, type RestaurantPosViewModel, type Run } from '@brivel/register';
import { nativeCustomerDisplay } from '../screen/native-display';
import { customerDisplayRepository } from '../service/display-repository';
import { buildCustomerDisplaySnapshot, customerTipSelectionToPercent } from './snapshot';

interface DisplayedRegister extends ReadableStore<RestaurantPosViewModel> {
  readonly actions: Pick<RestaurantPosActions, 'onTipChange'>;
}

type DisplayStatus = 'Display idle' | 'Display connected' | 'Display waiting' | 'Display offline';

const PUBLISH_AFTER_MS = 450;
const TIP_POLL_MS = 1800;

function snapshotInputs(view: RestaurantPosViewModel) {
  return [
    view.canSendToKitchen,
    view.cartItemCount,
    view.cashConfirmation,
    view.checkout,
    view.checkoutReady,
    view.manualCardPayment,
    view.orderTypes,
    view.selectedOrderTypeId,
    view.terminalPayment,
    view.ticketCart,
    view.tipPercent,
    view.session.currencyCode,
    view.session.restaurantName,
  ];
}

/** An empty ticket is the next customer's, who has chosen nothing yet. */
const takesTip = ({ cartItemCount, status, totalStands }: RestaurantPosViewModel): boolean =>
  cartItemCount > 0 && status !== 'loading' && !totalStands;

/** While nothing can be published, the service keeps the last customer's ticket with the tip that was chosen for it. */
function isOfOtherTicket({ lines }: CustomerDisplaySnapshot, { ticketCart }: RestaurantPosViewModel): boolean {
  return lines.length > 0 && !lines.some(({ lineKey }) => ticketCart.some(({ lineId }) => lineId === lineKey));
}

/** Keeps the station's display in step with the open ticket, and brings back the tip that is chosen on it. */
export function createCustomerDisplaySync(register: DisplayedRegister) {
  const store = createStore<{ readonly status: DisplayStatus }>({ status: 'Display idle' });

  function place() {
    const { operatingStoreId, workspaceSession } = register.getState();
    const stationId = workspaceSession.selectedStationId ?? getActiveCashierSession().stationId;
    return [operatingStoreId ?? workspaceSession.storeId, stationId] as const;
  }
  const signedInPlace = () => [...place(), register.getState().tokenConfigured] as const;

  function start(): Stop {
    const reactor = createReactor();
    let sessionId: Id | null = null;
    let version = 0;
    let appliedTip = '';
    let snapshot: CustomerDisplaySnapshot | null = null;
    let isShown = false;

    async function mirror(session: CustomerDisplaySession | null): Promise<void> {
      if (!nativeCustomerDisplay.isSupported()) return;
      try {
        if (isShown) await nativeCustomerDisplay.update(session);
        else isShown = await nativeCustomerDisplay.show(session);
      } catch {
        // The sale doesn't depend on the screen, and the next publish brings it up again.
        isShown = false;
      }
    }

    async function publish(run: Run, body: CustomerDisplayPublish): Promise<void> {
      // The attached screen needs no service, and without one would go on showing the last customer's ticket.
      const mirrored = mirror(readCustomerDisplaySession(body));
      try {
        const session = await customerDisplayRepository.updateSession(body, async () => run.isCurrent());
        if (!run.isCurrent()) return;
        version = session?.version ?? body.snapshot.version ?? 0;
        sessionId = session?.sessionId ?? null;
        reactor.wake();
        await mirrored;
        const isSeen = isShown || Boolean(session?.lastDisplaySeenAt);
        if (run.isCurrent()) store.setState({ status: isSeen ? 'Display connected' : 'Display waiting' });
      } catch {
        if (run.isCurrent()) store.setState({ status: 'Display offline' });
      }
    }

    function applyTip(session: CustomerDisplaySession | null): void {
      const view = register.getState();
      const tip = session?.snapshot?.selectedTip;
      if (!session?.snapshot || tip?.source !== 'CUSTOMER_DISPLAY' || isOfOtherTicket(session.snapshot, view)) return;
      const key = [session.sessionId, session.version, tip.mode, tip.percent, tip.amount].join(':');
      const percent = customerTipSelectionToPercent(tip, session.snapshot.totals.subtotal);
      if (key === appliedTip || percent === null || !takesTip(view)) return;
      appliedTip = key;
      register.actions.onTipChange(percent);
    }

    reactor.follow(register.subscribe);
    reactor.follow(subscribeActiveCashierSession);

    // A session belongs to its station: named from another, it would show this ticket on the wrong display.
    reactor.react(place, () => {
      sessionId = null;
      version = 0;
      appliedTip = '';
    });

    reactor.react(
      () => [...signedInPlace(), ...snapshotInputs(register.getState())],
      (_, [storeId, stationId, hasToken]) => {
        const viewModel = register.getState();
        snapshot =
          storeId && stationId && hasToken ? buildCustomerDisplaySnapshot({ viewModel, version: version + 1 }) : null;
      },
    );

    reactor.react(
      () => [...place(), snapshot, sessionId, actingCashierId(), register.getState().latestOrderId],
      (run, [storeId, stationId, shown, id, cashierId, orderId]) => {
        if (!storeId || !stationId || !shown) return;
        const status = shown.paymentStatus ?? 'WAITING';
        const body = { sessionId: id, storeId, stationId, cashierId, orderId, status, snapshot: shown };
        run.after(PUBLISH_AFTER_MS, () => void publish(run, body));
      },
    );

    reactor.react(signedInPlace, (run, [storeId, stationId, hasToken]) => {
      if (!storeId || !stationId || !hasToken) return;
      const reads = createLatest();
      run.every(TIP_POLL_MS, () => {
        // Reads that wait at the same time share an answer, unless something was published between them.
        const isNewest = reads.begin();
        void customerDisplayRepository.fetchActiveSession(storeId, stationId).then(
          // An earlier answer would bring back a tip that the customer has changed since.
          (session) => run.isCurrent() && isNewest() && applyTip(session),
          () => run.isCurrent() && store.setState({ status: 'Display offline' }),
        );
      });
    });

    return reactor.start();
  }

  return { getState: store.getState, subscribe: store.subscribe, start };
}
