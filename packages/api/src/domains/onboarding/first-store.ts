import { Endpoint } from '../../paths';
import { wasRefused } from '../../unanswered';
import { firstWithId, type ServiceCalls } from '../support';
import type { StoreRecord } from '../workspace/workspace.types';

/** A refused list counts as an empty one. After any other failure nobody knows whether the business has a store. */
export async function findFirstStore(workspace: ServiceCalls) {
  try {
    return firstWithId(await workspace.get<StoreRecord[]>(Endpoint.STORE_LIST));
  } catch (failure) {
    if (wasRefused(failure)) return undefined;
    throw failure;
  }
}
