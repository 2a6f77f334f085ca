import {
  brivelApi,
  onboardingRepository,
  givenUp,
  requestDeadline,
  WAIT_MS,
  type AccessStatusResult,
  type ApiRequestOptions,
  type CompletionFlags,
  type LegalGate,
  type OwnerSetupStatus,
} from '@brivel/api';
import {
  authStore,
  chooseSingleStoreId,
  isCannabisBusinessType,
  readPatiently,
  signInKey,
  workspaceStore,
} from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { RldTransitionStatus } from '@brivel/records';
import { refreshNativeOwnerProfile } from '../owner-setup/refresh-owner-profile';
import { prefetchWorkspaceLists } from '../workspace-setup/workspace-setup-flow';
import type { BootFacts } from './boot-state';
import { readTransitionStatus } from './read-transition-status';
import { resumeLeftRegister } from './resume-register';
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
      return await read({ signal, enforceAbort: true, disableRetries, joinsRunning: true });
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

const currentStoreId = () => authStore.getState().storeId;

const isWorkspaceReady = () => workspaceStore.getState().isWorkspaceReady;

const warnOfLostStore = (error: unknown) => device.log.warn('The chosen store could not be stored.', error);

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
 * time of the loading screen, if there is one: what hasn't been read by then can't be. So it asks in two rounds, and a
 * service that answers, if slowly, gets that time for each. Without a loading screen somebody is filling in a form, and it
 * fails rather than take that away on a guess.
 */
export async function readBootFacts(
  isCurrent: () => boolean,
  screen: () => AbortSignal | undefined,
  giveScreenMoreTime: () => void,
): Promise<BootFacts | null> {
  const within = readsFor(screen);
  const account = authStore.getState();
  const passed = await stepsPassed.read(account.tenantSlug);
  if (!isCurrent()) return null;

  const readLegalGate = () => within(NEEDED, (options) => onboardingRepository.fetchLegalGate(undefined, options));
  // A business that is still being set up would be led past its wizards.
  const readAccess = (storeId: number | null) =>
    within(hasPassed(passed) ? OPTIONAL : NEEDED, (options) =>
      onboardingRepository.fetchAccessStatus(storeId, options),
    );
  const readTransition = (storeId: number | null) =>
    storeId !== null && isCannabisBusinessType(authStore.getState().businessType)
      ? within(NEEDED, ({ signal }) => readTransitionStatus(storeId, signal))
      : null;
  // A running business needs it in any case.
  let legalGate = hasPassed(passed) ? readLegalGate() : null;
  const [flags, stores, basicInfo, firstAccess, ownerAnswer] = await Promise.all([
    readCompletionFlags(passed),
    within(account.storeId === null ? NEEDED : OPTIONAL, (options) => onboardingRepository.fetchStores(options)),
    // Without the kind of business, a dispensary would open past its regulator.
    within(account.businessType ? OPTIONAL : NEEDED, (options) => onboardingRepository.fetchBasicInfo(options)),
    readAccess(account.storeId),
    within(NEEDED, readOwnerStatus),
  ]);
  if (!isCurrent()) return null;
  if (ownerAnswer) giveScreenMoreTime();

  if (ownerAnswer?.required === false) void refreshNativeOwnerProfile(ownerAnswer.userId ?? null, isCurrent);
  const businessType = trimmedText(basicInfo?.businessType);
  if (businessType) authStore.setBusinessType(businessType);

  const onlyStoreId = chooseSingleStoreId(stores);
  if (currentStoreId() === null && onlyStoreId !== null) {
    // The next start finds it again.
    await authStore.setStoreId(onlyStoreId).catch(warnOfLostStore);
  }
  if (!isCurrent()) return null;

  // The service's status may lag behind the finished wizards, and the policy is the step that follows them.
  const isInWizards = ({ status }: AccessStatusResult) =>
    status.onboardingComplete === false && !(flags.profileComplete && flags.setupComplete);
  if (!isInWizards(firstAccess)) legalGate ??= readLegalGate();

  let storeId = account.storeId;
  let access = firstAccess;
  let transitionStatus: RldTransitionStatus | null;
  let legal: LegalGate;
  // The account's first store may come at any time: from the list above, or with the profile after a sign-in.
  do {
    const isOther = storeId !== currentStoreId();
    storeId = currentStoreId();
    if (storeId !== null) await resumeLeftRegister();
    if (!isCurrent()) return null;
    // The next step shows them. Asked for only then, they would make a second loading screen.
    if (storeId !== null && !isInWizards(access) && !isWorkspaceReady()) prefetchWorkspaceLists(storeId);
    [access, transitionStatus] = await Promise.all([isOther ? readAccess(storeId) : access, readTransition(storeId)]);
    if (!isCurrent()) return null;
    legal = isInWizards(access) ? NO_LEGAL_GATE : await (legalGate ??= readLegalGate());
    if (!isCurrent()) return null;
  } while (storeId !== currentStoreId());

  const ownerSetupStatus = ownerAnswer ?? (passed.ownerSetup ? { required: false } : null);
  const isGuess = access.stale || !ownerSetupStatus || (legal !== NO_LEGAL_GATE && !legal.bundle);
  if (isGuess && !screen()) throw new Error('What the form in front depends on could not be read again.');

  const policyAccepted = legal.bundle && legal.status ? isPolicyAccepted(legal) : passed.policy;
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
    storeId,
    profileOnboardingComplete: flags.profileComplete,
    setupWizardComplete: flags.setupComplete,
    stores,
    transitionStatus,
  };
}
