/*
 * Turns changes in the register into published display sessions. One reaction builds a snapshot
 * from the view, another sends it after a short delay, and the session id and version in the
 * answer feed later rounds. The same body goes to the attached native screen and to the service,
 * and the customer's tip is read before a publish replaces it. Sync state belongs to one `start`,
 * while the status store outlives it.
 */
import {
  readCustomerDisplaySession,
  type CustomerDisplayPublish,
  type CustomerDisplaySession,
  type CustomerDisplaySnapshot,
  type Id,
} from '@brivel/api';
import { actingCashierId, createStore, getActiveCashierSession, subscribeActiveCashierSession } from '@brivel/core';
import type { Stop } from '@brivel/device';
import { createReactor, type RestaurantPosViewModel, type Run } from '@brivel/register';
import { nativeCustomerDisplay } from '../screen/native-display';
import { customerDisplayRepository } from '../service/display-repository';
import { createCustomerTip, type DisplayedRegister } from './customer-tip';
import { buildCustomerDisplaySnapshot } from './snapshot';

type DisplayStatus = 'Display idle' | 'Display connected' | 'Display waiting' | 'Display offline';

const PUBLISH_AFTER_MS = 450;

/**
 * Must name what `buildCustomerDisplaySnapshot` reads from the view: a field missing here could
 * change without the snapshot being rebuilt. `totalStands` is added by the reaction itself, under
 * a condition.
 */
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

/** Keeps the station's display in step with the open ticket, and brings back the tip that is chosen on it. */
export function createCustomerDisplaySync(register: DisplayedRegister) {
  const store = createStore<{ readonly status: DisplayStatus }>({ status: 'Display idle' });

  function place() {
    const { operatingStoreId, workspaceSession } = register.getState();
    const stationId = workspaceSession.selectedStationId ?? getActiveCashierSession().stationId;
    return [operatingStoreId ?? workspaceSession.storeId, stationId] as const;
  }
  const signedInPlace = () => [...place(), register.getState().tokenConfigured] as const;
  // Lets callers ask before `start` has run: null means there is nothing to wait for.
  let readBeforePayment: () => Promise<void> | null = () => null;

  function start(): Stop {
    const reactor = createReactor();
    const onOffline = () => store.setState({ status: 'Display offline' });
    const tip = createCustomerTip({ register, reactor, signedInPlace, onOffline });
    readBeforePayment = tip.readBeforePayment;
    let sessionId: Id | null = null;
    let version = 0;
    let snapshot: CustomerDisplaySnapshot | null = null;
    let isShown = false;

    async function mirror(session: CustomerDisplaySession | null): Promise<void> {
      if (!nativeCustomerDisplay.isSupported()) return;
      try {
        // The first session opens the screen and later ones update it. If `show` answers false,
        // the next publish tries to show it again.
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
        await tip.readBeforePublish(body);
        // The read takes time. If the ticket has changed meanwhile, a newer run has its own body,
        // and sending this one could put the old ticket over it.
        if (!run.isCurrent()) return;
        const session = await customerDisplayRepository.updateSession(body, async () => run.isCurrent());
        if (!run.isCurrent()) return;
        // The next snapshot is numbered one above this: after an answer with version 4 it carries
        // 5. The version is no input of either reaction, so setting it publishes nothing by
        // itself.
        version = session?.version ?? body.snapshot.version ?? 0;
        sessionId = session?.sessionId ?? null;
        tip.noteDisplay(session);
        // `isShown` has to be settled before the status is derived from it. Failures of showing
        // and updating are caught in `mirror`, so they don't turn the status to offline.
        await mirrored;
        const isSeen = isShown || Boolean(session?.lastDisplaySeenAt);
        if (run.isCurrent()) store.setState({ status: isSeen ? 'Display connected' : 'Display waiting' });
      } catch {
        if (run.isCurrent()) onOffline();
      }
    }

    reactor.follow(register.subscribe);
    // The station may come from the cashier session, so a change there has to wake the reactions
    // too.
    reactor.follow(subscribeActiveCashierSession);

    // A session belongs to its station: named from another, it would show this ticket on the wrong display.
    reactor.react(place, () => {
      sessionId = null;
      version = 0;
    });

    reactor.react(
      () => [
        ...signedInPlace(),
        ...snapshotInputs(register.getState()),
        // It only takes the choice of tips away, and without a display nobody has one.
        tip.hasDisplay() ? register.getState().totalStands : null,
      ],
      (_, [storeId, stationId, hasToken]) => {
        const viewModel = register.getState();
        // Null where the store, the station or the token is missing, which keeps the reaction
        // below from publishing.
        snapshot =
          storeId && stationId && hasToken ? buildCustomerDisplaySnapshot({ viewModel, version: version + 1 }) : null;
      },
    );

    // A change of session id, cashier or order alone sends the existing snapshot again, with the
    // version it was built with.
    reactor.react(
      () => [...place(), snapshot, sessionId, actingCashierId(), register.getState().latestOrderId],
      (run, [storeId, stationId, shown, id, cashierId, orderId]) => {
        if (!storeId || !stationId || !shown) return;
        const status = shown.paymentStatus ?? 'WAITING';
        const body = { sessionId: id, storeId, stationId, cashierId, orderId, status, snapshot: shown };
        run.after(PUBLISH_AFTER_MS, () => void publish(run, body));
      },
    );

    return reactor.start();
  }

  // `readBeforePayment` is wrapped because `start` replaces the variable; passing its value here
  // would fix it to the function that gives null.
  return { getState: store.getState, subscribe: store.subscribe, start, readBeforePayment: () => readBeforePayment() };
}
