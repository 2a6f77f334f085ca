import { authStore, createLatest, createWriteChain } from '@brivel/core';
import type { BootstrapSnapshot } from '@brivel/records';
import type { Holdings } from '../state/holdings';
import { storeIdOf } from '../state/store-facts';
import {
  canPersistDraft,
  clearRestaurantPosDraft,
  draftFieldsOf,
  saveRestaurantPosActiveCart,
  saveRestaurantPosDraft,
} from './stored-draft';

const DRAFT_DELAY_MS = 400;

export interface RestaurantPosDraftPersistence {
  /** Cancels the waiting write without writing. */
  readonly flushPersistCartDraftTimer: () => void;
  /** Never fails. */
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
  const storeId = storeIdOf(snapshot) ?? Number.NaN;
  return canPersistDraft(tenantSlug, storeId) ? { tenantSlug, storeId } : null;
}

/** Selling goes on without a draft, and the next change writes again. */
const carryOn = () => undefined;

/** Keeps the open ticket on the device, so that an unfinished sale survives a restart. */
export function createRestaurantPosDraftPersistence({
  reactor,
  getState,
}: Pick<Holdings, 'reactor' | 'getState'>): RestaurantPosDraftPersistence {
  // A slow save that ended after the removal would bring a finished sale back.
  const inTurn = createWriteChain();
  const waitingWrite = createLatest();

  function writeDraft({ tenantSlug, storeId }: DraftPlace): Promise<void> {
    const { ticket } = getState();
    return inTurn(() =>
      ticket.cart.length === 0
        ? clearRestaurantPosDraft(tenantSlug, storeId)
        : saveRestaurantPosDraft(tenantSlug, storeId, draftFieldsOf(ticket)),
    );
  }

  // A write that still waits when the register closes is lost.
  reactor.react(
    () => [storeIdOf(getState().snapshot), ...Object.values(draftFieldsOf(getState().ticket))],
    (run) => {
      const { snapshot, ticket } = getState();
      const place = placeOf(snapshot);
      if (!place) return;
      saveRestaurantPosActiveCart(place.tenantSlug, place.storeId, ticket.cart.length, ticket.latestOrderId).catch(
        carryOn,
      );
      const isWanted = waitingWrite.begin();
      run.after(DRAFT_DELAY_MS, () => isWanted() && void writeDraft(place).catch(carryOn));
    },
  );

  return {
    flushPersistCartDraftTimer: waitingWrite.cancel,

    async clearPersistedCartDraftForSnapshot(snapshot) {
      const place = placeOf(snapshot);
      if (place) await inTurn(() => clearRestaurantPosDraft(place.tenantSlug, place.storeId)).catch(carryOn);
    },

    async persistCartDraftNow() {
      waitingWrite.cancel();
      const place = placeOf(getState().snapshot);
      if (place) await writeDraft(place);
    },
  };
}
