import { device } from '@brivel/device';

const text = (name: string): string => device.buildConfig[name]?.trim() ?? '';

/** Paths are appended to a base address, so it must end in a slash. */
function baseAddress(name: string): string {
  const address = text(name);
  return address && !address.endsWith('/') ? `${address}/` : address;
}

const onUnlessFalse = (name: string): boolean => text(name).toLowerCase() !== 'false';

/**
 * Every setting of a build. The environment variable `BRIVEL_<NAME>` gives the member `<NAME>`; a text is empty unless
 * a default is named. Members are read when used, so a test sets them through `testDevice.buildConfig`.
 */
export const buildSettings = {
  /** The service's API base. Its path ends in "app/v2/"; the local demo answers no other. */
  get SERVICE_URL(): string {
    return baseAddress('SERVICE_URL') || 'https://service.invalid/app/v2/';
  },
  /** The tenant registry's base; by default the service's. */
  get TENANT_REGISTRY_URL(): string {
    return baseAddress('TENANT_REGISTRY_URL') || buildSettings.SERVICE_URL;
  },
  /** The API base of an isolated demo service. Without one, only local demos run. */
  get DEMO_SERVICE_URL(): string {
    return baseAddress('DEMO_SERVICE_URL');
  },
  get DEMO_TENANT_REGISTRY_URL(): string {
    return baseAddress('DEMO_TENANT_REGISTRY_URL');
  },
  /** The hosted web register. Without one, the app shows its own screens only. */
  get WEB_APP_URL(): string {
    return text('WEB_APP_URL');
  },
  /** The image store that relative product image links point into. Without one, only absolute links show. */
  get PRODUCT_IMAGE_CDN_BASE(): string {
    return baseAddress('PRODUCT_IMAGE_CDN_BASE');
  },

  /** The tenant that holds the operator's rights, in lower-case letters and digits. */
  get OPERATOR_TENANT_SLUG(): string {
    return text('OPERATOR_TENANT_SLUG');
  },
  /** The tenant in the DoorDash delivery pilot, in lower-case letters and digits. */
  get DOORDASH_PILOT_TENANT(): string {
    return text('DOORDASH_PILOT_TENANT');
  },

  /** The sign-in address that offers both demo businesses. */
  get LOCAL_DEMO_EMAIL(): string {
    return text('LOCAL_DEMO_EMAIL').toLowerCase() || 'demo@brivel.test';
  },
  /** The sign-in address that opens the dispensary demo directly. */
  get LOCAL_CANNABIS_DEMO_EMAIL(): string {
    return text('LOCAL_CANNABIS_DEMO_EMAIL').toLowerCase() || 'cannabis@brivel.test';
  },
  /** Where staff are told to turn when checkout stays unavailable. */
  get SUPPORT_CONTACT_EMAIL(): string {
    return text('SUPPORT_CONTACT_EMAIL');
  },
  /** The page that explains how an account is deleted. */
  get ACCOUNT_DELETION_URL(): string {
    return text('ACCOUNT_DELETION_URL');
  },
  /** The page that the demo request's consent refers to. */
  get PRIVACY_POLICY_URL(): string {
    return text('PRIVACY_POLICY_URL');
  },

  // The New Mexico regulator's addresses. A screen leaves out the link whose address is empty.
  /** The official guidance on the move to DAV2I. */
  get NM_RLD_TRANSITION_URL(): string {
    return text('NM_RLD_TRANSITION_URL');
  },
  /** The DAV2I page where a business administrator obtains a location's API token. */
  get NM_RLD_LICENSEE_LOCATIONS_URL(): string {
    return text('NM_RLD_LICENSEE_LOCATIONS_URL');
  },
  /** The regulator's cannabis-control contact. */
  get NM_RLD_CONTACT_EMAIL(): string {
    return text('NM_RLD_CONTACT_EMAIL');
  },

  /** Turns Google sign-in on. */
  get GOOGLE_WEB_CLIENT_ID(): string {
    return text('GOOGLE_WEB_CLIENT_ID');
  },
  /** The relying party of passkey options that name none: the domain under which the web register lives. */
  get PASSKEY_RP_ID(): string {
    return text('PASSKEY_RP_ID');
  },
  /** Used for stores whose Stripe account has no key of its own. */
  get STRIPE_PUBLISHABLE_KEY(): string {
    return text('STRIPE_PUBLISHABLE_KEY');
  },
  /** Address search needs this key, the app's id and the SHA-1 of its signing certificate. */
  get PLACES_API_KEY(): string {
    return text('PLACES_API_KEY');
  },
  get PLACES_APP_ID(): string {
    return text('PLACES_APP_ID');
  },
  get PLACES_ANDROID_SHA1(): string {
    return text('PLACES_ANDROID_SHA1');
  },

  /** The source revision's first 12 digits, "-" and the build time in ISO form. */
  get NATIVE_BUILD_ID(): string {
    return text('NATIVE_BUILD_ID');
  },
  /** The channel that this build is shipped through. */
  get DISTRIBUTION(): string {
    return text('DISTRIBUTION') || 'standard';
  },
  /** "true" marks a build that runs on a Stripe smart reader as the reader's own app. */
  get APPS_ON_DEVICES(): boolean {
    return text('APPS_ON_DEVICES').toLowerCase() === 'true';
  },

  // Features that "false" turns off. Screens read them through `mobileBuildConfig`.
  get GOOGLE_SIGN_IN_ENABLED(): boolean {
    return onUnlessFalse('GOOGLE_SIGN_IN_ENABLED');
  },
  get PASSKEYS_ENABLED(): boolean {
    return onUnlessFalse('PASSKEYS_ENABLED');
  },
  get OVERLAY_PERMISSION_ENABLED(): boolean {
    return onUnlessFalse('OVERLAY_PERMISSION_ENABLED');
  },
  get GOOGLE_PAY_ENABLED(): boolean {
    return onUnlessFalse('GOOGLE_PAY_ENABLED');
  },
  get TAP_TO_PAY_ENABLED(): boolean {
    return onUnlessFalse('TAP_TO_PAY_ENABLED');
  },
};
