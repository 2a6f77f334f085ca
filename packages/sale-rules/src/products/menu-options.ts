// No caller in the app.
import {
  asList,
  asRecord,
  isRecord,
  numberOr,
  recordsIn,
  type UnknownRecord,
  withoutAbsent,
} from '@brivel/core/values';
import { variantModelIdOf, variantModelOf } from './option-payloads';

/** A variant of the menu as one product offers it: the product may have its own price and default. */
function offeredVariant(menuVariant: UnknownRecord, groupId: unknown, own: UnknownRecord = {}): UnknownRecord {
  // Here `own` is either the product's variant or one of its mappings, and it comes first for
  // price and default. The `??` chain keeps an own price of 0 and an own default of false, where
  // `||` would fall through to the menu's.
  const model = variantModelOf(menuVariant);
  return withoutAbsent({
    id: menuVariant.pvgId ?? menuVariant.id,
    pvgId: groupId,
    variantModel: withoutAbsent({
      id: variantModelIdOf(menuVariant),
      variantName: model.variantName ?? model.name ?? menuVariant.variantName ?? menuVariant.name ?? '',
      active: model.active !== false && menuVariant.active !== false,
      catalogActive: model.catalogActive ?? menuVariant.catalogActive,
      snoozeActiveUntil: model.snoozeActiveUntil ?? menuVariant.snoozeActiveUntil,
    }),
    defaultSelected: Boolean(own.defaultSelected ?? menuVariant.defaultSelected),
    variantPrice: own.variantPrice ?? own.price ?? menuVariant.variantPrice ?? menuVariant.price ?? 0,
  });
}

/**
 * Only a group marked `global: true` is merged. One with no counterpart on the menu, or whose
 * counterpart lists no variants, comes back as it is, so a gap in the menu can't empty a product's
 * group.
 */
function mergedWithMenuGroup(group: unknown, menuGroups: readonly UnknownRecord[]): unknown {
  if (!isRecord(group) || group.global !== true) return group;
  const menu = menuGroups.find((menuGroup) => Number(menuGroup.id) === Number(group.id));
  const menuVariants = recordsIn(menu?.productVariants ?? menu?.variantList ?? menu?.variants);
  if (!menu || menuVariants.length === 0) return group;

  // The copy keeps the caller's payload unchanged while the menu's fields are written over it.
  const merged = { ...group };
  // A null or missing menu value leaves the product's own value in place, unlike the limits below,
  // where the presence of the key decides.
  for (const field of ['name', 'catalogActive', 'snoozeActiveUntil', 'maxIncludedToppings', 'pricePerExtraTopping']) {
    if (menu[field] != null) merged[field] = menu[field];
  }
  if (menu.active != null) merged.active = menu.active;
  for (const flag of ['multiSelected', 'special']) if (menu[flag] != null) merged[flag] = Boolean(menu[flag]);
  // A null limit on the menu means "no limit", and so replaces the product's.
  for (const limit of ['minSelections', 'maxSelections']) if (limit in menu) merged[limit] = menu[limit];

  const ownVariants = recordsIn(group.productVariants);
  // The menu's list decides which variants there are and their order, so a variant that only the
  // product lists is dropped.
  merged.productVariants = menuVariants.map((menuVariant) => {
    // Variants are matched by model id, because the two sides may wrap the same model in links
    // with different ids.
    const own = ownVariants.find((variant) => variantModelIdOf(variant) === variantModelIdOf(menuVariant));
    // The order of the spreads matters: the product's extra fields survive, the offered fields
    // replace the rest, and the id is set last. An own link 90 around model 6 keeps id 90 when the
    // menu's variant has no `pvgId`.
    return { ...own, ...offeredVariant(menuVariant, menu.id, own), id: menuVariant.pvgId ?? own?.id ?? menuVariant.id };
  });
  return merged;
}

/** By variant id, the first of the product's mappings that names it. */
function mappingsByVariant(mappings: readonly UnknownRecord[]): Map<number, UnknownRecord> {
  const byVariant = new Map<number, UnknownRecord>();
  for (const mapping of mappings) {
    for (const measurement of recordsIn(mapping.measurements)) {
      const variantId = Number(measurement.variantId);
      // A missing id becomes NaN, which fails `> 0` and is skipped.
      if (variantId > 0 && !byVariant.has(variantId)) byVariant.set(variantId, mapping);
    }
  }
  return byVariant;
}

function groupsFromMenu(mappings: readonly UnknownRecord[], menuGroups: readonly UnknownRecord[]): UnknownRecord[] {
  const mapped = mappingsByVariant(mappings);
  // When no mapping names a variant, nothing is filtered, so `[{}]` offers the menu's whole list.
  const isOffered = (variantId: number) => variantId > 0 && (mapped.size === 0 || mapped.has(variantId));

  return menuGroups.flatMap((menu) => {
    // The mapping is passed as the product's own data, so its price of 3 replaces a menu price of
    // 2.
    const productVariants = recordsIn(menu.productVariants ?? menu.variantList)
      .filter((variant) => isOffered(variantModelIdOf(variant)))
      .map((variant) => offeredVariant(variant, menu.id, mapped.get(variantModelIdOf(variant))));
    // A group that is inactive, or has none of the mapped variants, is left out rather than shown
    // empty.
    if (menu.active === false || productVariants.length === 0) return [];
    return withoutAbsent({
      id: menu.id,
      name: menu.name ?? 'Toppings',
      active: true,
      catalogActive: menu.catalogActive,
      snoozeActiveUntil: menu.snoozeActiveUntil,
      multiSelected: Boolean(menu.multiSelected),
      special: Boolean(menu.special),
      minSelections: menu.minSelections,
      maxSelections: menu.maxSelections,
      maxIncludedToppings: menu.maxIncludedToppings,
      pricePerExtraTopping: menu.pricePerExtraTopping,
      productVariants,
    });
  });
}

/** Without the menu the options have ids and prices, but no names. */
function groupsFromMappingsAlone(mappings: readonly UnknownRecord[]): UnknownRecord[] {
  // The first measurement names the variant, and the mapping's own id stands in when it doesn't.
  const modelIdOf = (mapping: UnknownRecord) =>
    numberOr(asRecord(asList(mapping.measurements)[0]).variantId ?? mapping.groupVariantMappingId, 0);
  // Options are numbered after the filter, so an unusable mapping leaves no gap: `[{}, {variantId
  // 6}]` gives "Option 1" for variant 6.
  const productVariants = mappings
    .filter((mapping) => modelIdOf(mapping) > 0)
    .map((mapping, index) => ({
      id: mapping.groupVariantMappingId ?? modelIdOf(mapping),
      variantModel: { id: modelIdOf(mapping), variantName: `Option ${index + 1}`, active: true },
      defaultSelected: Boolean(mapping.defaultSelected),
      variantPrice: mapping.variantPrice ?? 0,
    }));
  if (productVariants.length === 0) return [];
  return [{ id: 0, name: 'Options', active: true, multiSelected: true, productVariants }];
}

/**
 * The product's own groups take precedence, and its mappings are then not read. A product with
 * neither gets no groups, whatever the menu holds.
 */
function completedGroups(product: UnknownRecord, menuGroups: readonly UnknownRecord[]): unknown[] {
  const ownGroups = asList(product.productVariantGroups);
  if (ownGroups.length > 0) return ownGroups.map((group) => mergedWithMenuGroup(group, menuGroups));

  const mappings = recordsIn(product.variantMappings);
  if (mappings.length === 0) return [];
  return menuGroups.length > 0 ? groupsFromMenu(mappings, menuGroups) : groupsFromMappingsAlone(mappings);
}

function addonsFromMenu(product: UnknownRecord, menuAddons: readonly UnknownRecord[]): UnknownRecord[] {
  // Ids are compared as numbers, so "8" in the payload finds add-on 8. The result follows the
  // menu's order.
  const ids = asList(product.addOnIds).map(Number);
  return menuAddons
    .filter((addon) => ids.includes(Number(addon.id)))
    .map((addon) =>
      withoutAbsent({
        id: addon.id,
        addOnName: addon.addOnName ?? addon.name ?? 'Add-on',
        addOnPrice: addon.addOnPrice ?? addon.price ?? 0,
        active: addon.active !== false,
        catalogActive: addon.catalogActive,
        snoozeActiveUntil: addon.snoozeActiveUntil,
      }),
    );
}

/** A copy of a product's payload with the variant groups and add-ons that it shares with the menu filled in. */
export function enrichProductPayload(
  payload: unknown,
  menuGroups: readonly unknown[],
  menuAddons: readonly unknown[],
): unknown {
  if (!isRecord(payload)) return payload;
  const groups = completedGroups(payload, recordsIn(menuGroups));
  // Add-ons are not merged: a product that lists even one of its own gets none from the menu.
  const addons = asList(payload.productAddOnList).length > 0 ? [] : addonsFromMenu(payload, recordsIn(menuAddons));
  // Empty results are not written, so a payload with a flat list of options keeps it for
  // `parseProductDetail` to read.
  return {
    ...payload,
    ...(groups.length > 0 && { productVariantGroups: groups }),
    ...(addons.length > 0 && { productAddOnList: addons }),
  };
}
