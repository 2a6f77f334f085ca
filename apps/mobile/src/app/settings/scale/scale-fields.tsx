import type { MobileScaleConfig } from '@brivel/peripherals';
import { Notice, SwitchRow, Text, TextField } from '@brivel/ui';
import { isScaleSaved, type ScaleSettingsFlow, type ScaleSettingsState } from './scale-settings-flow';

export interface ScaleFieldProps {
  readonly flow: ScaleSettingsFlow;
  readonly config: MobileScaleConfig;
}

export function NameField({ flow, config }: ScaleFieldProps) {
  return (
    <TextField
      label="Scale name"
      autoCapitalize="words"
      autoCorrect={false}
      value={config.name}
      onChangeText={(name) => flow.edit({ name })}
    />
  );
}

export function AddressField({ flow, config }: ScaleFieldProps) {
  return (
    <TextField
      label="IP address"
      icon="network"
      placeholder="192.168.1.231"
      autoCapitalize="none"
      autoCorrect={false}
      keyboardType="numbers-and-punctuation"
      returnKeyType="done"
      value={config.host}
      onChangeText={(host) => flow.edit({ host })}
      onSubmit={() => void flow.save()}
    />
  );
}

export function StableOnlySwitch({ flow, config }: ScaleFieldProps) {
  return (
    <SwitchRow
      label="Only commit stable weights"
      checked={config.lockMode}
      onChange={(lockMode) => flow.edit({ lockMode })}
    />
  );
}

/** How the last test or save went. A test tries what stands in the form, which the register may not use yet. */
export function ScaleNotice({ state, untested }: { readonly state: ScaleSettingsState; readonly untested?: string }) {
  const { busy, result } = state;
  const isUnsaved = !busy && result?.kind !== 'error' && !isScaleSaved(state);
  return (
    <Notice {...(result ?? { message: untested })}>{isUnsaved && <Text variant="strong">Not saved yet.</Text>}</Notice>
  );
}
