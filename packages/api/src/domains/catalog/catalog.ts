import type { ApiClient, ApiRequestOptions } from '../../client';
import { createCatalogCategoryDomain } from './categories';
import { createCatalogMenuDomain } from './menus';
import { createCatalogModifierDomain } from './modifiers';
import { createCatalogProductDomain } from './products';

export function createCatalogDomain(client: ApiClient) {
  const defaults: ApiRequestOptions = { domain: 'catalog' };
  return {
    ...createCatalogCategoryDomain(client, defaults),
    ...createCatalogProductDomain(client, defaults),
    ...createCatalogModifierDomain(client, defaults),
    ...createCatalogMenuDomain(client, defaults),
  };
}

export type CatalogDomain = ReturnType<typeof createCatalogDomain>;
