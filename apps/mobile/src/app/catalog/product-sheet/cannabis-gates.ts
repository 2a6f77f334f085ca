import { brivelApi, isPurchaseCostView, type PurchaseCostView, waitAtMost, WAIT_MS } from '@brivel/api';
import {
  canManageCannabisPurchaseCost,
  fetchCannabisPurchaseCostPromptEnabled,
  isRldCannabisRecord,
  isRldPlaceholderName,
  normalizeCannabisComplianceProfile,
} from '@brivel/cannabis';
import {
  cannabisDraftFromModel,
  cannabisDraftIsComplete,
  catalogRepository,
  finalizeRldProductForCart,
  isRldTypeMappingError,
  productCannabisRecord,
  rldCartSetupError,
} from '@brivel/catalog';
import {
  askToConfirm,
  authStore,
  connectivityStore,
  createLatest,
  createStore,
  getActiveCashierSession,
  type ReadableStore,
} from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import type { RldSetupNeeds } from '../cannabis-setup/setup-props';
import { productTagsOr } from '../strain-tag/strain-tags';
import { lacksPrice, sheetFacts } from './sheet-facts';
import type { SheetState } from './sheet-state';

/**
 * The two checks between the add button and the ticket. The sheet keeps its button busy while one runs. A gate that
 * stops the add opens a sheet of its own, which goes on with `finalizeAdd`. After each wait a gate asks `isCurrent`,
 * and on false it changes nothing.
 */
export interface CannabisGates {
  /**
   * For every line of a regulator's product, and for a new line of other cannabis that carries no strain tag.
   * Answers with the record to sell, or null to stop.
   */
  readonly prepareForSale: (record: ProductDetail, isCurrent: () => boolean) => Promise<ProductDetail | null>;
  /** For a new cannabis line that is in stock. Answers whether it goes on to the ticket. */
  readonly checkPurchaseCost: (record: ProductDetail, isCurrent: () => boolean) => Promise<boolean>;
  /** One of their sheets stands over the product's. */
  readonly isAsking: () => boolean;
}

/** The sheet as the gates see it. Their own sheets close whenever its `configuration` changes. */
export interface GatedSheet extends ReadableStore<SheetState> {
  readonly update: (change: Partial<Pick<SheetState, 'error' | 'finalizedProduct'>>) => void;
  /** Answers whether the cart was accepted. */
  readonly finalizeAdd: (record: ProductDetail, skipPurchaseCost?: boolean) => Promise<boolean>;
  readonly closeDetails: () => void;
}

interface GateState {
  readonly strainTagSheetVisible: boolean;
  readonly rldSetupNeeds: RldSetupNeeds | null;
  /** The setup sheet is open to correct details, and not on the way to the ticket. */
  readonly editOnly: boolean;
  readonly purchaseCostPrompt: { readonly product: ProductDetail; readonly initial: PurchaseCostView | null } | null;
}

const UNTAGGED_OFFLINE = 'This product has no strain tag yet. Reconnect and choose one before selling it.';

const ALL_CLOSED: GateState = {
  strainTagSheetVisible: false,
  rldSetupNeeds: null,
  editOnly: false,
  purchaseCostPrompt: null,
};

/** Null when the regulator's product can be sold as it is. A missing name alone opens the sheet with no need set. */
function setupNeedsOf(record: ProductDetail, hasTag: boolean): RldSetupNeeds | null {
  const model = productCannabisRecord(record);
  const needsPrice = lacksPrice(record);
  const needsDetails =
    !normalizeCannabisComplianceProfile({ productCannabisModel: model }) &&
    !cannabisDraftIsComplete(cannabisDraftFromModel(model), model);
  const name = trimmedText(record.name);
  const isComplete = !needsPrice && !needsDetails && hasTag && name !== '' && !isRldPlaceholderName(name);
  return isComplete ? null : { needsPrice, needsDetails, needsTag: !hasTag };
}

function mayRecordCosts(): boolean {
  const { profileRole, cashierRole, cashierId } = getActiveCashierSession();
  return canManageCannabisPurchaseCost(
    authStore.getState().profileRole ?? profileRole,
    cashierRole,
    Boolean(cashierId),
  );
}

/** The two gates of one product sheet, and which of their own sheets is open. */
export function createCannabisGates(sheet: GatedSheet) {
  const { getState, subscribe, setState } = createStore(ALL_CLOSED);
  const configurations = createLatest();
  const currentStoreId = () => sheet.getState().props.scaleContext?.storeId ?? null;
  const editDetails = (): void => setState({ editOnly: true });

  sheet.subscribe((now, before) => {
    if (now.configuration === before.configuration) return;
    configurations.cancel();
    setState(ALL_CLOSED);
  });

  async function offerTypeFix(isCurrent: () => boolean): Promise<void> {
    const isConfirmed = await askToConfirm({
      title: 'Connect RLD product type',
      message:
        'Choose a purchase-limit category and review this product’s package quantity before adding it to the cart.',
      confirm: 'Fix RLD type',
      cancel: 'Not now',
    });
    if (isConfirmed && isCurrent()) editDetails();
  }

  async function prepareWithRegulator(record: ProductDetail, isCurrent: () => boolean): Promise<ProductDetail | null> {
    sheet.update({ error: null });
    const tags = record.controlledTags?.length ? record.controlledTags : await productTagsOr(record.id, []);
    if (!isCurrent()) return null;
    const rldSetupNeeds = setupNeedsOf(record, tags.length > 0);
    if (rldSetupNeeds) {
      setState({ rldSetupNeeds });
      return null;
    }
    try {
      return await finalizeRldProductForCart(record, currentStoreId());
    } catch (failure) {
      if (!isCurrent()) return null;
      sheet.update({ error: rldCartSetupError(failure) });
      if (isRldTypeMappingError(failure)) void offerTypeFix(isCurrent);
      return null;
    }
  }

  const prepareForSale: CannabisGates['prepareForSale'] = async (record, isCurrent) => {
    if (isRldCannabisRecord(productCannabisRecord(record))) return prepareWithRegulator(record, isCurrent);
    // The product's tags are kept with its detail, and the tag sheet could neither list any nor save one.
    if (!connectivityStore.isConnected()) throw new Error(UNTAGGED_OFFLINE);
    if ((await productTagsOr(record.id, [])).length > 0) return record;
    if (isCurrent()) setState({ strainTagSheetVisible: true });
    return null;
  };

  const checkPurchaseCost: CannabisGates['checkPurchaseCost'] = async (product, isCurrent) => {
    const storeId = currentStoreId();
    // The cost can be recorded later; without a connection the question would only hold up the sale.
    if (!storeId || !mayRecordCosts() || !connectivityStore.isConnected()) return true;
    sheet.update({ error: null });
    const setting = fetchCannabisPurchaseCostPromptEnabled(brivelApi.settings, storeId);
    const isAsked = await waitAtMost(WAIT_MS.optional, setting).catch(() => false);
    if (!isCurrent()) return false;
    if (!isAsked || !connectivityStore.isConnected()) return true;
    // Without the answer the prompt shows, which waits for it, says why if it fails, and can be skipped.
    const cost = brivelApi.cannabisCompliance.purchaseCost(storeId, product.id);
    const reply = await waitAtMost(WAIT_MS.optional, cost).catch(() => null);
    const initial = isPurchaseCostView(reply) ? reply : null;
    if (initial?.current) return true;
    if (isCurrent()) setState({ purchaseCostPrompt: { product, initial } });
    return false;
  };

  return {
    getState,
    subscribe,
    prepareForSale,
    checkPurchaseCost,
    isAsking: (): boolean => Object.values(getState()).some(Boolean),
    editDetails,

    closeStrainTag: (): void => setState({ strainTagSheetVisible: false }),
    onStrainTagSaved(): void {
      setState({ strainTagSheetVisible: false });
      // The record without its offer: the add applies that, and must not apply it twice.
      const record = sheetFacts(sheet.getState())?.effectiveRecord;
      if (record) void sheet.finalizeAdd(record);
    },

    closeSetup: (): void => setState({ rldSetupNeeds: null, editOnly: false }),
    onSetupSaved(saved: ProductDetail): void {
      const { editOnly } = getState();
      setState({ rldSetupNeeds: null, editOnly: false });
      if (!editOnly) void sheet.finalizeAdd(saved);
      // The edit was made to get this very sale through, so the cashier presses add again.
      else if (isRldTypeMappingError(sheet.getState().error)) sheet.update({ finalizedProduct: saved, error: null });
      else sheet.closeDetails();
    },

    /** For the connection panel of the present product. The panel may outlast it, and then changes nothing. */
    holdTypeConnection(productId: number, storeId: number): () => Promise<void> {
      const isCurrent = configurations.hold();
      return async () => {
        const detail = await catalogRepository.getProductById(productId);
        const finalizedProduct = await finalizeRldProductForCart(detail, storeId);
        if (isCurrent()) sheet.update({ finalizedProduct, error: null });
      };
    },

    closePurchaseCost(): void {
      setState({ purchaseCostPrompt: null });
      sheet.update({ error: null });
    },
    async addFromPurchaseCost(): Promise<void> {
      const prompt = getState().purchaseCostPrompt;
      const isAccepted = prompt !== null && (await sheet.finalizeAdd(prompt.product, true));
      if (isAccepted && getState().purchaseCostPrompt === prompt) setState({ purchaseCostPrompt: null });
    },
  };
}

export type CannabisGatesFlow = ReturnType<typeof createCannabisGates>;
