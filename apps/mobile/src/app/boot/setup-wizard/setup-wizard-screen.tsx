import { isCannabisBusinessType, useTexts } from '@brivel/core';
import { makeStyles, Notice, space, SwitchRow, Text, TextField } from '@brivel/ui';
import { useRef } from 'react';
import { ScrollView, type TextInput } from 'react-native';
import { OverlayPermissionPrompt } from '../../auth/overlay-permission';
import { useRunningFlow } from '../../flows/use-running-flow';
import { WizardFrame, type WizardPage } from '../wizard/wizard-frame';
import { RegulatorPanel } from './regulator-panel';
import {
  createSetupWizardFlow,
  isSetupStepValid,
  SETUP_STEPS,
  type SetupStep,
  type SetupWizardForm,
  type SetupWizardState,
} from './setup-wizard-flow';
import { setupWizardTexts } from './setup-wizard-texts';

/** Sets up a new business's store: terms, taxes, the drawer's cash and, for a dispensary, the state's system. */
export function SetupWizardScreen({ onComplete }: { readonly onComplete: () => void }) {
  const t = useTexts(setupWizardTexts);
  const [flow, state] = useRunningFlow(createSetupWizardFlow);

  const isCannabis = isCannabisBusinessType(state.businessType);
  const next = () => void flow.next(onComplete);
  const entries = { state, onEdit: flow.edit, onSubmit: next };
  const pages: Record<SetupStep, WizardPage> = {
    welcome: {
      name: t.welcomeStep,
      title: t.welcomeTitle,
      icon: 'store',
      panel: (
        <>
          <Text tone="muted">{t.welcome}</Text>
          <OverlayPermissionPrompt mode="setup" compact />
        </>
      ),
    },
    terms: { name: t.termsStep, title: t.termsTitle, icon: 'document', panel: <TermsPanel {...entries} /> },
    tax: { name: t.taxStep, title: t.taxTitle, icon: 'percent', panel: <TaxPanel {...entries} /> },
    cash: { name: t.cashStep, title: t.cashTitle, icon: 'cash', panel: <CashPanel {...entries} /> },
    integration: {
      name: t.integration,
      title: t.integration,
      icon: 'cloud',
      panel: isCannabis ? (
        <RegulatorPanel state={state} onEdit={flow.edit} onCheck={() => void flow.checkConnection()} />
      ) : (
        <Notice kind="success" message={t.noIntegrations} />
      ),
    },
    menu: {
      name: t.menuStep,
      title: t.menuTitle,
      icon: 'list',
      panel: <Text tone="muted">{isCannabis ? t.cannabisMenu : t.menu}</Text>,
    },
    saved: {
      name: t.savedStep,
      title: t.savedTitle,
      icon: 'check',
      panel: <Notice kind="success" message={isCannabis ? t.cannabisSaved : t.saved} />,
    },
  };

  return (
    <WizardFrame
      page={pages[state.step]}
      step={SETUP_STEPS.indexOf(state.step)}
      stepCount={SETUP_STEPS.length}
      error={state.error}
      busy={state.saving}
      canGoBack={state.step !== 'welcome'}
      canAdvance={isSetupStepValid(state)}
      nextLabel={state.step === 'menu' ? t.finish : undefined}
      nextAccessibleName={state.step === 'menu' ? t.finishSetup : t.nextStep}
      onBack={flow.back}
      onNext={next}
    />
  );
}

interface PanelProps {
  readonly state: SetupWizardState;
  readonly onEdit: (change: Partial<SetupWizardForm>) => void;
  readonly onSubmit: () => void;
}

const DECIMAL = { keyboardType: 'decimal-pad', returnKeyType: 'go' } as const;

function TermsPanel({ state, onEdit }: PanelProps) {
  const t = useTexts(setupWizardTexts);
  const styles = useStyles();
  return (
    <>
      <ScrollView
        nestedScrollEnabled
        persistentScrollbar
        tabIndex={0}
        style={styles.legalBox}
        contentContainerStyle={styles.legalText}
      >
        <Text>{state.legalText ?? t.legalLoading}</Text>
      </ScrollView>
      <SwitchRow
        label={t.acceptTerms}
        checked={state.form.termsAccepted}
        onChange={(termsAccepted) => onEdit({ termsAccepted })}
      />
    </>
  );
}

function TaxPanel({ state, onEdit, onSubmit }: PanelProps) {
  const t = useTexts(setupWizardTexts);
  const exciseField = useRef<TextInput>(null);
  const hasExcise = isCannabisBusinessType(state.businessType);
  return (
    <>
      <TextField
        {...DECIMAL}
        autoFocus
        label={t.taxRate}
        suffix="%"
        returnKeyType={hasExcise ? 'next' : 'go'}
        value={state.form.taxRate}
        onChangeText={(taxRate) => onEdit({ taxRate })}
        onSubmit={() => (hasExcise ? exciseField.current?.focus() : onSubmit())}
      />
      {hasExcise && (
        <TextField
          {...DECIMAL}
          ref={exciseField}
          label={t.exciseTaxRate}
          suffix="%"
          value={state.form.exciseTaxRate}
          onChangeText={(exciseTaxRate) => onEdit({ exciseTaxRate })}
          onSubmit={onSubmit}
        />
      )}
    </>
  );
}

function CashPanel({ state, onEdit, onSubmit }: PanelProps) {
  const t = useTexts(setupWizardTexts);
  return (
    <TextField
      {...DECIMAL}
      autoFocus
      label={t.initialCash}
      prefix="$"
      value={state.form.initialCash}
      onChangeText={(initialCash) => onEdit({ initialCash })}
      onSubmit={onSubmit}
    />
  );
}

const useStyles = makeStyles((theme) => ({
  legalBox: {
    maxHeight: 220,
    borderRadius: theme.radiusLg,
    borderWidth: 1,
    borderColor: theme.border,
    backgroundColor: theme.bg,
  },
  legalText: { padding: space.lg },
}));
