// No caller in the app.
import { WEEKDAYS_FROM_MONDAY } from '@brivel/core/rules';
import { parseJson, recordsIn } from '@brivel/core/values';
import { isWholeFrom, MAX_MENU_BOARD_PAGES, menuBoardPages } from './menu-board-settings';

export interface MenuBoardLayoutEntry {
  readonly categoryId: number;
  /** 0 keeps the category off the pages. */
  readonly page: number;
  readonly order: number;
  readonly promoteWhenAvailable: boolean;
}

export interface MenuBoardWorkingDay {
  readonly day?: string | null;
  readonly workingHoursModel?: { readonly offHours?: boolean | null } | null;
}

export interface MenuBoardCategory {
  readonly id: number;
  readonly active?: boolean | null;
  readonly workingDayModels?: readonly MenuBoardWorkingDay[] | null;
}

/** The days on which a category is offered, in short; null when that is every day. */
export function summarizeMenuBoardRestrictedDays(
  workingDayModels: readonly MenuBoardWorkingDay[] | null | undefined,
): string | null {
  const withHours = (workingDayModels ?? []).filter((entry) => entry.workingHoursModel);
  if (withHours.length === 0) return null;
  const offered = WEEKDAYS_FROM_MONDAY.filter((weekday) => {
    const entry = withHours.find(({ day }) => day?.trim().toLowerCase() === weekday.toLowerCase());
    return entry && entry.workingHoursModel?.offHours !== true;
  });
  if (offered.length === WEEKDAYS_FROM_MONDAY.length) return null;

  const days = offered.map((weekday) => weekday.slice(0, 3)).join(', ');
  if (days === 'Mon, Tue, Wed, Thu, Fri') return 'Mon-Fri';
  if (days === 'Sat, Sun') return 'Sat-Sun';
  return days || 'No days';
}

/** The stored layout with exactly one sound entry for each active category, as JSON text again. */
export function normalizeMenuBoardCategoryLayout(
  storedLayoutText: string | null | undefined,
  categories: readonly MenuBoardCategory[],
): string {
  const stored = recordsIn(parseJson(storedLayoutText));
  const entries = categories
    .filter((category) => category.active !== false)
    .map(({ id, workingDayModels }, position) => {
      const { page, order, promoteWhenAvailable } = stored.find(({ categoryId }) => Number(categoryId) === id) ?? {};
      return {
        categoryId: id,
        page: isWholeFrom(0, page) && page <= MAX_MENU_BOARD_PAGES ? page : 1,
        order: isWholeFrom(0, Number(order)) ? Number(order) : position,
        promoteWhenAvailable: promoteWhenAvailable ?? summarizeMenuBoardRestrictedDays(workingDayModels) !== null,
      };
    });
  return JSON.stringify(entries);
}

/** Evens the pages out: the heaviest category first, each onto the page that holds least so far. */
export function distributeMenuBoardCategories(
  entries: readonly MenuBoardLayoutEntry[],
  pageCount: number,
  weights: ReadonlyMap<number, number>,
  allowedCategoryIds?: ReadonlySet<number>,
): MenuBoardLayoutEntry[] {
  const weightOf = (entry: MenuBoardLayoutEntry) => weights.get(entry.categoryId) ?? 0;
  const candidates = entries
    .filter((entry) => entry.page > 0 && (allowedCategoryIds?.has(entry.categoryId) ?? true))
    .sort((a, b) => weightOf(b) - weightOf(a));

  const pages = menuBoardPages(pageCount).map((page) => ({ page, load: 0 }));
  const placed = new Map<MenuBoardLayoutEntry, MenuBoardLayoutEntry>();
  for (const entry of candidates) {
    const lightest = pages.reduce((best, other) => (other.load < best.load ? other : best));
    lightest.load += Math.max(1, weightOf(entry));
    placed.set(entry, { ...entry, page: lightest.page });
  }
  return entries.map((entry) => placed.get(entry) ?? entry);
}
