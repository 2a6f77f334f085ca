import type { CannabisRoomType } from '@brivel/records';
import { type ApiRequestOptions, WAIT_MS } from '../../client';
import { encodedId, path, type Id } from '../../paths';
import { LONG_WORK, NO_CACHE, NO_RETRIES } from '../support';

/** What the regulator knows changes outside this device, so no read is answered from the cache. */
export const UNCACHED_READ = { domain: 'settings', ...NO_CACHE } as const;
/** Without its answer a dispensary sells nothing. Whoever can do without it ends the wait sooner. */
export const NEEDED_BY_SALE = { ...UNCACHED_READ, ...LONG_WORK } as const;
/** The state's system hands out what it holds slowly. */
export const READ_OF_STATE = { ...UNCACHED_READ, answerWithinMs: WAIT_MS.regulator } as const;
export const COMPLIANCE_WRITE = ordersWrite('cannabisCompliance');
/** For a write that must not reach the service twice, even when its answer is lost. */
export const SINGLE_ATTEMPT = { ...COMPLIANCE_WRITE, ...NO_RETRIES };

export function ordersWrite(mutationName: string): ApiRequestOptions {
  return { domain: 'orders', mutationName };
}

export function catalogWrite(mutationName: string): ApiRequestOptions {
  return { domain: 'catalog', mutationName };
}

/** A path of the compliance service. Ids may come from the regulator, so every value is encoded and checked. */
export function compliancePath(literals: TemplateStringsArray, ...values: readonly Id[]): string {
  return `cannabis-compliance/${path(literals, ...values.map(encodedId))}`;
}

export function transitionStatusPath(storeId: Id): string {
  return compliancePath`stores/${storeId}/transition-status`;
}

export function inventoryPath(storeId: Id, roomType: CannabisRoomType): string {
  return compliancePath`inventory?storeId=${storeId}&roomType=${roomType}`;
}
