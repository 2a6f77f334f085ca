// No caller in the app.
import { numberOr, trimmedText } from '@brivel/core/values';
import { CATEGORY_ADMIN_COPY } from './category-copy';
import {
  normalizeCategoryDayNameOverrides,
  type CategoryDayNameOverrides,
  type CategoryDayNamesInput,
} from './category-day-names';
import type { CatalogCategory } from './category-display';

/** The service's record of the category being edited. Fields that the editor doesn't know are sent back unchanged. */
export interface ExistingCategory {
  readonly active?: boolean | null;
  readonly special?: boolean | null;
  readonly sequence?: number | string | null;
  readonly parentCategoryId?: number | null;
  readonly [field: string]: unknown;
}

export interface CategoryEditorInput {
  readonly name: string;
  readonly description?: string | null;
  readonly dayNameOverrides?: CategoryDayNamesInput;
  readonly menuId: number;
  readonly active?: boolean;
  readonly special?: boolean;
  readonly sequence?: number | string | null;
  readonly parentCategoryId?: number | null;
  readonly hasChildren?: boolean;
  readonly existing?: ExistingCategory | null;
}

export interface CategoryPayload {
  readonly name: string;
  readonly description: string;
  readonly dayNameOverrides: CategoryDayNameOverrides;
  readonly menuId: number;
  readonly active: boolean;
  readonly special: boolean;
  readonly sequence: number;
  readonly parentCategoryId: number | null;
  readonly [field: string]: unknown;
}

export type CategoryPayloadResult = { ok: true; payload: CategoryPayload } | { ok: false; message: string };

export function buildCatalogCategoryAdminPayload(input: CategoryEditorInput): CategoryPayloadResult {
  const name = input.name.trim();
  if (!name) return { ok: false, message: CATEGORY_ADMIN_COPY.validation.nameRequired };
  const { existing } = input;
  // Categories nest one level deep, so one that has subcategories can't move under another.
  const parentCategoryId = input.hasChildren ? existing?.parentCategoryId : input.parentCategoryId;
  const payload = {
    ...existing,
    name,
    description: trimmedText(input.description),
    dayNameOverrides: normalizeCategoryDayNameOverrides(input.dayNameOverrides),
    menuId: input.menuId,
    active: input.active ?? existing?.active ?? true,
    special: input.special ?? existing?.special ?? false,
    sequence: numberOr(input.sequence ?? existing?.sequence ?? 0, 0),
    parentCategoryId: parentCategoryId ?? null,
  };
  return { ok: true, payload };
}

export function catalogCategoryHasChildren(
  categories: readonly CatalogCategory[],
  categoryId: number | null | undefined,
): boolean {
  return categoryId != null && categories.some((category) => category.parentCategoryId === categoryId);
}

export function catalogCategoryParentCandidates<Category extends CatalogCategory>(
  categories: readonly Category[],
  categoryId: number | null | undefined,
): Category[] {
  return categories.filter((category) => category.parentCategoryId == null && category.id !== categoryId);
}
