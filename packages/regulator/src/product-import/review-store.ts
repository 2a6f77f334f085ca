import { createLatest, createStore } from '@brivel/core';
import { importKey } from './import-scope';
import type { RldImportReview, StoreMenu } from './import.types';

/** The one review that the app holds. */
export function createReviewStore(getScope: () => string) {
  const store = createStore<{ readonly review: RldImportReview | null }>({ review: null });
  const closings = createLatest();
  const publish = (review: RldImportReview | null) => store.setState({ review });

  /** The review, if it is of this session, store and menu. */
  function reviewOf({ storeId, menuId }: StoreMenu): RldImportReview | null {
    const { review } = store.getState();
    return review && importKey(review) === importKey({ scope: getScope(), storeId, menuId }) ? review : null;
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    publish,
    reviewOf,
    /** The answer turns false when somebody closes the workspace. */
    watchForClosing: closings.hold,

    setOpen: (open: boolean): void => {
      if (!open) closings.cancel();
      const { review } = store.getState();
      if (review) publish({ ...review, open });
    },

    removeRow: (storeId: number, menuId: number, inventoryId: number): void => {
      const review = reviewOf({ storeId, menuId });
      if (!review) return;
      const rows = review.rows.filter((row) => row.inventoryId !== inventoryId);
      publish({ ...review, rows, open: review.open && rows.length > 0 });
    },
  };
}

export type ReviewStore = ReturnType<typeof createReviewStore>;
