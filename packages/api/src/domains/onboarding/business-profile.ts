import { trimmedText, type UnknownRecord, withoutAbsent } from '@brivel/core/values';
import { device } from '@brivel/device';
import {
  assertRestaurantProfileComplete,
  type RestaurantProfile,
  restaurantProfileForBusiness,
} from './restaurant-types';

/** The one state that a cannabis business may be in. */
export const CANNABIS_STATE_CODE = 'NM';
export const CANNABIS_STATE_NAME = 'New Mexico';

const DEFAULT_COUNTRY_CODE = '+1';
const FALLBACK_TIME_ZONE = 'America/Denver';

export interface OnboardingProfileInput extends Partial<RestaurantProfile> {
  /** "restaurant", "retail" or "cannabis". */
  readonly businessType?: string;
  readonly businessName?: string | null;
  readonly contactEmail?: string | null;
  readonly contactPhone?: string | null;
  readonly countryCode?: string | null;
  /** The street. */
  readonly address?: string | null;
  readonly city?: string | null;
  readonly state?: string | null;
  readonly zip?: string | null;
  readonly latitude?: string | null;
  readonly longitude?: string | null;
}

export interface AccountSettingsPayload extends RestaurantProfile {
  readonly restaurantName: string;
  readonly emailId: string;
  /** Absent when the form left it blank, so that the account keeps the number that it has. */
  readonly mobileNumber?: string;
  readonly countryCode: string;
  readonly currencyCode: string;
  readonly timezone: string;
  readonly country: string;
  readonly businessType?: string;
  readonly address?: string;
  readonly active: boolean;
}

export interface StorePayload {
  readonly storeName: string;
  readonly mobileNumber: string;
  readonly address: string;
  readonly latitude: string;
  readonly longitude: string;
  /** The ZIP code. */
  readonly pincode: string;
  /** The city. */
  readonly landmark: string;
  readonly active: boolean;
}

export function normalizeBusinessPhone(phone: string | null | undefined, countryCode = DEFAULT_COUNTRY_CODE): string {
  const text = trimmedText(phone);
  const digits = text.replace(/\D/g, '');
  if (!digits || text.startsWith('+')) return text;
  const hasCountryCode = countryCode === DEFAULT_COUNTRY_CODE && /^1\d{10}$/.test(digits);
  return hasCountryCode ? `+${digits}` : countryCode + digits;
}

export function formatBusinessAddress(profile: OnboardingProfileInput): string {
  const state = profile.businessType === 'cannabis' ? CANNABIS_STATE_CODE : profile.state;
  return [profile.address, profile.city, state, profile.zip].map(trimmedText).filter(Boolean).join(', ');
}

function deviceTimeZone(): string {
  try {
    return device.timeZone() || FALLBACK_TIME_ZONE;
  } catch {
    // A device without zone data can still set up its business.
    return FALLBACK_TIME_ZONE;
  }
}

const countryCodeOf = (profile: OnboardingProfileInput) => profile.countryCode || DEFAULT_COUNTRY_CODE;

/** Fails for a restaurant whose profile is incomplete. */
export function buildAccountSettingsPayload(profile: OnboardingProfileInput): AccountSettingsPayload {
  assertRestaurantProfileComplete(profile.businessType, profile);
  return withoutAbsent({
    restaurantName: trimmedText(profile.businessName),
    emailId: trimmedText(profile.contactEmail),
    mobileNumber: normalizeBusinessPhone(profile.contactPhone, countryCodeOf(profile)) || undefined,
    countryCode: countryCodeOf(profile),
    currencyCode: 'USD',
    timezone: deviceTimeZone(),
    country: 'USA',
    businessType: profile.businessType,
    ...restaurantProfileForBusiness(profile.businessType, profile),
    address: formatBusinessAddress(profile) || undefined,
    active: true,
  });
}

export function buildStorePayload(profile: OnboardingProfileInput): StorePayload {
  return {
    storeName: trimmedText(profile.businessName) || 'store1',
    mobileNumber: normalizeBusinessPhone(profile.contactPhone, countryCodeOf(profile)),
    address: formatBusinessAddress(profile),
    latitude: trimmedText(profile.latitude) || '0',
    longitude: trimmedText(profile.longitude) || '0',
    pincode: trimmedText(profile.zip),
    landmark: trimmedText(profile.city),
    active: true,
  };
}

/** The form over an existing store. What the form left blank stays as it is, or the store would move to 0°, 0°. */
export function buildStoreUpdate(existing: UnknownRecord, profile: OnboardingProfileInput): UnknownRecord {
  // A dispensary's state is filled in for it, so it doesn't show that an address was entered.
  const enteredState = profile.businessType === 'cannabis' ? null : profile.state;
  const entered = {
    storeName: [profile.businessName],
    mobileNumber: [profile.contactPhone],
    address: [profile.address, profile.city, enteredState, profile.zip],
    latitude: [profile.latitude],
    longitude: [profile.longitude],
    pincode: [profile.zip],
    landmark: [profile.city],
  };

  const zip = trimmedText(profile.zip) || trimmedText(existing.pincode);
  const address = formatBusinessAddress(entered.address.some(trimmedText) ? { ...profile, zip } : profile);
  const update: UnknownRecord = { ...existing, ...buildStorePayload(profile), address };
  for (const [field, inputs] of Object.entries(entered)) {
    if (!inputs.some(trimmedText) && trimmedText(existing[field])) update[field] = existing[field];
  }
  return update;
}
