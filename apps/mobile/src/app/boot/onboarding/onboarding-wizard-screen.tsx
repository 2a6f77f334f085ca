import { normalizePublicSignupBusinessType, useAuthStore, useTexts } from '@brivel/core';
import { Notice } from '@brivel/ui';
import { useRunningFlow } from '../../flows/use-running-flow';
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
  const t = useTexts(onboardingTexts);
  const [flow, { step, busy, error, form: entered }] = useRunningFlow(() => createOnboardingFlow(ownerSetupComplete));
  const accountType = useAuthStore((account) => account.businessType);

  const form = withEffectiveType(entered, accountType);
  const words = form.businessType === 'restaurant' ? t.restaurant : t.business;
  const next = () => void flow.next(onComplete);
  const entries = { form, onEdit: flow.edit, onSubmit: next };
  const pages: Record<OnboardingStep, WizardPage> = {
    type: {
      name: words.typeStep,
      title: words.typeTitle,
      icon: 'store',
      panel: <TypePanel {...entries} hasAccountType={normalizePublicSignupBusinessType(accountType) !== ''} />,
    },
    admin: { name: t.adminStep, title: t.adminTitle, icon: 'user', panel: <AdminPanel {...entries} /> },
    details: {
      name: t.detailsStep,
      title: words.detailsTitle,
      icon: 'id-card',
      panel: <DetailsPanel {...entries} nameLabel={words.name} />,
    },
    address: { name: t.addressStep, title: words.addressTitle, icon: 'location', panel: <AddressPanel {...entries} /> },
    saved: {
      name: t.savedStep,
      title: words.savedTitle,
      icon: 'check',
      panel: <Notice kind="success" message={t.whatFollows} />,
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
      nextLabel={step === 'address' ? t.complete : undefined}
      onBack={() => void flow.back()}
      onNext={next}
    />
  );
}
