import type { MobileScaleConfig } from '@brivel/peripherals';
import { SwitchRow, TextField } from '@brivel/ui';
import type { ScaleSettingsFlow } from './scale-settings-flow';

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
