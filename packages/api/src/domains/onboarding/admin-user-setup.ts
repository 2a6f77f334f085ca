import { asRecord, trimmedText } from '@brivel/core/values';
import type { ApiClient, ApiRequestOptions } from '../../client';
import { encoded, Endpoint, path } from '../../paths';
import {
  explainNotFound,
  mutation,
  NO_BODY,
  NO_CACHE,
  NO_RETRIES,
  orNull,
  serviceCalls,
  staffMutation,
} from '../support';
import type { UserRecord } from '../workspace/workspace.types';

export interface OwnerSetupStatus {
  /** True while the owner still has to give a name and a PIN. A reply without a boolean here is unreadable. */
  readonly required: boolean;
  /** Whether the signed-in user may complete it. */
  readonly canComplete?: boolean;
  readonly userId?: number | null;
  readonly firstName?: string | null;
  readonly lastName?: string | null;
  readonly emailId?: string | null;
}

export interface OwnerSetupRequest {
  readonly firstName: string;
  readonly lastName: string;
  readonly pin: string;
  readonly confirmPin: string;
}

export interface AdminUserRequest {
  readonly firstName: string;
  readonly lastName?: string | null;
  readonly pin: string;
}

export const OWNER_SETUP_TEMPORARILY_UNAVAILABLE =
  'Owner account setup is temporarily unavailable. Please wait a moment, then check your owner account status before trying again.';

const OWNER_SETUP_PATH = 'user/owner-setup';

/** What the service accepts for an admin. An owner's PIN, and every PIN typed on the screens, has exactly six digits. */
export function isValidAdminPin(pin: string): boolean {
  return /^\d{4,8}$/.test(trimmedText(pin));
}

function checkedOwnerSetup(request: OwnerSetupRequest): OwnerSetupRequest {
  const firstName = trimmedText(request.firstName);
  const lastName = trimmedText(request.lastName);
  const pin = trimmedText(request.pin);
  const confirmPin = trimmedText(request.confirmPin);
  if (!firstName) throw new Error('Your first name is required.');
  if (!lastName) throw new Error('Your last name is required.');
  if (!/^\d{6}$/.test(pin)) throw new Error('Your PIN must be exactly 6 digits.');
  if (pin !== confirmPin) throw new Error('The PINs do not match.');
  return { firstName, lastName, pin, confirmPin };
}

export function createAdminUserSetupDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'auth' });

  function ownerSetupStatus(options?: ApiRequestOptions): Promise<OwnerSetupStatus> {
    return explainNotFound(
      api.get<OwnerSetupStatus>(OWNER_SETUP_PATH, { ...options, ...NO_CACHE }),
      OWNER_SETUP_TEMPORARILY_UNAVAILABLE,
    );
  }

  /** The setup has succeeded only when the reply says `required: false`. */
  async function completeOwnerSetup(request: OwnerSetupRequest): Promise<OwnerSetupStatus> {
    const options = { ...staffMutation('updateCashier'), ...NO_RETRIES };
    const saved = api.put<OwnerSetupStatus>(OWNER_SETUP_PATH, checkedOwnerSetup(request), options);
    return explainNotFound(saved, OWNER_SETUP_TEMPORARILY_UNAVAILABLE);
  }

  async function nameSignedInAdmin(firstName: string, lastName: string, pin: string): Promise<void> {
    const calls = api.forThisSignIn();
    const id = (await calls.get<UserRecord | undefined>(Endpoint.USER_PROFILE, NO_CACHE))?.id;
    if (!id) throw new Error('Unable to resolve the current admin user.');

    // The PIN is what lets the admin in; a name that the service refuses must not stand in its way.
    await orNull(() => calls.patch(path`user/firstName/${encoded(firstName)}`, NO_BODY));
    if (lastName) await orNull(() => calls.patch(path`user/lastName/${encoded(lastName)}`, NO_BODY));

    const { hasPin } = asRecord(await calls.get(path`user/${id}`, NO_CACHE));
    if (!hasPin) await calls.put(Endpoint.USER_SETUP_PIN(id), { pin, confirmPin: pin }, mutation('updateCashier'));
  }

  async function setupAdminUser(request: AdminUserRequest): Promise<void> {
    const firstName = trimmedText(request.firstName);
    const lastName = trimmedText(request.lastName);
    const pin = trimmedText(request.pin);
    if (!firstName) throw new Error('Admin first name is required.');
    if (!isValidAdminPin(pin)) throw new Error('Admin PIN must be 4 to 8 digits.');

    const { required, canComplete } = asRecord(await ownerSetupStatus());
    if (typeof required !== 'boolean') throw new Error('Owner setup status is unavailable.');
    if (!required) return nameSignedInAdmin(firstName, lastName, pin);

    if (!canComplete) throw new Error('The workspace owner must complete this setup.');
    const saved = asRecord(await completeOwnerSetup({ firstName, lastName, pin, confirmPin: pin }));
    if (saved.required !== false)
      throw new Error('Owner setup has not completed. Check setup status before trying again.');
  }

  return { isValidAdminPin, ownerSetupStatus, completeOwnerSetup, setupAdminUser };
}
