import { readStores } from '@brivel/core';
import type { ApiRequestOptions } from '../../client';
import { Endpoint } from '../../paths';
import { wasRefused } from '../../unanswered';
import { firstWithId, type ServiceCalls } from '../support';
import type { StoreRecord } from '../workspace/workspace.types';

/**
 * The wizards write into it and open it, so one that the business has closed is left alone. A new business may have
 * nothing but a store that is still to be opened.
 */
export async function readFirstStore(workspace: ServiceCalls, options?: ApiRequestOptions) {
  const stores = readStores(await workspace.get<StoreRecord[]>(Endpoint.STORE_LIST, options));
  return firstWithId(stores.filter(({ active }) => active !== false)) ?? firstWithId(stores);
}

/** A refused list counts as an empty one. After any other failure nobody knows whether the business has a store. */
export async function findFirstStore(workspace: ServiceCalls) {
  try {
    return await readFirstStore(workspace);
  } catch (failure) {
    if (wasRefused(failure)) return undefined;
    throw failure;
  }
}
