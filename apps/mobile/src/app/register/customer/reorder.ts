/*
 * Connects the shared reorder logic to this register. That logic gets a callback instead of fixed
 * values, and each call gathers the ticket, the guest, the store and the readiness of the moment.
 * Its results come back through the functions in the same object: the cart to commit, the question
 * to confirm and the messages to show.
 */
import { askToConfirm, connectivityStore, tell } from '@brivel/core';
import { createNativeCustomerHistoryReorder } from '@brivel/register';
import type { SaleRegister } from '../sale-register';

interface ReorderParts {
  readonly register: SaleRegister;
  readonly identityKey: () => string;
  readonly isFocused: () => boolean;
  readonly isBusy: () => boolean;
}

const AT_CURRENT_PRICES =
  'Available products will be added at current prices with their previous quantities. Existing items will remain.';

export type Reorder = ReturnType<typeof createReorder>;

/** Puts a past order of the ticket's guest on the ticket again. */
export function createReorder({ register, identityKey, isFocused, isBusy }: ReorderParts) {
  return createNativeCustomerHistoryReorder(() => {
    const view = register.getState();
    // A ready session without a configured token does not count. Being offline or out of focus
    // also makes ready false.
    const isSignedIn = view.workspaceSession.status === 'ready' && view.tokenConfigured;
    return {
      scope: identityKey(),
      ready: connectivityStore.getState().networkConnected && isFocused() && isSignedIn,
      busy: isBusy(),
      customerId: view.anonymousGuest ? null : (view.selectedGuest?.id ?? null),
      cart: view.ticketCart,
      savedOrderId: view.latestOrderId,
      menuId: view.operatingMenuId,
      storeId: view.operatingStoreId,
      offerTerms: view.offerTerms,
      commitCart: register.actions.onProductDetailConfirmCart,
      // The question states that today's prices apply and that the ticket's present items stay.
      confirmAdd: () =>
        askToConfirm({ title: 'Add previous order?', message: AT_CURRENT_PRICES, confirm: 'Add items' }),
      onNotice: (text) => void tell('Reorder', text),
      onError: (text) => void tell('Could not reorder', text),
    };
  });
}
