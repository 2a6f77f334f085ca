import { brivelApi, onboardingRepository } from '@brivel/api';
import {
  askToConfirm,
  authStore,
  canAdvanceOnboardingStep,
  createStore,
  holdSignIn,
  workspaceStore,
} from '@brivel/core';
import { asRecord, failureMessage } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import { clearMobileSession } from '../../session';
import { equipStore } from '../wizard/equip-store';
import {
  businessProfileOf,
  EMPTY_ONBOARDING_FORM,
  withEffectiveType,
  type OnboardingWizardForm,
} from './onboarding-form';

export const ONBOARDING_STEPS = ['type', 'admin', 'details', 'address', 'saved'] as const;
export type OnboardingStep = (typeof ONBOARDING_STEPS)[number];

export interface OnboardingState {
  readonly step: OnboardingStep;
  readonly form: OnboardingWizardForm;
  readonly busy: boolean;
  readonly error: string | null;
}

export function isOnboardingStepValid(step: OnboardingStep, form: OnboardingWizardForm): boolean {
  return canAdvanceOnboardingStep(ONBOARDING_STEPS.indexOf(step), form);
}

async function finishOwnerAccount(form: OnboardingWizardForm): Promise<void> {
  const { required, canComplete } = asRecord(await brivelApi.adminUserSetup.ownerSetupStatus());
  if (typeof required !== 'boolean') throw new Error('Owner setup status is unavailable.');
  if (!required) return;
  if (!canComplete) throw new Error('The workspace owner needs to finish their account setup.');
  const saved = await brivelApi.adminUserSetup.completeOwnerSetup({
    firstName: form.adminFirstName,
    lastName: form.adminLastName,
    pin: form.adminPin,
    confirmPin: form.adminPinConfirm,
  });
  if (asRecord(saved).required !== false) throw new Error('Finish your owner account before continuing onboarding.');
}

export function createOnboardingFlow(ownerSetupComplete: boolean) {
  const store = createStore<OnboardingState>({ step: 'type', form: EMPTY_ONBOARDING_FORM, busy: false, error: null });
  const shownSteps = ONBOARDING_STEPS.filter((step) => step !== 'admin' || !ownerSetupComplete);

  function move(by: 1 | -1): void {
    const { step } = store.getState();
    store.setState({ step: shownSteps[shownSteps.indexOf(step) + by] ?? step });
  }

  /**
   * The new store id takes the wizard off the screen, and the writes go on without it. Only the end of the sign-in
   * stops them: the next business on this device must inherit neither the store nor the finished wizard.
   */
  async function complete(form: OnboardingWizardForm, onComplete: () => void): Promise<void> {
    const isSameSignIn = holdSignIn();
    store.setState({ busy: true, error: null });
    try {
      const { storeId } = await brivelApi.onboarding.completeOnboarding(businessProfileOf(form));
      if (!ownerSetupComplete && isSameSignIn()) await finishOwnerAccount(form);
      if (!isSameSignIn()) return;
      await equipStore(storeId);
      if (!isSameSignIn()) return;
      await authStore.setStoreId(storeId);
      await workspaceStore.clearWorkspace();
      if (!isSameSignIn()) return;
      authStore.setBusinessType(form.businessType);
      authStore.setPublicMobileSignup(false);
      await onboardingRepository.completeOnboardingProfile();
      store.setState({ step: 'saved' });
      onComplete();
    } catch (error) {
      // The screen may be gone by now.
      device.log.warn('Onboarding could not be completed.', error);
      store.setState({ error: failureMessage(error, 'Failed to complete onboarding.') });
    } finally {
      store.setState({ busy: false });
    }
  }

  async function back(): Promise<void> {
    const { step, busy } = store.getState();
    if (busy) return;
    if (step !== 'type') return move(-1);

    const isSameSignIn = holdSignIn();
    const isConfirmed = await askToConfirm({
      title: 'Return to login?',
      message: 'This will stop onboarding and take you back to the login screen.',
      confirm: 'Go to Login',
      destructive: true,
    });
    if (!isConfirmed || !isSameSignIn()) return;
    store.setState({ busy: true });
    await clearMobileSession();
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    back,

    /** The back key walks the wizard, and never closes the app. */
    start: (): Stop =>
      device.backButton.subscribe(() => {
        void back();
        return true;
      }),

    edit: (change: Partial<OnboardingWizardForm>): void =>
      store.setState({ form: { ...store.getState().form, ...change } }),

    async next(onComplete: () => void): Promise<void> {
      const { step, busy, form: entered } = store.getState();
      const form = withEffectiveType(entered, authStore.getState().businessType);
      if (busy || !isOnboardingStepValid(step, form)) return;
      if (step === 'address') await complete(form, onComplete);
      else move(1);
    },
  };
}
