/*
 * Turns loosely typed business names into one of three known types or an empty string, and derives
 * from a business and a host what the register can do there. Both paths trim and lower-case first
 * and read the same signup list, so a type added to it is accepted at signup and also counts as
 * supported off the card reader.
 */
import { trimmedText } from './values';

export type BusinessType = 'restaurant' | 'retail' | 'cannabis';

export const PUBLIC_SIGNUP_BUSINESS_TYPES: readonly { readonly value: BusinessType; readonly label: string }[] = [
  { value: 'restaurant', label: 'Restaurant' },
  { value: 'retail', label: 'Retail' },
  { value: 'cannabis', label: 'Cannabis' },
];

export function isCannabisBusinessType(value: unknown): boolean {
  return trimmedText(value).toLowerCase() === 'cannabis';
}

export function normalizePublicSignupBusinessType(value: unknown): BusinessType | '' {
  const name = trimmedText(value).toLowerCase();
  if (name === 'food') return 'restaurant';
  return PUBLIC_SIGNUP_BUSINESS_TYPES.find((type) => type.value === name)?.value ?? '';
}

/** An existing account keeps its type, whatever the user picks. */
export function resolvePublicSignupBusinessType(types: {
  readonly existingBusinessType?: unknown;
  readonly selectedBusinessType?: unknown;
}): BusinessType | '' {
  // An existing type that isn't recognised becomes '', which is falsy, so the pick decides: ''
  // with ' Cannabis ' gives 'cannabis', while 'Food' with 'cannabis' stays 'restaurant'.
  return (
    normalizePublicSignupBusinessType(types.existingBusinessType) ||
    normalizePublicSignupBusinessType(types.selectedBusinessType)
  );
}

export function resolveMobileOnboardingBusinessType(existing: unknown, selected: unknown = ''): BusinessType | '' {
  return resolvePublicSignupBusinessType({ existingBusinessType: existing, selectedBusinessType: selected });
}

/** Where the register runs: this app, this app on an S700 card reader, or a client without an offline register. */
export type HostType = 'mobile' | 's700' | 'desktop' | 'browser';

export interface BusinessCapabilities {
  readonly businessType: string;
  readonly supported: boolean;
  readonly stripePayments: boolean;
  readonly cannabisCompliance: boolean;
  readonly offlineCash: boolean;
}

export function resolveBusinessCapabilities(
  business: string | null | undefined,
  hostType: HostType,
  onReader = false,
): BusinessCapabilities {
  // Unlike signup, this doesn't turn 'food' into 'restaurant', so callers pass a type that is
  // already normalized.
  const businessType = trimmedText(business).toLowerCase();
  // On the reader only restaurants pass, whichever argument reports it. The other flags all
  // require this one, so retail on 's700' gets none.
  const supported =
    hostType === 's700' || onReader
      ? businessType === 'restaurant'
      : PUBLIC_SIGNUP_BUSINESS_TYPES.some((type) => type.value === businessType);
  const cannabis = businessType === 'cannabis';
  return {
    businessType,
    supported,
    stripePayments: supported && !cannabis,
    cannabisCompliance: supported && cannabis,
    offlineCash: supported && (hostType === 'mobile' || hostType === 's700'),
  };
}
