import { normalizePublicSignupBusinessType, useAuthStore } from '@brivel/core';
import { Notice } from '@brivel/ui';
import { useRunningFlow } from '../../common';
import { WizardFrame, type WizardPage } from '../wizard/wizard-frame';
import { createOnboardingFlow, isOnboardingStepValid, ONBOARDING_STEPS, type OnboardingStep } from './onboarding-flow';
import { withEffectiveType } from './onboarding-form';
import { AddressPanel, AdminPanel, DetailsPanel, TypePanel } from './onboarding-panels';
import { onboardingTexts } from './onboarding-texts';

export interface OnboardingWizardScreenProps {
  readonly onComplete: () => void;
  /** Leaves out the step that gives the owner a name and a PIN. */
  readonly ownerSetupComplete?: boolean;
}

/** Gives a new business its profile and its first store. */
export function OnboardingWizardScreen({ onComplete, ownerSetupComplete = false }: OnboardingWizardScreenProps) {
  const [flow, { step, busy, error, form: entered }] = useRunningFlow(() => createOnboardingFlow(ownerSetupComplete));
  const accountType = useAuthStore((account) => account.businessType);

  const form = withEffectiveType(entered, accountType);
  const words = form.businessType === 'restaurant' ? onboardingTexts.restaurant : onboardingTexts.business;
  const next = () => void flow.next(onComplete);
  const entries = { form, onEdit: flow.edit, onSubmit: next };
  const pages: Record<OnboardingStep, WizardPage> = {
    type: {
      name: words.typeStep,
      title: words.typeTitle,
      icon: 'store',
      panel: <TypePanel {...entries} hasAccountType={normalizePublicSignupBusinessType(accountType) !== ''} />,
    },
    admin: { name: 'Admin User', title: 'Set up your admin user', icon: 'user', panel: <AdminPanel {...entries} /> },
    details: {
      name: 'Business Info',
      title: words.detailsTitle,
      icon: 'id-card',
      panel: <DetailsPanel {...entries} nameLabel={words.name} />,
    },
    address: { name: 'Address', title: words.addressTitle, icon: 'location', panel: <AddressPanel {...entries} /> },
    saved: {
      name: 'Complete',
      title: words.savedTitle,
      icon: 'check',
      panel: (
        <Notice
          kind="success"
          message="Continue through store setup to save tax, cash drawer, menu, and ordering settings."
        />
      ),
    },
  };

  return (
    <WizardFrame
      page={pages[step]}
      step={ONBOARDING_STEPS.indexOf(step)}
      stepCount={ONBOARDING_STEPS.length}
      error={error}
      busy={busy}
      canGoBack
      canAdvance={isOnboardingStepValid(step, form)}
      nextLabel={step === 'address' ? 'Complete' : undefined}
      onBack={() => void flow.back()}
      onNext={next}
    />
  );
}
