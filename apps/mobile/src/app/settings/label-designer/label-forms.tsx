/*
 * Holds the three forms between which the designer switches. They keep no state of their own:
 * inputs show what is in `DesignerState`, and each change goes to `DesignerFlow`, which supplies
 * the next value. The custom and food prep forms share `FormatGroups`, since their sizes sit in
 * `labelSettings` under a group name, while the cannabis form keeps its sizes in separate fields.
 * Saving is a separate step that the buttons start.
 */
import { Metric, PlainInput, Row, SectionCard, SmallButton } from '@brivel/ui';
import { FIELD_IN_ROW } from '../field-in-row';
import type { DesignerFlow } from './designer-flow';
import { matchedItem, type CannabisFields, type DesignerState } from './designer-state';
import { OptionGroup } from './option-group';

interface FormProps {
  readonly flow: DesignerFlow;
  readonly state: DesignerState;
}

/**
 * The value is what gets compared and handed on, the label is only shown. Renaming a value would
 * leave settings stored under the old one with no pill highlighted.
 */
const LABEL_SIZES = [
  { value: '2x1', label: '2 x 1' },
  { value: '2x3', label: '2 x 3' },
  { value: '2.25x4', label: '2.25 x 4' },
  { value: '2.5x4', label: '2.5 x 4' },
] as const;

const TEXT_SIZES = [
  { value: 'normal', label: 'Normal' },
  { value: 'large', label: 'Large' },
  { value: 'xlarge', label: 'XL' },
  { value: 'jumbo', label: 'Jumbo' },
] as const;

const CANNABIS_KINDS = [
  { value: 'compliance', label: 'Compliance' },
  { value: 'barcode', label: 'Barcode' },
] as const;

/**
 * Each inner list is one row on the screen, in this order: the barcode alone, then the four
 * cannabinoids together. Typing the names as `keyof CannabisFields` turns a misspelled field into
 * a compile error.
 */
const CANNABIS_ROWS: readonly (readonly (readonly [field: keyof CannabisFields, label: string])[])[] = [
  [['barcodeId', 'Barcode ID']],
  [
    ['thc', 'THC'],
    ['thcA', 'THCA'],
    ['cbd', 'CBD'],
    ['cbdA', 'CBDA'],
  ],
  [
    ['weight', 'Weight'],
    ['manufacturer', 'Manufacturer'],
  ],
  [
    ['harvestDate', 'Harvest date'],
    ['expirationDate', 'Expiration date'],
  ],
];

/**
 * `group` selects both the settings that are read and those that are edited, so the two can't
 * drift apart. A press sends only the property that changed: 2 x 3 on the food prep form calls
 * `editFormat('foodPrep', { labelSize: '2x3' })`.
 */
function FormatGroups({ flow, state, group }: FormProps & { readonly group: 'plain' | 'foodPrep' }) {
  const format = state.labelSettings[group];
  return (
    <>
      <OptionGroup
        title="Label size"
        options={LABEL_SIZES}
        value={format.labelSize}
        onChange={(labelSize) => flow.editFormat(group, { labelSize })}
      />
      <OptionGroup
        title="Text size"
        options={TEXT_SIZES}
        value={format.labelTextSize}
        onChange={(labelTextSize) => flow.editFormat(group, { labelTextSize })}
      />
    </>
  );
}

/**
 * `isBusy` is the same flag that the test print button reads, so both buttons change their wording
 * and are disabled together, whichever of them was pressed.
 */
function SaveButton({
  label,
  isBusy,
  save,
}: {
  readonly label: string;
  readonly isBusy: boolean;
  /**
   * The promise is dropped on press, so nothing here reacts to a failure.
   */
  readonly save: () => Promise<void>;
}) {
  return <SmallButton label={isBusy ? 'Saving...' : label} disabled={isBusy} onPress={() => void save()} />;
}

/**
 * Copies are held as text, so the field can be empty halfway through typing. The save method is
 * handed over detached from `flow`, so it must not depend on `this`.
 */
export function CustomLabelForm({ flow, state }: FormProps) {
  return (
    <SectionCard title="Custom label">
      <PlainInput
        label="Content"
        multiline
        value={state.plainText}
        onChangeText={(plainText) => flow.edit({ plainText })}
      />
      <PlainInput
        label="Copies"
        inputMode="numeric"
        value={state.plainCopies}
        onChangeText={(plainCopies) => flow.edit({ plainCopies })}
      />
      <FormatGroups flow={flow} state={state} group="plain" />
      <Row>
        <SaveButton label="Save label defaults" isBusy={state.isBusy} save={flow.saveTenantDefaults} />
      </Row>
    </SectionCard>
  );
}

/**
 * The two day counts are numbers in the state and are turned into text for display; what is typed
 * goes raw to `typeItemDays` or `typeTenantDays`. Copies stay text throughout. Its two save
 * buttons differ in reach: one stores the tenant's defaults, the other the shelf life of the item.
 */
export function FoodPrepForm({ flow, state }: FormProps) {
  // Looked up again on each render, so the line at the bottom follows the state as it is edited. A
  // match on Soup with 3 days reads "Soup: 3 days", no match reads "None".
  const match = matchedItem(state);
  // `as const` keeps `inputMode` the literal that the prop's type asks for, not a plain string.
  // Selecting on focus lets the first key replace the old number: typing 5 over 3 gives 5, not 35.
  const number = { inputMode: 'numeric', selectTextOnFocus: true, style: FIELD_IN_ROW } as const;
  return (
    <SectionCard title="Food prep label">
      <PlainInput label="Item name" value={state.itemName} onChangeText={(itemName) => flow.edit({ itemName })} />
      <PlainInput
        label="Employee name"
        value={state.employeeName}
        onChangeText={(employeeName) => flow.edit({ employeeName })}
      />
      <Row wrap gap="md" align="flex-end">
        <PlainInput
          {...number}
          label="Shelf life days"
          value={String(state.itemDays)}
          onChangeText={flow.typeItemDays}
        />
        <PlainInput
          {...number}
          label="Tenant default days"
          value={String(state.shelfLifeDays)}
          onChangeText={flow.typeTenantDays}
        />
        <PlainInput
          {...number}
          label="Copies"
          value={state.foodPrepCopies}
          onChangeText={(foodPrepCopies) => flow.edit({ foodPrepCopies })}
        />
      </Row>
      <FormatGroups flow={flow} state={state} group="foodPrep" />
      <Row wrap>
        <SaveButton label="Save tenant defaults" isBusy={state.isBusy} save={flow.saveTenantDefaults} />
        <SmallButton
          variant="ghost"
          label="Save item shelf life"
          disabled={state.isBusy}
          onPress={() => void flow.saveItemDefault()}
        />
      </Row>
      <Metric label="Matched item default" value={match ? `${match.itemName}: ${match.shelfLifeDays} days` : 'None'} />
    </SectionCard>
  );
}

export function CannabisSampleForm({ flow, state }: FormProps) {
  // The fields are one nested object, so each edit sends a full copy with one entry replaced.
  // Typing 18 into THC passes the present fields with `thc: '18'`, and the other entries keep
  // their text.
  const { cannabisFields } = state;
  return (
    <SectionCard title="Cannabis compliance sample">
      <PlainInput
        label="Product name"
        value={state.productName}
        onChangeText={(productName) => flow.edit({ productName })}
      />
      <OptionGroup
        title="Label size"
        options={LABEL_SIZES}
        value={state.cannabisLabelSize}
        onChange={(cannabisLabelSize) => flow.edit({ cannabisLabelSize })}
      />
      <OptionGroup
        title="Text size"
        options={TEXT_SIZES}
        value={state.cannabisTextSize}
        onChange={(cannabisTextSize) => flow.edit({ cannabisTextSize })}
      />
      <OptionGroup
        options={CANNABIS_KINDS}
        value={state.cannabisKind}
        onChange={(cannabisKind) => flow.edit({ cannabisKind })}
      />
      {CANNABIS_ROWS.map((row, at) => (
        <Row key={at} wrap gap="md">
          {row.map(([field, label]) => (
            <PlainInput
              key={field}
              label={label}
              style={FIELD_IN_ROW}
              value={cannabisFields[field]}
              onChangeText={(text) => flow.edit({ cannabisFields: { ...cannabisFields, [field]: text } })}
            />
          ))}
        </Row>
      ))}
      <Row>
        <SaveButton label="Save device label size" isBusy={state.isBusy} save={flow.saveDeviceSize} />
      </Row>
    </SectionCard>
  );
}
