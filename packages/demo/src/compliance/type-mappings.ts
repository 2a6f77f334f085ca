import type { RldComplianceTypeMapping } from '@brivel/api';
import { textOf } from '@brivel/core/values';
import type { RouteRequest } from '../routes';
import { complianceStore } from './compliance-store';
import { demoInventory } from './inventory';

const BUILT_IN_CATEGORIES = [
  [/concentrate|infused/i, 'CONCENTRATE'],
  [/edible/i, 'EDIBLE_THC'],
  [/topical/i, 'TOPICAL'],
  [/packaged/i, 'FLOWER'],
] as const;

/** The purchase-limit category of each product type in the store: as it was chosen there, else the regulator's own. */
export function typeMappings({ state }: RouteRequest): { readonly mappings: readonly RldComplianceTypeMapping[] } {
  const { limitCategories } = complianceStore(state);
  const types = demoInventory(state).map(({ productType }) => productType);
  const mappings = [...new Set(types)].map((productType) => {
    const chosen = limitCategories.get(productType);
    const builtIn = BUILT_IN_CATEGORIES.find(([words]) => words.test(productType))?.[1];
    return {
      productType,
      complianceCategory: chosen ?? builtIn ?? null,
      mappingSource: chosen ? 'ADMIN' : builtIn ? 'BUILT_IN' : 'UNMAPPED',
      affectedInventoryCount: types.filter((type) => type === productType).length,
    };
  });
  return { mappings };
}

export function saveTypeMapping(request: RouteRequest) {
  const { productType, complianceCategory } = request.body;
  complianceStore(request.state).limitCategories.set(textOf(productType), textOf(complianceCategory));
  return typeMappings(request);
}
