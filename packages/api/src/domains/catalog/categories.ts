import type { ApiClient, ApiRequestOptions } from '../../client';
import { Endpoint, type Id } from '../../paths';
import { mutation, NO_BODY, NO_CACHE, operations, serviceCalls, type RequestBody } from '../support';

export interface CategoryListOptions {
  readonly search?: string | null;
  readonly includeInactive?: boolean;
  readonly skipAvailabilityFilter?: boolean;
  /** Past the device's cache and the service's. */
  readonly fresh?: boolean;
}

export function createCatalogCategoryDomain(client: ApiClient, defaults: ApiRequestOptions) {
  const api = serviceCalls(client, defaults);

  return operations({
    fetchCategories: (menuId: Id, options: CategoryListOptions = {}) =>
      api.get(Endpoint.CATEGORY_LIST(menuId) + categoryListQuery(options), options.fresh ? NO_CACHE : undefined),
    createCategory: (category: RequestBody) => api.post(Endpoint.CATEGORY_CREATE, category, mutation('createCategory')),
    updateCategory: (categoryId: Id, category: RequestBody) =>
      api.put(Endpoint.CATEGORY_UPDATE(categoryId), category, mutation('updateCategory')),
    deleteCategory: (categoryId: Id) => api.delete(Endpoint.CATEGORY_DELETE(categoryId), mutation('deleteCategory')),
    updateCategorySequence: (sequence: RequestBody) =>
      api.put(Endpoint.CATEGORY_UPDATE_SEQUENCE, sequence, mutation('updateCategory')),
    toggleCategoryActive: (categoryId: Id, active: boolean) =>
      api.patch(Endpoint.CATEGORY_TOGGLE_ACTIVE(categoryId, active), NO_BODY, mutation('updateCategory')),
    fetchCategoryWorkingDays: (categoryIds: readonly Id[]) => api.get(Endpoint.CATEGORY_WORKING_DAYS(categoryIds)),
    fetchSingleCategoryWorkingDays: (categoryId: Id) => api.get(Endpoint.CATEGORY_WORKING_DAYS_ONE(categoryId)),
    saveCategoryWorkingHour: (workingHour: RequestBody) =>
      api.put(Endpoint.CATEGORY_WORKING_HOUR_SAVE, workingHour, mutation('updateCategory')),
    createDefaultCategoryWorkingHours: (categoryId: Id) =>
      api.put(Endpoint.CATEGORY_WORKING_HOUR_DEFAULT(categoryId), NO_BODY, mutation('updateCategory')),
  });
}

function categoryListQuery({ search, includeInactive, skipAvailabilityFilter, fresh }: CategoryListOptions): string {
  const parts: string[] = [];
  const searchText = search?.trim();
  if (searchText) parts.push(`search=${encodeURIComponent(searchText)}`);
  if (typeof includeInactive === 'boolean') parts.push(`includeInactive=${includeInactive}`);
  if (skipAvailabilityFilter) parts.push('skipAvailabilityFilter=true');
  if (fresh) parts.push('fresh=true');
  return parts.length > 0 ? `?${parts.join('&')}` : '';
}
