/*
 * Overrides stock profiles and cannabis jobs for tenants recognised by name or by a login listed
 * in the build settings. Landscape is tested first, then Elk Tarn, then Corbelle, and the first
 * match decides. Profile rules serve what a tenant has saved or starts with; the job rule works on
 * a single job and may also change its size. Changed profiles pass through
 * `parseLabelStockProfile`, which keeps their field order.
 */
import { buildSettings } from '@brivel/core';
import { bareTenantName } from '@brivel/core/rules';
import { lowerCased } from '@brivel/core/values';
import { isBarcodeLabel, isCannabisLabelJob } from '../label-kind';
import type { CannabisLabelJob, LabelJob, LabelStockProfile } from '../label.types';
import { DEFAULT_LABEL_STOCK_PROFILE, parseLabelStockProfile } from './stock-profile';

// A few tenants print on a fixed orientation, a branded stock or one label size, whatever their settings say.

type Tenant = string | null | undefined;

const LANDSCAPE_TENANTS = ['rcv93bmtle', '7pwqza31nd', 'brightresinhub'];
/**
 * Compared without removing the suffix, so a name that should match in both forms is listed twice.
 */
const ELK_TARN_TENANTS = ['quillmar', 'hzs8qwe2u5', 'hzs8qwe2u5_brivel'];
const CORBELLE_PRIMARY_TENANT = 'wqnre4';
const CORBELLE_TENANTS = [CORBELLE_PRIMARY_TENANT, 'ravozedodudav'];

const ELK_TARN_PROFILE = Object.freeze(
  parseLabelStockProfile({ enabled: true, orientation: 'landscape', branding: 'elk-tarn' }),
);
const CORBELLE_PROFILE = Object.freeze(parseLabelStockProfile({ enabled: true, branding: 'corbelle-elm-cove' }));

function isAmong(tenant: Tenant, tenants: readonly string[], logins: string, normalise = lowerCased): boolean {
  const name = normalise(tenant);
  // Splitting an empty login list gives one empty entry, so without the first test a blank tenant
  // would match it.
  return name !== '' && [...tenants, ...logins.split(',')].some((member) => normalise(member) === name);
}

const isLandscapeTenant = (tenant: Tenant) =>
  isAmong(tenant, LANDSCAPE_TENANTS, buildSettings.LANDSCAPE_LABEL_LOGINS, bareTenantName);
const isCorbellePrimaryTenant = (tenant: Tenant) => lowerCased(tenant) === CORBELLE_PRIMARY_TENANT;

export const isElkTarnTenant = (tenant: Tenant): boolean =>
  isAmong(tenant, ELK_TARN_TENANTS, buildSettings.ELK_TARN_LABEL_LOGINS);
export const isCorbelleTenant = (tenant: Tenant): boolean =>
  isAmong(tenant, CORBELLE_TENANTS, buildSettings.CORBELLE_LABEL_LOGINS);

function oriented(profile: LabelStockProfile, orientation: LabelStockProfile['orientation']): LabelStockProfile {
  // Without an orientation the same object comes back, which may be a shared frozen one: copy it,
  // don't change it.
  return orientation ? parseLabelStockProfile({ ...profile, orientation }) : profile;
}

/** For a tenant that has saved none. */
export function defaultLabelStockProfileForTenant(tenant: Tenant): LabelStockProfile {
  if (isLandscapeTenant(tenant)) return oriented(DEFAULT_LABEL_STOCK_PROFILE, 'landscape');
  if (isElkTarnTenant(tenant)) return ELK_TARN_PROFILE;
  return isCorbelleTenant(tenant) ? CORBELLE_PROFILE : DEFAULT_LABEL_STOCK_PROFILE;
}

export function labelStockProfileForTenant(profile: LabelStockProfile, tenant: Tenant): LabelStockProfile {
  if (isLandscapeTenant(tenant)) return oriented(profile, 'landscape');
  // The saved profile gives only its orientation here; its corner and clearance are dropped.
  if (isElkTarnTenant(tenant)) return oriented(ELK_TARN_PROFILE, profile.orientation);
  if (isCorbellePrimaryTenant(tenant)) return oriented(CORBELLE_PROFILE, profile.orientation);
  // Elk Tarn and the primary tenant have returned by now, so branding can only come from the other
  // Corbelle names. Those keep the rest of their saved profile.
  const { branding } = defaultLabelStockProfileForTenant(tenant);
  return branding ? parseLabelStockProfile({ ...profile, branding }) : profile;
}

const LARGE_STOCK = ['2.5x4', '2.5 x 4'];

/** Applied just before a job is laid out. */
export function applyTenantCannabisLabelDefaults(job: LabelJob, tenant: Tenant): LabelJob {
  // The size tests below read the job's own `labelSize`, not the one in its content.
  if (!isCannabisLabelJob(job)) return job;
  if (isLandscapeTenant(tenant)) {
    const stockProfile = oriented(job.stockProfile ?? DEFAULT_LABEL_STOCK_PROFILE, 'landscape');
    return { ...job, stockProfile, ...(job.labelSize === '2x3' && { mediaLayout: 'legacy-landscape-2x3' }) };
  }
  if (isElkTarnTenant(tenant) && LARGE_STOCK.includes(job.labelSize ?? '')) {
    return { ...job, stockProfile: oriented(ELK_TARN_PROFILE, job.stockProfile?.orientation) };
  }
  return isCorbellePrimaryTenant(tenant) ? onCorbelleStock(job) : job;
}

function onCorbelleStock(job: CannabisLabelJob): CannabisLabelJob {
  const { stockProfile, ...bare } = job;
  const orientation = stockProfile?.orientation;
  // The smallest stock takes no strip or branding: a chosen orientation is put on the default
  // profile, and without one the profile is removed.
  if (job.labelSize === '2x1') {
    return orientation ? { ...job, stockProfile: oriented(DEFAULT_LABEL_STOCK_PROFILE, orientation) } : bare;
  }
  // A job without a size counts as four-inch. A barcode label on 2x3 is returned as it is, but one
  // on 2.25x4 moves to 2.5x4.
  const isFourInch = ['', '2.25x4', '2.25 x 4', ...LARGE_STOCK].includes(job.labelSize ?? '');
  if (isBarcodeLabel(job.content) && !isFourInch) return job;
  // The size is written in both places so that the job and its content agree.
  return {
    ...job,
    labelSize: '2.5x4',
    content: { ...job.content, labelSize: '2.5x4' },
    stockProfile: oriented(CORBELLE_PROFILE, orientation),
  };
}
