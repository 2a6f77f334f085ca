/*
 * Renders the inputs of the bulk edit form: one card for each field that can be switched on, and
 * the audit reason, which has no switch. The components hold no state. Values come in through
 * state.form, edits go out through flow.change as a patch of the keys concerned, and switches go
 * through flow.toggle. Numbers stay as the typed text here; bulk-form.ts judges them later.
 * OptionalField hides a field's inputs while its switch is off, and Chips draws the pick lists.
 */
import { formatManufacturerName, mergeCannabisUomOptions } from '@brivel/catalog';
import { textOf } from '@brivel/core/values';
import { Card, Chip, OptionButton, Row, Spinner, Stack, Text, TextField } from '@brivel/ui';
import type { BulkEditFlow, BulkEditState } from './bulk-edit-flow';
import { LONGEST_REASON, type BulkField } from './bulk-form';
import { OptionalField } from './optional-field';

interface FieldsProps {
  readonly flow: BulkEditFlow;
  readonly state: BulkEditState;
}

/**
 * Makes the switch half of OptionalField's props, to be spread into it. The key given here must be
 * the one that bulkFormProblem and cannabisChanges look up in enabled, or the switch would turn on
 * a different field than the one shown.
 */
const switchOf = ({ flow, state }: FieldsProps, field: BulkField) => ({
  enabled: state.form.enabled.has(field),
  onToggle: () => flow.toggle(field),
});

interface ChipsProps<Value> {
  readonly label: string;
  readonly options: readonly { readonly value: Value; readonly label: string }[];
  readonly isChosen: (value: Value) => boolean;
  readonly onChoose: (value: Value) => void;
  /**
   * Text that stands in for the whole group when there are no options. UnitField passes none.
   */
  readonly empty?: string;
}

/**
 * A single-choice list. Each value doubles as the React key, so values must be unique within one
 * list. The caller decides what counts as chosen, which lets UnitField compare loosely while the
 * other lists use strict equality.
 */
function Chips<Value extends string | number>({ label, options, isChosen, onChoose, empty }: ChipsProps<Value>) {
  if (options.length === 0) return <Text tone="muted">{empty}</Text>;
  return (
    <Row wrap role="radiogroup" aria-label={label}>
      {options.map((option) => (
        <Chip
          key={option.value}
          label={option.label}
          selected={isChosen(option.value)}
          icon={isChosen(option.value) ? 'check' : undefined}
          onPress={() => onChoose(option.value)}
        />
      ))}
    </Row>
  );
}

export function ManufacturerField(props: FieldsProps) {
  const { flow, state } = props;
  const { manufacturer, manufacturerMode } = state.form;
  // Both modes write to the same manufacturer text, so a press clears it. Without that, a name
  // typed under "new" would stay in the form after a switch to the list, where possibly no chip
  // shows it as chosen. Pressing the mode that is already selected clears it too.
  const modeButton = (mode: typeof manufacturerMode, label: string) => (
    <OptionButton
      label={label}
      selected={manufacturerMode === mode}
      onPress={() => flow.change({ manufacturerMode: mode, manufacturer: '' })}
    />
  );
  // The name is tidied on blur and not on each keystroke, so the text does not change under the
  // user while typing. cannabisChanges tidies it again, which covers an apply that comes before
  // the blur.
  return (
    <OptionalField
      featured
      label="Manufacturer"
      help="Assign one manufacturer to all selected products while preserving every price."
      {...switchOf(props, 'manufacturer')}
    >
      <Stack gap="none">
        <Text variant="label">Choose how to assign the manufacturer</Text>
        <Text variant="caption" tone="muted">
          Use a catalog name or create a clean new name once for the whole selection.
        </Text>
      </Stack>
      <Row>
        {modeButton('existing', 'Choose existing')}
        {modeButton('new', '+ New manufacturer')}
      </Row>
      {manufacturerMode === 'existing' ? (
        <Chips
          label="Manufacturer"
          options={state.manufacturerNames.map((name) => ({ value: name, label: name }))}
          isChosen={(name) => name === manufacturer}
          onChoose={(name) => flow.change({ manufacturer: name })}
          empty="No existing manufacturers found. Choose “New manufacturer” to add one."
        />
      ) : (
        <TextField
          hideLabel
          label="New bulk manufacturer"
          placeholder="Enter manufacturer name"
          hint="The name is tidied and saved with every selected product when you apply."
          autoCapitalize="words"
          value={manufacturer}
          onChangeText={(text) => flow.change({ manufacturer: text })}
          onBlur={() => flow.change({ manufacturer: formatManufacturerName(manufacturer) })}
        />
      )}
    </OptionalField>
  );
}

/**
 * Keeps the raw text, so a half-typed "12." is not rewritten on its way to "12.50".
 */
export function PriceField(props: FieldsProps) {
  return (
    <OptionalField
      label="Selling price"
      help="Optional. Enable only when every selected product should receive the same price."
      {...switchOf(props, 'price')}
    >
      <TextField
        hideLabel
        label="Bulk selling price"
        prefix="$"
        placeholder="0.00"
        inputMode="decimal"
        value={props.state.form.price}
        onChangeText={(price) => props.flow.change({ price })}
      />
    </OptionalField>
  );
}

/**
 * Missing tags mean that the list is not there yet and show the spinner. An empty array is truthy,
 * so it reaches Chips and shows the empty message instead.
 */
export function StrainTagField(props: FieldsProps) {
  const { tags, form } = props.state;
  return (
    <OptionalField
      label="Strain tag"
      help="Apply one controlled strain tag to the selection."
      {...switchOf(props, 'strainTag')}
    >
      {tags ? (
        <Chips
          label="Strain tag"
          options={tags.map((tag) => ({ value: tag.id, label: textOf(tag.displayName) }))}
          isChosen={(id) => id === form.strainTagId}
          onChoose={(strainTagId) => props.flow.change({ strainTagId })}
          empty="No active strain tags are available."
        />
      ) : (
        <Spinner />
      )}
    </OptionalField>
  );
}

/**
 * Independent of the unit: with only this switch on, "3.5" goes out as cannabisQuantity 3.5 and no
 * uom is sent with it.
 */
export function QuantityField(props: FieldsProps) {
  return (
    <OptionalField
      label="Package quantity"
      help="Replace only the cannabis amount in each package."
      {...switchOf(props, 'quantity')}
    >
      <TextField
        hideLabel
        label="Bulk cannabis quantity"
        placeholder="3.5"
        inputMode="decimal"
        value={props.state.form.quantity}
        onChangeText={(quantity) => props.flow.change({ quantity })}
      />
    </OptionalField>
  );
}

export function UnitField(props: FieldsProps) {
  const { unit } = props.state.form;
  // The text field and the chips edit the same value, so a tap replaces what was typed. The chip
  // comparison trims and ignores case: typing " G " still marks a "g" chip as chosen.
  const setUnit = (text: string) => props.flow.change({ unit: text });
  return (
    <OptionalField
      label="Unit of measure"
      help="Replace only the package measurement unit."
      {...switchOf(props, 'unit')}
    >
      <TextField
        hideLabel
        label="Bulk unit of measure"
        placeholder="g"
        autoCapitalize="none"
        value={unit}
        onChangeText={setUnit}
      />
      <Chips
        label="Unit of measure"
        options={mergeCannabisUomOptions([], unit)}
        isChosen={(value) => value.toLowerCase() === unit.trim().toLowerCase()}
        onChoose={setUnit}
      />
    </OptionalField>
  );
}

/**
 * Not wrapped in OptionalField, because bulkFormProblem demands a reason for every bulk edit. The
 * done key calls onDone without any check here, so the caller has to validate.
 */
export function ReasonField({ flow, state, onDone }: FieldsProps & { readonly onDone: () => void }) {
  return (
    <Card style={{ padding: 16 }}>
      <Stack gap="none">
        <Text variant="strong">Audit reason</Text>
        <Text variant="caption" tone="muted">
          Recorded with this catalog change.
        </Text>
      </Stack>
      <TextField
        hideLabel
        label="Bulk edit audit reason"
        placeholder="Catalog update"
        maxLength={LONGEST_REASON}
        enterKeyHint="done"
        value={state.form.reason}
        onChangeText={(reason) => flow.change({ reason })}
        onSubmit={onDone}
      />
    </Card>
  );
}
