// No caller in the app.
import { trimmedText } from '@brivel/core/values';

/** "register" is for the businesses that run a till: dispensaries and restaurants. */
export type PosPolicyAudience = 'all' | 'cannabis' | 'register';

/**
 * `as const` keeps each key and audience as a literal type, while `satisfies` still checks the
 * shape of the rows. The order here is the order in which callers receive them.
 */
export const POS_POLICY_FEATURE_ROWS = [
  {
    key: 'productTags',
    title: 'Product strain tags',
    description: 'Controlled product tags on cannabis catalog and register tiles.',
    audience: 'cannabis',
  },
  {
    key: 'bundlesV2',
    title: 'Bundle rule slots',
    description: 'Structured bundle selection and server pricing.',
    audience: 'all',
  },
  {
    key: 'inventoryRelease',
    title: 'Inventory release gate',
    description: 'Keep new inventory admin-only until released.',
    audience: 'cannabis',
  },
  {
    key: 'customerProfileEnhancements',
    title: 'Customer sale context',
    description: 'Flags, previous orders, and preferences during a sale.',
    audience: 'all',
  },
  {
    key: 'discountAuthorization',
    title: 'Employee discount limits',
    description: 'Cashier PIN and manager override enforcement.',
    audience: 'all',
  },
  {
    key: 'inventoryAlerts',
    title: 'Inventory alerts',
    description: 'Low-stock and sales-velocity notifications.',
    audience: 'all',
  },
  {
    key: 'loungeMembership',
    title: 'Lounge membership',
    description: 'Membership status and minimum-consumption check-in.',
    audience: 'cannabis',
  },
  {
    key: 'militaryDiscount',
    title: 'Military discount',
    description: 'Verified, variable-rate, best-single military discount.',
    audience: 'all',
  },
  {
    key: 'requireOpeningTillCount',
    title: 'Require opening till count',
    description:
      'Count the selected till after PIN login or Admin Mode before the first sale. An open till stays ready until closed.',
    audience: 'register',
  },
  {
    key: 'perSalePin',
    title: 'PIN before each sale',
    description: 'Require the active cashier PIN before tender.',
    audience: 'all',
  },
  {
    key: 'postSaleReauth',
    title: 'Re-authenticate after sale',
    description: 'Lock the register and require the active cashier PIN after the configured delay.',
    audience: 'all',
  },
] as const satisfies readonly { key: string; title: string; description: string; audience: PosPolicyAudience }[];

/**
 * Derived from the table, so a row added there widens this union without a second edit.
 */
export type PosPolicyFeatureRow = (typeof POS_POLICY_FEATURE_ROWS)[number];

/**
 * Keeps the rows whose audience includes this business: a cannabis store gets all eleven, a
 * restaurant eight and a retail store the seven marked "all". There is no fallback for a missing
 * type, unlike `isRestaurantBusiness`, so it gets those seven too and no till count row.
 */
export function posPolicyFeatureRowsForBusiness(businessType: string | null | undefined): PosPolicyFeatureRow[] {
  // Trimmed as well as lower-cased, so " Cannabis " matches here although the business type
  // helpers would reject it.
  const business = trimmedText(businessType).toLowerCase();
  // The `Record` type demands an entry for every audience, so a new one does not compile until it
  // is decided here who sees it.
  const addressed: Record<PosPolicyAudience, boolean> = {
    all: true,
    cannabis: business === 'cannabis',
    register: business === 'cannabis' || business === 'restaurant',
  };
  // `filter` builds a new array, but its rows are the table's own objects.
  return POS_POLICY_FEATURE_ROWS.filter((row) => addressed[row.audience]);
}
