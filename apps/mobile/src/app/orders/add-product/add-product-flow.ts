import type { EditorCategory } from '@brivel/catalog';
import { createLatest, createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import type { CartLineItem, ProductDetail, SavedOrder } from '@brivel/records';
import { type OrderItemPayload, orderItemPayloadOf, orderManagementRepository as repository } from '../load-and-save';
import { assertChangeable } from '../order-actions/state-hold';
import { addItem } from '../order-requests';

export interface AddProductToOrderModalProps {
  readonly visible: boolean;
  readonly order: SavedOrder;
  /** Of `order`, unless given. */
  readonly orderId?: number;
  /** Of `order`, unless given. */
  readonly storeId?: number | null;
  readonly menuId?: number | null;
  readonly busy: boolean;
  readonly onClose: () => void;
  readonly setMessage: (message: string | null) => void;
  /** Takes the configured line and closes the sheet, or fails. Every caller in the app has it. */
  readonly onConfigured?: (item: OrderItemPayload) => Promise<void> | void;
  /** Reloads the order after the sheet has added a line, or may have. */
  readonly onAdded?: () => Promise<unknown> | void;
}

export interface AddProductState {
  readonly categories: readonly EditorCategory[];
  readonly products: readonly ProductDetail[];
  readonly categoryId: number | null;
  readonly search: string;
  /** The product whose sheet is open. */
  readonly selected: ProductDetail | null;
  readonly listLoading: boolean;
  readonly detailLoading: boolean;
  readonly saving: boolean;
  /** Also in the caller's message line, which this sheet covers. */
  readonly failure: string | null;
}

const SEARCH_PAUSE_MS = 220;

const onSale = <Entry extends { active?: boolean | null }>(entries: readonly Entry[]) =>
  entries.filter(({ active }) => active !== false);

export function createAddProductFlow(host: () => AddProductToOrderModalProps) {
  const { getState, setState, subscribe } = createStore<AddProductState>({
    categories: [],
    products: [],
    categoryId: null,
    search: '',
    selected: null,
    listLoading: false,
    detailLoading: false,
    saving: false,
    failure: null,
  });
  const openings = createLatest();
  const searches = createLatest();
  const details = createLatest();
  let pause: ReturnType<typeof setTimeout> | undefined;
  /** An add has failed. It is known again only by the order that it was made on, so that stays until the sheet closes. */
  let mayBeAdded = false;

  function report(failure: string | null): void {
    setState({ failure });
    host().setMessage(failure);
  }

  async function loadFirstPage(menuId: number): Promise<void> {
    const isCurrent = openings.begin();
    setState({ listLoading: true });
    report(null);
    // The search that follows at once reports what is wrong.
    const [categories, products] = await Promise.all([
      repository.fetchCategories(menuId).catch(() => []),
      repository.fetchProducts({ menuId }).catch(() => []),
    ]);
    if (isCurrent()) setState({ categories: onSale(categories), products: onSale(products), listLoading: false });
  }

  async function loadMatches(menuId: number, isCurrent: () => boolean): Promise<void> {
    const { categoryId, search } = getState();
    setState({ listLoading: true });
    try {
      const products = await repository.fetchProducts({ menuId, categoryId, pageSize: 60, search: search.trim() });
      if (isCurrent()) setState({ products: onSale(products), listLoading: false });
    } catch (error) {
      if (!isCurrent()) return;
      setState({ listLoading: false });
      report(errorMessage(error, 'Failed to load products.'));
    }
  }

  function searchAfterPause(change: Partial<AddProductState>): void {
    const { menuId } = host();
    const isCurrent = searches.begin();
    setState({ ...change, failure: null });
    clearTimeout(pause);
    if (menuId) pause = setTimeout(() => void loadMatches(menuId, isCurrent), SEARCH_PAUSE_MS);
  }

  /** For as long as the sheet is shown with this menu. */
  function open(menuId: number): Stop {
    void loadFirstPage(menuId);
    searchAfterPause({});
    return () => {
      clearTimeout(pause);
      openings.cancel();
      searches.cancel();
    };
  }

  async function openProductDetail(listed: ProductDetail): Promise<void> {
    const isCurrent = details.begin();
    const onMenu = (product: ProductDetail) => ({ ...product, menuId: product.menuId ?? host().menuId ?? undefined });
    setState({ selected: onMenu(listed), detailLoading: true });
    report(null);
    try {
      const detail = await repository.fetchProduct(listed.id);
      if (isCurrent()) setState({ selected: onMenu(detail ?? listed) });
    } catch (error) {
      if (isCurrent()) report(errorMessage(error, 'Could not load product details.'));
    }
    if (isCurrent()) setState({ detailLoading: false });
  }

  function closeDetail(): void {
    details.cancel();
    setState({ selected: null, detailLoading: false });
  }

  function leave(): void {
    closeDetail();
    host().onClose();
  }

  /** For a caller that leaves it to this sheet. */
  async function addToOrder(item: OrderItemPayload): Promise<void> {
    const { order, orderId = order.id, setMessage, onAdded } = host();
    setMessage(null);
    try {
      await addItem({ ...order, id: orderId }, item, () => assertChangeable(order));
    } catch (error) {
      mayBeAdded = true;
      setMessage(errorMessage(error, 'Failed to add item.'));
      throw error;
    }
    mayBeAdded = false;
    setMessage('Item added to order.');
    leave();
    await onAdded?.();
  }

  async function addConfiguredLine([line]: readonly CartLineItem[]): Promise<void> {
    const { busy, onConfigured = addToOrder } = host();
    if (!line || busy || getState().saving) return;
    setState({ saving: true, failure: null });
    try {
      await onConfigured(orderItemPayloadOf(line));
      closeDetail();
    } catch (error) {
      setState({ failure: errorMessage(error, 'Failed to add item.') });
    }
    setState({ saving: false });
  }

  return {
    getState,
    subscribe,
    open,
    openProductDetail,
    closeDetail,
    addConfiguredLine,
    typeSearch: (search: string) => searchAfterPause({ search }),
    chooseCategory: (categoryId: number | null) => searchAfterPause({ categoryId }),
    close() {
      if (getState().saving) return;
      leave();
      if (mayBeAdded) void host().onAdded?.();
      mayBeAdded = false;
    },
  };
}
