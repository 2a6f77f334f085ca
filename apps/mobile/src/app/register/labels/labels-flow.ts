/*
 * Keeps the state behind two label sheets: one for a single label, whose subject is a cart line or
 * a catalog product, and one for a list of ticket lines. Opening and closing the single-label
 * sheet goes through `show`, which also drops a product load still under way. A product has to be
 * fetched first, so its sheet opens only if nothing newer happened meanwhile. `print` and
 * `saveWeight` then act on whichever subject the state holds at the moment they are called.
 */
import { catalogEditRepository, catalogRepository } from '@brivel/catalog';
import { createLatest, createStore, tell } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { labelPrintService, type LabelCartLine } from '@brivel/printing';
import type { CannabisLabelPrintSettings, CartLineItem, LabelStockProfile } from '@brivel/records';
import { ticketLabelLines, type TicketLabelLine } from '@brivel/register';
import type { SaleRegister } from '../sale-register';

/** What the sheet for one label prints: a line of the ticket, or a product of the catalog. */
export interface LabelSubject extends LabelCartLine {
  /** 0 for a keypad line. */
  readonly productId: number;
}

/**
 * `lineId` and `product` belong to the single-label sheet, `allLines` to the list. The two parts
 * are set and cleared independently.
 */
interface LabelsState {
  readonly lineId: string | null;
  /** Wins over the line. */
  readonly product: LabelSubject | null;
  readonly allLines: readonly TicketLabelLine[] | null;
}

/**
 * A line is looked up by id in the cart passed in, so edits to it show up, and a line that has
 * left the cart gives null. A product is returned as it was when it was loaded.
 */
export function labelSubjectOf({ product, lineId }: LabelsState, cart: readonly CartLineItem[]): LabelSubject | null {
  return product ?? cart.find((line) => line.lineId === lineId) ?? null;
}

/** Which label sheet is open, and on what. A failure of `print` or `saveWeight` is the sheet's to show. */
export function createLabelsFlow(register: SaleRegister) {
  const store = createStore<LabelsState>({ lineId: null, product: null, allLines: null });
  const openings = createLatest();

  // Both fields are cleared before the new subject is spread over them, so a line and a product
  // are never set together. `show({})` therefore closes the sheet.
  function show(subject: Partial<Pick<LabelsState, 'lineId' | 'product'>>): void {
    openings.cancel();
    store.setState({ lineId: null, product: null, ...subject });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    openLine: (lineId: string) => show({ lineId }),
    close: () => show({}),
    openLines: (allLines: readonly TicketLabelLine[]) => store.setState({ allLines }),
    // The lines are worked out once, from the cart as it is when the list opens.
    openTicket: () => store.setState({ allLines: ticketLabelLines(register.getState().ticketCart) }),
    closeLines: () => store.setState({ allLines: null }),

    async openProduct(productId: number): Promise<void> {
      const isNewest = openings.begin();
      // The product is read for this menu. If the register moves to another menu before the answer
      // arrives, neither the sheet nor the failure message appears.
      const menuId = register.getState().operatingMenuId;
      const isCurrent = () => isNewest() && register.getState().operatingMenuId === menuId;
      try {
        const product = await catalogRepository.getProductById(productId, menuId);
        const productCannabisModel = product.productCannabisModel ?? product.productCannabis;
        if (!productCannabisModel) throw new Error('This product has no cannabis label details.');
        // The quantity of 1 completes the subject; `print` replaces it with the quantity it is
        // given.
        if (isCurrent()) show({ product: { productId, name: product.name ?? '', quantity: 1, productCannabisModel } });
      } catch (error) {
        if (isCurrent()) void tell('Label unavailable', errorMessage(error, 'Could not load product label details.'));
      }
    },

    async print(
      quantity: number,
      labelSize: string,
      settings?: CannabisLabelPrintSettings,
      stockProfile?: LabelStockProfile,
    ): Promise<void> {
      const { product, lineId } = store.getState();
      // Taken before the first await, so that a slow print doesn't close a sheet opened for
      // something else in the meantime. A failed print throws before the closing line, which
      // leaves the sheet open.
      const isStillOpen = openings.hold();
      if (product) {
        const { businessType, restaurantName } = register.getState().session;
        const result = await labelPrintService.printCartLineLabel(
          { ...product, quantity },
          businessType,
          restaurantName,
          labelSize,
          settings,
          stockProfile,
        );
        if (!result.ok) throw new Error(result.error || 'Label print failed.');
      } else if (lineId !== null) {
        await register.actions.onPrintCartLineLabel(lineId, quantity, labelSize, settings, stockProfile);
      }
      if (isStillOpen()) show({});
    },

    /** The weight is kept as the text that was typed; an empty one removes it. */
    async saveWeight(defaultLabelWeight: string): Promise<void> {
      const { ticketCart, operatingStoreId, operatingMenuId } = register.getState();
      const productId = labelSubjectOf(store.getState(), ticketCart)?.productId;
      // Also stops a keypad line, whose product id is 0.
      if (!productId) throw new Error('Select a catalog product before saving weight.');
      const record = await catalogEditRepository.fetchProduct(productId);
      if (!operatingStoreId || !operatingMenuId) throw new Error('Select a store before saving weight.');
      // The other label details are copied along, so that only the weight changes.
      // `productCannabis` is written back only where the record already had it.
      const model = { ...(record.productCannabisModel ?? record.productCannabis), defaultLabelWeight };
      await catalogEditRepository.updateProduct(operatingStoreId, operatingMenuId, productId, {
        ...record,
        productCannabisModel: model,
        ...(record.productCannabis && { productCannabis: model }),
      });
      // Reached only after the update has succeeded, so the register isn't told of a weight that
      // was refused.
      register.actions.onLabelWeightSaved(productId, defaultLabelWeight);
    },
  };
}
