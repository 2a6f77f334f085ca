export const DEFAULT_MENUBOARD_DISCLAIMER = 'Prices shown are cash prices.';
export const MAX_MENU_BOARD_PAGES = 16;

const DEFAULT_PAGE_COUNT = 2;

/** How one store's screens show one menu. */
export interface MenuBoardSettings {
  readonly storeId: number;
  readonly menuId: number | null;
  readonly enabled: boolean;
  readonly layoutMode: string;
  readonly theme: string;
  readonly productDensity: string;
  readonly showPrices: boolean;
  readonly showImages: boolean;
  readonly showModifiers: boolean;
  readonly showSoldOut: boolean;
  readonly showConsumerAdvisory: boolean;
  readonly showFeaturedItem: boolean;
  readonly featuredFallbackMode: string;
  readonly showDailyPopularItem: boolean;
  readonly popularItemLookbackDays: number;
  readonly hoursSource: string;
  readonly footerDisclaimer: string;
  readonly refreshSeconds: number;
  readonly categoryRotationSeconds: number;
  readonly adRotationSeconds: number;
  readonly pageCount: number;
  readonly pageRotationSeconds: number;
  readonly accentColor: string;
  readonly backgroundColor: string;
}

export function settingsFallback(storeId: number, menuId: number | null): MenuBoardSettings {
  return {
    storeId,
    menuId,
    enabled: false,
    layoutMode: 'grid',
    theme: 'light',
    productDensity: 'comfortable',
    showPrices: true,
    showImages: true,
    showModifiers: true,
    showSoldOut: true,
    showConsumerAdvisory: true,
    showFeaturedItem: true,
    featuredFallbackMode: 'NEXT_VALID',
    showDailyPopularItem: false,
    popularItemLookbackDays: 90,
    hoursSource: 'POS_ORDER_TYPE',
    footerDisclaimer: DEFAULT_MENUBOARD_DISCLAIMER,
    refreshSeconds: 30,
    categoryRotationSeconds: 12,
    adRotationSeconds: 15,
    pageCount: DEFAULT_PAGE_COUNT,
    pageRotationSeconds: 30,
    accentColor: '#2563eb',
    backgroundColor: '#ffffff',
  };
}

export function isWholeFrom(least: number, value: unknown): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= least;
}

/** No caller in the app. */
export function menuBoardPageCount(value: unknown): number {
  return isWholeFrom(1, value) ? Math.min(value, MAX_MENU_BOARD_PAGES) : DEFAULT_PAGE_COUNT;
}

export function menuBoardPages(count: number): number[] {
  return Array.from({ length: count }, (_, index) => index + 1);
}
