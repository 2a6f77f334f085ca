import { readStores } from '@brivel/core';
import type { ApiRequestOptions } from '../../client';
import { Endpoint } from '../../paths';
import { wasRefused } from '../../unanswered';
import { firstWithId, type ServiceCalls } from '../support';
import type { StoreRecord } from '../workspace/workspace.types';

export async function readFirstStore(workspace: ServiceCalls, options?: ApiRequestOptions) {
  return firstWithId(readStores(await workspace.get<StoreRecord[]>(Endpoint.STORE_LIST, options)));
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
