import { catalogEditRepository } from '@brivel/catalog';
import { createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { offerCodeFromScan } from '@brivel/marketing';
import type { StockRoom } from '@brivel/records';
import { isProductUnavailable, isSalesStock, type AvailabilityPreset } from '@brivel/sale-rules';
import type { ProductBrowserItem, ProductBrowserProps } from './browser-props';
import type { ShelfFilters } from './shelves';

export interface OpenSheet {
  readonly kind: 'actions' | 'availability' | 'quick-price';
  readonly product: ProductBrowserItem;
}

export interface BrowserState extends ShelfFilters {
  readonly sheet: OpenSheet | null;
  readonly movingStock: boolean;
  readonly stockMoveError: string | null;
  /** Moved off the sales floor from here, while the host's pages still show them on it. */
  readonly movedAway: ReadonlySet<number>;
  /** Product ids, in the order of selecting. */
  readonly selection: ReadonlySet<number>;
  readonly isBulkEditorOpen: boolean;
}

const NO_FILTERS: ShelfFilters = { typeKey: null, manufacturerKey: null };
const NONE: ReadonlySet<number> = new Set();

/** What the browser remembers, and handlers that never change and always reach the host's newest ones. */
export function createBrowserFlow(firstProps: ProductBrowserProps) {
  const { getState, subscribe, setState } = createStore<BrowserState>({
    ...NO_FILTERS,
    sheet: null,
    movingStock: false,
    stockMoveError: null,
    movedAway: NONE,
    selection: NONE,
    isBulkEditorOpen: false,
  });
  let host = firstProps;
  let hasAppeared = false;

  function endBulkMode(): void {
    setState({ selection: NONE });
    host.onBulkModeChange?.(false);
  }

  /** A filter whose group is gone must not come back with a later page. */
  function keepFilters({ typeKey, manufacturerKey }: ShelfFilters): void {
    if (typeKey === null && getState().typeKey !== null) setState({ typeKey });
    if (manufacturerKey === null && getState().manufacturerKey !== null) setState({ manufacturerKey });
  }

  function forgetSettledMoves(): void {
    const { movedAway } = getState();
    if (movedAway.size === 0) return;
    const stillListed = host.products.filter((product) => movedAway.has(product.id) && isSalesStock(product));
    if (stillListed.length < movedAway.size) setState({ movedAway: new Set(stillListed.map(({ id }) => id)) });
  }

  function follow(props: ProductBrowserProps): void {
    const before = host;
    const isNewCategory = !hasAppeared || props.selectedCategoryLabel !== before.selectedCategoryLabel;
    host = props;
    hasAppeared = true;
    if (isNewCategory || props.searchQuery !== before.searchQuery) keepFilters(NO_FILTERS);
    if (isNewCategory) endBulkMode();
    if (props.products !== before.products) forgetSettledMoves();
  }

  function press(product: ProductBrowserItem): void {
    if (host.bulkMode) {
      const selection = new Set(getState().selection);
      if (!selection.delete(product.id)) selection.add(product.id);
      setState({ selection });
    } else if (!isProductUnavailable(product)) {
      host.onSelectProduct(product.id);
    }
  }

  function submitSearch(text: string): void {
    if (!host.onOfferScan || !offerCodeFromScan(text)) return;
    host.onSearchChange('');
    host.onOfferScan(text);
  }

  async function moveStock(product: ProductBrowserItem, destination: StockRoom): Promise<void> {
    const { canMoveStock, storeId, menuId } = host;
    if (!canMoveStock || !menuId || getState().movingStock) return;
    setState({ movingStock: true, stockMoveError: null });
    try {
      // Only what stands on the sales floor is listed here.
      await catalogEditRepository.moveProductStockRoom(storeId, menuId, product.id, 'SALES', destination);
      setState({ movedAway: new Set(getState().movedAway).add(product.id), sheet: null });
      await host.onRefresh?.();
    } catch (failure) {
      setState({ stockMoveError: errorMessage(failure, 'Could not move stock.') });
    } finally {
      setState({ movingStock: false });
    }
  }

  const closeSheet = () => setState({ sheet: null });
  const afterClosing =
    <Given extends unknown[]>(handOver: (...given: Given) => unknown) =>
    (...given: Given): void => {
      closeSheet();
      handOver(...given);
    };

  return {
    getState,
    subscribe,
    follow,
    press,
    search: (text: string): void => void host.onSearchChange(text),
    submitSearch,
    loadMore: (): void => void host.onLoadMore(),

    selectType: (typeKey: string | null): void => setState({ typeKey, manufacturerKey: null }),
    selectManufacturer: (manufacturerKey: string | null): void => setState({ manufacturerKey }),
    keepFilters,

    openActions(product: ProductBrowserItem): void {
      if (!host.bulkMode) setState({ sheet: { kind: 'actions', product }, stockMoveError: null });
    },
    closeActions(): void {
      if (!getState().movingStock) setState({ sheet: null, stockMoveError: null });
    },
    closeSheet,
    moveStock,
    openAvailability: (product: ProductBrowserItem): void => setState({ sheet: { kind: 'availability', product } }),
    openQuickPrice(product: ProductBrowserItem): void {
      // A regulator's product gets its price with the rest of its set-up, in its own sheet.
      setState({ sheet: product.rldInventoryId ? null : { kind: 'quick-price', product } });
      if (product.rldInventoryId) host.onSelectProduct(product.id);
    },
    editProduct: afterClosing((product: ProductBrowserItem) => host.onEditProduct?.(product)),
    printLabel: afterClosing((product: ProductBrowserItem) => host.onPrintProductLabel?.(product.id)),
    applyAvailability: afterClosing((id: number, preset: AvailabilityPreset) =>
      host.onApplyProductAvailability(id, preset),
    ),
    makeAvailable: afterClosing((id: number) => host.onMakeProductAvailable(id)),
    addWithPrice: afterClosing((id: number, price: number, saveToProduct: boolean) =>
      host.onAddProductWithQuickPrice(id, price, saveToProduct),
    ),

    endBulkMode,
    openBulkEditor: (): void => setState({ isBulkEditorOpen: true }),
    closeBulkEditor: (): void => setState({ isBulkEditorOpen: false }),
    async finishBulkEdit(): Promise<void> {
      setState({ isBulkEditorOpen: false });
      endBulkMode();
      await host.onRefresh?.();
    },
  };
}

export type BrowserFlow = ReturnType<typeof createBrowserFlow>;
