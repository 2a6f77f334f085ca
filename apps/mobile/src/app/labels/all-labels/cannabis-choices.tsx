import { Card, Segmented, TextField } from '@brivel/ui';
import { FormatChoice, TextSizeChoice } from '../sheet-parts/choice-rows';
import { factsOf } from '../sheet-parts/label-choices';
import { isLocked, type AllLabelsFlow, type AllLabelsState } from './all-labels-flow';
import type { PlannedLabel } from './label-run';

const MODES = [
  { value: 'quick', label: 'Quick print' },
  { value: 'configure', label: 'Print configuration' },
] as const;

interface CannabisChoicesProps {
  readonly flow: AllLabelsFlow;
  readonly state: AllLabelsState;
  readonly labels: readonly PlannedLabel[];
}

export function CannabisChoices({ flow, state, labels }: CannabisChoicesProps) {
  const disabled = isLocked(state);
  const isConfiguring = state.mode === 'configure';

  function factsCard({ productName, job, settings }: PlannedLabel, at: number) {
    const known = factsOf(job.productCannabisModel);
    const lacksManufacturer = !known.manufacturer.trim();
    if (!settings || !(isConfiguring || !known.weight || lacksManufacturer)) return null;
    return (
      <Card key={at} title={productName}>
        <TextField
          label="Weight (g)"
          aria-label={`${productName} weight (g)`}
          inputMode="decimal"
          value={settings.weight}
          editable={!disabled}
          onChangeText={(weight) => flow.override(at, { ...settings, weight })}
        />
        {lacksManufacturer && (
          <TextField
            label="Manufacturer"
            aria-label={`${productName} manufacturer`}
            value={settings.manufacturer}
            editable={!disabled}
            onChangeText={(manufacturer) => flow.override(at, { ...settings, manufacturer })}
          />
        )}
      </Card>
    );
  }

  return (
    <>
      <Segmented
        uneven
        options={MODES}
        value={state.mode}
        disabled={disabled}
        onChange={(mode) => flow.choose({ mode })}
      />
      <FormatChoice
        value={state.labelPrintType}
        disabled={disabled}
        onChange={(labelPrintType) => flow.choose({ labelPrintType })}
      />
      {isConfiguring && (
        <TextSizeChoice
          value={state.labelTextSize}
          disabled={disabled}
          onChange={(labelTextSize) => flow.choose({ labelTextSize })}
        />
      )}
      {labels.map(factsCard)}
    </>
  );
}
