import { isCannabisBusinessType } from '@brivel/core';
import { makeStyles, Notice, space, SwitchRow, Text, TextField } from '@brivel/ui';
import { useRef } from 'react';
import { ScrollView, type TextInput } from 'react-native';
import { OverlayPermissionPrompt } from '../../auth';
import { useRunningFlow } from '../../common';
import { SignOutButton } from '../ways-on';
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

/** Sets up a new business's store: terms, taxes, the drawer's cash and, for a dispensary, the state's system. */
export function SetupWizardScreen({ onComplete }: { readonly onComplete: () => void }) {
  const [flow, state] = useRunningFlow(createSetupWizardFlow);

  const isCannabis = isCannabisBusinessType(state.businessType);
  const next = () => void flow.next(onComplete);
  const entries = { state, onEdit: flow.edit, onSubmit: next };
  const pages: Record<SetupStep, WizardPage> = {
    welcome: {
      name: 'Welcome',
      title: 'Setup Wizard',
      icon: 'store',
      panel: (
        <>
          <Text tone="muted">
            Configure legal, tax, cash, menu, and any tenant-required integrations before opening POS.
          </Text>
          <OverlayPermissionPrompt mode="setup" compact />
          <SignOutButton />
        </>
      ),
    },
    terms: { name: 'Terms', title: 'Terms and Conditions', icon: 'document', panel: <TermsPanel {...entries} /> },
    tax: { name: 'Tax', title: 'Tax Settings', icon: 'percent', panel: <TaxPanel {...entries} /> },
    cash: { name: 'Cash', title: 'Cash Settings', icon: 'cash', panel: <CashPanel {...entries} /> },
    integration: {
      name: 'Integration',
      title: 'Integration',
      icon: 'cloud',
      panel: isCannabis ? (
        <RegulatorPanel
          state={state}
          onEdit={flow.edit}
          onCheck={() => void flow.checkConnection()}
          onConnected={flow.takeConnection}
        />
      ) : (
        <Notice kind="success" message="No required integrations for this business type." />
      ),
    },
    menu: {
      name: 'Menu',
      title: 'Menu Setup',
      icon: 'list',
      panel: (
        <Text tone="muted">
          {isCannabis
            ? 'Create or import menus from the Menu tab after setup. Your DAV2I connection is checked again when you finish setup.'
            : 'Create or import menus from the Menu tab after setup.'}
        </Text>
      ),
    },
    saved: {
      name: 'Complete',
      title: 'Setup complete',
      icon: 'check',
      panel: <Notice kind="success" message={isCannabis ? 'Compliance setup is saved.' : 'Your POS setup is saved.'} />,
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
      nextLabel={state.step === 'menu' ? 'Finish' : undefined}
      nextAccessibleName={state.step === 'menu' ? 'Finish setup' : 'Next setup step'}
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
        <Text>{state.legalText ?? 'Loading current Brivel legal policy...'}</Text>
      </ScrollView>
      <SwitchRow
        label="I accept the current terms."
        checked={state.form.termsAccepted}
        onChange={(termsAccepted) => onEdit({ termsAccepted })}
      />
    </>
  );
}

function TaxPanel({ state, onEdit, onSubmit }: PanelProps) {
  const exciseField = useRef<TextInput>(null);
  const hasExcise = isCannabisBusinessType(state.businessType);
  return (
    <>
      <TextField
        {...DECIMAL}
        autoFocus
        label="Default tax rate (%)"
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
          label="Cannabis excise tax (%)"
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
  return (
    <TextField
      {...DECIMAL}
      autoFocus
      label="Initial drawer cash"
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
