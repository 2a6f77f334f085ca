import { orderContextRepository } from '@brivel/catalog';
import { normalizeUsPhone } from '@brivel/guests';
import type { PosGuest } from '@brivel/records';
import { repriceCannabisCart } from '@brivel/sale-rules';
import type { RestaurantPosActionContext } from '../action-context.types';
import type { RestaurantPosSessionActions } from '../actions.types';
import { storeIdOf } from '../../state/store-facts';
import { lostRewardNote, patchForGuest, savedOrderIdOf } from '../../ticket';
import { findOrCreateGuest } from './guest-by-phone';
import { writeSale } from '../cart-writes';
import { holdOpenSale } from '../order/order-in-hand';
import { whileLoading, whileReading } from '../while-loading';

type GuestActions = Pick<RestaurantPosSessionActions, Extract<keyof RestaurantPosSessionActions, `onGuest${string}`>>;

export function createGuestActions(context: RestaurantPosActionContext): GuestActions {
  const { ticketRef, snapshotRef, changeTicket, setGuestResults, setTicketError, showReady } = context;

  async function attachGuest(guest: PosGuest): Promise<void> {
    const before = ticketRef.current;
    if (!writeSale(context, patchForGuest(before, guest))) return;
    const ticket = ticketRef.current;
    const note = lostRewardNote(before, ticket);
    setGuestResults([]);
    showReady(`Customer attached — points will be earned on this order.${note}`);
    const orderId = savedOrderIdOf(ticket);
    if (orderId === null) return;
    const message = `Guest saved to order #${orderId}.`;
    await whileLoading(context, () =>
      context.syncSavedTicketContext(ticket, message, { includeCheckoutData: false, note }),
    );
  }

  function attachOnceLoaded(load: () => Promise<PosGuest | null>, whenMissing: string): Promise<void> {
    const isOpen = holdOpenSale(context);
    return whileReading(context, async () => {
      const guest = await load();
      // Paid at another station meanwhile, the sale has made room for the next customer's.
      if (!isOpen()) return;
      if (guest) await attachGuest(guest);
      else setTicketError(whenMissing);
    });
  }

  function sellWithoutGuest(anonymousGuest: boolean, savedOrderMessage: string | null = null): void {
    const isWritten = writeSale(context, {
      selectedGuest: null,
      anonymousGuest,
      loyaltyRedemption: null,
      guestSearchQuery: '',
      cannabisSaleMode: 'ADULT_USE',
      cart: repriceCannabisCart(ticketRef.current.cart, 'ADULT_USE'),
    });
    if (!isWritten) return;
    setGuestResults([]);
    // In place of "Customer attached", or of a reward that went with them.
    showReady(savedOrderIdOf(ticketRef.current) === null ? null : savedOrderMessage);
  }

  return {
    onGuestSearchChange(guestSearchQuery) {
      changeTicket({ guestSearchQuery });
      showReady();
    },

    async onGuestSearch() {
      const search = ticketRef.current.guestSearchQuery.trim();
      const storeId = storeIdOf(snapshotRef.current);
      if (storeId === null) return setTicketError('Store bootstrap must finish before guest search can start.');
      if (search.length < 2) return setTicketError('Enter at least two characters before searching guests.');
      const isOpen = holdOpenSale(context);
      await whileReading(context, async () => {
        const where = context.networkOnline ? '' : ' Without a connection, only this device was searched.';
        const guests = await orderContextRepository.searchGuests({ storeId, search });
        // The next customer's ticket mustn't list whom the last one was looked for among.
        if (!isOpen()) return;
        setGuestResults(guests);
        const found = 'Guest results loaded from the existing v1 guest search route.';
        showReady(guests.length > 0 ? found : `No guest was found for “${search}”.${where}`);
      });
    },

    onGuestSelect(guestId) {
      const listed = context.guestResults.find(({ id }) => id === guestId);
      if (listed) return attachGuest(listed);
      return attachOnceLoaded(
        () => orderContextRepository.getGuestById(guestId),
        'Selected guest could not be loaded from the existing backend.',
      );
    },

    async onGuestPhoneAttach(typed) {
      const phone = normalizeUsPhone(typed);
      if (!phone) return setTicketError('Enter a valid 10-digit phone number to look up or create a loyalty account.');
      await attachOnceLoaded(
        () => findOrCreateGuest(phone, storeIdOf(snapshotRef.current)),
        'Phone added but the guest could not be attached. Use the guest search instead.',
      );
    },

    onGuestAnonymous() {
      if (context.anonymousGuestEnabled) sellWithoutGuest(true);
    },

    onGuestClear: () => sellWithoutGuest(false, 'Guest cleared. Save the ticket to persist this change.'),
  };
}
