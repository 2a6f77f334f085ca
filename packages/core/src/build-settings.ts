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
  /** The host of the web links that pair a menu board; by default the web register's. */
  get MENU_BOARD_PAIRING_HOST(): string {
    const host = text('MENU_BOARD_PAIRING_HOST') || /^https:\/\/([^/?#]+)/i.exec(buildSettings.WEB_APP_URL)?.[1];
    return host?.toLowerCase() ?? '';
  },
  /** The image store that relative product image links point into. Without one, only absolute links show. */
  get PRODUCT_IMAGE_CDN_BASE(): string {
    return baseAddress('PRODUCT_IMAGE_CDN_BASE');
  },
  /** The host of the pictures that a dispensary sees while it waits. Without one it sees the built-in animations. */
  get CANNABIS_LOADING_ICON_BASE(): string {
    return text('CANNABIS_LOADING_ICON_BASE').replace(/\/+$/, '');
  },

  /** The tenant that holds the operator's rights, in lower-case letters and digits. */
  get OPERATOR_TENANT_SLUG(): string {
    return text('OPERATOR_TENANT_SLUG');
  },
  /** The tenant in the DoorDash delivery pilot, in lower-case letters and digits. */
  get DOORDASH_PILOT_TENANT(): string {
    return text('DOORDASH_PILOT_TENANT');
  },

  /** The one address to which a campaign's single-recipient test goes. */
  get MARKETING_TEST_EMAIL(): string {
    return text('MARKETING_TEST_EMAIL');
  },
  /** Tenants that may send campaigns by SMS and MMS, with commas between. */
  get SMS_MARKETING_TENANTS(): string {
    return text('SMS_MARKETING_TENANTS');
  },

  /** The one restaurant, by its name, that pays a platform fee on card payments without a connected account. */
  get PLATFORM_FEE_RESTAURANT_NAME(): string {
    return text('PLATFORM_FEE_RESTAURANT_NAME');
  },
  /** Tenants that may use Square card hardware at one station only: "tenant:store id:station id", with commas between. */
  get SQUARE_HARDWARE_STATIONS(): string {
    return text('SQUARE_HARDWARE_STATIONS');
  },

  // Login identifiers, with commas between, that stand in for the tenants whose labels have rules of their own.
  get LANDSCAPE_LABEL_LOGINS(): string {
    return text('LANDSCAPE_LABEL_LOGINS');
  },
  get ELK_TARN_LABEL_LOGINS(): string {
    return text('ELK_TARN_LABEL_LOGINS');
  },
  get CORBELLE_LABEL_LOGINS(): string {
    return text('CORBELLE_LABEL_LOGINS');
  },
  /** The service that draws a label's preview. Without one, only the demos show previews. */
  get LABEL_PREVIEW_URL(): string {
    return baseAddress('LABEL_PREVIEW_URL');
  },
  /** Zebra's cloud printing service. */
  get ZEBRA_CLOUD_URL(): string {
    return baseAddress('ZEBRA_CLOUD_URL') || 'https://api.zebra.com/';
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
  /** The printer maker's page on updating an mC-Print3's firmware. Without one, Printer help shows no link. */
  get STAR_PRINTER_FIRMWARE_HELP_URL(): string {
    return text('STAR_PRINTER_FIRMWARE_HELP_URL');
  },
  // The makers' pages on printing a network report. Without one, that printer's setup guide shows no link.
  get STAR_SP742_SETUP_URL(): string {
    return text('STAR_SP742_SETUP_URL');
  },
  get STAR_MC_PRINT3_SETUP_URL(): string {
    return text('STAR_MC_PRINT3_SETUP_URL');
  },
  get ZEBRA_ZD421_SETUP_URL(): string {
    return text('ZEBRA_ZD421_SETUP_URL');
  },
  /** The online ordering site's demo page, which the preview of a restaurant's receipt shows. */
  get ONLINE_ORDERING_DEMO_URL(): string {
    return text('ONLINE_ORDERING_DEMO_URL') || 'https://order.example/demo';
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

  /** The state health department's guide to medical cannabis units. Without one, the register shows no link to it. */
  get MEDICAL_UNIT_GUIDE_URL(): string {
    return text('MEDICAL_UNIT_GUIDE_URL');
  },
  /** A picture of that guide's one page. Without one, the register shows the guide's text only. */
  get MEDICAL_UNIT_GUIDE_IMAGE_URL(): string {
    return text('MEDICAL_UNIT_GUIDE_IMAGE_URL');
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
  /** The link that opens a smart reader's own settings, for a reader whose module can't open them. */
  get READER_SETTINGS_URL(): string {
    return text('READER_SETTINGS_URL');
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

/** False for a build that was given no `SERVICE_URL`: nobody can sign in there, and only the local demos run. */
export const hasServiceAddress = (): boolean => text('SERVICE_URL') !== '';
