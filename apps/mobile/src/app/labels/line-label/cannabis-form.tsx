import type { CannabisRecord } from '@brivel/records';
import { Button, Stack, Text, TextField } from '@brivel/ui';
import { FormatChoice, OptionRow, PrinterRow, TextSizeChoice } from '../sheet-parts/choice-rows';
import { factsOf } from '../sheet-parts/label-choices';
import type { LineLabelFlow, LineLabelState } from './line-label-flow';

const MODES = [
  { value: 'quick', label: 'Quick print', detail: 'Choose copies and size' },
  { value: 'configure', label: 'Print configuration', detail: 'Edit weight and label settings' },
] as const;

interface CannabisFormProps {
  readonly flow: LineLabelFlow;
  readonly state: LineLabelState;
  readonly record: CannabisRecord;
  readonly canSaveWeight: boolean;
}

export function CannabisForm({ flow, state, record, canSaveWeight }: CannabisFormProps) {
  const { isBusy: disabled, savedWeight } = state;
  const known = factsOf(record);
  const isConfiguring = state.mode === 'configure';
  const typedWeight = state.weight.trim();

  return (
    <>
      <OptionRow options={MODES} value={state.mode} disabled={disabled} onChange={(mode) => flow.edit({ mode })} />
      <PrinterRow status={state.printerStatus} />
      <FormatChoice
        value={state.labelPrintType}
        disabled={disabled}
        onChange={(labelPrintType) => flow.edit({ labelPrintType })}
      />
      {isConfiguring || !known.weight ? (
        <TextField
          label="Weight (g)"
          inputMode="decimal"
          value={state.weight}
          editable={!disabled}
          onChangeText={(weight) => flow.edit({ weight })}
        />
      ) : (
        <Text tone="muted">
          {`Weight: ${state.weight} g · ${state.labelTextSize} text. Use Print configuration to edit these settings.`}
        </Text>
      )}
      {isConfiguring && canSaveWeight && (
        <Stack gap="sm">
          <Text tone="muted">{`Saved weight: ${savedWeight || 'None'}. You can edit the weight for each print.`}</Text>
          <Button
            variant="secondary"
            label={typedWeight ? 'Save weight to product' : 'Remove saved weight'}
            disabled={disabled || typedWeight === savedWeight}
            onPress={() => void flow.saveWeight()}
          />
        </Stack>
      )}
      {!known.manufacturer.trim() && (
        <TextField
          label="Manufacturer"
          value={state.manufacturer}
          editable={!disabled}
          onChangeText={(manufacturer) => flow.edit({ manufacturer })}
        />
      )}
      {isConfiguring && (
        <TextSizeChoice value={state.labelTextSize} disabled={disabled} onChange={flow.chooseTextSize} />
      )}
    </>
  );
}
