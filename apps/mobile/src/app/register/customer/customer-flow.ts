/*
 * Keeps the profile, first flag and lounge membership of the guest on the ticket, and whether the
 * two customer sheets are open. Once started, it follows the register: a change of guest, store or
 * feature clears what was known and loads it again. Loads check that their run is still current
 * and saves check that the visit still lasts, before either writes to the store. A visit ends when
 * guest or store changes.
 */
import {
  brivelApi,
  hasHttpStatus,
  type CustomerFlag,
  type CustomerPosContext,
  type LoungeMembership,
  type ProductSentiment,
} from '@brivel/api';
import { askToConfirm, createLatest, createStore, tell } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import { createReactor, type Run } from '@brivel/register';
import { makeRequestKey } from '@brivel/sale-rules';
import type { SaleRegister } from '../sale-register';
import type { Reorder } from './reorder';

interface CustomerState {
  readonly context: CustomerPosContext | null;
  /** The context's first, until it is acknowledged. */
  readonly flag: CustomerFlag | null;
  /**
   * Null stands for no membership as well as for one that is still loading or could not be read.
   */
  readonly membership: LoungeMembership | null;
  readonly loading: boolean;
  readonly contextOpen: boolean;
  readonly historyOpen: boolean;
}

const NEW_MEMBERSHIP = {
  status: 'ACTIVE',
  tier: 'STANDARD',
  expiresAt: null,
  minimumSpendCents: 5000,
  graceDays: 0,
  waivedThrough: null,
};

/**
 * Turns a 404 into "none" and passes other errors on, so that a failed read is not taken for a
 * missing membership.
 */
function noneIfUnknown(error: unknown): null {
  if (hasHttpStatus(error, 404)) return null;
  throw error;
}

/** What the store knows of the ticket's guest. Nothing of one guest, however late it answers, shows under another. */
export function createCustomerFlow(register: SaleRegister, { reorder }: Pick<Reorder, 'reorder'>) {
  const { posPolicy: service } = brivelApi;
  const store = createStore<CustomerState>({
    context: null,
    flag: null,
    membership: null,
    loading: false,
    contextOpen: false,
    historyOpen: false,
  });
  // `hold` gives a check that the reactor's `cancel` makes fail once the guest or store is
  // another.
  const visits = createLatest();

  function whoAndWhere() {
    const { selectedGuest, operatingStoreId } = register.getState();
    return [selectedGuest?.id ?? null, operatingStoreId] as const;
  }
  const features = () => register.getState().posPolicy?.features;

  // The sale goes on without either, so the failure of these two loads is not shown.
  async function loadContext(run: Run, guestId: number, storeId: number | null): Promise<void> {
    store.setState({ loading: true });
    const context = await service.fetchCustomerPosContext(guestId, storeId).catch(() => null);
    // A failed load gives a null context and so no flag. An outdated run leaves `loading` alone,
    // since it belongs to the next guest by then.
    if (run.isCurrent()) store.setState({ context, flag: context?.flags[0] ?? null, loading: false });
  }

  async function loadMembership(run: Run, guestId: number, storeId: number | null): Promise<void> {
    const membership = await service.fetchLoungeMembership(guestId, storeId).catch(() => null);
    // A failed or empty read writes nothing, so it cannot wipe a membership that a save has put
    // there meanwhile.
    if (run.isCurrent() && membership) store.setState({ membership });
  }

  // Runs one save for the guest and store as they are at the call, and does nothing without a
  // guest. The reply is shown if the visit still lasts, but a failure is told even after the guest
  // has changed, because the save was asked for.
  async function saveForGuest<Reply>(
    failureTitle: string,
    save: (guestId: number, storeId: number | null) => Promise<Reply>,
    show: (reply: Reply) => void,
  ): Promise<void> {
    const [guestId, storeId] = whoAndWhere();
    if (guestId === null) return;
    const isSameVisit = visits.hold();
    try {
      const reply = await save(guestId, storeId);
      if (isSameVisit()) show(reply);
    } catch (error) {
      void tell(failureTitle, errorMessage(error, 'Try again.'));
    }
  }
  const showMembership = (membership: LoungeMembership | null) => store.setState({ membership });

  function start(): Stop {
    const reactor = createReactor();
    reactor.follow(register.subscribe);
    // Ends the visit on a change of guest or store alone. A feature being switched does not void a
    // save under way.
    reactor.react(whoAndWhere, (run) => run.onEnd(visits.cancel));
    // Profile and membership react apart, so switching one feature does not clear or reload the
    // other.
    reactor.react(
      () => [...whoAndWhere(), features()?.customerProfileEnhancements === true],
      (run, [guestId, storeId, isOn]) => {
        // Clearing comes before the load, and also when no load follows. It resets the `loading`
        // that an outdated run has left set.
        store.setState({ context: null, flag: null, loading: false });
        if (guestId !== null && isOn) void loadContext(run, guestId, storeId);
      },
    );
    reactor.react(
      () => [...whoAndWhere(), features()?.loungeMembership === true],
      (run, [guestId, storeId, isOn]) => {
        showMembership(null);
        if (guestId !== null && isOn) void loadMembership(run, guestId, storeId);
      },
    );
    reactor.react(
      () => [...whoAndWhere(), register.getState().anonymousGuest],
      () => store.setState({ historyOpen: false }),
    );
    return reactor.start();
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    start,
    acknowledgeFlag: () => store.setState({ flag: null }),
    openContext: () => store.setState({ contextOpen: true }),
    closeContext: () => store.setState({ contextOpen: false }),
    openHistory: () => store.setState({ historyOpen: true }),
    closeHistory: () => store.setState({ historyOpen: false }),

    async addLastOrder(): Promise<void> {
      const order = store.getState().context?.lastOrder;
      if (!order) return;
      // Taken before the question, since the guest can change while the dialog is open.
      const isSameVisit = visits.hold();
      if (register.getState().ticketCart.length > 0) {
        const message = 'Available products will be added to the current cart. Existing items will remain.';
        const isConfirmed = await askToConfirm({
          title: 'Add the last order to this ticket?',
          message,
          confirm: 'Add items',
        });
        if (!isConfirmed || !isSameVisit()) return;
      }
      store.setState({ contextOpen: false });
      // The question has been asked above, or the ticket was empty, so the reorder's own is
      // answered with yes.
      await reorder(order.id, { confirmAdd: async () => true });
    },

    setPreference(productId: number, sentiment: ProductSentiment): Promise<void> {
      // One time serves both the request and the local copy, so the two agree.
      const clientUpdatedAt = device.clock.now();
      return saveForGuest(
        'Preference could not be saved',
        (guestId) => service.updateProductPreference(guestId, productId, { sentiment, clientUpdatedAt }),
        () => {
          const { context } = store.getState();
          if (!context) return;
          // The product's earlier entry is dropped and the new one goes last: with 4 and 5 saved,
          // setting 4 gives 5, 4. A note on the earlier entry becomes null.
          const others = context.productPreferences.filter((each) => each.productId !== productId);
          const productPreferences = [...others, { productId, sentiment, note: null, clientUpdatedAt }];
          store.setState({ context: { ...context, productPreferences } });
        },
      );
    },

    checkInLounge: () => saveForGuest('Lounge check-in failed', service.checkInLoungeMember, showMembership),

    activateLounge: () =>
      saveForGuest(
        'Lounge membership could not be activated',
        async (guestId, storeId) => {
          // Where the first read failed or still runs, a member looks like none, and would begin anew.
          const known = await service.fetchLoungeMembership(guestId, storeId).catch(noneIfUnknown);
          if (known) return known;
          // Reached when the read has answered that there is none. The key is made anew for each
          // activation.
          const requestKey = makeRequestKey('lounge');
          const startsAt = device.clock.now();
          return service.saveLoungeMembership(guestId, { ...NEW_MEMBERSHIP, storeId, startsAt, requestKey });
        },
        showMembership,
      ),
  };
}
