import { brivelApi, onboardingRepository, waitAtMost, WAIT_MS, type SetupWizardInput } from '@brivel/api';
import {
  authStore,
  canAdvanceSetupStep,
  createLatest,
  createStore,
  holdSignIn,
  isCannabisBusinessType,
  workspaceStore,
} from '@brivel/core';
import { failureMessage, textOf } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import type { RldTransitionStatus } from '@brivel/records';
import { hasRldProductionConnection } from '@brivel/sale-rules';
import { legalTextsOf } from '../policy/policy-flow';
import { equipStore } from '../wizard/equip-store';
import { plainAmount, plainRate } from './typed-numbers';

export const SETUP_STEPS = ['welcome', 'terms', 'tax', 'cash', 'integration', 'menu', 'saved'] as const;
export type SetupStep = (typeof SETUP_STEPS)[number];

export interface SetupWizardForm {
  readonly termsAccepted: boolean;
  readonly taxRate: string;
  readonly exciseTaxRate: string;
  readonly initialCash: string;
  readonly taxIncluded: boolean;
}

export interface SetupWizardState {
  readonly step: SetupStep;
  readonly form: SetupWizardForm;
  /** The account's, until the business profile has been read. */
  readonly businessType: string | null;
  readonly storeId: number | null;
  readonly profileLoading: boolean;
  /** Null until the first answer. */
  readonly legalText: string | null;
  readonly regulatorStatus: RldTransitionStatus | null;
  readonly checking: boolean;
  readonly checkError: string | null;
  readonly saving: boolean;
  readonly error: string | null;
}

export function isSetupStepValid(state: SetupWizardState): boolean {
  const cannabis = isCannabisBusinessType(state.businessType);
  const rldConnected = hasRldProductionConnection(state.regulatorStatus);
  const step = SETUP_STEPS.indexOf(state.step);
  return !state.profileLoading && canAdvanceSetupStep(step, state.form, { cannabis, rldConnected });
}

function settingsOf({ form, storeId, businessType }: SetupWizardState): SetupWizardInput {
  return {
    storeId,
    businessType,
    termsAccepted: form.termsAccepted,
    taxRate: plainRate(form.taxRate),
    exciseTaxRate: plainRate(form.exciseTaxRate),
    initialCash: plainAmount(form.initialCash),
    ...(isCannabisBusinessType(businessType) && { cannabis: { taxIncluded: form.taxIncluded } }),
  };
}

async function readLegalText(): Promise<string> {
  try {
    const entries = legalTextsOf(await brivelApi.legal.fetchActivePolicy());
    const paragraphs = entries.map(({ title, contentMarkdown }) => `${textOf(title)}\n${textOf(contentMarkdown)}`);
    return paragraphs.join('\n\n').trim() || 'No active legal copy returned.';
  } catch (error) {
    device.log.warn('The legal policy could not be read.', error);
    return 'Current legal policy is unavailable. You can retry from Legal settings.';
  }
}

export function createSetupWizardFlow() {
  const store = createStore<SetupWizardState>({
    step: 'welcome',
    form: { termsAccepted: false, taxRate: '', exciseTaxRate: '', initialCash: '', taxIncluded: false },
    businessType: authStore.getState().businessType,
    storeId: authStore.getState().storeId,
    profileLoading: true,
    legalText: null,
    regulatorStatus: null,
    checking: false,
    checkError: null,
    saving: false,
    error: null,
  });
  const checks = createLatest();
  const loads = createLatest();

  async function checkConnection(): Promise<void> {
    const isCurrent = checks.begin();
    const { businessType, storeId } = store.getState();
    const checking = isCannabisBusinessType(businessType) && storeId !== null;
    store.setState({ regulatorStatus: null, checkError: null, checking });
    if (!checking) return;
    try {
      const regulatorStatus = await brivelApi.cannabisCompliance.transitionStatus(storeId);
      if (isCurrent()) store.setState({ regulatorStatus, checking: false });
    } catch {
      if (isCurrent())
        store.setState({
          checkError: 'Unable to check your DAV2I connection. Check again before continuing setup.',
          checking: false,
        });
    }
  }

  async function loadBusinessType(isCurrent: () => boolean): Promise<void> {
    store.setState({ profileLoading: true });
    // Until then no step can be left.
    const profile = await waitAtMost(WAIT_MS.staff, onboardingRepository.fetchBasicInfo()).catch(() => null);
    if (!isCurrent()) return;
    const businessType = profile?.businessType || authStore.getState().businessType;
    const wasCannabis = isCannabisBusinessType(store.getState().businessType);
    store.setState({ businessType, profileLoading: false });
    if (isCannabisBusinessType(businessType) !== wasCannabis) void checkConnection();
    authStore.setBusinessType(businessType);
  }

  async function loadLegalText(isCurrent: () => boolean): Promise<void> {
    const legalText = await readLegalText();
    if (isCurrent()) store.setState({ legalText });
  }

  /** The terms depend on the kind of business, so both are read together. */
  function load(): void {
    const isLatest = loads.begin();
    const isSameSignIn = holdSignIn();
    const isCurrent = () => isLatest() && isSameSignIn();
    void loadBusinessType(isCurrent);
    void loadLegalText(isCurrent);
  }

  async function assertStillConnected(storeId: number | null): Promise<void> {
    if (storeId === null) throw new Error('Select a store before connecting DAV2I.');
    const regulatorStatus = await brivelApi.cannabisCompliance.transitionStatus(storeId);
    store.setState({ regulatorStatus });
    if (hasRldProductionConnection(regulatorStatus)) return;
    store.setState({ step: 'integration' });
    throw new Error('Connect and verify this store with DAV2I before finishing setup.');
  }

  /** Goes on when the screen is replaced, but not past the end of the sign-in: the next business has its own setup. */
  async function finish(state: SetupWizardState, onComplete: () => void): Promise<void> {
    const isSameSignIn = holdSignIn();
    store.setState({ saving: true, error: null });
    try {
      if (isCannabisBusinessType(state.businessType)) await assertStillConnected(state.storeId);
      if (!isSameSignIn()) return;
      await brivelApi.setupWizard.persistSetupWizard(settingsOf(state));
      if (!isSameSignIn()) return;
      if (state.storeId !== null) await equipStore(state.storeId);
      if (!isSameSignIn()) return;
      await onboardingRepository.completeSetupWizard();
      await workspaceStore.clearWorkspace();
      if (!isSameSignIn()) return;
      authStore.setBusinessType(state.businessType);
      store.setState({ step: 'saved' });
      onComplete();
    } catch (error) {
      // The screen may be gone by now.
      device.log.warn('The setup could not be saved.', error);
      store.setState({ error: failureMessage(error, 'Failed to save setup.') });
    } finally {
      store.setState({ saving: false });
    }
  }

  function move(by: 1 | -1): void {
    const { step } = store.getState();
    store.setState({ step: SETUP_STEPS[SETUP_STEPS.indexOf(step) + by] ?? step });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    checkConnection,

    /** The connection card's word is newer than that of any check on its way. */
    takeConnection: (regulatorStatus: RldTransitionStatus): void => {
      checks.cancel();
      store.setState({ regulatorStatus, checkError: null, checking: false });
    },

    edit: (change: Partial<SetupWizardForm>): void => store.setState({ form: { ...store.getState().form, ...change } }),

    start(): Stop {
      const stopWatching = authStore.subscribe((account, previous) => {
        if (!account.isAuthenticated) return;
        if (account.businessType !== previous.businessType) load();
        if (account.storeId === previous.storeId) return;
        store.setState({ storeId: account.storeId });
        void checkConnection();
      });
      load();
      void checkConnection();
      return () => {
        checks.cancel();
        loads.cancel();
        stopWatching();
      };
    },

    back: (): void => {
      if (!store.getState().saving) move(-1);
    },

    async next(onComplete: () => void): Promise<void> {
      const state = store.getState();
      if (state.saving || !isSetupStepValid(state)) return;
      if (state.step === 'menu') await finish(state, onComplete);
      else move(1);
    },
  };
}
