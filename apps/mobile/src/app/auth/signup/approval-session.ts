import type { TenantSignupReceipt, TenantSignupStatus } from '@brivel/api';
import { asRecord, parseJson, stringOrAbsent, withoutAbsent } from '@brivel/core/values';
import { device } from '@brivel/device';

/** A request that waits for approval, kept so that the owner can close the app meanwhile. */
export interface SignupApprovalSession {
  readonly email: string;
  readonly receipt: TenantSignupReceipt;
}

// Straight in the device's storage: the request belongs to no owner yet, and must outlast a visit to the demo.
const STORAGE_KEY = 'brivel.signup.approval';

const STATUSES: readonly TenantSignupStatus[] = [
  'PENDING_APPROVAL',
  'APPROVED',
  'PROVISIONING',
  'READY',
  'FAILED',
  'REJECTED',
];

export function saveSignupApprovalSession(session: SignupApprovalSession): Promise<void> {
  return device.storage.setItem(STORAGE_KEY, JSON.stringify(session));
}

export function clearSignupApprovalSession(): Promise<void> {
  return device.storage.removeItem(STORAGE_KEY);
}

/** Never fails: what can't be read counts as no request. */
export async function loadSignupApprovalSession(): Promise<SignupApprovalSession | null> {
  const stored = asRecord(parseJson(await device.storage.getItem(STORAGE_KEY).catch(() => null)));
  const receipt = asRecord(stored.receipt);
  const status = STATUSES.find((known) => known === receipt.status);
  if (typeof stored.email !== 'string' || !status) return null;
  const read = {
    status,
    statusToken: stringOrAbsent(receipt.statusToken),
    domainName: stringOrAbsent(receipt.domainName),
  };
  return { email: stored.email, receipt: withoutAbsent({ ...receipt, ...read }) };
}
