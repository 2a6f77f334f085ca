import { askAtMost, brivelApi, WAIT_MS, wasRefused } from '@brivel/api';
import type { ProductDetail } from '@brivel/records';
import { listedRecords, productCannabisRecord } from '../product/product-facts';
import { isListReply } from '../start-data/list-reply';

/** Only a dispensary's products need a tag to be sold. */
export const isUntagged = (product: ProductDetail): boolean =>
  productCannabisRecord(product) !== null && !product.controlledTags?.length;

/**
 * Asks for the tags of one product after another, and no more once an answer has failed to come: a whole menu would wait
 * for each in turn.
 */
export function createTagReader() {
  let isSilent = false;
  return {
    isSilent: (): boolean => isSilent,

    /** Undefined when they can't be told. Those that were known before stay then. */
    async read(productId: number): Promise<ProductDetail['controlledTags']> {
      if (isSilent) return undefined;
      try {
        const reply = await askAtMost(WAIT_MS.optional, (signal) =>
          brivelApi.catalog.fetchProductTags(productId, { signal, disableRetries: true }),
        );
        if (isListReply(reply)) return listedRecords(reply);
      } catch (failure) {
        // An answer, though for this product alone.
        if (wasRefused(failure)) return undefined;
      }
      isSilent = true;
      return undefined;
    },
  };
}

export type TagReader = ReturnType<typeof createTagReader>;
