import {
  brivelApi,
  onboardingRepository,
  givenUp,
  requestDeadline,
  WAIT_MS,
  type ApiRequestOptions,
  type CompletionFlags,
  type LegalGate,
  type OwnerSetupStatus,
} from '@brivel/api';
import { authStore, chooseSingleStoreId, isCannabisBusinessType, readPatiently, signInKey } from '@brivel/core';
import { refreshNativeOwnerProfile } from '../owner-setup/refresh-owner-profile';
import type { BootFacts } from './boot-state';
import { readTransitionStatus } from './read-transition-status';
import { stepsPassed, type StepsPassed } from './steps-passed';

const NO_LEGAL_GATE: LegalGate = { bundle: null, status: null };

interface Patience {
  readonly ms: number;
  readonly disableRetries: boolean;
}

/** The register can open without the answer. Retries of a read that hangs up would also count as a lost connection. */
const OPTIONAL: Patience = { ms: WAIT_MS.optional, disableRetries: true };
/** Without the answer a step stands in the way, which offers to ask again. */
const NEEDED: Patience = { ms: WAIT_MS.staff, disableRetries: false };

/** No read may keep the loading screen for long. */
const readsFor =
  (screen: () => AbortSignal | undefined) =>
  async <Fact>({ ms, disableRetries }: Patience, read: (options: ApiRequestOptions) => Promise<Fact>) => {
    const { signal, dispose } = requestDeadline(ms, screen(), disableRetries ? givenUp : undefined);
    try {
      return await read({ signal, enforceAbort: true, disableRetries });
    } finally {
      dispose();
    }
  };

async function readOwnerStatus(options: ApiRequestOptions): Promise<OwnerSetupStatus | null> {
  try {
    const status = await brivelApi.adminUserSetup.ownerSetupStatus(options);
    return typeof status?.required === 'boolean' ? status : null;
  } catch {
    // The owner's screen says that the status is unknown, and offers to ask again.
    return null;
  }
}

function isPolicyAccepted({ bundle, status }: LegalGate): boolean {
  return bundle !== null && status?.accepted === true && status.currentBundleVersion === bundle.bundleVersion;
}

const hasPassed = ({ ownerSetup, policy }: StepsPassed) => ownerSetup && policy;

/** They lead a business that is still being set up past its wizards. */
async function readCompletionFlags(passed: StepsPassed): Promise<CompletionFlags> {
  try {
    return await readPatiently(onboardingRepository.getCompletionFlags);
  } catch (error) {
    if (!hasPassed(passed)) throw error;
    return { profileComplete: true, setupComplete: true };
  }
}

/**
 * One run of the boot sequence. Null when it was overtaken: from then on it reads and changes nothing. `screen` ends the
 * time of the loading screen, if there is one: what hasn't been read by then can't be.
 */
export async function readBootFacts(
  isCurrent: () => boolean,
  screen: () => AbortSignal | undefined,
): Promise<BootFacts | null> {
  const within = readsFor(screen);
  const readLegalGate = () => within(NEEDED, (options) => onboardingRepository.fetchLegalGate(undefined, options));
  const account = authStore.getState();
  const passed = await stepsPassed.read(account.tenantSlug);
  if (!isCurrent()) return null;
  // A running business needs it in any case, and on a slow line each round takes long.
  const earlyLegalGate = hasPassed(passed) ? readLegalGate() : null;
  const [flags, stores, basicInfo, access, ownerAnswer] = await Promise.all([
    readCompletionFlags(passed),
    within(account.storeId === null ? NEEDED : OPTIONAL, (options) => onboardingRepository.fetchStores(options)),
    within(OPTIONAL, (options) => onboardingRepository.fetchBasicInfo(options)),
    // A business that is still being set up would be led past its wizards.
    within(hasPassed(passed) ? OPTIONAL : NEEDED, (options) =>
      onboardingRepository.fetchAccessStatus(account.storeId, options),
    ),
    within(NEEDED, readOwnerStatus),
  ]);
  if (!isCurrent()) return null;

  if (ownerAnswer?.required === false) void refreshNativeOwnerProfile(ownerAnswer.userId ?? null, isCurrent);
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

  // The service's status may lag behind the finished wizards, and the policy is the step that follows them.
  const isInWizards = access.status.onboardingComplete === false && !(flags.profileComplete && flags.setupComplete);
  const legal = isInWizards ? NO_LEGAL_GATE : await (earlyLegalGate ?? readLegalGate());
  if (!isCurrent()) return null;

  const ownerSetupStatus = ownerAnswer ?? (passed.ownerSetup ? { required: false } : null);
  const isLegalRead = legal.bundle !== null || legal.status !== null;
  const policyAccepted = isLegalRead ? isPolicyAccepted(legal) : passed.policy && legal !== NO_LEGAL_GATE;
  const steps = { ownerSetup: ownerSetupStatus?.required === false, policy: policyAccepted };
  if (steps.ownerSetup !== passed.ownerSetup || steps.policy !== passed.policy) {
    void stepsPassed.write(account.tenantSlug, steps);
  }

  return {
    access: access.status,
    ownerSetupStatus,
    ownerSetupIdentity: signInKey(account),
    policyBundle: legal.bundle,
    policyAccepted,
    profileOnboardingComplete: flags.profileComplete,
    setupWizardComplete: flags.setupComplete,
    stores,
    transitionStatus,
  };
}
