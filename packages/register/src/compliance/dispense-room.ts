import type { CannabisRoomType } from '@brivel/records';
import type { RegisterCore } from '../register-core';
import { storeIdOf } from '../state/store-facts';
import { isHeldByRegulator, regulatorLockRefusal } from '../ticket/next-ticket';

interface KeptRoom {
  readonly storeId: number | null;
  readonly room: CannabisRoomType | null;
  readonly isChosen: boolean;
}

/** From which room a dispensary's sales are dispensed: the workspace's, else the cashier's choice, else the store's own. */
export function keepDispenseRoom({ reactor, getState, stampTicket, setTicketError }: RegisterCore) {
  /** Each new ticket begins with it, until another store is opened. */
  let kept: KeptRoom | null = null;

  const openStoreId = () => storeIdOf(getState().snapshot);
  const keptHere = () => (kept?.storeId === openStoreId() ? kept : null);

  function wantedRoom(): CannabisRoomType | null {
    const { lockedCannabisRoomType, ticket } = getState();
    // The state may have the sale, from the room that its quote named.
    if (isHeldByRegulator(ticket)) return null;
    // Without a lock, lines stay in the room that they were rung up in.
    return lockedCannabisRoomType ?? (ticket.cart.length === 0 ? (keptHere()?.room ?? null) : null);
  }

  reactor.react(
    () => [wantedRoom(), getState().ticket.cannabisRoomType],
    (_, [wanted, cannabisRoomType]) => {
      if (wanted !== null && wanted !== cannabisRoomType) stampTicket({ cannabisRoomType: wanted });
    },
  );

  return {
    /** As the store's capabilities name it. */
    takeStoreRoom(storeId: number, room: CannabisRoomType | null): void {
      if (keptHere()?.isChosen) return;
      kept = { storeId, room, isChosen: false };
      reactor.wake();
    },

    onCannabisRoomTypeChange(chosen: CannabisRoomType): void {
      const { lockedCannabisRoomType, ticket } = getState();
      const refusal = regulatorLockRefusal(ticket);
      if (refusal) return setTicketError(refusal);
      const room = lockedCannabisRoomType ?? chosen;
      kept = { storeId: openStoreId(), room, isChosen: true };
      stampTicket({ cannabisRoomType: room });
    },
  };
}
