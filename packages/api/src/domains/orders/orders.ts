import type { ApiClient } from '../../client';
import { operations, serviceCalls } from '../support';
import { orderChanges } from './changes';
import { orderKitchen } from './kitchen';
import { orderReads } from './reads';
import { orderSettlement } from './settlement';

export function createOrdersDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'orders' });
  return operations({ ...orderReads(api), ...orderSettlement(api), ...orderChanges(api), ...orderKitchen(api) });
}
