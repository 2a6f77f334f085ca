import { authStore, createWriteChain, type ReadableStore } from '@brivel/core';
import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import type { Cell } from '../cell';
import {
  canPersistDraft,
  clearRestaurantPosDraft,
  draftFieldsOf,
  haveSameDraft,
  saveRestaurantPosActiveCart,
  saveRestaurantPosDraft,
} from './stored-draft';

const DRAFT_DELAY_MS = 400;

interface Displayed {
  readonly snapshot: BootstrapSnapshot | null;
  readonly ticket: RestaurantPosTicket;
}

export interface DraftPersistenceParts {
  readonly register: ReadableStore<Displayed>;
  /** Ahead of the displayed ticket while a store's load restores a draft. */
  readonly ticketRef: Readonly<Cell<RestaurantPosTicket>>;
}

export interface RestaurantPosDraftPersistence {
  /** Follows the register until the answer is called. A write that is still waiting then is lost. */
  readonly start: () => () => void;
  /** Cancels the waiting write without writing. */
  readonly flushPersistCartDraftTimer: () => void;
  /** Never fails. The marker follows with the next ticket. */
  readonly clearPersistedCartDraftForSnapshot: (snapshot: BootstrapSnapshot | null) => Promise<void>;
  /** For the start of a payment, so that a restart finds the ticket's key. Fails when the storage does. */
  readonly persistCartDraftNow: () => Promise<void>;
}

interface DraftPlace {
  readonly tenantSlug: string;
  readonly storeId: number;
}

function placeOf(snapshot: BootstrapSnapshot | null): DraftPlace | null {
  const tenantSlug = authStore.getState().tenantSlug ?? '';
  const storeId = snapshot?.storeContext?.id ?? Number.NaN;
  return canPersistDraft(tenantSlug, storeId) ? { tenantSlug, storeId } : null;
}

function changesDraft(now: Displayed, before: Displayed): boolean {
  if (now.snapshot?.storeContext?.id !== before.snapshot?.storeContext?.id) return true;
  return !haveSameDraft(now.ticket, before.ticket);
}

/** Selling goes on without a draft, and the next change writes again. */
const carryOn = () => undefined;

/** Keeps the open ticket on the device, so that an unfinished sale survives a restart. */
export function createRestaurantPosDraftPersistence({
  register,
  ticketRef,
}: DraftPersistenceParts): RestaurantPosDraftPersistence {
  // A slow save that ended after the removal would bring a finished sale back.
  const inTurn = createWriteChain();
  let timer: ReturnType<typeof setTimeout> | undefined;

  function cancelWaitingWrite(): void {
    clearTimeout(timer);
  }

  function writeDraft({ tenantSlug, storeId }: DraftPlace): Promise<void> {
    const ticket = ticketRef.current;
    return inTurn(() =>
      ticket.cart.length === 0
        ? clearRestaurantPosDraft(tenantSlug, storeId)
        : saveRestaurantPosDraft(tenantSlug, storeId, draftFieldsOf(ticket)),
    );
  }

  function follow({ snapshot, ticket }: Displayed): void {
    cancelWaitingWrite();
    const place = placeOf(snapshot);
    if (!place) return;
    saveRestaurantPosActiveCart(place.tenantSlug, place.storeId, ticket.cart.length, ticket.latestOrderId).catch(
      carryOn,
    );
    timer = setTimeout(() => void writeDraft(place).catch(carryOn), DRAFT_DELAY_MS);
  }

  return {
    start() {
      follow(register.getState());
      // Not the listener's own `previous`: a reaction that writes the ticket makes notices arrive out of order.
      let seen = register.getState();
      const unsubscribe = register.subscribe(() => {
        const before = seen;
        seen = register.getState();
        if (changesDraft(seen, before)) follow(seen);
      });
      return () => {
        unsubscribe();
        cancelWaitingWrite();
      };
    },

    flushPersistCartDraftTimer: cancelWaitingWrite,

    async clearPersistedCartDraftForSnapshot(snapshot) {
      const place = placeOf(snapshot);
      if (place) await inTurn(() => clearRestaurantPosDraft(place.tenantSlug, place.storeId)).catch(carryOn);
    },

    async persistCartDraftNow() {
      cancelWaitingWrite();
      const place = placeOf(register.getState().snapshot);
      if (place) await writeDraft(place);
    },
  };
}
