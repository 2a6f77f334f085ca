import type { ProductTagDefinition } from '@brivel/api';
import { catalogEditRepository, manufacturerOptions } from '@brivel/catalog';
import { createLatest, createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { makeRequestKey } from '@brivel/sale-rules';
import { toastMessage } from '@brivel/ui/messages';
import { productCount } from '../product-count';
import { fetchActiveTags } from '../strain-tag/strain-tags';
import {
  BLANK_BULK_FORM,
  bulkFormProblem,
  cannabisChanges,
  type BulkField,
  type BulkForm,
  type CatalogPlace,
} from './bulk-form';
import type { RequestApproval } from './price-approval';

export interface BulkEditState {
  /** Shrinks to the failed products after a partial failure. */
  readonly productIds: readonly number[];
  readonly form: BulkForm;
  readonly manufacturerNames: readonly string[];
  /** Null while they load. */
  readonly tags: readonly ProductTagDefinition[] | null;
  readonly busy: boolean;
  readonly error: string | null;
}

/** One opening of the bulk editor. */
export function createBulkEditFlow(selection: readonly number[], requestApproval: RequestApproval) {
  const { getState, subscribe, setState } = createStore<BulkEditState>({
    productIds: selection,
    form: BLANK_BULK_FORM,
    manufacturerNames: [],
    tags: null,
    busy: false,
    error: null,
  });
  const openings = createLatest();
  const menuReads = createLatest();

  // Both lists only offer choices. Without one the other fields can still be changed, so a failure leaves it empty.
  async function loadTags(): Promise<void> {
    const isCurrent = openings.hold();
    const tags = await fetchActiveTags().catch(() => []);
    if (isCurrent()) setState({ tags });
  }

  async function loadManufacturers(menuId: number | null | undefined): Promise<void> {
    const isCurrent = menuReads.begin();
    const products = menuId ? await catalogEditRepository.fetchProductsIncludingInactive(menuId).catch(() => []) : [];
    if (isCurrent()) setState({ manufacturerNames: manufacturerOptions(products).map(({ name }) => name) });
  }

  /** False when nothing was sent: a manager's approval was not given, or the editor is gone. */
  async function sendPrice({ productIds, form }: BulkEditState, { storeId = null, menuId }: CatalogPlace) {
    const isStillOpen = openings.hold();
    const products = await Promise.all(productIds.map((id) => catalogEditRepository.fetchProduct(id)));
    // The approval goes by whoever works the register now, and that may be somebody else.
    if (!isStillOpen()) return false;
    const fixedPrice = Number(form.price);
    // The first price decides whether to ask; the service has the last word on the others.
    const approval = await requestApproval(products.find(({ basePrice }) => basePrice != null)?.basePrice, fixedPrice);
    if (approval === null) return false;
    await catalogEditRepository.bulkModifyProductPrice(storeId, menuId, {
      productIds,
      storeId,
      priceType: 'SET',
      fixedPrice,
      reason: form.reason.trim(),
      requestKey: makeRequestKey('bulk-cannabis-price'),
      ...(approval && { priceApprovalManagerId: approval.managerId, priceApprovalManagerPin: approval.managerPin }),
    });
    return true;
  }

  /** Answers with what to say when some products failed. */
  async function sendCannabisFields({ productIds, form }: BulkEditState, { storeId = null, menuId }: CatalogPlace) {
    const changes = cannabisChanges(form);
    if (!changes) return null;
    const { updatedProductIds, failed } = await catalogEditRepository.bulkUpdateCannabisProducts(storeId, menuId, {
      productIds,
      storeId,
      ...changes,
      reason: form.reason.trim(),
      requestKey: makeRequestKey('bulk-cannabis-products'),
    });
    if (failed.length === 0) return null;
    setState({ productIds: [...new Set(failed.map(({ productId }) => productId))] });
    return `${productCount(updatedProductIds.length)} updated; ${failed.length} failed. Review the selection and try again.`;
  }

  async function apply(place: CatalogPlace, onSaved: () => unknown): Promise<void> {
    const state = getState();
    if (state.busy || bulkFormProblem(state.form, state.productIds, place)) return;
    const isStillOpen = openings.hold();
    const tell = (error: string) => (isStillOpen() ? setState({ error }) : toastMessage.errorToastWithClose(error));
    setState({ busy: true, error: null });
    try {
      if (state.form.enabled.has('price') && !(await sendPrice(state, place))) return;
      const shortfall = await sendCannabisFields(state, place);
      if (shortfall) tell(shortfall);
      else await onSaved();
    } catch (failure) {
      tell(errorMessage(failure, 'The selected products could not be updated.'));
    } finally {
      setState({ busy: false });
    }
  }

  function change(fields: Partial<BulkForm>): void {
    if (!getState().busy) setState({ form: { ...getState().form, ...fields } });
  }

  return {
    getState,
    subscribe,
    start(): Stop {
      void loadTags();
      return openings.cancel;
    },
    followMenu(menuId: number | null | undefined): Stop {
      void loadManufacturers(menuId);
      return menuReads.cancel;
    },
    change,
    toggle(field: BulkField): void {
      const enabled = new Set(getState().form.enabled);
      if (!enabled.delete(field)) enabled.add(field);
      change({ enabled });
    },
    apply,
  };
}

export type BulkEditFlow = ReturnType<typeof createBulkEditFlow>;
