/*
 * Holds the state of one guest's page and carries out its actions. A load fetches the guest first
 * and then the orders and balance, while saves made elsewhere arrive through savedGuests and
 * replace the guest directly. Check-in, ban and removal pass through one runner that marks them
 * busy and reports failure. The flow must be started before its navigation guards can hold, and
 * stopping it voids running loads.
 */
import { createRequestKeeper, type GuestCheckInRequest, type GuestOrderSummary } from '@brivel/api';
import { authStore, createLatest, createStore, tell } from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { guestCrmRepository, setPendingGuestForPos } from '@brivel/guests';
import type { GuestRecord } from '@brivel/records';
import type { GuestNavigation } from '../frame/guest-navigation';
import { createScreenLife } from '../frame/screen-life';
import {
  confirmGuestDeletion,
  deleteGuest,
  fetchBusinessType,
  fetchGuest,
  fetchGuestOrders,
  savedGuests,
} from '../guest-book';
import { displayNameOf } from './guest-profile';

type GuestAction = 'checkin' | 'ban' | 'delete';

export interface GuestDetailsState {
  readonly guest: GuestRecord | null;
  /** Null until they have been read. */
  readonly orders: readonly GuestOrderSummary[] | null;
  readonly balance: number | null;
  readonly businessType: string | null;
  readonly loading: boolean;
  readonly refreshing: boolean;
  readonly actionsOpen: boolean;
  readonly banReason: string;
  readonly busyActions: readonly GuestAction[];
  readonly error: string;
}

export function createGuestDetailsFlow(guestId: number, go: GuestNavigation) {
  const { getState, setState, subscribe } = createStore<GuestDetailsState>({
    guest: null,
    orders: null,
    balance: null,
    businessType: null,
    loading: true,
    refreshing: false,
    actionsOpen: false,
    banReason: '',
    busyActions: [],
    error: '',
  });
  const life = createScreenLife();
  const loads = createLatest();
  const closeActions = () => setState({ actionsOpen: false });
  const checkIns = createRequestKeeper<GuestCheckInRequest, null>({
    name: 'guest check-in',
    thing: 'the check-in',
    keptIn: 'memory',
    // Only the service's answer tells.
    look: async () => null,
    // Together with look, this means a lost check-in is not taken as done until a send succeeds.
    isDone: () => false,
    // One that was lost is sent again with its own time.
    isSame: () => true,
  });

  // Shared by the first load and by refresh. A newer load, a save or a stop makes isNewest false,
  // after which nothing here writes to the state.
  async function load(refreshing: boolean): Promise<void> {
    const isNewest = loads.begin();
    setState({ error: '', refreshing });
    try {
      const [guest, businessType] = await Promise.all([fetchGuest(guestId), fetchBusinessType()]);
      if (!isNewest()) return;
      // The guest appears before the slower details. A missing business type keeps the one already
      // known.
      setState({ guest, businessType: businessType ?? getState().businessType });
      // The profile is shown without these two, and a refresh that misses one keeps what is known.
      const [orders, points] = await Promise.all([
        fetchGuestOrders(guestId).catch(() => getState().orders),
        guestCrmRepository.fetchLoyaltyBalance(guestId, authStore.getState().storeId).catch(() => getState()),
      ]);
      // After a failed balance read, points is the whole state, so this writes the known balance
      // back.
      if (isNewest()) setState({ orders, balance: points.balance });
    } catch {
      if (isNewest()) setState({ error: 'Could not load guest profile.' });
    } finally {
      if (isNewest()) setState({ loading: false, refreshing: false });
    }
  }

  function start(): Stop {
    const close = life.open();
    const stopWatching = savedGuests.subscribe((guest) => {
      if (guest.id !== guestId) return;
      // A refresh that still runs may have read the guest before the save.
      loads.cancel();
      // The cancelled load no longer clears its own flags, so they are cleared here or the spinner
      // would stay.
      setState({ guest, loading: false, refreshing: false, error: '' });
    });
    void load(false);
    return () => {
      close();
      stopWatching();
      loads.cancel();
    };
  }

  // Runs one action at a time of each kind, though different kinds may overlap: a ban pressed
  // during a check-in gives ['checkin', 'ban']. Without a guest nothing runs. The error itself is
  // swallowed and the given failure text shown.
  async function act(action: GuestAction, failure: string, run: (guest: GuestRecord) => Promise<void>): Promise<void> {
    const { guest, busyActions } = getState();
    if (!guest || busyActions.includes(action)) return;
    setState({ busyActions: [...busyActions, action] });
    try {
      await run(guest);
    } catch {
      void tell('Guest', failure);
    } finally {
      // Reads the list afresh, since another action may have started or ended during the wait.
      setState({ busyActions: getState().busyActions.filter((other) => other !== action) });
    }
  }

  function startOrder(): void {
    // Leaves at once when the screen's life is over, so that a late press cannot hand a guest to
    // the register.
    if (!life.isCurrent()) return;
    const { guest, balance } = getState();
    if (guest) {
      const forRegister = {
        id: guest.id,
        displayName: displayNameOf(guest),
        phoneNumber: guest.mobileNumber,
        email: guest.emailId,
        loyaltyPoints: guest.loyaltyPoints ?? balance,
        rawGuest: guest,
      };
      setPendingGuestForPos(forRegister, life.owner);
    }
    closeActions();
    go.toRegister();
  }

  function openHistory(): void {
    const mobile = getState().guest?.mobileNumber;
    // Returns before the sheet closes, so a guest with a missing or blank number keeps the sheet
    // open.
    if (!mobile?.trim()) return void tell('Order History', 'Add a mobile number before opening order history.');
    closeActions();
    go.toHistory(mobile);
  }

  function edit(): void {
    closeActions();
    go.toForm({ guestId });
  }

  const checkIn = () =>
    act('checkin', 'Could not check in this guest.', async (userModel) => {
      const request = { userModel, checkInTime: device.clock.now(), tableNumber: null, checkOutTime: null };
      // Sends asked, not request: after a lost attempt the keeper passes the earlier request, with
      // its first check-in time, and the key that goes with it.
      await checkIns.send(request, null, (key, asked) => guestCrmRepository.checkInGuest(asked, key));
      closeActions();
      void tell('Guest', 'Guest checked in.');
    });

  const setBan = (ban: boolean) =>
    act('ban', 'Could not update online ordering status.', async (guest) => {
      // A reason of spaces trims to empty, is left out of the call and is stored as null. Lifting
      // a ban ignores the typed text.
      const reason = ban ? getState().banReason.trim() : '';
      await guestCrmRepository.setCustomerOnlineOrderingBan({
        customerUserId: guest.id,
        ban,
        ...(reason && { reason }),
      });
      const status = { onlineOrderingBanned: ban, onlineOrderingBannedReason: reason || null };
      setState({ banReason: '' });
      // Starts from the guest now in the state, so a save that arrived during the call is not
      // undone. The flow's own subscription brings the result back to this page.
      savedGuests.emit({ ...(getState().guest ?? guest), ...status });
    });

  async function remove(): Promise<void> {
    // The last check comes after the question, because the screen may have gone while it was open.
    if (!getState().guest || !(await confirmGuestDeletion('Remove Guest')) || !life.isCurrent()) return;
    await act('delete', 'Could not delete this guest.', async ({ id }) => {
      await deleteGuest(id);
      closeActions();
      // The deletion stands either way; only the navigation depends on the screen still being
      // shown.
      if (life.isShown()) go.leaveGuest(id);
    });
  }

  return {
    getState,
    subscribe,
    start,
    refresh: () => void load(true),
    openActions: () => setState({ actionsOpen: true }),
    closeActions,
    typeBanReason: (banReason: string) => setState({ banReason }),
    startOrder,
    openHistory,
    edit,
    checkIn,
    setBan,
    remove,
  };
}

export type GuestDetailsFlow = ReturnType<typeof createGuestDetailsFlow>;
