import type { RldTransitionStatus } from '@brivel/records';

// New Mexico moves its reporting from BioTrack to DAV2I. These rules tell what a store may do meanwhile.

type Status = RldTransitionStatus | null | undefined;

/** 12:01 a.m. Mountain time on 4 September 2026. */
export const NM_RLD_BIOTRACK_CUTOFF_AT = Date.parse('2026-09-04T06:01:00Z');

export const NM_RLD_SETUP_NOTICE =
  'An active NM RLD business administrator can create a location-specific API token from the DAV2I Licensee Locations page. Brivel cannot issue state credentials.';

export const NM_RLD_BIOTRACK_DEADLINE_NOTICE =
  'From September 4, 2026 at 12:01 a.m. MT, regulated cannabis activity must use DAV2I. Complete this store’s NM RLD connection before regulated operations; deferring setup does not authorize BioTrack reporting.';

export const NM_RLD_SECRET_WARNING = 'Do not email bearer tokens, Account Manager tokens, or passwords.';

/** The prompt may be put off only while BioTrack is still allowed. */
export function shouldShowRldTransitionPrompt(status: Status, deferred = false): boolean {
  if (!status?.setupAvailable || !status.promptRequired) return false;
  return status.biotrackAllowed === false || !deferred;
}

/** The service may end BioTrack's use early, but can't extend it past the state's cutoff. No caller in the app. */
export function isLegacyBiotrackRuntimeAllowed(status: Status, now = Date.now()): boolean {
  const serviceLimit = Number(status?.biotrackAllowedUntil);
  const limit = serviceLimit > 0 ? Math.min(serviceLimit, NM_RLD_BIOTRACK_CUTOFF_AT) : NM_RLD_BIOTRACK_CUTOFF_AT;
  return status?.biotrackAllowed !== false && now < limit;
}

/** No caller in the app. */
export function isRldTransitionBlocking(status: Status): boolean {
  return status?.promptRequired === true && status.biotrackAllowed !== true;
}

/** No caller in the app. */
export function shouldDeferRldTransitionPromptForBiotrack(flag: boolean, now = Date.now()): boolean {
  return flag && now < NM_RLD_BIOTRACK_CUTOFF_AT;
}

export function shouldFailClosedWhenRldStatusIsUnavailable(flag: boolean, now = Date.now()): boolean {
  return flag && now >= NM_RLD_BIOTRACK_CUTOFF_AT;
}
