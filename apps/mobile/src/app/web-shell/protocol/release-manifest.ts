// No caller in the app.
import { asRecord, hasText, isPositiveId } from '@brivel/core/values';
import { isAbsentOrShortString } from './texts';

/** Describes one release of the web register. */
export interface ReleaseManifest {
  readonly schemaVersion: 1;
  readonly buildId: string;
  readonly revision: string;
  readonly bridgeProtocol: { readonly minimum: number; readonly maximum: number };
  readonly assets: readonly { readonly path: string; readonly sha256: string }[];
  readonly updatePolicy?: { readonly mode: 'optional' | 'required'; readonly message?: string };
}

function isProtocolRange(range: unknown): boolean {
  const { minimum, maximum } = asRecord(range);
  // Both ends must be valid before they are compared. Equal ends pass, so 1 to 1 is a range and 2
  // to 1 is not.
  return isPositiveId(minimum) && isPositiveId(maximum) && minimum <= maximum;
}

function isAsset(asset: unknown): boolean {
  const { path, sha256 } = asRecord(asset);
  // Only a whole ".." segment counts: "js/../../a.js" is refused, while "..js/a.js" passes.
  const staysInside = hasText(path) && !path.startsWith('/') && !path.split('/').includes('..');
  // Exactly 64 lower-case hex digits; the same hash in upper case is refused.
  return staysInside && typeof sha256 === 'string' && /^[0-9a-f]{64}$/.test(sha256);
}

function isUpdatePolicy(policy: unknown): boolean {
  const { mode, message } = asRecord(policy);
  return (mode === 'optional' || mode === 'required') && isAbsentOrShortString(message, 500);
}

function isReleaseManifest(value: unknown): value is ReleaseManifest {
  const { schemaVersion, buildId, revision, bridgeProtocol, assets, updatePolicy } = asRecord(value);
  // The array check must come before `every`. An empty asset list passes. A missing policy is
  // fine, but null is not, since it is handed to the policy check and has no mode.
  return (
    schemaVersion === 1 &&
    hasText(buildId) &&
    hasText(revision) &&
    isProtocolRange(bridgeProtocol) &&
    Array.isArray(assets) &&
    assets.every(isAsset) &&
    (updatePolicy === undefined || isUpdatePolicy(updatePolicy))
  );
}

/**
 * Gives back the same object, not a copy, so members that were not checked stay on it.
 */
export const parseReleaseManifest = (value: unknown): ReleaseManifest | null =>
  isReleaseManifest(value) ? value : null;
