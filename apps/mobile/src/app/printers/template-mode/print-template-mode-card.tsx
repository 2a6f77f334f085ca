import { useActiveCashierSession, useAuthStore, useWorkspaceStore } from '@brivel/core';
import { nativePrintManagementRole } from '@brivel/printing';
import {
  SettingsPreferenceButton,
  SettingsPreferenceChoice,
  SettingsPreferenceHeader,
  Text,
  useSettingsPreferenceStyles,
} from '@brivel/ui';
import { View } from 'react-native';
import { type SettingsRoutes, useAppNavigation, useLatest, useRunningFlow } from '../../common';
import { createTemplateModeFlow, type TemplateModeState, type TemplateModeSubject } from './template-mode-flow';

export interface PrintTemplateModeCardProps {
  /** Told false at first, then the mode whenever it is known or changes. */
  readonly onEnabledChange?: (enabled: boolean) => void;
  /** False on the templates screen itself. */
  readonly showOpen?: boolean;
}

export function PrintTemplateModeCard(props: PrintTemplateModeCardProps) {
  const { tenantSlug, loginIdentity, storeId, profileRole } = useAuthStore((account) => account);
  const session = useActiveCashierSession();
  const stationId = useWorkspaceStore((workspace) => workspace.selectedStationId) ?? session.stationId ?? null;
  const role = nativePrintManagementRole(profileRole, session);
  // Another person or register gets a new card, so it never sees the mode or a late answer of the one before.
  const identity = [tenantSlug, loginIdentity, storeId, stationId, session.cashierId, session.cashierRole, role];
  return <ModeCard key={identity.join(':')} {...props} subject={{ storeId, stationId, role }} />;
}

function statusOf({ busy, error, selected }: TemplateModeState, hasRegister: boolean): string {
  if (busy) return 'Checking…';
  if (!hasRegister) return 'Setup needed';
  if (error) return 'Unavailable';
  return selected ? 'Templates' : 'Standard';
}

interface ModeCardProps extends PrintTemplateModeCardProps {
  readonly subject: TemplateModeSubject;
}

function ModeCard({ subject, onEnabledChange, showOpen = true }: ModeCardProps) {
  const { styles } = useSettingsPreferenceStyles();
  const navigation = useAppNavigation<SettingsRoutes>();
  const listener = useLatest(onEnabledChange);
  const [flow, state] = useRunningFlow(() => createTemplateModeFlow(subject, (enabled) => listener()?.(enabled)));
  const { selected, busy, error } = state;

  const choice = (label: string, enabled: boolean) => (
    <SettingsPreferenceChoice
      label={label}
      selected={selected === enabled}
      disabled={busy || !flow.hasRegister || selected === enabled}
      onPress={() => void flow.select(enabled)}
    />
  );

  return (
    <View style={styles.card}>
      <SettingsPreferenceHeader
        eyebrow="This register"
        title="Receipt and label printing"
        status={statusOf(state, flow.hasRegister)}
      />
      <Text style={styles.description}>
        {selected
          ? 'Template tools enabled. Existing printing continues until a verified template is tested and activated.'
          : 'Keep existing printing (default). Your current receipt and label setup continues to print as before.'}
      </Text>
      {!flow.hasRegister && (
        <Text style={styles.message}>Select a store and register to change printing preferences.</Text>
      )}
      {flow.mayChange ? (
        <View role="radiogroup" aria-label="Printing mode" style={styles.choices}>
          {choice('Keep existing printing', false)}
          {choice('Try receipt and label templates', true)}
        </View>
      ) : (
        <Text style={styles.note}>A manager can change this setting.</Text>
      )}
      <View style={styles.footer}>
        <Text style={styles.note}>Applies to this register only.</Text>
        {selected && showOpen && (
          <SettingsPreferenceButton
            label="Manage templates and logos"
            onPress={() => navigation.navigate('PrintTemplates')}
          />
        )}
      </View>
      {error && (
        <Text role="alert" style={[styles.message, styles.error]}>
          {error}
        </Text>
      )}
    </View>
  );
}
