import { trimmedText } from '@brivel/core/values';
import { type ApiClient, type ApiRequestOptions, WAIT_MS } from '../../client';
import { encoded, Endpoint, path } from '../../paths';
import {
  askAtMost,
  createdId,
  mutation,
  NO_BODY,
  NO_CACHE,
  NO_RETRIES,
  orNull,
  serviceCalls,
  type ServiceCalls,
  staffMutation,
} from '../support';
import {
  buildAccountSettingsPayload,
  buildStorePayload,
  buildStoreUpdate,
  type OnboardingProfileInput,
} from './business-profile';
import { findFirstStore, readFirstStore } from './first-store';

export interface OnboardingResult {
  readonly storeId: number;
}

export function createOnboardingDomain(client: ApiClient) {
  async function saveFirstStore(workspace: ServiceCalls, profile: OnboardingProfileInput): Promise<number> {
    const existing = await findFirstStore(workspace);
    if (!existing) {
      // Waited for longest and repeated: given up too early, it would leave the next try to make a second store.
      const reply = await workspace.post(Endpoint.STORE_LIST, buildStorePayload(profile), mutation('createStore'));
      const id = createdId(reply) ?? (await readFirstStore(workspace, NO_CACHE))?.id;
      if (id === undefined) throw new Error('Your store could not be created. Try again.');
      return id;
    }
    await workspace.put(
      Endpoint.STORE_BY_ID(existing.id),
      buildStoreUpdate(existing, profile),
      staffMutation('updateStore'),
    );
    return existing.id;
  }

  return {
    /** Saves the business profile and its first store. What was written before a failure stays written. */
    async completeOnboarding(profile: OnboardingProfileInput, referralCode?: string | null): Promise<OnboardingResult> {
      const settings = serviceCalls(client, { domain: 'settings' }).forThisSignIn();
      const workspace = serviceCalls(client, { domain: 'workspace' }).forThisSignIn();
      const account = buildAccountSettingsPayload(profile);
      const { restaurantName, businessType } = account;

      // Both values go out again with the full record, whose failure is the one that counts.
      const tryBriefly = (send: (options: ApiRequestOptions) => Promise<unknown>) =>
        orNull(() => askAtMost(WAIT_MS.optional, (signal) => send({ ...NO_RETRIES, signal })));
      await tryBriefly((brief) =>
        settings.patch(path`account-settings/name/${encoded(restaurantName)}`, NO_BODY, brief),
      );
      await tryBriefly((brief) =>
        settings.patch(path`account-settings/business-type/${encoded(trimmedText(businessType))}`, NO_BODY, brief),
      );
      await settings.put(Endpoint.ACCOUNT_SETTINGS, account, staffMutation('updateAccountSettings'));

      const code = trimmedText(referralCode);
      if (code) await settings.post('referrals/attribution', { code, businessType }, mutation('attachReferral'));

      return { storeId: await saveFirstStore(workspace, profile) };
    },
  };
}
