/*
 * Covers referral codes from both sides: a business checks, attaches and manages codes and its
 * payout account, and the admin calls list, override and retry. Everything goes to the billing
 * domain, reads with `NO_CACHE` and each change with a `mutation` name of its own. Replies are
 * returned as received.
 */
import type { ApiClient } from '../client';
import { encoded, type Id, path, withQuery } from '../paths';
import { mutation, NO_CACHE, operations, type RequestBody, serviceCalls } from './support';

export function createReferralsDomain(client: ApiClient) {
  const reads = serviceCalls(client, { domain: 'billing', ...NO_CACHE });
  const writes = serviceCalls(client, { domain: 'billing' });

  return operations({
    // Trimmed here and in `attach` alike, so the code that was checked is the code that is
    // attached: " AB1 " goes out as "AB1" both times.
    validate: (code: string, businessType: string) =>
      reads.get(withQuery('referrals/public/validate', { code: code.trim(), businessType })),
    attach: (code: string, businessType: string) =>
      writes.post('referrals/attribution', { code: code.trim(), businessType }, mutation('attachReferral')),

    myCodes: () => reads.get('referrals/codes/me'),
    createCode: (request: RequestBody) => writes.post('referrals/codes', request, mutation('createReferralCode')),
    disableCode: (id: Id) => writes.delete(path`referrals/codes/${encoded(id)}`, mutation('disableReferralCode')),
    settings: () => reads.get('referrals/settings'),
    updateEmployeeCodes: (enabled: boolean) =>
      writes.put('referrals/settings/employee-codes', { enabled }, mutation('updateReferralSettings')),
    // The flag is written out even when it is false, giving `refresh=false`.
    payoutStatus: (refresh: boolean = false) => reads.get(path`referrals/payout-account?refresh=${refresh}`),
    createPayoutOnboarding: () =>
      writes.post('referrals/payout-account/onboarding-link', {}, mutation('createReferralPayoutOnboarding')),

    adminAttributions: (status?: string | null) => reads.get(`admin/referrals/attributions${statusFilter(status)}`),
    adminPayouts: (status?: string | null) => reads.get(`admin/referrals/payouts${statusFilter(status)}`),
    overrideAttribution: (id: Id, status: string, reason: string) =>
      writes.patch(
        path`admin/referrals/attributions/${id}/status`,
        { status, reason },
        mutation('overrideReferralAttribution'),
      ),
    retryPayoutItem: (id: Id) =>
      writes.post(path`admin/referrals/payout-items/${id}/retry`, {}, mutation('retryReferralPayout')),
  });
}

/**
 * A missing or empty status adds no filter, so the list is asked for whole; "open" gives
 * `?status=open`.
 */
const statusFilter = (status: string | null | undefined) => (status ? path`?status=${encoded(status)}` : '');
