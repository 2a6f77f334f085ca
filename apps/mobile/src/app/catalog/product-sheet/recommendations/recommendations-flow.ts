/*
 * Keeps the short list of products bought together with the one on an open sheet, and the one of
 * them picked for a sheet of its own. The owner passes the sheet's props to follow, which closes
 * the picked product when the sheet's product changes and asks for a new list only when the
 * question has changed. Lists and details have separate createLatest guards, so a late reply is
 * dropped without one kind of request cancelling the other. A failed list just ends empty, while a
 * failed detail request is reported through onFailure.
 */
import { brivelApi } from '@brivel/api';
import { catalogRepository } from '@brivel/catalog';
import { createLatest, createStore } from '@brivel/core';
import type { ProductDetail } from '@brivel/records';
import type { ProductDetailModalProps as Props } from '../sheet-props';

export interface RecommendationsState {
  readonly recommendedProducts: readonly ProductDetail[];
  readonly recommendationsLoading: boolean;
  /** The product whose own sheet is open. */
  readonly recommendationProduct: ProductDetail | null;
  readonly recommendationLoading: boolean;
}

interface Question {
  readonly productId: number;
  readonly storeId: number | undefined;
  readonly menuId: number | undefined;
}

const MOST_OFFERED = 3;
const LOOKBACK_DAYS = 90;

function questionOf(props: Props): Question | null {
  const productId = props.product?.id;
  // An id of 0 counts as no product here.
  if (!props.visible || !productId || !props.recommendationsEnabled) return null;
  if (props.editingLineId || props.bundleStep) return null;
  return {
    productId,
    storeId: props.scaleContext?.storeId ?? undefined,
    menuId: props.recommendationMenuId ?? undefined,
  };
}

async function boughtTogether({ productId, ...place }: Question): Promise<ProductDetail[]> {
  const query = { ...place, lookbackDays: LOOKBACK_DAYS, limit: MOST_OFFERED };
  const reply = await brivelApi.catalog.fetchPosFrequentlyBoughtTogether(productId, query);
  // Entries without a product fall out, since flatMap flattens the empty array away. Filtering
  // comes after the server's own limit, so fewer than three may remain: of three replies, one
  // being the sheet's product leaves two.
  return (reply?.recommendations ?? [])
    .flatMap(({ product }) => product ?? [])
    .filter((product) => product.id !== productId && product.active !== false)
    .slice(0, MOST_OFFERED);
}

/** What is often bought with the sheet's product, and the one of them that is being configured. */
export function createRecommendations(onFailure: (message: string) => void) {
  const { getState, subscribe, setState } = createStore<RecommendationsState>({
    recommendedProducts: [],
    recommendationsLoading: false,
    recommendationProduct: null,
    recommendationLoading: false,
  });
  const lists = createLatest();
  const details = createLatest();
  let question: Question | null = null;
  let shownProductId: number | undefined;

  async function ask(): Promise<void> {
    const isCurrent = lists.begin();
    // Clearing first keeps the earlier product's suggestions from standing under the new one. With
    // a null question this is all that happens, and begin has already made any pending reply
    // stale.
    setState({ recommendedProducts: [], recommendationsLoading: question !== null });
    if (!question) return;
    // They are suggestions only: the product is sold as well without them.
    const recommendedProducts = await boughtTogether(question).catch(() => []);
    if (isCurrent()) setState({ recommendedProducts, recommendationsLoading: false });
  }

  function close(): void {
    details.cancel();
    setState({ recommendationProduct: null, recommendationLoading: false });
  }

  function follow(props: Props): void {
    const productId = props.visible ? props.product?.id : undefined;
    // Hiding the sheet turns the id into undefined, so that closes the picked product too; a
    // change of menu alone does not.
    if (productId !== shownProductId) close();
    shownProductId = productId;

    const next = questionOf(props);
    // questionOf builds a new object at each call, so the two are compared by content, not by
    // reference.
    if (JSON.stringify(next) === JSON.stringify(question)) return;
    question = next;
    void ask();
  }

  /** Its sheet opens at once, with the list's record until the full one has come. */
  async function chooseRecommendation(listed: ProductDetail): Promise<void> {
    const isCurrent = details.begin();
    setState({ recommendationProduct: listed, recommendationLoading: true });
    try {
      const loaded = await catalogRepository.getProductById(listed.id, question?.menuId);
      // An empty image link falls back to the listed one as well, so the picture does not vanish
      // when the full record lacks it.
      const recommendationProduct = { ...loaded, imageLink: loaded.imageLink || listed.imageLink };
      if (isCurrent()) setState({ recommendationProduct, recommendationLoading: false });
    } catch {
      // After a close or a newer choice the failure concerns nobody, and closing here would shut
      // the newer product.
      if (!isCurrent()) return;
      close();
      onFailure('Could not load this recommendation. Please try again.');
    }
  }

  return { getState, subscribe, follow, chooseRecommendation, close };
}
