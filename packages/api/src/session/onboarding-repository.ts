import { authStore, finishAll, readStores } from '@brivel/core';
import { isRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { ApiRequestOptions } from '../client';
import { brivelApi } from '../facade';
import { cashierApi } from '../cashier';
import type {
  AccountSettings,
  LegalAcceptanceStatus,
  LegalPolicyBundle,
  StoreRecord,
  TenantAccessStatus,
} from '../domains';
import { orNull } from '../domains/support';
import type { Id } from '../paths';

const PROFILE_COMPLETE_KEY = 'brivel_mobile_onboarding_profile_complete';
const SETUP_COMPLETE_KEY = 'brivel_mobile_setup_wizard_complete';
const DEFAULT_LOCALE = 'en-US';

/** Which wizards were finished on this device. */
export interface CompletionFlags {
  readonly profileComplete: boolean;
  readonly setupComplete: boolean;
}

export interface AccessStatusResult {
  readonly status: TenantAccessStatus;
  /** The status is assumed; the service did not give it. */
  readonly stale: boolean;
}

/** Null is what could not be read. */
export interface LegalGate {
  readonly bundle: LegalPolicyBundle | null;
  readonly status: LegalAcceptanceStatus | null;
}

/** A running business whose status can't be read must never be sent through the wizards again. */
const ASSUMED_ACCESS: AccessStatusResult = { status: { onboardingComplete: true }, stale: true };

const isFlagSet = async (key: string): Promise<boolean> => (await device.storage.getItem(key)) === 'true';

/** What the boot gate needs to know. Its reads of the service never fail, so that the gate can always decide. */
export const onboardingRepository = {
  async fetchAccessStatus(storeId: Id | null, options?: ApiRequestOptions): Promise<AccessStatusResult> {
    const status = authStore.getState().tenantSlug
      ? await orNull(() => brivelApi.access.fetchTenantAccessStatus(storeId, options))
      : null;
    // A network's login page is no answer.
    return isRecord(status) ? { status, stale: false } : ASSUMED_ACCESS;
  },

  async fetchStores(options?: ApiRequestOptions): Promise<StoreRecord[]> {
    return readStores(await orNull(() => brivelApi.workspace.fetchStores(options)));
  },

  async fetchBasicInfo(options?: ApiRequestOptions): Promise<AccountSettings | null> {
    return (await orNull(() => cashierApi.accountSettings.getBasicInfo(options))) ?? null;
  },

  async fetchLegalGate(locale = DEFAULT_LOCALE, options?: ApiRequestOptions): Promise<LegalGate> {
    const replies = await orNull(() =>
      Promise.all([
        brivelApi.legal.fetchActivePolicy(locale, options),
        brivelApi.legal.fetchAcceptanceStatus(locale, options),
      ]),
    );
    const [bundle, status] = replies ?? [];
    // An empty reply, or a network's login page, is no answer.
    return { bundle: bundle?.bundleVersion ? bundle : null, status: isRecord(status) ? status : null };
  },

  acceptLegalPolicy: (bundleVersion: string, acceptedDisclosures: boolean, locale = DEFAULT_LOCALE) =>
    brivelApi.legal.acceptPolicy({
      bundleVersion,
      locale,
      acceptedPrivacy: true,
      acceptedTerms: true,
      acceptedDisclosures,
      deviceInfo: 'android; mobile',
    }),

  completeOnboardingProfile: (): Promise<void> => device.storage.setItem(PROFILE_COMPLETE_KEY, 'true'),
  completeSetupWizard: (): Promise<void> => device.storage.setItem(SETUP_COMPLETE_KEY, 'true'),

  async getCompletionFlags(): Promise<CompletionFlags> {
    const [profileComplete, setupComplete] = await Promise.all([
      isFlagSet(PROFILE_COMPLETE_KEY),
      isFlagSet(SETUP_COMPLETE_KEY),
    ]);
    return { profileComplete, setupComplete };
  },

  resetCompletionFlags: (): Promise<void> =>
    finishAll([device.storage.removeItem(PROFILE_COMPLETE_KEY), device.storage.removeItem(SETUP_COMPLETE_KEY)]),
};
