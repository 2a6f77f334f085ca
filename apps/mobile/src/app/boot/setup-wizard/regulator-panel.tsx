import { buildSettings } from '@brivel/core';
import type { RldTransitionStatus } from '@brivel/records';
import {
  hasRldProductionConnection,
  NM_RLD_BIOTRACK_DEADLINE_NOTICE,
  NM_RLD_SECRET_WARNING,
  NM_RLD_SETUP_NOTICE,
} from '@brivel/sale-rules';
import { Button, LinkButton, Notice, SwitchRow, Text } from '@brivel/ui';
import { openLink } from '../../common';
import { RldProductionConnectionCard } from '../../regulator';
import type { SetupWizardForm, SetupWizardState } from './setup-wizard-flow';

interface RegulatorPanelProps {
  readonly state: SetupWizardState;
  readonly onEdit: (change: Partial<SetupWizardForm>) => void;
  readonly onCheck: () => void;
  readonly onConnected: (status: RldTransitionStatus) => void;
}

/** A dispensary may not finish its setup until the state's system knows its store. */
export function RegulatorPanel({ state, onEdit, onCheck, onConnected }: RegulatorPanelProps) {
  const guidanceUrl = buildSettings.NM_RLD_TRANSITION_URL;
  const contactEmail = buildSettings.NM_RLD_CONTACT_EMAIL;
  return (
    <>
      <Text tone="muted">
        Connect this location to DAV2I with its NM RLD account manager API key. Brivel verifies the connection before
        you can finish setup.
      </Text>
      {state.storeId === null ? (
        <Notice kind="error" message="Select a store before connecting DAV2I." />
      ) : (
        <RldProductionConnectionCard
          storeId={state.storeId}
          initialStatus={state.regulatorStatus}
          onConnected={onConnected}
        />
      )}
      <Notice kind="error" message={state.checkError} />
      {state.storeId !== null && (
        <Button
          variant="secondary"
          icon="sync"
          label="Check DAV2I connection"
          aria-label="Check DAV2I connection"
          busy={state.checking}
          busyLabel="Checking DAV2I connection…"
          onPress={onCheck}
        />
      )}
      {!hasRldProductionConnection(state.regulatorStatus) && (
        <Notice kind="warning" message="Complete the DAV2I connection above to continue." />
      )}
      <SwitchRow
        label="Prices include cannabis excise tax."
        checked={state.form.taxIncluded}
        onChange={(taxIncluded) => onEdit({ taxIncluded })}
      />
      <Notice
        title="Don't have your DAV2I information yet?"
        message={`${NM_RLD_SETUP_NOTICE} ${NM_RLD_BIOTRACK_DEADLINE_NOTICE}`}
      >
        {guidanceUrl ? (
          <LinkButton
            external
            label="View the official NM RLD transition guidance"
            onPress={() => openLink(guidanceUrl)}
          />
        ) : null}
        {contactEmail ? (
          <LinkButton external label={contactEmail} onPress={() => openLink(`mailto:${contactEmail}`, contactEmail)} />
        ) : null}
        <Text tone="danger">{NM_RLD_SECRET_WARNING}</Text>
      </Notice>
    </>
  );
}
