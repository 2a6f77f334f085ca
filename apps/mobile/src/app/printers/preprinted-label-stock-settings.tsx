/*
 * Draws the form for the label stock that a business prints on, and holds no state of its own.
 * Each control reports a complete new profile to the caller, which must pass it back in for the
 * choice to show. Most fields are rows of chips drawn by one generic radio group from lists of
 * value and text. Corner and clear space appear only while the preprinted artwork is switched on.
 */
import { withoutAbsent } from '@brivel/core/values';
import type { LabelStockProfile } from '@brivel/printing';
import {
  SettingsPreferenceButton,
  SettingsPreferenceHeader,
  SwitchRow,
  Text,
  Touchable,
  useSettingsPreferenceStyles,
} from '@brivel/ui';
import { View } from 'react-native';

export interface PreprintedLabelStockSettingsProps {
  readonly profile: LabelStockProfile;
  readonly onChange: (profile: LabelStockProfile) => void;
  /** Without it the card has no button. */
  readonly onSave?: () => void;
  readonly saving?: boolean;
}

/**
 * The text also serves as the chip’s React key, so it must be unique within its list.
 */
type Options<Value> = readonly (readonly [value: Value, text: string])[];
/**
 * Ties a list to the type of its field, so a value that the profile does not allow fails to
 * compile.
 */
type OptionsOf<Field extends keyof LabelStockProfile> = Options<LabelStockProfile[Field]>;

/**
 * A profile without an orientation shows landscape as chosen. That is display only: the field is
 * not written until a chip is pressed.
 */
const ORIENTATIONS: OptionsOf<'orientation'> = [
  ['portrait', 'Portrait · tall'],
  ['landscape', 'Landscape · wide'],
];
/**
 * “Off” is a value of its own and differs from an absent field, which shows as bottom right.
 */
const SYMBOL_PLACES: OptionsOf<'universalSymbol'> = [
  ['bottom-right', 'Bottom right'],
  ['bottom-left', 'Bottom left'],
  ['off', 'Do not print'],
];
/**
 * Auto is the absence of a resolution and not a number, so choosing it removes the field from the
 * profile.
 */
const RESOLUTIONS: OptionsOf<'printerDpi'> = [
  [undefined, 'Auto'],
  [203, '203 dpi'],
  [300, '300 dpi'],
];
/**
 * Hidden while the artwork is switched off, but the switch changes only its own field, so the
 * chosen corner and clear space are there again when it is turned back on.
 */
const CORNERS: OptionsOf<'corner'> = [
  ['top-left', 'Top left'],
  ['top-right', 'Top right'],
  ['bottom-left', 'Bottom left'],
  ['bottom-right', 'Bottom right'],
];
/**
 * The text is made from the number, so 0.75 reads “0.75 in”. The const assertion keeps the four
 * values as exact numbers; as plain numbers they would lose the link to the field’s type.
 */
const CLEARANCES: OptionsOf<'clearanceInches'> = ([0.5, 0.75, 1, 1.25] as const).map((inches) => [
  inches,
  `${inches} in`,
]);

/** Edits the stock that all label printers of a business print on. Loading and saving are the caller's. */
export function PreprintedLabelStockSettings(props: PreprintedLabelStockSettingsProps) {
  // Saving locks every control, so the profile cannot be changed here while it is on its way.
  const { profile, onChange, onSave, saving = false } = props;
  const { styles } = useSettingsPreferenceStyles();
  // Sends the whole profile and not just the change, so fields that this form does not show, such
  // as the branding, survive. Undefined fields are then dropped: choosing Auto on a profile with
  // 300 dpi gives one without the resolution field, not one that holds undefined.
  const change = (fields: Partial<LabelStockProfile>) => onChange(withoutAbsent({ ...profile, ...fields }));

  return (
    <View style={styles.card}>
      <SettingsPreferenceHeader eyebrow="Label setup" title="Label printing setup" status="All printers" />
      <Text style={styles.description}>
        For Zebra and GoDEX labels, including 2-inch models. Leave the full marked end blank so text and barcodes do not
        print over preprinted artwork.
      </Text>
      <ChipField
        label="Label orientation (all sizes)"
        options={ORIENTATIONS}
        value={profile.orientation ?? 'landscape'}
        spoken={(_, orientation) => `${orientation} label orientation`}
        disabled={saving}
        onChange={(orientation) => change({ orientation })}
      />
      <ChipField
        label="Cannabis universal symbol (Colorado “THC” diamond)"
        options={SYMBOL_PLACES}
        value={profile.universalSymbol ?? 'bottom-right'}
        spoken={(text) => `Cannabis symbol ${text}`}
        note={
          profile.universalSymbol === 'off'
            ? 'Cannabis labels print without a state warning symbol.'
            : 'Printed on every cannabis label. Stock with preprinted artwork moves the symbol to the free corner.'
        }
        disabled={saving}
        onChange={(universalSymbol) => change({ universalSymbol })}
      />
      <ChipField
        label="Label printer resolution"
        options={RESOLUTIONS}
        value={profile.printerDpi}
        spoken={(text) => `Label printer ${text}`}
        note="Use 300 dpi when a high-resolution printer prints labels at two thirds size and its saved name does not include “300dpi”. Printer names always win."
        disabled={saving}
        onChange={(printerDpi) => change({ printerDpi })}
      />
      <SwitchRow
        label="Preprinted corner artwork"
        description="Reserve a blank strip to protect the printed artwork."
        checked={profile.enabled === true}
        disabled={saving}
        onChange={(enabled) => change({ enabled })}
      />
      {profile.enabled && (
        <>
          <ChipField
            label="Marked corner (with label text upright)"
            options={CORNERS}
            value={profile.corner}
            disabled={saving}
            onChange={(corner) => change({ corner })}
          />
          <ChipField
            label="Clear space at marked end"
            options={CLEARANCES}
            value={profile.clearanceInches}
            disabled={saving}
            onChange={(clearanceInches) => change({ clearanceInches })}
          />
        </>
      )}
      <View style={styles.footer}>
        <Text style={styles.note}>Shared across all printers in this business.</Text>
        {onSave && (
          <SettingsPreferenceButton
            label={saving ? 'Saving…' : 'Save label stock'}
            disabled={saving}
            onPress={onSave}
          />
        )}
      </View>
    </View>
  );
}

interface ChipFieldProps<Value> {
  readonly label: string;
  readonly options: Options<Value>;
  /**
   * Undefined is a valid value when the options include it, as the resolution’s do.
   */
  readonly value: Value;
  /** What a chip is called aloud, where its text says too little. */
  readonly spoken?: (text: string, value: Value) => string;
  readonly note?: string;
  readonly disabled: boolean;
  /**
   * Also called for the chip that is already chosen, as nothing here filters out a repeated press.
   */
  readonly onChange: (value: Value) => void;
}

/** Three choices share a line, where two and four stand in pairs. */
const THIRD = { flexBasis: '28%' } as const;

/**
 * Works for any kind of value because it only compares and passes it on; texts come from the
 * options. Without a spoken form the label stays undefined and the chip’s own text names it. Chips
 * of a group of three get the narrower basis, so that they fit on one line.
 */
function ChipField<Value>({ label, options, value, spoken, note, disabled, onChange }: ChipFieldProps<Value>) {
  const { styles } = useSettingsPreferenceStyles();
  return (
    <View style={styles.field}>
      <Text style={styles.label}>{label}</Text>
      <View role="radiogroup" aria-label={label} style={styles.options}>
        {options.map(([option, text]) => {
          // Strict equality lets an absent resolution match Auto, undefined to undefined. A value
          // outside the options, such as a clearance of 0.6, leaves every chip unchecked.
          const selected = option === value;
          return (
            <Touchable
              key={text}
              role="radio"
              aria-label={spoken?.(text, option)}
              aria-checked={selected}
              disabled={disabled}
              onPress={() => onChange(option)}
              style={[styles.chip, options.length === 3 && THIRD, selected && styles.chipSelected]}
            >
              <Text style={[styles.chipText, selected && styles.chipTextSelected]}>{text}</Text>
            </Touchable>
          );
        })}
      </View>
      {note && <Text style={styles.note}>{note}</Text>}
    </View>
  );
}
