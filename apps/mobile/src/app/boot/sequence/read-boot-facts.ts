import {
  brivelApi,
  onboardingRepository,
  requestDeadline,
  type ApiRequestOptions,
  type LegalGate,
  type OwnerSetupStatus,
} from '@brivel/api';
import { authStore, chooseSingleStoreId, isCannabisBusinessType, signInKey } from '@brivel/core';
import { refreshNativeOwnerProfile } from '../owner-setup/refresh-owner-profile';
import type { BootFacts } from './boot-state';
import { readTransitionStatus } from './read-transition-status';

const NO_LEGAL_GATE: LegalGate = { bundle: null, status: null };

interface Patience {
  readonly ms: number;
  readonly disableRetries: boolean;
}

/** The register can open without the answer. Retries of a read that hangs up would also count as a lost connection. */
const OPTIONAL: Patience = { ms: 8000, disableRetries: true };
/** Without the answer a step stands in the way, which offers to ask again. */
const NEEDED: Patience = { ms: 20_000, disableRetries: false };

/** The loading screen has no control, so no read may keep it for long. */
async function within<Fact>({ ms, disableRetries }: Patience, read: (options: ApiRequestOptions) => Promise<Fact>) {
  const { signal, dispose } = requestDeadline(ms);
  try {
    return await read({ signal, enforceAbort: true, disableRetries });
  } finally {
    dispose();
  }
}

async function readOwnerStatus(options: ApiRequestOptions): Promise<OwnerSetupStatus | null> {
  try {
    return (await brivelApi.adminUserSetup.ownerSetupStatus(options)) ?? null;
  } catch {
    // The owner's screen says that the status is unknown, and offers to ask again.
    return null;
  }
}

function isPolicyAccepted({ bundle, status }: LegalGate): boolean {
  return bundle !== null && status?.accepted === true && status.currentBundleVersion === bundle.bundleVersion;
}

/** One run of the boot sequence. Null when it was overtaken: from then on it reads and changes nothing. */
export async function readBootFacts(isCurrent: () => boolean): Promise<BootFacts | null> {
  const account = authStore.getState();
  const [flags, stores, basicInfo, access, ownerSetupStatus] = await Promise.all([
    onboardingRepository.getCompletionFlags(),
    within(account.storeId === null ? NEEDED : OPTIONAL, (options) => onboardingRepository.fetchStores(options)),
    within(OPTIONAL, (options) => onboardingRepository.fetchBasicInfo(options)),
    within(OPTIONAL, (options) => onboardingRepository.fetchAccessStatus(account.storeId, options)),
    within(NEEDED, readOwnerStatus),
  ]);
  if (!isCurrent()) return null;

  if (ownerSetupStatus?.required === false) void refreshNativeOwnerProfile(ownerSetupStatus.userId ?? null, isCurrent);
  if (basicInfo?.businessType) authStore.setBusinessType(basicInfo.businessType);

  // The new store id starts the next run, which reads the access status for that store.
  const onlyStoreId = chooseSingleStoreId(stores);
  if (account.storeId === null && onlyStoreId !== null) await authStore.setStoreId(onlyStoreId);
  if (!isCurrent()) return null;

  const storeId = account.storeId ?? onlyStoreId;
  const transitionStatus =
    storeId !== null && isCannabisBusinessType(basicInfo?.businessType || account.businessType)
      ? await within(NEEDED, ({ signal }) => readTransitionStatus(storeId, signal))
      : null;
  if (!isCurrent()) return null;

  const legal =
    access.status.onboardingComplete === false
      ? NO_LEGAL_GATE
      : await within(NEEDED, (options) => onboardingRepository.fetchLegalGate(undefined, options));
  if (!isCurrent()) return null;

  return {
    access: access.status,
    ownerSetupStatus,
    ownerSetupIdentity: signInKey(account),
    policyBundle: legal.bundle,
    policyAccepted: isPolicyAccepted(legal),
    profileOnboardingComplete: flags.profileComplete,
    setupWizardComplete: flags.setupComplete,
    stores,
    transitionStatus,
  };
}
