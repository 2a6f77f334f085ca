/*
 * Loads the strain tags for a product, holds the one picked and assigns it. One flow serves many
 * openings of the sheet, so `load` and `save` each take a check from the same tracker before
 * waiting, and use it afterwards to see whether their opening still stands. `open` must come
 * before `save`, since it clears the tag left from the last product.
 */
import type { ProductTagDefinition } from '@brivel/api';
import { catalogEditRepository } from '@brivel/catalog';
import { createLatest, createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { toastMessage } from '@brivel/ui/messages';
import { loadStrainTags } from './strain-tags';

export interface StrainTagTarget {
  readonly productId: number;
  readonly storeId: number | null;
  readonly menuId: number | null;
  /**
   * Called after a successful save, and only if the sheet is still open for it.
   */
  readonly onSaved: () => void;
}

interface StrainTagState {
  readonly definitions: readonly ProductTagDefinition[];
  readonly tagId: number | null;
  readonly loading: boolean;
  readonly saving: boolean;
  readonly error: string | null;
}

export function createStrainTagFlow() {
  const { getState, subscribe, setState } = createStore<StrainTagState>({
    definitions: [],
    tagId: null,
    loading: false,
    saving: false,
    error: null,
  });
  const openings = createLatest();

  async function load(productId: number): Promise<void> {
    const isCurrent = openings.begin();
    setState({ tagId: null, error: null, loading: true });
    try {
      const { definitions, tagId } = await loadStrainTags(productId);
      if (isCurrent()) setState({ definitions, tagId, loading: false });
    } catch (failure) {
      if (isCurrent()) setState({ error: errorMessage(failure, 'Strain tags could not be loaded.'), loading: false });
    }
  }

  async function save({ storeId, menuId, productId, onSaved }: StrainTagTarget): Promise<void> {
    const { tagId, saving } = getState();
    // Saving needs a tag and a menu, while a null store is passed on as it is. The `saving` check
    // ignores a second press.
    if (tagId === null || menuId === null || saving) return;
    const isStillOpen = openings.hold();
    setState({ saving: true, error: null });
    try {
      // The list holds just the chosen tag, even if the product is given another one later.
      await catalogEditRepository.assignProductTags(storeId, menuId, productId, [tagId]);
      // Whoever closed the sheet meanwhile no longer wants the product on the ticket.
      if (isStillOpen()) onSaved();
    } catch (failure) {
      const error = errorMessage(failure, 'The strain tag could not be saved.');
      // With the sheet gone its notice can't be seen, so the failure goes to a toast. Writing it
      // to the state would also show it under the next product.
      if (isStillOpen()) setState({ error });
      else toastMessage.errorToastWithClose(error);
    } finally {
      // Runs even after the sheet was closed. Otherwise `saving` would stay true in the reused
      // flow and block each later save.
      setState({ saving: false });
    }
  }

  return {
    getState,
    subscribe,
    save,
    select: (tagId: number): void => setState({ tagId }),
    open(productId: number): Stop {
      void load(productId);
      return openings.cancel;
    },
  };
}
