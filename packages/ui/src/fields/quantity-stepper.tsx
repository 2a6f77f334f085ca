import { useState } from 'react';
import { View, type StyleProp, type ViewStyle } from 'react-native';
import { IconButton } from '../controls/icon-button';
import { makeStyles, useTheme } from '../look/theme';
import { sizes, space } from '../look/tokens';
import { Text } from '../text/text';
import { KEEP_FOCUS_ON_ENTER, useInputBoxStyles } from './field-frame';
import { SelectingInput } from './selecting-input';
import { useNumberDraft } from './use-number-draft';

export interface QuantityStepperProps {
  readonly value: number;
  /** What one less or one more means is the caller's rule. Without its handler a button is disabled. */
  readonly onDecrease?: () => void;
  readonly onIncrease?: () => void;
  /** Makes the number a field. Called at every key, with null while the text is no number above 0. */
  readonly onType?: (quantity: number | null) => void;
  /** Enter in the field. */
  readonly onSubmit?: () => void;
  /** Read aloud; among several steppers it names the item: "Quantity of Horchata". */
  readonly label?: string;
  readonly unit?: string;
  readonly disabled?: boolean;
  readonly style?: StyleProp<ViewStyle>;
}

const UNFINISHED_DECIMAL = /^\d*\.?\d*$/;

/** 2.3 − 1 reads 1.3, not 1.2999999999999998. */
const figuresOf = (quantity: number) => String(Number(quantity.toFixed(4)));

export function QuantityStepper({ onDecrease, onIncrease, style, ...props }: QuantityStepperProps) {
  const styles = useStyles();
  const { value, onType, label = 'Quantity', unit, disabled } = props;
  const stepButton = (icon: 'minus' | 'plus', verb: string, step: (() => void) | undefined) => (
    <IconButton
      icon={icon}
      variant="secondary"
      label={`${verb} ${label.charAt(0).toLowerCase()}${label.slice(1)}`}
      disabled={disabled || !step}
      onPress={() => step?.()}
    />
  );
  return (
    <View style={[styles.stepper, style]}>
      {stepButton('minus', 'Decrease', onDecrease)}
      {onType && !disabled ? (
        <QuantityInput {...props} label={label} onType={onType} />
      ) : (
        <Text bold tabular align="center" numberOfLines={1} aria-live="polite" style={styles.figures}>
          {unit ? `${figuresOf(value)} ${unit}` : figuresOf(value)}
        </Text>
      )}
      {stepButton('plus', 'Increase', onIncrease)}
    </View>
  );
}

type InputProps = QuantityStepperProps & Required<Pick<QuantityStepperProps, 'onType' | 'label'>>;

function QuantityInput({ value, onType, onSubmit, label, unit }: InputProps) {
  const styles = useStyles();
  const box = useInputBoxStyles();
  const theme = useTheme();
  const [focused, setFocused] = useState(false);
  const [draft, setDraft] = useNumberDraft(value);

  function type(typed: string) {
    // Some keyboards have a comma in the point's place.
    const text = typed.replaceAll(',', '.');
    const number = Number.parseFloat(text);
    const reads = Number.isFinite(number) && number > 0 ? number : null;
    setDraft(UNFINISHED_DECIMAL.test(text) ? { text, reads } : null);
    onType(reads);
  }

  return (
    <View style={[box.box, styles.box, focused && box.focused]}>
      <SelectingInput
        {...KEEP_FOCUS_ON_ENTER}
        aria-label={label}
        value={draft ?? figuresOf(value)}
        inputMode="decimal"
        autoComplete="off"
        selectTextOnFocus
        cursorColor={theme.primary}
        onChangeText={type}
        onSubmitEditing={() => onSubmit?.()}
        onFocus={() => setFocused(true)}
        onBlur={() => {
          setFocused(false);
          setDraft(null);
        }}
        style={styles.input}
      />
      {unit ? (
        <Text tone="muted" style={styles.unit}>
          {unit}
        </Text>
      ) : null}
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  stepper: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  figures: { minWidth: 36, paddingHorizontal: space.xs, fontSize: 17 },
  box: { height: sizes.touch, flexDirection: 'row', alignItems: 'center', marginHorizontal: 2 },
  input: {
    width: 76,
    height: '100%',
    padding: 0,
    color: theme.ink,
    fontSize: 17,
    fontWeight: '700',
    fontVariant: ['tabular-nums'],
    textAlign: 'center',
    // The box around it shows the focus.
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  unit: { marginLeft: -space.xs, marginRight: space.md },
}));
