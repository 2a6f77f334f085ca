// No caller in the app.
import { statedNumber, trimmedText, withoutAbsent } from '@brivel/core/values';
import type { PriceTier, ProductAddOn, ProductVariant, ProductVariantGroup } from '@brivel/records';
import { WEIGHT_PRICE_STEPS } from '@brivel/sale-rules';
import { accepted, type PayloadResult, refused } from './payload-result';

export interface MenuEntryForm {
  readonly name: string;
  readonly menuId: number;
  readonly active?: boolean;
}

export interface VariantForm extends MenuEntryForm {
  readonly description?: string | null;
}

export interface VariantGroupForm extends MenuEntryForm {
  readonly multiSelected?: boolean;
}

export interface AddOnForm extends VariantForm {
  readonly id?: number | null;
  readonly price: string;
  readonly loyaltyPointsRequired?: string | null;
}

export function buildAddOnPayload(form: AddOnForm): PayloadResult<ProductAddOn> {
  const addOnName = form.name.trim();
  const addOnPrice = statedNumber(form.price);
  if (!addOnName || addOnPrice === null) return refused('Add-on name and price are required.');
  return accepted(
    withoutAbsent({
      id: form.id ?? undefined,
      addOnName,
      addOnDescription: trimmedText(form.description),
      addOnPrice,
      loyaltyPointsRequired: statedNumber(form.loyaltyPointsRequired),
      menuId: form.menuId,
      active: form.active ?? true,
    }),
  );
}

export function buildVariantGroupPayload(form: VariantGroupForm): PayloadResult<ProductVariantGroup> {
  const { menuId, active = true, multiSelected = false } = form;
  const name = form.name.trim();
  return name
    ? accepted({ name, menuId, active, global: true, multiSelected })
    : refused('Topping group name is required.');
}

export function buildVariantPayload(form: VariantForm): PayloadResult<ProductVariant> {
  const { menuId, active = true } = form;
  const variantName = form.name.trim();
  if (!variantName) return refused('Topping name is required.');
  return accepted({ variantName, variantDescription: trimmedText(form.description), menuId, active });
}

/** A new tier offers no weight until its prices are set. */
export function buildPriceTierCreatePayload(form: Omit<MenuEntryForm, 'active'>): PayloadResult<PriceTier> {
  const name = form.name.trim();
  if (!name) return refused('Tier name is required.');
  const prices = Object.fromEntries(WEIGHT_PRICE_STEPS.map(({ key }) => [key, 0]));
  return accepted({ ...prices, name, menuId: form.menuId, active: true });
}
