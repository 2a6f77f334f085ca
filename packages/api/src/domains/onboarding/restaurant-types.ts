import { trimmedText } from '@brivel/core/values';

export const RESTAURANT_TYPE_OPTIONS = [
  { value: 'AMERICAN', label: 'American' },
  { value: 'BBQ', label: 'BBQ' },
  { value: 'BREAKFAST_BRUNCH', label: 'Breakfast & brunch' },
  { value: 'CAFE_COFFEE_TEA', label: 'Cafe, coffee & tea' },
  { value: 'BAKERY_DESSERT', label: 'Bakery & dessert' },
  { value: 'MEXICAN_LATIN', label: 'Mexican & Latin' },
  { value: 'ITALIAN_PIZZA', label: 'Italian & pizza' },
  { value: 'ASIAN', label: 'Asian' },
  { value: 'INDIAN', label: 'Indian' },
  { value: 'MEDITERRANEAN_MIDDLE_EASTERN', label: 'Mediterranean & Middle Eastern' },
  { value: 'SEAFOOD', label: 'Seafood' },
  { value: 'STEAKHOUSE', label: 'Steakhouse' },
  { value: 'VEGETARIAN_VEGAN', label: 'Vegetarian & vegan' },
  { value: 'BAR_PUB', label: 'Bar & pub' },
  { value: 'OTHER', label: 'Other' },
] as const;

export type RestaurantType = (typeof RESTAURANT_TYPE_OPTIONS)[number]['value'];

export interface RestaurantProfile {
  readonly restaurantType: RestaurantType | null;
  /** The owner's own description, for the type "OTHER". */
  readonly restaurantTypeOther: string | null;
  readonly restaurantServiceModels: readonly string[];
}

type BusinessType = string | null | undefined;

const isRestaurant = (businessType: BusinessType) => trimmedText(businessType).toLowerCase() === 'restaurant';

export function assertRestaurantProfileComplete(businessType: BusinessType, profile: Partial<RestaurantProfile>): void {
  if (!isRestaurant(businessType)) return;
  if (!profile.restaurantType) throw new Error('Choose the restaurant type before finishing setup.');
  if (profile.restaurantType === 'OTHER' && trimmedText(profile.restaurantTypeOther).length < 2) {
    throw new Error('Describe the restaurant type before finishing setup.');
  }
}

/** Drops what was entered for another kind of business, or for another type, before the owner changed their mind. */
export function restaurantProfileForBusiness(
  businessType: BusinessType,
  profile: Partial<RestaurantProfile>,
): RestaurantProfile {
  if (!isRestaurant(businessType))
    return { restaurantType: null, restaurantTypeOther: null, restaurantServiceModels: [] };
  return {
    restaurantType: profile.restaurantType ?? null,
    restaurantTypeOther: profile.restaurantType === 'OTHER' ? trimmedText(profile.restaurantTypeOther) || null : null,
    restaurantServiceModels: [...new Set(profile.restaurantServiceModels)],
  };
}
