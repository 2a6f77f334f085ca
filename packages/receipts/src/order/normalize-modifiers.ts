import { withoutAbsent, type UnknownRecord } from '@brivel/core/values';
import type { AdminOrderAddon, AdminOrderVariant } from './admin-order';
import { asArray, asBool, asNum, firstObjectOf, firstPresent, firstTextOf, numberAt, trimmedOrAbsent } from './readers';

const VARIANT_LIST_KEYS = [
  'orderDetailsVariantModels',
  'orderDetailsVariants',
  'order_details_variant_models',
  'order_details_variants',
  'orderDetailsVariantModelList',
  'order_details_variant_model_list',
  'variants',
  'cartDetailsVariantModelList',
  'cart_details_variant_model_list',
];
const ADDON_LIST_KEYS = [
  'orderDetailsAddOnModelList',
  'orderDetailsAddOns',
  'order_details_add_on_model_list',
  'order_details_add_ons',
  'addons',
  'cartDetailsAddOnModelList',
  'cart_details_add_on_model_list',
];
const CHILD_NAME_KEYS = ['variantName', 'variant_name', 'childVariantName', 'child_variant_name', 'name'];
const ROW_NAME_KEYS = [
  'childVariantName',
  'child_variant_name',
  'variantName',
  'variant_name',
  'name',
  'displayName',
  'display_name',
  'label',
  'selectedValue',
  'selected_value',
];
const DEFAULT_KEYS = ['defaultSelected', 'default_selected', 'isDefault', 'is_default', 'default'];

/** The kitchen ticket recognises the slots of a taco package by this label, so it must stay in front. */
const PACKAGE_SLOT_LABEL = /^(?:Taco \d+|(?:First|Second|Third|Fourth) 4 tacos):/i;

function collectRows(line: UnknownRecord, listKeys: readonly string[]): UnknownRecord[] {
  const rows: UnknownRecord[] = [];
  for (const key of listKeys) if (line[key] != null) rows.push(...asArray(line[key]));
  return rows;
}

export function collectVariantRows(line: UnknownRecord): UnknownRecord[] {
  return collectRows(line, VARIANT_LIST_KEYS);
}

export function collectAddonRows(line: UnknownRecord): UnknownRecord[] {
  return collectRows(line, ADDON_LIST_KEYS);
}

function nameWithGroup(name: string | undefined, groupName: string | undefined): string | undefined {
  if (name === undefined) return groupName;
  return name && groupName && !PACKAGE_SLOT_LABEL.test(name) ? `${groupName}: ${name}` : name;
}

export function normalizeVariant(row: UnknownRecord): AdminOrderVariant {
  const child = firstObjectOf(row, 'childVariantModel', 'child_variant_model');
  const group = firstObjectOf(row, 'variantGroupModel', 'variant_group_model');
  const groupName =
    firstTextOf(row, 'groupName', 'group_name', 'variantGroupName') ??
    firstTextOf(group, 'variantGroupName', 'variant_group_name', 'groupName', 'group_name');
  const name = firstTextOf(child, ...CHILD_NAME_KEYS) ?? firstTextOf(row, ...ROW_NAME_KEYS);
  return withoutAbsent({
    groupId: asNum(firstPresent(row, 'groupId', 'group_id') ?? group?.id),
    variantPrice: asNum(
      firstPresent(row, 'variantPrice', 'variant_price') ?? firstPresent(child, 'variantPrice', 'variant_price'),
    ),
    childVariantName: trimmedOrAbsent(nameWithGroup(name, groupName)),
    defaultSelected: asBool(firstPresent(row, ...DEFAULT_KEYS) ?? firstPresent(child, ...DEFAULT_KEYS)),
  });
}

export function normalizeAddon(row: UnknownRecord): AdminOrderAddon {
  const addon = firstObjectOf(row, 'addOnModel', 'addon_model', 'add_on_model');
  const name =
    firstTextOf(row, 'addonName', 'addon_name') ??
    firstTextOf(addon, 'addOnName', 'addonName', 'addon_name', 'add_on_name', 'name');
  return withoutAbsent({
    addonPrice: asNum(
      firstPresent(row, 'addonPrice', 'addon_price') ??
        firstPresent(addon, 'addonPrice', 'addon_price', 'add_on_price'),
    ),
    addonName: trimmedOrAbsent(name),
    defaultSelected: asBool(firstPresent(row, ...DEFAULT_KEYS) ?? firstPresent(addon, ...DEFAULT_KEYS)),
  });
}

export function modifierDedupKey(row: UnknownRecord, name: string): string {
  // Only the service gives a row an `id`. Two add-ons may well have one name.
  const id = asNum(firstPresent(row, 'id', 'addonId', 'addon_id'));
  if (id !== undefined) return `id:${id}`;
  const groupId = numberAt(row, 'groupId', 'group_id');
  return groupId === undefined ? `n:${name.toLowerCase()}` : `g:${groupId}|${name.toLowerCase()}`;
}

/** A modifier may be listed under several keys at once; counted twice it would be charged twice. */
function mergeDeduped<Modifier>(
  rows: readonly UnknownRecord[],
  normalize: (row: UnknownRecord) => Modifier,
  nameOf: (modifier: Modifier) => string | undefined,
): Modifier[] {
  const kept = new Map<string, Modifier>();
  for (const row of rows) {
    const modifier = normalize(row);
    const name = nameOf(modifier);
    if (name === undefined) continue;
    const key = modifierDedupKey(row, name);
    if (!kept.has(key)) kept.set(key, modifier);
  }
  return [...kept.values()];
}

export function mergeVariantsDeduped(rows: readonly UnknownRecord[]): AdminOrderVariant[] {
  return mergeDeduped(rows, normalizeVariant, (variant) => variant.childVariantName);
}

export function mergeAddonsDeduped(rows: readonly UnknownRecord[]): AdminOrderAddon[] {
  return mergeDeduped(rows, normalizeAddon, (addon) => addon.addonName);
}
