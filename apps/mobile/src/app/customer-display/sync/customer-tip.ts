import {
  type CustomerDisplayPublish,
  type CustomerDisplaySession,
  type CustomerDisplaySnapshot,
  type CustomerTipSelection,
  type Id,
  WAIT_MS,
  waitAtMost,
} from '@brivel/api';
import { connectivityStore, createLatest, type ReadableStore } from '@brivel/core';
import type { Reactor, RestaurantPosActions, RestaurantPosViewModel } from '@brivel/register';
import { customerDisplayRepository } from '../service/display-repository';
import { customerTipSelectionToPercent } from './snapshot';

export interface DisplayedRegister extends ReadableStore<RestaurantPosViewModel> {
  readonly actions: Pick<RestaurantPosActions, 'onTipChange'>;
}

interface TipParts {
  readonly register: DisplayedRegister;
  readonly reactor: Reactor;
  /** The store, the station, and whether somebody is signed in. */
  readonly signedInPlace: () => readonly [Id | null, Id | null, boolean];
  readonly onOffline: () => void;
}

type ReadOptions = Parameters<typeof customerDisplayRepository.fetchActiveSession>[2];

const POLL_MS = 1800;
/** The cashier stands and waits. */
const PAYMENT_WAITS_MS = 1000;

/** An empty ticket is the next customer's, who has chosen nothing yet. */
const takesTip = ({ cartItemCount, totalStands }: RestaurantPosViewModel): boolean => cartItemCount > 0 && !totalStands;

/**
 * While nothing can be published, the service keeps the last customer's ticket with the tip that was chosen for it. And
 * whoever taps as their sale ends leaves a tip on the empty one.
 */
function isOfOtherTicket({ lines, totals }: CustomerDisplaySnapshot, { ticketCart }: RestaurantPosViewModel): boolean {
  const isEmpty = lines.length === 0 && totals.subtotal === 0;
  const isNamed = lines.some(({ lineKey }) => ticketCart.some(({ lineId }) => lineId === lineKey));
  return isEmpty || (lines.length > 0 && !isNamed);
}

const amountOf = ({ mode, amount }: CustomerTipSelection) =>
  mode.toLowerCase() === 'custom' ? Math.max(0, amount ?? 0) : null;

/** Brings the tip that the customer chooses on the station's display to the ticket. */
export function createCustomerTip({ register, reactor, signedInPlace, onOffline }: TipParts) {
  const reads = createLatest();
  let session: CustomerDisplaySession | null = null;
  let appliedTip = '';
  let hasDisplay = false;

  function noteDisplay(answer: CustomerDisplaySession | null): void {
    hasDisplay ||= Boolean(answer?.lastDisplaySeenAt);
    reactor.wake();
  }

  async function read(storeId: Id, stationId: Id, options: ReadOptions): Promise<void> {
    // Reads that wait at the same time share an answer, unless something was published between them.
    const isNewest = reads.begin();
    const answer = await customerDisplayRepository.fetchActiveSession(storeId, stationId, options);
    // An earlier answer would bring back a tip that the customer has changed since.
    if (!isNewest()) return;
    // What the customer chose stays until the ticket can take it: the next publish takes it out of the service's session.
    if (answer?.snapshot?.selectedTip?.source === 'CUSTOMER_DISPLAY') session = answer;
    noteDisplay(answer);
  }

  /** Somebody may be choosing at this moment, and a kept answer wouldn't tell. */
  const isAwaited = () => hasDisplay && register.getState().cartItemCount > 0;

  reactor.react(signedInPlace, () => {
    reads.cancel();
    session = null;
    appliedTip = '';
    hasDisplay = false;
  });

  reactor.react(
    () => [...signedInPlace(), register.getState().chargeStep === 'method'],
    (run, [storeId, stationId, hasToken, isCharging]) => {
      if (!storeId || !stationId || !hasToken) return;
      const poll = (options: ReadOptions) =>
        void read(storeId, stationId, options).catch(() => run.isCurrent() && onOffline());
      // It joins no poll, which may have left before the customer chose.
      if (isCharging) poll({ skipCache: true });
      run.every(POLL_MS, () => poll({ skipCache: isAwaited(), joinsRunning: true }));
    },
  );

  reactor.react(
    () => [session, register.getState()],
    (_, [shown, view]) => {
      const tip = shown?.snapshot?.selectedTip;
      if (!shown?.snapshot || tip?.source !== 'CUSTOMER_DISPLAY' || isOfOtherTicket(shown.snapshot, view)) return;
      const key = [shown.sessionId, shown.version ?? shown.snapshot.version, tip.mode, tip.percent, tip.amount].join(
        ':',
      );
      const percent = customerTipSelectionToPercent(tip, shown.snapshot.totals.subtotal);
      if (key === appliedTip || percent === null || !takesTip(view) || view.status === 'loading') return;
      appliedTip = key;
      register.actions.onTipChange(percent, { amount: amountOf(tip) });
    },
  );

  async function readForPayment(storeId: Id, stationId: Id): Promise<void> {
    const reading = read(storeId, stationId, { skipCache: true });
    const isNewest = reads.hold();
    await reading;
    // The answer of the read that has overtaken it is kept by now, or on its way.
    if (!isNewest()) await read(storeId, stationId, {});
  }

  return {
    noteDisplay,
    hasDisplay: () => hasDisplay,
    /** A publish takes the place of whatever has been chosen since the last poll. */
    async readBeforePublish({ storeId, stationId }: CustomerDisplayPublish): Promise<void> {
      if (!isAwaited()) return;
      // The customer is shown the ticket all the same. Cut off, the read would count towards a lost connection.
      await waitAtMost(WAIT_MS.optional, read(storeId, stationId, { skipCache: true })).catch(() => undefined);
    },
    /** A payment takes the total as it stands, and the customer may just have tapped. Null where nobody can have. */
    readBeforePayment(): Promise<void> | null {
      const [storeId, stationId] = signedInPlace();
      // Lost as well, the read would be the second failure, and the register would lock before the payment.
      const isLineWell = connectivityStore.isConnected() && connectivityStore.getState().failureCount === 0;
      if (!storeId || !stationId || !isAwaited() || !isLineWell) return null;
      return waitAtMost(PAYMENT_WAITS_MS, readForPayment(storeId, stationId)).catch(() => undefined);
    },
  };
}
