import type { ApiClient } from '../client';
import { encoded, type Id, path, type PathValue, withQuery } from '../paths';
import { NO_CACHE, operations, type RequestBody, serviceCalls } from './support';

/** When a store takes online orders. */
export function createOrderingHoursDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'settings' });

  return operations({
    fetchPolicy: (storeId: Id) => api.get(path`store/${encoded(storeId)}/online-ordering-policy`, NO_CACHE),
    updatePolicy: (storeId: Id, changes: RequestBody) =>
      api.patch(path`store/${encoded(storeId)}/online-ordering-policy`, changes),
    fetchSpecialHours: (storeId: Id) => api.get(path`store/${encoded(storeId)}/special-hours`, NO_CACHE),
    saveSpecialHours: (storeId: Id, hours: RequestBody) =>
      api.put(path`store/${encoded(storeId)}/special-hours`, hours),
    deleteSpecialHours: (storeId: Id, id: Id) =>
      api.delete(path`store/${encoded(storeId)}/special-hours/${encoded(id)}`),
    fetchHolidayPrompts: (days: number = 7, storeId?: Id | null) =>
      api.get(withQuery('holiday-hours/prompts', { days, storeId }), NO_CACHE),
    /** `first` and `second` name the holiday as its prompt does. */
    saveHolidayDecision: (storeId: Id, first: PathValue, second: PathValue, decision: RequestBody) =>
      api.put(path`store/${encoded(storeId)}/holiday-hours/${encoded(first)}/${encoded(second)}`, decision),
  });
}
