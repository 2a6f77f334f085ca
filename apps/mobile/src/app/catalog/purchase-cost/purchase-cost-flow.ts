/*
 * Loads, edits and saves what a store paid for a batch of one product. The last view from the
 * server and the draft it would produce sit beside the draft being edited; comparing the two
 * drafts tells whether the form is saved. Typing is allowed while a load runs, so a load that ends
 * after an edit brings in the new view but leaves the draft alone. A save needs a view and a valid
 * preview, and a verified answer becomes the new view.
 */
import {
  isPurchaseCostView,
  type CannabisComplianceDomain,
  type PurchaseCostSaveRequest,
  type PurchaseCostView,
} from '@brivel/api';
import {
  previewCannabisPurchaseCost,
  purchaseCostDetails,
  purchaseCostDraft,
  type PurchaseCostDraft,
  type PurchaseCostPreview,
} from '@brivel/cannabis';
import { createLatest, createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';

export const NOT_AVAILABLE =
  'Purchase cost saving is not available on this server yet. You can fill in this form, but it cannot be saved until the service is available.';
const NOT_LOADED = 'Could not load purchase cost.';

export interface PurchaseCostState {
  readonly view: PurchaseCostView | null;
  readonly draft: PurchaseCostDraft;
  /** The draft as the view would fill it. */
  readonly savedDraft: PurchaseCostDraft;
  readonly loading: boolean;
  readonly saving: boolean;
  readonly saveError: string | null;
  readonly loadError: string | null;
  readonly invoiceOpen: boolean;
}

/**
 * Null without a view, since the sale unit is needed. The result also decides whether `save` may
 * send anything.
 */
export function previewOf({ view, draft }: PurchaseCostState): PurchaseCostPreview | null {
  return view && previewCannabisPurchaseCost(purchaseCostDetails(draft), view.saleUnit);
}

/** The batch has a saved cost, and the form shows just that. */
export function isReady({ view, draft, savedDraft, loading, saving }: PurchaseCostState): boolean {
  // Comparing text works because `change` spreads over the existing draft and so keeps the order
  // of its keys. Typing 100, then 120, then 100 again over a saved 100 makes the form ready once
  // more.
  return Boolean(view?.current) && !loading && !saving && JSON.stringify(draft) === JSON.stringify(savedDraft);
}

/**
 * Both fragments must be in the message before a failure is read as a server without this service;
 * other messages pass through as they are.
 */
function loadErrorOf(failure: unknown): string {
  const message = errorMessage(failure, NOT_LOADED);
  return message.includes('No static resource ') && message.includes('/purchase-cost') ? NOT_AVAILABLE : message;
}

/** What the store paid for the present batch of one product. The manufacturer is the vendor until another is named. */
export function createCannabisPurchaseCost(
  api: Pick<CannabisComplianceDomain, 'purchaseCost' | 'savePurchaseCost'>,
  storeId: number,
  productId: number,
  initial: PurchaseCostView | null,
  manufacturer = '',
) {
  function showing(view: PurchaseCostView | null) {
    const savedDraft = purchaseCostDraft(view?.current, view?.saleUnit, manufacturer);
    // A price for each unit would be misread while the choice that says so is folded away.
    return { view, savedDraft, draft: savedDraft, ...(savedDraft.priceBasis === 'PER_UNIT' && { invoiceOpen: true }) };
  }

  const { getState, subscribe, setState } = createStore<PurchaseCostState>({
    invoiceOpen: false,
    ...showing(initial),
    loading: !initial,
    saving: false,
    saveError: null,
    loadError: null,
  });
  const loads = createLatest();
  // Set by every `change` and cleared only by a verified save, so repeated reloads keep the user's
  // entries.
  let isEdited = false;
  // The last request built, kept until a save is verified.
  let pending: { readonly bodyText: string; readonly request: PurchaseCostSaveRequest } | null = null;

  async function reload(): Promise<void> {
    const isCurrent = loads.begin();
    setState({ loading: true, saveError: null, loadError: null });
    try {
      const view = await api.purchaseCost(storeId, productId);
      if (!isPurchaseCostView(view)) throw new Error(NOT_LOADED);
      // The edited draft has to be spread after `showing`, which would otherwise replace it.
      // `savedDraft` still follows the new view, so the form is measured against what the server
      // holds now.
      if (isCurrent()) setState({ ...showing(view), ...(isEdited && { draft: getState().draft }), loading: false });
    } catch (failure) {
      if (isCurrent()) setState({ loadError: loadErrorOf(failure), loading: false });
    }
  }

  /** The same key for the same body, so that a save whose answer was lost is not recorded twice. */
  function requestFor(view: PurchaseCostView, draft: PurchaseCostDraft): PurchaseCostSaveRequest {
    const body = {
      batchKey: view.batchKey,
      expectedRevisionId: view.current?.id ?? null,
      expectedProductCostUpdatedAt: view.productCostUpdatedAt,
      details: purchaseCostDetails(draft),
    };
    const bodyText = JSON.stringify(body);
    // Pressing save again after a lost answer finds the same text and reuses its key. Changing the
    // amount from 100 to 120, or reloading a newer revision, changes the text and gets a new key.
    if (pending?.bodyText !== bodyText) {
      pending = { bodyText, request: { ...body, requestKey: `purchase-cost-${device.randomUUID()}` } };
    }
    return pending.request;
  }

  async function save(): Promise<void> {
    const state = getState();
    const { view } = state;
    // Returns silently when the form can't be saved; the `saving` check keeps a second press from
    // sending another request.
    if (!view || state.loading || state.saving || !previewOf(state)) return;
    setState({ saving: true, saveError: null });
    try {
      const answer = await api.savePurchaseCost(storeId, productId, requestFor(view, state.draft));
      // An answer for another batch, or one without a saved cost, counts as a failure. The draft
      // and `pending` then stay, so a retry of the same body keeps its key.
      if (!isPurchaseCostView(answer) || !answer.current || answer.batchKey !== view.batchKey) {
        throw new Error('The purchase cost could not be verified. Reload and try again.');
      }
      isEdited = false;
      pending = null;
      setState({ ...showing(answer), saving: false });
    } catch (failure) {
      setState({ saveError: errorMessage(failure, 'Could not save purchase cost.'), saving: false });
    }
  }

  function change(fields: Partial<PurchaseCostDraft>): void {
    isEdited = true;
    setState({ draft: { ...getState().draft, ...fields }, saveError: null });
  }

  return {
    getState,
    subscribe,
    reload,
    save,
    change,
    // Ticking the box overwrites the three amounts with zero. Unticking leaves the zeros in place,
    // as the earlier amounts aren't kept.
    setNoCharge: (noCharge: boolean): void =>
      change({ noCharge, ...(noCharge && { amount: '0', fees: '0', discount: '0' }) }),
    setInvoiceOpen: (invoiceOpen: boolean): void => setState({ invoiceOpen }),
    // A view handed in at creation is used as it is, without a request.
    start(): Stop {
      if (!initial) void reload();
      return loads.cancel;
    },
  };
}

export type PurchaseCostFlow = ReturnType<typeof createCannabisPurchaseCost>;
