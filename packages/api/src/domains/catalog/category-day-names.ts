// No caller in the app.
export const CATEGORY_WEEKDAYS = [
  'MONDAY',
  'TUESDAY',
  'WEDNESDAY',
  'THURSDAY',
  'FRIDAY',
  'SATURDAY',
  'SUNDAY',
] as const;

export type CategoryWeekday = (typeof CATEGORY_WEEKDAYS)[number];

/** The name that a category shows on a weekday in place of its own. */
export type CategoryDayNameOverrides = Partial<Record<CategoryWeekday, string>>;

/** Day names as typed or stored: any keys, untrimmed. */
export type CategoryDayNamesInput = Readonly<Record<string, string | null | undefined>> | null | undefined;

export function normalizeCategoryDayNameOverrides(overrides: CategoryDayNamesInput): CategoryDayNameOverrides {
  const names: CategoryDayNameOverrides = {};
  for (const weekday of CATEGORY_WEEKDAYS) {
    const name = overrides?.[weekday]?.trim();
    if (name) names[weekday] = name;
  }
  return names;
}

export function categoryDayNamesForEveryDay(name: string): CategoryDayNameOverrides {
  return name ? Object.fromEntries(CATEGORY_WEEKDAYS.map((weekday) => [weekday, name])) : {};
}

export function categoryDayNamesUseOneName(overrides: CategoryDayNamesInput): boolean {
  const names = normalizeCategoryDayNameOverrides(overrides);
  return CATEGORY_WEEKDAYS.every((weekday) => names[weekday] === names.MONDAY);
}

export function categoryWeekdayLabel(weekday: CategoryWeekday): string {
  return weekday.charAt(0) + weekday.slice(1).toLowerCase();
}
