import { buildSettings, useTexts } from '@brivel/core';
import {
  hasRldProductionConnection,
  NM_RLD_BIOTRACK_DEADLINE_NOTICE,
  NM_RLD_SECRET_WARNING,
  NM_RLD_SETUP_NOTICE,
} from '@brivel/sale-rules';
import { Button, LinkButton, Notice, SwitchRow, Text } from '@brivel/ui';
import { openLink } from '../../auth/frame/open-link';
import type { SetupWizardForm, SetupWizardState } from './setup-wizard-flow';
import { setupWizardTexts } from './setup-wizard-texts';

interface RegulatorPanelProps {
  readonly state: SetupWizardState;
  readonly onEdit: (change: Partial<SetupWizardForm>) => void;
  readonly onCheck: () => void;
}

/** A dispensary may not finish its setup until the state's system knows its store. */
export function RegulatorPanel({ state, onEdit, onCheck }: RegulatorPanelProps) {
  const t = useTexts(setupWizardTexts);
  const guidanceUrl = buildSettings.NM_RLD_TRANSITION_URL;
  const contactEmail = buildSettings.NM_RLD_CONTACT_EMAIL;
  return (
    <>
      <Text tone="muted">{t.connectLocation}</Text>
      {state.storeId === null && <Notice kind="error" message={t.selectStore} />}
      <Notice kind="error" message={state.checkError} />
      {state.storeId !== null && (
        <Button
          variant="secondary"
          icon="sync"
          label={t.checkConnection}
          aria-label={t.checkConnection}
          busy={state.checking}
          busyLabel={t.checkingConnection}
          onPress={onCheck}
        />
      )}
      {!hasRldProductionConnection(state.regulatorStatus) && <Notice kind="warning" message={t.completeConnection} />}
      <SwitchRow
        label={t.taxIncluded}
        checked={state.form.taxIncluded}
        onChange={(taxIncluded) => onEdit({ taxIncluded })}
      />
      <Notice title={t.helpTitle} message={`${NM_RLD_SETUP_NOTICE} ${NM_RLD_BIOTRACK_DEADLINE_NOTICE}`}>
        {guidanceUrl ? <LinkButton external label={t.guidance} onPress={() => openLink(guidanceUrl)} /> : null}
        {contactEmail ? (
          <LinkButton external label={contactEmail} onPress={() => openLink(`mailto:${contactEmail}`, contactEmail)} />
        ) : null}
        <Text tone="danger">{NM_RLD_SECRET_WARNING}</Text>
      </Notice>
    </>
  );
}
