/*
 * Names the configuration parameters behind the catalog view and turns the service's answers into
 * checked values. `fetchViewSettings` requests them side by side and passes each answer through
 * `toViewSetting`; `resolveCatalogView` then picks a mode from the tenant's and the employee's
 * values.
 */
import { hasHttpStatus } from '@brivel/api';
import { isRecord, positiveIdOf } from '@brivel/core/values';

export const CANNABIS_CATALOG_VIEW = 'cannabisCatalogView';
export const CANNABIS_CATALOG_ALPHABETICAL = 'cannabisCatalogAlphabetical';
export const CANNABIS_CARD_CATEGORY_NAVIGATION = 'cannabisCardCategoryNavigation';

export type CatalogViewMode = 'cards' | 'list' | 'compact';
/** An employee's own choice, or none. */
export type CatalogViewPreference = CatalogViewMode | 'inherit';
export type CardCategoryNavigation = 'top' | 'sidebar';

/** One configuration parameter as the service holds it. */
export interface ViewSetting {
  readonly id: number | null;
  readonly value: string | null;
}

/** Null for a parameter that was never set. */
export type ViewSettings = Readonly<Record<'tenant' | 'employee' | 'alphabetical' | 'navigation', ViewSetting | null>>;

export interface ViewSettingUpdate {
  readonly id?: number;
  readonly parameter: string;
  readonly value: string;
  readonly storeId: null;
}

export interface CatalogViewApi {
  fetchConfigurationByParameter(parameter: string): Promise<unknown>;
  updateConfiguration(entry: ViewSettingUpdate): Promise<unknown>;
}

export const isEmployee = (employeeId: number | null | undefined): boolean => (employeeId ?? 0) > 0;

/**
 * Employee 7 gets `cannabisCatalogView.employee.7`. Without an employee this is the tenant's own
 * key, so a value written under it applies to everyone who inherits.
 */
export function catalogPreferenceKey(employeeId: number | null | undefined): string {
  return isEmployee(employeeId) ? `${CANNABIS_CATALOG_VIEW}.employee.${employeeId}` : CANNABIS_CATALOG_VIEW;
}

export function viewModeOf(value: unknown): CatalogViewMode | null {
  return value === 'cards' || value === 'list' || value === 'compact' ? value : null;
}

export function resolveCatalogView(tenant: unknown, employee?: unknown): CatalogViewMode {
  // `inherit` and unknown values both become null and fall through: `list` with `inherit` gives
  // `list`, and two unknown values give `cards`.
  return viewModeOf(employee) ?? viewModeOf(tenant) ?? 'cards';
}

export function toViewSetting(record: unknown): ViewSetting | null {
  if (!isRecord(record)) return null;
  return { id: positiveIdOf(record.id), value: typeof record.value === 'string' ? record.value : null };
}

export async function fetchViewSettings(
  api: CatalogViewApi,
  employeeId: number | null | undefined,
): Promise<ViewSettings> {
  const read = (parameter: string) =>
    api.fetchConfigurationByParameter(parameter).then(toViewSetting, (error: unknown) => {
      // Only a 404 means "never set". Other errors reject the whole read, so a broken connection
      // is not mistaken for default settings.
      if (hasHttpStatus(error, 404)) return null;
      throw error;
    });
  // Without an employee the second entry is null and no request is made, since its key would only
  // repeat the tenant's.
  const [tenant, employee, alphabetical, navigation] = await Promise.all([
    read(CANNABIS_CATALOG_VIEW),
    isEmployee(employeeId) ? read(catalogPreferenceKey(employeeId)) : null,
    read(CANNABIS_CATALOG_ALPHABETICAL),
    read(CANNABIS_CARD_CATEGORY_NAVIGATION),
  ]);
  return { tenant, employee, alphabetical, navigation };
}
